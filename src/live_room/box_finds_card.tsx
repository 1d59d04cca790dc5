/*
 * Draws the finds as a table with a button to reload them. `requests` from the room's state goes
 * into a controller, whose rows drive the markup, and a press hands control back to that
 * controller's `reload`.
 */
import { formatLargeCount } from '#core/time_formats.ts';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { Center } from '#ui_kit/layout.tsx';
import { Spinner } from '#ui_kit/spinner.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { BoxFinds } from './box_finds.ts';
import './box_finds_card.css';
import { RoomStateHolder } from './room_state_holder.ts';
import { boxTexts as texts } from './texts.ts';

/** Who found what in the room's boxes. */
export function BoxFindsCard() {
  const { requests } = useHolder(RoomStateHolder);
  const finds = useController(() => new BoxFinds(requests));
  const rows = finds.rows.value;
  // Null rows give the spinner, an empty list the text, and a filled one the table; `rows?.length
  // === 0` is false for null, so two never show together. The key is the rows' content: a reload
  // with equal rows keeps the element, while changed rows replace it. That also makes the index
  // good enough as a row key.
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
        onPress={() => finds.reload()}
      />
    </div>
  );
}
