/*
 * Draws the service's menu as two titled sections of pressable pictures, or the store's
 * missing-record message while there is no menu. Each section filters its own entries and vanishes
 * when none is left, so a loaded menu can still draw an empty box.
 */
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import type { ProfileMenuEntry } from '#data/people/profile_menu.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { MissingRecord } from '#ui_kit/feedback/missing_record.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './profile_menu.css';
import { texts } from './texts.ts';

/** Menu entries that the service defines, each with its own page. */
export function ProfileMenu() {
  const store = useHolder(ProfileMenuStore);
  const menu = store.menu.value;
  return (
    <div class="profile-menu">
      {menu ? (
        <>
          <Section title={texts.services} entries={menu.services} />
          <Section title={texts.more} entries={menu.more} />
        </>
      ) : (
        <MissingRecord record={store} />
      )}
    </div>
  );
}

interface SectionProps {
  title: string;
  entries: readonly ProfileMenuEntry[];
}

function Section({ title, entries }: SectionProps) {
  const openLink = useOpenLink();
  const leading = entries.filter(({ linkUrl }) => linkUrl?.startsWith('http'));
  if (leading.length === 0) return null;
  // The label serves as the key, so two entries of one section must not share a label.
  return (
    <section>
      <h2>{title}</h2>
      <div class="profile-menu-entries">
        {leading.map((entry) => (
          <Pressable key={entry.label} onPress={() => openLink(entry.linkUrl ?? '')}>
            <RemoteImage src={entry.iconUrl} width={44} height={44} fit="contain" />
            {entry.label}
          </Pressable>
        ))}
      </div>
    </section>
  );
}
