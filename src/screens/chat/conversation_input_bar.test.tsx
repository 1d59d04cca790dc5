/*
 * Drives the input bar inside a page with real clicks and keys, since much of what is checked is
 * focus, layout and animation. `show` hands back the text, the panel and the mocks, and tests
 * change the state directly and then poll until the bar has followed. The tests share no state,
 * because each call of `show` builds its own holders and layer stack.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ChatAccess } from '#account/chat/chat_access.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { ComposerPanelEntry, ConversationInputBar } from './conversation_input_bar.tsx';
import { ExtraPanel } from './extra_panel.ts';
import { texts } from './texts.ts';

const allowed: ChatAccess = { availability: 'allowed', message: '', leastCoins: null, error: null };

/**
 * A test that changes the access later passes its own holder, and a plain value is wrapped in one.
 * With `withPanel` false, `entries` is false too, which removes both the panel and its button.
 */
function show(access: ChatAccess | ValueHolder<ChatAccess>, withPanel = true) {
  const text = new ValueHolder('');
  const panel = new ExtraPanel();
  const events = { onSend: vi.fn(), onInputTapped: vi.fn(), onAskAgain: vi.fn(), onGift: vi.fn() };
  const view = render(
    <LayerHost layers={new LayerStack()}>
      <PageFrame
        overKeyboard={panel.open}
        footer={
          <ConversationInputBar
            text={text}
            access={access instanceof ValueHolder ? access : new ValueHolder(access)}
            inputRef={{ current: null }}
            onSend={events.onSend}
            onInputTapped={events.onInputTapped}
            onAskAgain={events.onAskAgain}
            panel={panel}
            entries={withPanel && <ComposerPanelEntry icon="gift" label="礼物" onPress={events.onGift} />}
          />
        }
      />
    </LayerHost>,
  );
  // Buttons inside an inert element are skipped, so the entries of a closed panel do not count
  // although they are in the DOM. The names come in document order.
  const buttons = () =>
    Array.from(
      view.element().querySelectorAll('button:not([inert] *)'),
      (button) => button.ariaLabel ?? button.textContent,
    );
  return { view, text, panel, events, buttons, field: view.getByLabelText(texts.message) };
}

test.each<[string, ChatAccess, string]>([
  ['not known yet', { ...allowed, availability: 'pending' }, texts.inputHint],
  ['refused', { ...allowed, availability: 'refused' }, texts.refusedHint],
  ['with a reason', { ...allowed, availability: 'refused', message: '对方不在' }, '对方不在'],
])('the field is disabled unless writing is allowed: %s', async (_, access, hint) => {
  const { field, buttons } = show(access);
  await expect.element(field).toBeDisabled();
  await expect.element(field).toHaveAttribute('placeholder', hint);
  // Sending and the panel both need the 'allowed' state. A refused person would get a gift button
  // only with `onRequestAccess`, which `show` does not pass.
  expect(buttons()).toEqual([]);
});

test('the field keeps its width when the answer allows writing', async () => {
  const access = new ValueHolder<ChatAccess>({ ...allowed, availability: 'pending' });
  const { field, buttons } = show(access);
  // Measured while the answer is pending, when an empty element keeps the place of the button that
  // comes later.
  const { width } = field.element().getBoundingClientRect();
  access.value = allowed;
  await expect.poll(buttons).toEqual([texts.more]);
  expect(field.element().getBoundingClientRect().width).toBe(width);
});

test.each([
  ['takes the focus', false],
  ['leaves the focus to what was touched since', true],
])('a field that is tapped before the answer allows writing %s', async (_, touchesOther) => {
  const access = new ValueHolder<ChatAccess>({ ...allowed, availability: 'pending' });
  const { view, field, events } = show(access);
  // The field is disabled, so `force` is needed to skip the wait for it to be enabled. The element
  // around the field handles the click.
  await field.click({ force: true });
  // A pointer press anywhere in the document withdraws the wish for the focus while the answer is
  // pending.
  if (touchesOther) await userEvent.click(view.element(), { position: { x: 100, y: 300 } });
  access.value = allowed;
  await expect.element(field).toBeEnabled();
  expect(document.activeElement === field.element()).toBe(!touchesOther);
  // The callback is put off together with the focus: the early tap alone does not call it, the
  // answer does.
  expect(events.onInputTapped).toHaveBeenCalledTimes(touchesOther ? 0 : 1);
});

