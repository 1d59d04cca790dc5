/*
 * Shows the finds as a small card. `BoxFinds` comes from the surrounding holder scope, so its rows
 * survive the card's unmounting; the card asks it to load when mounted and to reload on a press.
 */
import { useEffect } from 'preact/hooks';
import { formatLargeCount } from '#core/time_formats.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import '../sides/promo_card.css';
import { BoxFinds } from './box_finds.ts';
import './ranking_card.css';
import { texts } from './texts.ts';

/** The latest finds from the room's boxes. */
export function RankingCard() {
  const finds = useHolder(BoxFinds);
  // Runs again on each mount, but `load` sends nothing once there are rows. After an empty answer
  // it does ask again, if the gate lets it.
  useEffect(() => finds.load(), [finds]);
  // Null counts as empty for the table only: the text for no finds waits for a loaded empty list.
  const rows = finds.rows.value ?? [];
  return (
    <div class="promo-card finds">
      <b>{texts.finds}</b>
      {finds.rows.value?.length === 0 && <p>{texts.noFinds}</p>}
      {rows.length > 0 && (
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
      <Pressable class="foot" onPress={() => finds.reload()}>
        {texts.reload}
      </Pressable>
    </div>
  );
}
