/*
 * Draws a `LayerHost` in a real browser, works it with clicks, keys and drags, and checks what a
 * person would meet: where the focus is, which element a tap reaches, what a gesture closes and
 * what a covered page keeps. The tests share `layers`, a new stack before each of them, and `show`
 * draws the ground page below it. Opening and closing are animated, so tests wait with `arrived`
 * and `gone` before they measure or tap. Several tests depend on the time between a change and a
 * tap, so their delays and the order of their steps are part of what they check.
 */
import type { ComponentChildren } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { delay } from '#core/delay.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { drag } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { Pressable } from '../controls/pressable.tsx';
import { DOUBLE_TAP_MS } from '../feedback/run_action.ts';
import { SEEN_MS } from './ignore_stray_taps.ts';
import { LayerHost } from './layer_host.tsx';
import { LayerStack } from './layer_stack.ts';
import { ToastHost } from './toast_host.tsx';
import { useLayers, useNestedLayers } from './use_layers.ts';
import { useOverlay } from './use_overlay.ts';
import { useSince } from './use_since.ts';
import { NOTICED_MS, useUnasked } from './use_unasked.ts';

let layers: LayerStack;
beforeEach(() => {
  layers = new LayerStack();
});
const show = (ground: ComponentChildren) => render(<LayerHost layers={layers}>{ground}</LayerHost>);
const button = (name: string) => page.getByRole('button', { name });
const boxOf = (testId: string) => page.getByTestId(testId).element().getBoundingClientRect();
/**
 * The middle in window coordinates, rounded to whole pixels: a box from 0 to 428 across gives 214.
 */
function middleOf(text: string) {
  const { left, right, top, bottom } = page.getByText(text).element().getBoundingClientRect();
  return [Math.round((left + right) / 2), Math.round((top + bottom) / 2)];
}
/** Waits until a layer has arrived, and returns its place. */
const arrived = () => expect.poll(() => layers.top?.entered.value).toBe(true);
/**
 * Waits for the text to leave the document, which comes later than `open` turning false, because a
 * closed layer still animates out.
 */
const gone = (name: string) => expect.poll(() => page.getByText(name).query()).toBeNull();

test('a dialog traps the focus and restores it when it closes', async () => {
  show(
    <button type="button" onClick={() => layers.dialog(() => <input aria-label="答案" />, { label: '问题' })}>
      问
    </button>,
  );
  await button('问').click();
  // The dialog itself takes the focus, not its first field. It needs a Tab to get to the input.
  await expect.element(page.getByRole('dialog')).toHaveFocus();
  expect(button('问').query()).toBeNull(); // out of reach for screen readers
  await userEvent.keyboard('{Tab}');
  await expect.element(page.getByLabelText('答案')).toHaveFocus();
  const field = page.getByLabelText('答案').element();
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }));
  await expect.element(page.getByRole('dialog')).toBeVisible(); // the key was for the input method
  await userEvent.keyboard('好{Escape}');
  await expect.element(button('问')).toHaveFocus();
  expect(document.querySelector(':focus-visible')).toBeNull(); // a tap opened the dialog, not the keyboard
});

test('the second tap of a double tap does not press what the first one has brought under the finger', async () => {
  const second = vi.fn();
  // Both buttons lie at the same place, so the second click of the double click lands on the new
  // page's button.
  const place = { position: 'absolute', inset: '100px 0 auto', height: 80 } as const;
  // Without any duration the new page stands in place at once, so no movement could keep the
  // second click away from its button.
  const open = () =>
    layers.push(
      () => (
        <button type="button" style={place} onClick={second}>
          拉黑
        </button>
      ),
      { transition: { away: {}, forwardMs: 0, reverseMs: 0 } },
    );
  show(
    <button type="button" style={place} onClick={open}>
      粉丝
    </button>,
  );
  await button('粉丝').dblClick();
  await arrived();
  // Two layers are the ground and one new page: the second click neither pressed the new button
  // nor opened another page.
  expect([layers.layers.value.length, second.mock.calls.length]).toEqual([2, 0]);
  // After this time a tap counts as one of its own, so the same button must work.
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
  await button('拉黑').click();
  expect(second).toHaveBeenCalledOnce();
});

/**
 * The button sets `pointerEvents` itself. A block that it merely inherits from the wrapper would
 * therefore not keep taps from it, yet the first tap has to pass through to the page.
 */