test('when the right to write could not be checked, the bar says why and can ask again', async () => {
  const error = new Error('找不到这个人');
  const { view, events, field } = show({ ...allowed, availability: 'pending', error });
  await expect.element(field).toHaveAttribute('placeholder', error.message);
  await view.getByRole('button', { name: texts.askAgain }).click();
  await field.click({ force: true });
  // One call comes from the button, the other from the tap on the disabled field, which asks again
  // as long as the access is pending.
  expect(events.onAskAgain).toHaveBeenCalledTimes(2);
});

test('the send button replaces the panel button while there is text, and typing closes the panel', async () => {
  const { view, text, panel, events, buttons, field } = show(allowed);
  expect(buttons()).toEqual([texts.more]);
  await view.getByRole('button', { name: texts.more }).click();
  await view.getByRole('button', { name: '礼物' }).click();
  expect(events.onGift).toHaveBeenCalledOnce();
  await field.click();
  expect([panel.open.value, panel.turns.value]).toEqual([false, 0.25]);
  expect(events.onInputTapped).toHaveBeenCalledOnce();
  await field.click();
  // The panel is already closed, so this second tap must not turn the icon any further.
  expect(panel.turns.value).toBe(0.25);
  text.value = '早';
  await expect.poll(buttons).toEqual([texts.send]);
  await view.getByRole('button', { name: texts.send }).click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}{Enter}');
  // Shift+Enter adds a line and Enter alone sends. The button and Enter make two calls, and the
  // text stays because this mock does not clear it.
  expect([events.onSend.mock.calls.length, text.value]).toEqual([2, '早\n']);
  text.value = '';
  await expect.poll(buttons).toEqual([texts.more]);
});

test('a second tap on the send button does not open the panel, whose button has taken its place', async () => {
  const { view, text, panel, events, field } = show(allowed);
  await field.fill('早');
  // Emptying the field swaps the send button for the panel button between the two clicks, so the
  // second one lands on the newcomer.
  events.onSend.mockImplementation(() => {
    text.value = '';
  });
  await view.getByRole('button', { name: texts.send }).dblClick();
  expect([events.onSend.mock.calls.length, panel.open.value]).toEqual([1, false]);
  await expect.element(field).toHaveFocus();
  // Once the double-tap time has passed, a tap in the same place is meant for the panel button and
  // has to work.
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
  await view.getByRole('button', { name: texts.more }).click();
  await expect.poll(() => panel.open.value).toBe(true);
});

test('the end of a long text that is pasted stays in sight as the send button comes in', async () => {
  const { view, field, buttons } = show(allowed);
  await field.fill('灯'.repeat(1000)); // inserts it at once, as a paste does
  await expect.poll(buttons).toEqual([texts.send]);
  // The width of the field decides how the text wraps and so how tall it is. Measuring before the
  // animations end could catch a passing state.
  await Promise.all(
    view
      .element()
      .getAnimations({ subtree: true })
      .map(({ finished }) => finished),
  );
  const { scrollTop, clientHeight, scrollHeight } = field.element();
  // `scrollTop` can be fractional while the two heights are rounded, so the end may be missed by a
  // pixel or so.
  expect(scrollTop + clientHeight).toBeGreaterThan(scrollHeight - 2);
});

test('without a panel there is no button beside an empty field', () => {
  expect(show(allowed, false).buttons()).toEqual([]);
});

test('the panel takes the place of the keyboard, and does not stand on it while it closes', async () => {
  const { view, panel } = show(allowed);
  const stage = view.element() as HTMLElement;
  const input = view.element().querySelector('.conversation-input')!;
  const bottom = () => input.getBoundingClientRect().bottom;
  const nextFrame = () => new Promise(requestAnimationFrame);
  for (let frame = 0; frame < 3; frame++) await nextFrame(); // the screen measures itself, and finds no keyboard
  stage.style.setProperty('--keyboard', '300px');
  // The bar stands on a keyboard of 300 px: 926 − 300 = 626. Once the panel is open, its lower
  // edge is expected at 926, where the keyboard was.
  expect(bottom()).toBe(626);
  panel.toggle();
  await expect.poll(bottom).toBe(926);
  await expect.poll(() => input.getBoundingClientRect().height).toBeGreaterThan(130);
  // The keyboard height is still set, so the bar is at the bottom because the open panel overrides
  // it, not because the value was reset.
  expect([bottom(), stage.style.getPropertyValue('--keyboard')]).toEqual([926, '300px']);
});
