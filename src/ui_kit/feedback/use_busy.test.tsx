import { expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from '../controls/pressable.tsx';
import { useAnswered, useBusy } from './use_busy.ts';

/** Longer than a double tap. */
const TAP_AGAIN_MS = 350;

function Give({ action }: { action: () => Promise<unknown> }) {
  const [busy, run] = useBusy();
  const answered = useAnswered(busy);
  return (
    <Pressable disabled={!answered} onPress={() => void run(action)}>
      送出
    </Pressable>
  );
}

test.each([
  ['on a fast line each counts', 50, 4],
  ['those that wait for a late answer do nothing, also just after it', 1000, 1],
])('taps in a row: %s', async (_, answersAfter, actions) => {
  const action = vi.fn(() => delay(answersAfter));
  const view = render(<Give action={action} />);
  const button = view.getByRole('button').element() as HTMLElement;
  for (let tap = 0; tap < 4; tap++) {
    button.click();
    await delay(TAP_AGAIN_MS);
  }
  expect(action).toHaveBeenCalledTimes(actions);
  await view.getByRole('button').click(); // once it can be pressed
  expect(action).toHaveBeenCalledTimes(actions + 1);
});
