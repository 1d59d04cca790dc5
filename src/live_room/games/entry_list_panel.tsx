/*
 * Shows the games of a room in a panel below the picture and replaces the list with a game's web
 * page once one is tapped. A choice is kept as an address and a ratio; height and shift are worked
 * out at each render from the ratio and the screen metrics, so they follow a turned phone or a
 * changed inset. An effect passes the shift to the owner. A failed load of the list can be retried
 * in place.
 */
import { useLayoutEffect, useRef, useState } from 'preact/hooks';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { useWebPage, WebPageView } from '#shared/web_page/web_page_view.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Center } from '#ui_kit/frame/layout.tsx';
import { cappedScreenWidth, headerBarHeight, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useBack } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './entry_list_panel.css';
import type { WebEntry } from '../page/web_entry.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

const LIST_HEIGHT = 164;
/**
 * Space kept free for the bottom bar when the height of a game is limited.
 */
const BAR_HEIGHT = 48;

/**
 * Keeps no height in pixels, since that depends on the screen and would be out of date after a
 * turn.
 */
interface ChosenGame {
  readonly address: URL;
  /** Its height by its width. */
  readonly ratio: number;
}

interface EntryListPanelProps {
  /**
   * Called by the close button, and by Back and Escape while a game is open.
   */
  onClose: () => void;
  /** Called by Back and Escape while no game is open: there is nothing to lose. */
  onLeaveList: () => void;
  /** How far the picture and its overlay must move up; zero for a game as high as the room. */
  onShift: (height: number) => void;
}

/** A panel with small games below the picture. */
export function EntryListPanel({ onClose, onLeaveList, onShift }: EntryListPanelProps) {
  const [game, choose] = useState<ChosenGame>();
  // The inset is added to list and game alike: 164 and an inset of 20 give 184.
  const height = (game ? heightOf(game) : LIST_HEIGHT) + screenMetrics.value.insets.bottom;
  // A high game leaves the picture where it is, although the panel takes the game's full height.
  const shift = game && isHigh(game) ? 0 : height;
  // A layout effect runs before the browser paints, so the owner hears of the shift before the new
  // panel height is seen. It runs after the first render and then when the number changes.
  useLayoutEffect(() => onShift(shift), [shift]);
  useBack(game ? onClose : onLeaveList, { byEscape: true });
  const panel = useRef<HTMLDivElement>(null);
  // The pressed button is gone.
  useLayoutEffect(() => panel.current?.focus({ preventScroll: true, focusVisible: false }), [game]);

  const open = ({ link, width, height }: WebEntry) => {
    const address = tryParseUri(link);
    // A link that cannot be parsed or a width of zero or less is ignored, and the list stays. A
    // game of 400 by 200 gets a ratio of 0.5.
    if (address && width > 0) choose({ address, ratio: height / width });
  };
  return (
    <div ref={panel} class="entry-panel" style={{ height }} tabIndex={-1}>
      {game ? <Game address={game.address} onClose={onClose} /> : <EntryList onTap={open} />}
      <Pressable class="close" label={texts.closeGames} onPress={onClose}>
        <Icon name="close" size={16} />
      </Pressable>
    </div>
  );
}

/**
 * A square game has a ratio of 1 and is not high.
 */
const isHigh = ({ ratio }: ChosenGame) => ratio > 1;

/** In landscape the game scrolls below the header and the bottom bar. */
function heightOf(game: ChosenGame): number {
  const { height, insets } = screenMetrics.value;
  // The inset is taken off because the panel adds it again to the result. With a screen 428 high,
  // a header of 56 and no inset, 428 - 56 - 48 = 324 is free.
  const free = height - headerBarHeight() - BAR_HEIGHT - insets.bottom;
  const needed = game.ratio * cappedScreenWidth();
  // A high game is not limited. In the example above, a square game that needs 428 would get 324.
  return isHigh(game) ? needed : Math.min(needed, free);
}

function EntryList({ onTap }: { onTap: (entry: WebEntry) => void }) {
  const { requests } = useHolder(RoomStateHolder);
  // One request brings the whole list, so its single page names the end of the list as what comes
  // next.
  const entries = useController(
    () => new PagedList({ load: async () => ({ items: await requests.webEntries(), next: END_OF_LIST }) }),
  );
  useFresh(entries);
  const { items, loaded, error } = entries.state.value;
  // Tested before `loaded`, so a failed first load shows its text and the retry in place of the
  // spinner.
  if (error !== undefined) return <LoadFailure error={error} onRetry={() => entries.refresh()} />;
  if (!loaded) return <Spinner />;
  if (items.length === 0) return <Text color={colors.greyText}>{texts.noGames}</Text>;
  return (
    <div class="entries">
      {items.map((entry) => (
        <Pressable key={entry.link} onPress={() => onTap(entry)}>
          <RemoteImage src={entry.imageUrl} height={96} fit="cover" radius={10} />
          <Text size="medium" weight={500} lines={1} color={colors.accent}>
            {entry.title}
          </Text>
        </Pressable>
      ))}
    </div>
  );
}

function LoadFailure({ error, onRetry }: { error: unknown; onRetry: () => Promise<unknown> }) {
  // `run` gets the promise of the refresh through `onRetry`, and `busy` is passed on to the
  // button.
  const [busy, run] = useBusy();
  return (
    <Center gap={12}>
      <Text color={colors.greyText}>{failureText(error)}</Text>
      <PrimaryButton
        label={texts.tryAgain}
        busy={busy}
        width={120}
        height={36}
        labelStyle={{ size: 'body' }}
        onPress={() => run(onRetry)}
      />
    </Center>
  );
}

/**
 * The props go to `useWebPage` as they are, so their names must match its options.
 */
function Game(game: { address: URL; onClose: () => void }) {
  const page = useWebPage(game);
  return <WebPageView page={page} />;
}
