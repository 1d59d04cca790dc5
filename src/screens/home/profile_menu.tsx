import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import type { ProfileMenuEntry } from '#data/people/profile_menu.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './profile_menu.css';
import { texts } from './texts.ts';

/** Menu entries that the service defines, each with its own page. */
export function ProfileMenu({ onOpen }: { onOpen?: (label: string) => void }) {
  const menu = useHolder(ProfileMenuStore).menu.value;
  return (
    <div class="profile-menu">
      {menu && <Section title={texts.services} entries={menu.services} onOpen={onOpen} />}
      {menu && <Section title={texts.more} entries={menu.more} onOpen={onOpen} />}
    </div>
  );
}

interface SectionProps {
  title: string;
  entries: readonly ProfileMenuEntry[];
  onOpen?: (label: string) => void;
}

function Section({ title, entries, onOpen }: SectionProps) {
  const openLink = useOpenLink();
  const open = ({ label, linkUrl }: ProfileMenuEntry) => {
    if (openLink(linkUrl ?? '')) onOpen?.(label);
  };
  const leading = entries.filter(({ linkUrl }) => linkUrl?.startsWith('http'));
  if (leading.length === 0) return null;
  return (
    <section>
      <h2>{title}</h2>
      <div class="profile-menu-entries">
        {leading.map((entry) => (
          <Pressable key={entry.label} onPress={() => open(entry)}>
            <RemoteImage src={entry.iconUrl} width={44} height={44} fit="contain" />
            {entry.label}
          </Pressable>
        ))}
      </div>
    </section>
  );
}
