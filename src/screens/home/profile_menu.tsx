import { ProfileMenuStore } from '#account/profile_menu_store.ts';
import type { ProfileMenuEntry } from '#data/profile_menu.ts';
import { useOpenLink } from '#ui_kit/open_link.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './profile_menu.css';
import { texts } from './texts.ts';

/** What the service offers the signed-in person, each with a page of its own. */
export function ProfileMenu() {
  const menu = useHolder(ProfileMenuStore).menu.value;
  return (
    <div class="profile-menu">
      {menu && <Section title={texts.services} entries={menu.services} />}
      {menu && <Section title={texts.more} entries={menu.more} />}
    </div>
  );
}

function Section({ title, entries }: { title: string; entries: readonly ProfileMenuEntry[] }) {
  const openLink = useOpenLink();
  const leading = entries.filter(({ linkUrl }) => linkUrl?.startsWith('http'));
  if (leading.length === 0) return null;
  return (
    <section>
      <h2>{title}</h2>
      <div class="profile-menu-entries">
        {leading.map(({ label, iconUrl, linkUrl }) => (
          <Pressable key={label} onPress={() => openLink(linkUrl ?? '')}>
            <RemoteImage src={iconUrl} width={44} height={44} fit="contain" />
            {label}
          </Pressable>
        ))}
      </div>
    </section>
  );
}