function Banner({ onPress }: { onPress: () => void }) {
  const element = useRef<HTMLDivElement>(null);
  useUnasked(element);
  return (
    <div ref={element} style={{ position: 'absolute', top: 0 }}>
      <button type="button" style={{ height: 80, pointerEvents: 'auto' }} onClick={onPress}>
        去看看
      </button>
    </div>
  );
}

test('a tap as a banner or dialog appears by itself is for what was there before', async () => {
  const taps: string[] = [];
  /** Taps at once: on a busy machine the browser's own input comes too late. */
  const tapNow = (text: string) => {
    const [x, y] = middleOf(text);
    // The topmost element that accepts pointers gets the click. While the banner lets taps
    // through, that is the button below it.
    (document.elementFromPoint(x!, y!) as HTMLElement).click();
  };
  // The button and the banner are both 80 pixels high and start at the top, so the middle of one
  // lies on the other.
  const ground = (banner?: ComponentChildren) => (
    <>
      <button type="button" style={{ height: 80 }} onClick={() => taps.push('发送')}>
        发送消息
      </button>
      {banner}
    </>
  );
  show(ground());
  show(ground(<Banner onPress={() => taps.push('横幅')} />));
  tapNow('去看看');
  // This click waits until the banner's button can be hit, in contrast to `tapNow`, which takes
  // whatever is there.
  await button('去看看').click();
  expect(taps).toEqual(['发送', '横幅']);
  show(ground());
  // Only timeouts are faked. Frames and animations go on, so the dialog can arrive fully while the
  // time after which it takes taps stands still until the test advances it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const opened = () => taps.push('灯会');
  void layers.dialog(
    () => (
      <button type="button" onClick={opened}>
        灯会
      </button>
    ),
    { label: '活动', unasked: true },
  );
  // Waits by frames, since a timeout would never fire here.
  while (!button('灯会').query()) await new Promise(requestAnimationFrame);
  tapNow('灯会');
  // Still the two taps from before: the dialog's button did not take this one.
  expect(taps).toHaveLength(2);
  await expect.poll(() => document.getAnimations()).toEqual([]); // the dialog is fully there
  // Away from the last tap, or it would be the second one of a double tap.
  await userEvent.click(page.getByText('发送消息'), { force: true, position: { x: 4, y: 76 } });
  // Until the dialog counts as noticed, the page around it goes on taking taps.
  expect(taps.at(-1)).toBe('发送');
  vi.advanceTimersByTime(NOTICED_MS);
  await button('灯会').click();
  expect(taps.at(-1)).toBe('灯会');
});

/**
 * Rows have the same height and are keyed by name. When one goes, the next moves to exactly the
 * place where the pointer still is.
 */
function Blocked() {
  const [names, setNames] = useState(['一', '二', '三']);
  return names.map((name) => (
    <button
      key={name}
      type="button"
      style={{ display: 'block', height: 60 }}
      onClick={() => setNames(names.filter((one) => one !== name))}
    >
      移出{name}
    </button>
  ));
}

test('a double tap removes one row, not also the next one that moves up', async () => {
  show(<Blocked />);
  await button('移出一').dblClick();
  expect(page.getByRole('button', { name: /移出/ }).elements()).toHaveLength(2);
});

/** Taps a place every half a second, at this many moments. */
async function tapsOn({ x, y }: { x: number; y: number }, times: number) {
  for (let tap = 0; tap < times; tap++) {
    // Aims at a point of the body and skips the checks for a target, so the tap goes to whatever
    // lies there at that moment, also to something disabled.
    await userEvent.click(document.body, { position: { x, y }, force: true });
    // The pause follows the last tap too: a call with one tap takes at least half a second, which
    // the callers count on.
    await delay(500);
  }
}

