/*
 * Renders `RemoteImage` with pictures held in data URLs and follows the class of its box through
 * loading, ready, fading and failed. The pictures already shown are remembered for the whole
 * module, so tests in this file share them: a source that must count as new gets its own fragment,
 * such as `#soon` or `#lost`.
 */
import { expect, test, vi } from 'vitest';
import { render } from '#testing/render.tsx';
import { RemoteImage } from './remote_image.tsx';

const red = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="8" height="4"/>')}`;
const box = (view: ReturnType<typeof render>) => view.element().querySelector('.remote-image') as HTMLElement;

test('a picture fades in if it comes late, and only the first time', async () => {
  const soon = render(<RemoteImage key="soon" src={`${red}#soon`} width={80} height={40} alt="封面" />);
  await expect.poll(() => box(soon).className).toBe('remote-image ready');
  // The first reading is the moment the picture was placed. With -1000 there, at least 1000 ms
  // seem to have passed when it arrives, over the limit of 100, so it fades.
  const clock = vi.spyOn(performance, 'now').mockReturnValueOnce(-1000); // the page itself is new
  const view = render(<RemoteImage key="late" src={red} width={80} height={40} alt="封面" />);
  await expect.poll(() => box(view).className).toBe('remote-image ready fading');
  clock.mockRestore();
  // The new key mounts a fresh component, so `ready` without `fading` comes from the remembered
  // source and not from state left over.
  render(<RemoteImage key="again" src={red} width={80} height={40} alt="封面" />);
  await expect.poll(() => box(view).className).toBe('remote-image ready');
  expect(box(view).getBoundingClientRect()).toMatchObject({ width: 80, height: 40 });
});

test.each([
  ['grey by default', undefined, 'linear-gradient'],
  ['none for a picture that lies over another', '', 'none'],
])('the background of a missing picture: %s', async (_, instead, ground) => {
  const view = render(<RemoteImage src="data:image/png,none" width={80} height={80} instead={instead} />);
  await expect.poll(() => box(view).className).toContain('failed');
  const { content, backgroundImage } = getComputedStyle(box(view), '::before');
  expect(content === 'none' ? 'none' : backgroundImage).toContain(ground);
});

test('the fallback of a missing picture has its size and accessible name', async () => {
  // 80 wide at a ratio of 2 gives the height of 40 expected below, with no picture there to set
  // it.
  const view = render(<RemoteImage src="data:image/png,none" width={80} ratio={2} alt="封面" instead="无" />);
  await expect.element(view.getByRole('img', { name: '封面' })).toMatchTextContent('无');
  expect(box(view).getBoundingClientRect().height).toBe(40);
  // Without a key this is the same component with a new source: the failure belongs to the old
  // source and must not stick to the new one.
  render(<RemoteImage src={red} width={80} ratio={2} alt="封面" />);
  await expect.poll(() => box(view).className).toContain('ready');
});

test('a picture that failed to load is requested again when the network comes back', async () => {
  const view = render(<RemoteImage key="lost" src={`${red}#lost`} width={80} height={40} />);
  // The picture itself is good, so the error is sent by hand and the second request can succeed.
  box(view).querySelector('img')!.dispatchEvent(new Event('error'));
  await expect.poll(() => box(view).className).toContain('failed');
  dispatchEvent(new Event('online'));
  await expect.poll(() => box(view).className).toContain('ready');
});
