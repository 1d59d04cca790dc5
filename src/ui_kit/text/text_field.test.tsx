/*
 * Drives `TextField` and `TextLengthCounter` through real clicks and keys, and through events made
 * by hand where a composition or a caret position must be exact. Most tests bind a `ValueHolder`
 * and compare it with what the input shows, as text flows both ways between them. The others
 * follow focus, the enter key and the document's selection.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { TextField, TextLengthCounter } from './text_field.tsx';

test('typing writes the holder, up to the limit in visible characters', async () => {
  const name = new ValueHolder('');
  const view = render(<TextField label="名字" value={name} limit={4} />);
  const field = view.getByRole('textbox', { name: '名字' });
  // The family and the flag are several code points each but count as one character, so they fill
  // places three and four and 再来 is cut.
  await field.fill('小雨👨‍👩‍👧🇨🇳再来');
  expect(name.value).toBe('小雨👨‍👩‍👧🇨🇳');
  name.value = '阿明';
  await expect.element(field).toHaveValue('阿明');
});

test('a limit in units never cuts a character in two, and the counter stays within it', async () => {
  const title = new ValueHolder('');
  const counter = <TextLengthCounter text={title} limit={6} />;
  const view = render(<TextField label="标题" value={title} limit={6} limitsUnits trailing={counter} />);
  // Three characters and one emoji of two units make 5. The second emoji would make 7, so it is
  // dropped whole and one unit stays free.
  await view.getByRole('textbox').fill('小雨天🌧🌧');
  expect(title.value).toBe('小雨天🌧');
  await expect.element(view).toMatchTextContent('5/6');
});

// In the first row 8 + 3 units exceed 10 by one, so only `c` is lost. In the second, 9 units leave
// room for one, too little for the emoji.
test.each([
  ['abc', '一二三四五六七八', '一二三ab四五六七八'],
  ['🌧', '一二三四五六七八九', '一二三四五六七八九'], // has two units
])('of %s, only what fits is taken; the text around it stays', async (typed, text, expected) => {
  const value = new ValueHolder(text);
  const view = render(<TextField label="简介" value={value} limit={10} limitsUnits />);
  const input = view.getByRole('textbox').element() as HTMLInputElement;
  input.focus();
  input.setSelectionRange(3, 3);
  // Inserts at the caret and fires an input event; assigning `value` would do neither.
  document.execCommand('insertText', false, typed);
  // The caret belongs after what was taken: 3 + 10 - 8 = 5 in the first row, still 3 in the
  // second.
  expect([value.value, input.selectionStart]).toEqual([expected, 3 + expected.length - text.length]);
});

test('text that an input method is still composing is neither cut nor submitted', () => {
  const name = new ValueHolder('');
  const onSubmit = vi.fn();
  const view = render(<TextField label="名字" value={name} limit={2} onSubmit={onSubmit} />);
  const input = view.getByRole('textbox').element() as HTMLInputElement;
  input.value = 'xiaoyu';
  // While composing, the six letters reach the holder uncut despite the limit of 2.
  input.dispatchEvent(new InputEvent('input', { bubbles: true, isComposing: true }));
  expect(input.value).toBe('xiaoyu');
  input.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, key: 'Enter', isComposing: true }));
  expect(onSubmit).not.toHaveBeenCalled();
  input.value = '小雨天';
  // The end of the composition applies the limit. No earlier event recorded a caret, so the whole
  // text counts as inserted and is cut from its end.
  input.dispatchEvent(new CompositionEvent('compositionend', { bubbles: true }));
  expect(name.value).toBe('小雨');
});

test('the clear button empties the field and keeps the focus', async () => {
  const text = new ValueHolder('晚安');
  const [onInput, onBlur] = [vi.fn(), vi.fn()];
  const view = render(<TextField label="搜索" value={text} clearable onInput={onInput} onBlur={onBlur} />);
  await view.getByRole('textbox').click();
  await view.getByRole('button', { name: '清除' }).click();
  expect([text.value, onInput.mock.lastCall]).toEqual(['', ['']]);
  expect(document.activeElement).toBe(view.getByRole('textbox').element());
  // Focusing the field again afterwards would not be enough: the press itself must not blur it.
  expect(onBlur).not.toHaveBeenCalled();
});

test('a press on the label keeps the focus, a press outside the field removes it', async () => {
  const onBlur = vi.fn();
  const view = render(
    <>
      <TextField label="名字" labelWidth={60} value="" onBlur={onBlur} />
      <p>外面</p>
    </>,
  );
  await view.getByRole('textbox').click();
  // The label's text is neither input nor button, so `keepFocus` prevents the press from moving
  // the focus.
  await view.getByText('名字').click();
  expect(onBlur).not.toHaveBeenCalled();
  await view.getByText('外面').click();
  expect(onBlur).toHaveBeenCalledOnce();
});

test('hidden text can be revealed, and the enter key submits', async () => {
  const onSubmit = vi.fn();
  const view = render(<TextField label="密码" value="abcdef" hidden onSubmit={onSubmit} />);
  // Without `exact`, the name would also match the button 显示密码, which contains it.
  const field = view.getByLabelText('密码', { exact: true });
  await expect.element(field).toHaveAttribute('type', 'password');
  await view.getByRole('button', { name: '显示密码' }).click();
  await expect.element(field).toHaveAttribute('type', 'text');
  await field.click();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalledOnce();
});

test('the length counter does not limit the text', async () => {
  const text = new ValueHolder('');
  const view = render(<TextLengthCounter text={text} />);
  await expect.element(view).toMatchTextContent('0/140');
  text.value = '字'.repeat(150);
  await expect.element(view).toMatchTextContent('150/140');
});

test('no caret stays behind once nobody types', async () => {
  const view = render(
    <>
      <TextField label="名字" value="小雨" />
      <TextField label="简介" value="你好" />
      <button type="button">保存</button>
      <p class="selectable">可以选择的文字</p>
    </>,
  );
  const name = view.getByLabelText('名字').element() as HTMLInputElement;
  await view.getByLabelText('名字').click();
  name.setSelectionRange(1, 1);
  await view.getByRole('button', { name: '保存' }).click();
  expect(getSelection()!.type).toBe('None');
  name.focus();
  // The field remembers its own caret position, so focus brings it back at 1 although the
  // document's selection was emptied.
  expect([getSelection()!.type, name.selectionStart]).toEqual(['Caret', 1]);
  await view.getByLabelText('简介').click();
  expect(getSelection()!.type).toBe('Caret');
  await view.getByText('可以选择的文字').click();
  // A plain click on selectable text must leave no caret, while the double click below must keep
  // its range.
  expect(getSelection()!.type).toBe('None');
  await view.getByText('可以选择的文字').dblClick();
  expect(getSelection()!.type).toBe('Range');
  name.focus();
  // Removes the field while it has the focus, so its caret has to go without a press elsewhere.
  render(null);
  expect(getSelection()!.type).toBe('None');
});