test('a button that commits ignores a tap at once after something else lay there, and no others', async () => {
  const pay = vi.fn();
  const shown = new ValueHolder<'room' | 'waiting' | 'pay'>('room');
  const style = { width: 200, height: 80 };
  // The keys differ, so the paying button is a new element in the same place, not the old one with
  // another label. While waiting, the old button stays but is disabled.
  const Door = () =>
    shown.value === 'pay' ? (
      <Pressable key="pay" label="付费进入" commits onPress={pay} style={style} />
    ) : (
      <Pressable key="room" label="房间" disabled={shown.value === 'waiting'} style={style} />
    );
  show(<Door />);
  const place = { x: 20, y: 20 };
  // What lay there before may be a working button or a disabled one. Taps meant for either must
  // not pay.
  for (const before of ['room', 'waiting'] as const) {
    pay.mockClear();
    shown.value = before;
    await tapsOn(place, 3);
    shown.value = 'pay';
    await tapsOn(place, 1);
    expect(pay).not.toHaveBeenCalled();
    await userEvent.keyboard('{Enter}');
    await expect.poll(() => pay.mock.calls.length).toBe(1); // a key means what has the focus
    // The tap above already took 500 ms, so the remainder brings the button's age to `SEEN_MS`,
    // from when on taps count.
    await delay(SEEN_MS - 500);
    await tapsOn(place, 2);
    // One press by the key and two by taps. The early tap is missing.
    expect(pay).toHaveBeenCalledTimes(3);
  }
  await button('付费进入').dblClick();
  // Three presses from the last round and both of the double click: once the button has been seen,
  // fast taps are not merged.
  await expect.poll(() => pay.mock.calls.length).toBe(5);
});

test('a tap that waited while the page stood still is for what lay there before', async () => {
  const pay = vi.fn();
  const open = new ValueHolder(false);
  const style = { width: 200, height: 80 };
  const Door = () =>
    open.value ? (
      <Pressable key="pay" label="付费进入" commits onPress={pay} style={style} />
    ) : (
      <Pressable key="room" label="房间" style={style} />
    );
  show(<Door />);
  await tapsOn({ x: 20, y: 20 }, 1);
  open.value = true;
  await expect.element(button('付费进入')).toBeVisible();
  // Taken before the page stands still. By this time the tap came just after the button appeared,
  // though it is handled more than 1.6 seconds later.
  const timeStamp = performance.now();
  // Keeps the thread busy on purpose, so that neither events nor timers can run.
  while (performance.now() < timeStamp + 1600);
  await delay(20); // timers may run before the tap that waits
  // A `detail` of 1 marks the click as one of a pointer. A click made by a key has 0.
  const finger = { clientX: 20, clientY: 20, detail: 1, bubbles: true };
  // The order in which a browser sends them: the finger lifts, then the click follows.
  for (const event of [new PointerEvent('pointerup', finger), new MouseEvent('click', finger)]) {
    button('付费进入')
      .element()
      .dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }));
  }
  // Without this wait the check below would pass even if the press had been accepted.
  await delay(100); // a press acts after the next frame
  expect(pay).not.toHaveBeenCalled();
});

test('a button that commits counts as seen from when its dialog has opened by itself, not from when that takes taps', async () => {
  const pay = vi.fn();
  show(<p>视频</p>);
  const offer = () => (
    <Pressable commits onPress={pay} style={{ width: 200, height: 80 }}>
      解锁
    </Pressable>
  );
  void layers.dialog(offer, { label: '还没有解锁', unasked: true });
  while (!button('解锁').query()) await new Promise(requestAnimationFrame);
  // The first tap comes about 350 ms before the button counts as seen. `tapsOn` then waits 500 ms,
  // so the second comes about 150 ms after. If the count began only when the dialog takes taps,
  // the second could be refused as well.
  await delay(SEEN_MS - 350);
  const [x, y] = middleOf('解锁');
  await tapsOn({ x: x!, y: y! }, 1); // lets the first tap through
  expect(pay).not.toHaveBeenCalled();
  await tapsOn({ x: x!, y: y! }, 1);
  expect(pay).toHaveBeenCalledOnce();
});

test('a button that commits ignores a tap beside it, which the browser moves to it', async () => {
  const pay = vi.fn();
  show(
    <div style={{ display: 'flex', gap: 60, padding: 40 }}>
      <Pressable label="付费进入" commits onPress={pay} style={{ width: 60, height: 60 }} />
    </div>,
  );
  const payment = button('付费进入').element();
  // The padding puts the button between 40 and 100 across. The finger lifts at 30, ten pixels
  // beside it, while the click says 41, just inside. The place of the finger has to decide.
  payment.dispatchEvent(new PointerEvent('pointerup', { clientX: 30, clientY: 70, bubbles: true }));
  payment.dispatchEvent(new MouseEvent('click', { clientX: 41, clientY: 70, detail: 1, bubbles: true }));
  expect(pay).not.toHaveBeenCalled();
  await button('付费进入').click();
  await expect.poll(() => pay.mock.calls.length).toBe(1);
});

