/*
 * Shows the finds in a table with a reload button and, while no countdown runs, a way to ask the
 * host for boxes. The rows come from a controller made here, the countdown from `RoomActivities`.
 * Asking sends a fixed text to the room's chat through `RoomChatFeed`, limited by a `RateGate`,
 * and then closes the layer that holds the card.
 */
import { useMemo } from 'preact/hooks';
import { RateGate } from '#core/rate_gate.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { Center } from '#ui_kit/layout.tsx';
import { wordForGender } from '#ui_kit/people/word_for_gender.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { useRunAction } from '#ui_kit/run_action.ts';
import { Spinner } from '#ui_kit/spinner.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { BoxFinds } from './box_finds.ts';
import './box_finds_card.css';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { RoomActivities } from '../room_activities.ts';
import { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from './texts.ts';

const ASKING_MS = 3000;

/** Who found what in the room's boxes. */
export function BoxFindsCard() {
  const { requests } = useHolder(RoomStateHolder);
  const finds = useController(() => new BoxFinds(requests));
  const { secondsLeft } = useHolder(RoomActivities);
  const rows = finds.rows.value;
  // The null, empty and filled states exclude each other. Since `secondsLeft` is compared with
  // null, a countdown at 0 still hides the request for boxes. `AskForBoxes` is mounted and
  // unmounted by that test, and its gate goes with it.
  return (
    <div class="box-finds">
      <h2>{texts.finds}</h2>
      {rows === null && (
        <Center height={160}>
          <Spinner />
        </Center>
      )}
      {rows?.length === 0 && <Center height={160}>{texts.noFinds}</Center>}
      {rows && rows.length > 0 && (
        // New rows fade in as a whole.
        <div key={JSON.stringify(rows)} class="rows">
          <table>
            <thead>
              <tr>
                <th>{texts.finder}</th>
                <th>{texts.thing}</th>
                <th>{texts.count}</th>
              </tr>
            </thead>
            <tbody>
              {rows.map(({ finder, thing, count }, at) => (
                <tr key={at}>
                  <td>{finder}</td>
                  <td>{thing}</td>
                  <td>{formatLargeCount(count)}</td>
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      )}
      <PrimaryButton
        label={texts.reload}
        width={120}
        height={36}
        radius={18}
        color="rgb(2 101 229 / 60%)"
        labelStyle={{ size: 15 }}
        onPress={() => finds.reload()}
      />
      {secondsLeft.value === null && <AskForBoxes />}
    </div>
  );
}

/** None waits to be opened: the person can ask the host for some, in the chat. */
function AskForBoxes() {
  const feed = useHolder(RoomChatFeed);
  const { host } = useHolder(RoomStateHolder);
  const layer = useLayer();
  const run = useRunAction();
  // Kept across renders: a new gate per render would forget the last press and let the next one
  // through.
  const gate = useMemo(() => new RateGate(ASKING_MS), []);
  const ask = () => {
    // The gate is passed before sending, so a failed send also uses up the three seconds.
    if (!gate.pass()) return;
    void run(
      () => feed.sendRoomChatText(texts.wantBoxes),
      () => layer.close(),
    );
  };
  // `||` also replaces an empty word, which gives 找主播要福袋.
  return (
    <Pressable class="ask" onPress={ask}>
      {fillText(texts.askForBoxes, { person: wordForGender(host.value.gender) || texts.host })}
    </Pressable>
  );
}
