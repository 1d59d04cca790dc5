/*
 * Shows a list of games under the picture and, after a tap, the chosen game as a web page in the
 * same panel. The chosen game decides the height of the panel, and `onShift` tells the owner how
 * far to move the picture: first for the list, then for a tapped game. The list comes through a
 * signal that `EntryList` reads, and a page that reports a change makes the wallet reload.
 */
import { useEffect, useState } from 'preact/hooks';
import { WalletStore } from '#account/wallet_store.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { IconButton } from '#ui_kit/buttons.tsx';
import { useBack, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { failureText } from '#ui_kit/run_action.ts';
import { cappedScreenWidth } from '#ui_kit/screen_metrics.ts';
import { Spinner } from '#ui_kit/spinner.tsx';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { useWebPage, WebPageView } from '#ui_kit/web_page/web_page_view.tsx';
import './entry_list_panel.css';
import { RoomStateHolder } from './room_state_holder.ts';
import { texts } from './texts.ts';
import type { WebEntry } from './web_entry.ts';

/**
 * In CSS pixels; used for the panel and for the first shift, which must agree.
 */
const LIST_HEIGHT = 164;

export interface EntryListPanelProps {
  /**
   * Called by the close button and by Back, with or without an open game.
   */
  onClose: () => void;
  /** How far the picture and everything over it is to make room; not at all for a game as high as the room. */
  onShift: (height: number) => void;
  /** Links that a game opens. */
  onOpenLink: (link: string) => void;
}

/** Small games below the picture. */
export function EntryListPanel({ onClose, onShift, onOpenLink }: EntryListPanelProps) {
  const entries = useEntries();
  const [chosen, choose] = useState<{ address: URL; height: number }>();
  const height = chosen?.height ?? LIST_HEIGHT;
  // Runs once, after the first render. The shift for a game comes from `open`, so a change to the
  // panel's height concerns both places.
  useEffect(() => onShift(LIST_HEIGHT), []);
  useBack(onClose);

  const open = ({ link, width, height }: WebEntry) => {
    const address = tryParseUri(link);
    // An unreadable link or a width of zero or less leaves the list as it is. A zero width would
    // make the height below infinite.
    if (!address || width <= 0) return;
    // Scaled to the width of the screen: a game of 400 by 200 on a width of 390 needs 195.
    const needed = (height / width) * cappedScreenWidth();
    // A game of 400 by 800 is higher than wide, so on that screen the shift is 0 while the panel
    // takes 780. A square one still shifts by its full height.
    onShift(width < height ? 0 : needed);
    choose({ address, height: needed });
  };
  return (
    <div class="entry-panel" style={{ height: `calc(${height}px + var(--inset-bottom, 0px))` }}>
      {chosen ? (
        <Game address={chosen.address} onOpenLink={onOpenLink} />
      ) : (
        <EntryList entries={entries} onTap={open} />
      )}
      <div class="close">
        <IconButton icon="close" size={16} label={texts.closeGames} onPress={onClose} />
      </div>
    </div>
  );
}

function EntryList({
  entries,
  onTap,
}: {
  entries: ReadonlySignal<readonly WebEntry[] | null>;
  onTap: (entry: WebEntry) => void;
}) {
  // Null means that no list has come. An empty list is truthy, so it passes on to the text for no
  // games.
  if (!entries.value) return <Spinner />;
  if (entries.value.length === 0) return <Text color={colors.greyText}>{texts.noGames}</Text>;
  return (
    <div class="entries">
      {entries.value.map((entry) => (
        <Pressable key={entry.link} onPress={() => onTap(entry)}>
          <RemoteImage src={entry.imageUrl} height={96} fit="cover" radius={10} />
          <Text size={15} weight={500} lines={1} color={colors.accent}>
            {entry.title}
          </Text>
        </Pressable>
      ))}
    </div>
  );
}

function Game({ address, onOpenLink }: { address: URL; onOpenLink: (link: string) => void }) {
  const wallet = useHolder(WalletStore);
  const onChanged = () => void wallet.reloadAndNotify();
  const page = useWebPage({ address, onLink: onOpenLink, onChanged });
  return <WebPageView page={page} />;
}

/** None until they have come; a failure is told, and leaves it at that. */
function useEntries(): ReadonlySignal<readonly WebEntry[] | null> {
  const { requests } = useHolder(RoomStateHolder);
  const layers = useLayers();
  return useController(() => {
    const entries = new ValueHolder<readonly WebEntry[] | null>(null);
    // The holder is returned before the answer comes, so the first render sees null. The second
    // handler covers a failed request and shows its text as a toast.
    requests.webEntries().then(
      (loaded) => {
        entries.value = loaded;
      },
      (error) => layers.toast(failureText(error)),
    );
    return entries;
  });
}