test('what has just changed by itself ignores taps and keys for a moment', async () => {
  const pay = vi.fn();
  const price = new ValueHolder(20);
  const Pay = () => (
    <Pressable commits since={useSince(price.value)} onPress={() => pay(price.value)}>
      支付{price.value}
    </Pressable>
  );
  show(<Pay />);
  await button('支付20').click();
  await expect.poll(() => pay.mock.calls).toEqual([[20]]);
  price.value = 200;
  await expect.element(button('支付200')).toBeVisible();
  await button('支付200').click();
  // The key is refused here as well: the button kept the focus, but what it would do has changed
  // since.
  await userEvent.keyboard('{Enter}');
  // Leaves time for a press that is merely late, so the count below shows that the tap and the key
  // were both dropped.
  await delay(SEEN_MS);
  expect(pay).toHaveBeenCalledOnce();
  await button('支付200').click();
  await expect.poll(() => pay.mock.calls.length).toBe(2);
});

test('Enter presses a button once, however long it is held', async () => {
  const give = vi.fn();
  show(<Pressable onPress={give}>赠送</Pressable>);
  (button('赠送').element() as HTMLElement).focus();
  await delay(100); // the application listens to keys from its first frame on
  // Holds the key for five keydown events and then releases it. They make one press, and the next
  // Enter makes the second.
  await userEvent.keyboard('{Enter>5/}');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => give.mock.calls.length).toBe(2);
});

test('of small buttons that commit side by side, each can be pressed right after the other', async () => {
  const counts = ['10', '99'];
  const choose = vi.fn();
  show(
    counts.map((count) => (
      <Pressable
        key={count}
        label={count}
        commits
        onPress={() => choose(count)}
        style={{ width: 32, height: 30 }}
      />
    )),
  );
  // The second click follows at once and close to the first. It must neither pass for the rest of
  // a double tap nor go to the neighbour, so both values arrive in order.
  for (const count of counts) await button(count).click();
  await expect.poll(() => choose.mock.calls.flat()).toEqual(counts);
});

test('fast taps on the margin of a small button all count', async () => {
  const press = vi.fn();
  show(
    <div style={{ padding: 40 }}>
      <Pressable label="加一" onPress={press} style={{ width: 20, height: 20 }} />
    </div>,
  );
  // Eight pixels left of the button, outside its box of 20 pixels, hence `force`. The area that
  // takes taps is larger than what is drawn, and both clicks count.
  await button('加一').dblClick({ position: { x: -8, y: 10 }, force: true });
  await expect.poll(() => press.mock.calls.length).toBe(2);
});

/**
 * The content is drawn in the page beside its button and is no layer of its own, so opening it
 * leaves the stack as it is.
 */
function Drawer() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        更多
      </button>
      {open && <DrawerContent onClose={() => setOpen(false)} />}
    </>
  );
}

/**
 * Mounted only while the drawer is open, so the overlay lasts as long as this component. `onClose`
 * has to take it out of the tree.
 */
function DrawerContent({ onClose }: { onClose: () => void }) {
  const element = useRef<HTMLDivElement>(null);
  useOverlay(element, onClose);
  return (
    <div ref={element}>
      <button type="button">房间</button>
    </div>
  );
}

test('an overlay inside a page does the same', async () => {
  show(<Drawer />);
  await button('更多').click();
  await userEvent.keyboard('{Tab}');
  await expect.element(button('房间')).toHaveFocus();
  // The drawer has a single button. The next Tab must not leave for the page below, where the
  // opener is.
  await userEvent.keyboard('{Tab}');
  await expect.element(button('更多')).not.toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('更多')).toHaveFocus();
  expect(button('房间').query()).toBeNull();
  await userEvent.keyboard('{Escape}'); // pages stay
  // `takesEscape` is false for a page without an overlay, so the second Escape finds nothing to
  // close.
  expect(layers.layers.value).toHaveLength(1);

  // An overlay that opens below a sheet.
  const sheet = layers.open('sheet', () => <p>礼物</p>);
  await arrived();
  // A real click would meet the sheet, so the element is clicked directly. It is found by its text
  // because a lookup by role passes over what is out of reach.
  (page.getByText('更多').element() as HTMLElement).click();
  await expect.poll(() => page.getByText('房间').query()).not.toBeNull();
  sheet.close();
  // The drawer's element and its button have the same text, so the focus may be on either. It must
  // not go back to the button that opened the drawer.
  await expect.poll(() => document.activeElement?.textContent).toBe('房间');
});

test('Escape closes an overlay as soon as it is drawn: a busy page takes several keys at once', async () => {
  show(<Drawer />);
  const more = button('更多').element() as HTMLElement;
  // Observing starts before the click, as a promise runs its function at once. It resolves right
  // after the drawer enters the document, before the next frame. An overlay that began to listen
  // only after painting would miss the key.
  const drawn = new Promise((resolve) =>
    new MutationObserver(resolve).observe(more.parentElement!, { childList: true }),
  );
  more.click();
  await drawn;
  // Sent from the opener, which still has its place in the page, and bubbling, so that a listener
  // further up hears it.
  more.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  await expect.element(button('房间')).not.toBeInTheDocument();
});

test('the page has the focus when an overlay closes and what had it before is gone', async () => {
  show(<Drawer />);
  const more = button('更多').element() as HTMLElement;
  // Added by hand, outside what Preact draws, so the test can remove it while the drawer is open.
  const field = document.createElement('input');
  more.before(field);
  field.focus();
  // `click()` does not move the focus, so the field is still what the overlay would give it back
  // to.
  more.click();
  await userEvent.keyboard('{Tab}');
  await expect.element(button('房间')).toHaveFocus();
  field.remove();
  await userEvent.keyboard('{Escape}');
  // With the field gone, the focus goes to the page's own surface and does not fall back to the
  // body.
  await expect.poll(() => document.activeElement?.className).toBe('layer-surface');
});

test('a question that Back opens while the page is busy can be answered; the page stays blocked', async () => {
  const save = vi.fn();
  show(
    <button type="button" onClick={save}>
      保存
    </button>,
  );
  // Blocks the page until the returned function is called. The question opens during that time and
  // has to lie above the block.
  const unblock = layers.toasts.block();
  // Asks which element a finger would meet in the middle of the button. While the page is blocked,
  // that is part of the loading overlay.
  const blocked = async () => {
    const [x, y] = middleOf('保存');
    await expect.poll(() => document.elementFromPoint(x!, y!)?.closest('.loading-overlay')).toBeTruthy();
  };
  await blocked();
  const question = layers.open('dialog', () => (
    <button type="button" onClick={() => question.close()}>
      留下
    </button>
  ));
  await arrived();
  await button('留下').click();
  await gone('留下');
  // Answering the question must not lift the block, which ends only with `unblock`.
  await blocked();
  unblock();
  await button('保存').click();
  expect(save).toHaveBeenCalledOnce();
});

test('a tap beside a sheet closes it, unless it requires an answer', async () => {
  show('地面');
  const first = layers.open('sheet', () => <div style={{ height: 300 }}>面板</div>);
  const firm = layers.open('dialog', () => <div>请选择</div>, { closesByTouch: false });
  await arrived();
  // The sheet takes up the lowest 300 of 926 pixels, so this point lies beside both layers. The
  // dialog is on top and refuses to close, and the tap must not reach the sheet behind it either.
  await page.getByTestId('view').click({ position: { x: 200, y: 100 } });
  expect([first.open, firm.open]).toEqual([true, true]);
  firm.close();
  await gone('请选择');
  await page.getByTestId('view').click({ position: { x: 100, y: 100 } });
  // Checked without waiting: `open` turns false with the tap, while the panel is still on its way
  // out.
  expect(first.open).toBe(false);
  await gone('面板');

  const card = layers.open('sheet', () => <div style={{ height: 100, margin: '0 20px 80px' }}>名片</div>);
  await arrived();
  // The card ends 80 pixels above the bottom, at 846. A tap at 880 is inside the sheet's box but
  // beside the visible card, so it counts as outside.
  await page.getByTestId('view').click({ position: { x: 200, y: 880 } });
  expect(card.open, 'a tap on the margin of a card').toBe(false);
});

/**
 * Calls `onRender` while rendering, so the number of calls is the number of renders.
 */
function Draft({ onRender }: { onRender: () => void }) {
  onRender();
  return (
    <div data-testid="scroller" style={{ height: 400, overflow: 'auto' }}>
      <input aria-label="草稿" />
      <div style={{ height: 2000 }} />
    </div>
  );
}

test('a dialog that is larger than the window becomes as wide and scrolls from its top', async () => {
  show('地面');
  void layers.dialog(() => <div style={{ width: 600, height: 2000 }}>规则</div>, { label: '规则' });
  await arrived();
  const place = () => page.getByText('规则').element().getBoundingClientRect();
  const top = () => place().top;
  // The content asks for 600 pixels but gets the window's width, and it starts 24 pixels below the
  // top edge. Centring 2000 pixels would have put its beginning out of reach.
  expect([top(), place().left, place().width]).toEqual([24, 0, innerWidth]);
  // The finger moves up by 300 pixels. From 24 that would lead to about -276, so the limit of -100
  // leaves ample room.
  await (await drag({ x: 200, y: 600 }, { x: 200, y: 300 })).lift();
  await expect.poll(top).toBeLessThan(-100);
});

test('a covered page keeps its state', async () => {
  const renders = vi.fn();
  show(<Draft onRender={renders} />);
  await page.getByLabelText('草稿').fill('还没发');
  const scroller = page.getByTestId('scroller').element();
  scroller.scrollTop = 70;
  void layers.push(() => '下一页');
  await arrived();
  // False means that the browser does not draw the covered page, though its elements stay in the
  // document.
  expect(scroller.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true })).toBe(false);
  layers.back();
  await gone('下一页');
  await expect.element(page.getByLabelText('草稿')).toHaveValue('还没发');
  // Hiding the page with `display: none` would lose the scroll position, and drawing it anew would
  // raise the count of renders above 1.
  expect([scroller.scrollTop, renders.mock.calls.length]).toEqual([70, 1]);
});

test('the browser looks for changed styles again after each movement and each tap', async () => {
  show(<button type="button">按</button>);
  const around = document.querySelector('.layers')!;
  const look = vi.fn();
  const observer = new MutationObserver(look);
  // What counts is that the style attribute is written at all, whatever its value.
  observer.observe(around, { attributeFilter: ['style'] });
  for (const change of [
    () => void layers.push(() => '下一页'),
    () => layers.back(),
    () => button('按').click(),
  ]) {
    // Otherwise writes from the end of one movement would be counted for the next change.
    await new Promise((resolve) => setTimeout(resolve, 600)); // the last movement has ended
    look.mockClear();
    await change();
    await expect.poll(() => look.mock.calls.length).toBeGreaterThan(0);
  }
  observer.disconnect();
});

test('animations on a covered page are paused', async () => {
  show(<div data-testid="star" />);
  const star = page.getByTestId('star').element();
  // Repeats without end, so the animation can only be paused or running during the test, never
  // finished.
  const movement = star.animate(
    { opacity: [0, 1] },
    { duration: 1000, iterations: Number.POSITIVE_INFINITY },
  );
  void layers.push(() => '下一页');
  await expect.poll(() => movement.playState).toBe('paused');
  layers.back();
  await expect.poll(() => movement.playState).toBe('running');
});

test('an arriving page has the focus, and makes the one below inert', async () => {
  // With a minute for the way in, the new page is still arriving during the checks below.
  const transition = { away: { transform: 'translateX(100%)' }, forwardMs: 60_000, reverseMs: 0 };
  show(<button type="button">下面</button>);
  const below = page.getByText('下面').element();
  const { x, y } = below.getBoundingClientRect();
  expect(document.elementFromPoint(x + 1, y + 1)).toBe(below);
  void layers.push(() => <p>下一页</p>, { transition });
  await expect.element(page.getByText('下一页')).toBeInTheDocument();
  expect(document.activeElement?.textContent).toBe('下一页');
  // The arriving page still stands beside the window, so it does not cover this point. The button
  // is missed because its page is inert.
  expect(document.elementFromPoint(x + 1, y + 1)).not.toBe(below);
  expect(button('下面').query()).toBeNull();
  layers.back();
  await expect.element(button('下面')).toBeVisible();
  expect(document.elementFromPoint(x + 1, y + 1)).toBe(below); // though the other is still leaving
});

test('a sheet stands at the bottom, above an open keyboard', async () => {
  render(
    <div style={{ '--keyboard': '300px' }}>
      <LayerHost layers={layers} />
    </div>,
  );
  void layers.sheet(
    () => (
      <div data-testid="panel" style={{ height: 200 }}>
        <div data-testid="rest" style={{ height: 'calc(100% - var(--keyboard))' }} />
      </div>
    ),
    { label: '面板' },
  );
  await arrived();
  // The panel's lower edge lies on the keyboard, at 626 of 926 pixels, and its top 200 pixels
  // higher, at 426.
  expect(boxOf('panel')).toMatchObject({ left: 0, width: 428, top: 926 - 300 - 200, height: 200 });
  // Inside the sheet `--keyboard` has to be 0: 200 - 0 leaves 200. With the outer 300 the height
  // would be negative and end as 0.
  expect(boxOf('rest').height).toBe(200); // the room for the keyboard is not taken twice
});

test('a sheet can be pulled down, and returns when released too early', async () => {
  show('地面');
  const sheet = layers.open('sheet', () => <div data-testid="panel" style={{ height: 400 }} />);
  await arrived();
  // The sheet reaches from 526 to 926, so the finger starts 34 pixels below its upper edge.
  const pull = (distance: number) => drag({ x: 200, y: 560 }, { x: 200, y: 560 + distance });
  const short = await pull(100);
  expect(boxOf('panel').top).toBeCloseTo(626, 0);
  // A quick release may close the sheet even after a short way. Resting the finger first leaves
  // only the distance to decide.
  await new Promise((resolve) => setTimeout(resolve, 100)); // held, not flicked
  await short.lift();
  await expect.poll(() => boxOf('panel').top).toBe(526);
  expect(sheet.open).toBe(true);
  // 300 of the sheet's 400 pixels are enough to close it, whereas 100 were not.
  await (await pull(300)).lift();
  expect(sheet.open).toBe(false);
});

test('a sheet that Back closes during a pull still leaves', async () => {
  show('地面');
  layers.open('sheet', () => <div style={{ height: 400 }}>面板</div>);
  await arrived();
  const held = await drag({ x: 200, y: 560 }, { x: 200, y: 580 });
  layers.back();
  // Lifting after so short a pull would normally send the sheet back to its place. It is already
  // closed, so it must go on leaving.
  await held.lift();
  await gone('面板');
});

test('a page closes with a swipe from the left edge, unless Back would ask first', async () => {
  show('地面');
  void layers.push(() => '下一页');
  await arrived();
  const swipe = async () => (await drag({ x: 6, y: 400 }, { x: 360, y: 400 })).lift();
  const next = layers.top!;
  // A handler that does nothing still counts: `closesWithoutAsking` is false as long as there is
  // one, so the swipe has no effect until it is removed.
  const answered = next.onBack(() => {});
  await swipe();
  expect(next.open).toBe(true);
  answered();
  await swipe();
  await gone('下一页');
});

function Pages() {
  // The list is the first page of the inner stack. The details are pushed over it from the start,
  // so the sheet opens with two inner pages.
  const inner = useNestedLayers((stack) => void stack.push(() => <BackButton name="详情" />));
  return (
    <div style={{ position: 'relative', height: 500 }}>
      <LayerHost layers={inner}>
        <BackButton name="列表" />
      </LayerHost>
    </div>
  );
}

/**
 * Goes back in the stack it is drawn in, which inside the sheet is the inner one.
 */
function BackButton({ name }: { name: string }) {
  const around = useLayers();
  return (
    <button type="button" data-testid={name} style={{ height: '100%' }} onClick={() => around.back()}>
      {name}
    </button>
  );
}

test('a sheet can have its own pages, which stay inside it', async () => {
  show('地面');
  const sheet = layers.open('sheet', () => <Pages />);
  await arrived();
  // The sheet is as high as its content, 500 pixels, and so starts at 926 - 500 = 426. The inner
  // page fills that area and not the window.
  expect(boxOf('详情')).toMatchObject({ top: 426, height: 500 });
  await button('详情').click();
  await gone('详情');
  expect(sheet.open).toBe(true);
  // The inner stack has only its first page left, which stays. Back therefore passes on to the
  // sheet around it.
  await button('列表').click();
  expect(sheet.open).toBe(false);
});

test('keys scroll a page that has just opened, also after its bar was used; the wheel does beside the phone', async () => {
  show('地面');
  const lines = <div style={{ height: 3000 }}>很多行</div>;
  void layers.push(() => (
    <div style={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <button type="button">排序</button>
      <textarea aria-label="留言" />
      <div data-testid="list" style={{ flex: 1, overflow: 'auto' }}>
        {lines}
      </div>
    </div>
  ));
  await arrived();
  const list = page.getByTestId('list').element();
  // Nothing in the list was touched or focused before, yet the key has to find the part of the
  // page that scrolls.
  await userEvent.keyboard('{PageDown}');
  await expect.poll(() => list.scrollTop).toBeGreaterThan(500);
  await button('排序').click();
  await userEvent.keyboard('{End}');
  // The furthest that the list can scroll.
  const end = list.scrollHeight - list.clientHeight;
  await expect.poll(() => list.scrollTop).toBeCloseTo(end, 0);
  await userEvent.keyboard(' '); // presses the button
  await page.getByLabelText('留言').click();
  // In a text field the space belongs to the text and must not be taken for scrolling.
  await userEvent.keyboard('你 好');
  await expect.element(page.getByLabelText('留言')).toHaveValue('你 好');
  // Sent to the body, outside the list. It turns upwards because the list already stands at its
  // end.
  document.body.dispatchEvent(new WheelEvent('wheel', { deltaY: -200, bubbles: true }));
  expect(list.scrollTop).toBeCloseTo(end - 200, 0);
});

test('the focus returns to the page when the control that had it can no longer have it', async () => {
  const panel = (inert: boolean) => (
    <div inert={inert}>
      <button type="button" onClick={() => layers.open('dialog', () => '礼物说明')}>
        说明
      </button>
    </div>
  );
  show(panel(false));
  await button('说明').click();
  await arrived();
  // Drawn again while the dialog is open. The button is still in the document, but an inert
  // element cannot take the focus back.
  show(panel(true));
  layers.back();
  await gone('礼物说明');
  expect(document.activeElement?.className).toBe('layer-surface');
});

test('a toast disappears by itself and lets touches through', async () => {
  const tapped = vi.fn();
  show(
    <button type="button" style={{ width: 428, height: 926 }} onClick={tapped}>
      按
    </button>,
  );
  layers.toasts.show('已发送', 300);
  await expect.element(page.getByRole('status')).toMatchTextContent('已发送');
  // The middle of the view of 428 by 926 pixels. The click below aims at the same point and has to
  // reach the button under the toast.
  expect(middleOf('已发送')).toEqual([214, 463]);
  await page.getByTestId('view').click({ position: { x: 214, y: 463 } });
  expect(tapped).toHaveBeenCalledOnce();
  await gone('已发送');
});

function FollowButton() {
  const around = useLayers();
  return (
    <button type="button" onClick={() => around.toast('已关注')}>
      关注
    </button>
  );
}

test('a tab shows its own toasts', async () => {
  show(
    <div style={{ position: 'absolute', top: 0, left: 0, width: 200, height: 300 }}>
      <ToastHost>
        <FollowButton />
      </ToastHost>
    </div>,
  );
  await button('关注').click();
  await expect.element(page.getByText('已关注')).toBeVisible();
  // The middle of the tab of 200 by 300 pixels, not that of the whole view, which would be 214 and
  // 463.
  expect(middleOf('已关注')).toEqual([100, 150]);
});

test('a toast that comes below another page waits for the person, and one that they have seen does not come back', async () => {
  let tab = layers;
  // Hands the stack that is in force inside the `ToastHost` to the test, which shows its toasts
  // there.
  function Tab() {
    tab = useLayers();
    return null;
  }
  show(
    <ToastHost>
      <Tab />
    </ToastHost>,
  );
  tab.toasts.show('已关注', 1000);
  await expect.element(page.getByText('已关注')).toBeVisible();
  void layers.push(() => '资料');
  await arrived();
  await gone('已关注');
  tab.toasts.show('没有送出', 100);
  // Three times as long as the toast would stay. It is still there after Back, so its time must
  // not run while the page is covered.
  await delay(300);
  layers.back();
  await expect.element(page.getByText('没有送出')).toBeVisible();
  await gone('没有送出');
});
