/*
 * Exercises the page's device classes by sending browser events by hand and replacing browser
 * properties and methods with spies. The tests share one document, and the classes keep their
 * listeners on `window` and `document`, so the tests take away their own elements and spies.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import {
  PageConnectivity,
  PageGallery,
  PageLauncher,
  PageLifecycle,
  PagePictureInPicture,
} from './page_device.ts';

test('a page is either shown or hidden', () => {
  const shown = vi.spyOn(document, 'visibilityState', 'get');
  const { state } = new PageLifecycle();
  const seen: string[] = [];
  const stop = state.subscribe((value) => void seen.push(value));
  const happens = (on: EventTarget, event: string, visibility: DocumentVisibilityState) => {
    shown.mockReturnValue(visibility);
    on.dispatchEvent(new Event(event));
  };
  happens(window, 'blur', 'visible'); // the focus moved to another window or to a frame in this page
  happens(document, 'visibilitychange', 'hidden');
  happens(window, 'focus', 'visible');
  happens(window, 'pagehide', 'visible');
  happens(window, 'pageshow', 'visible');
  stop();
  shown.mockRestore();
  // The first entry is the value at the time of subscribing; `blur` adds none. The second 'hidden'
  // comes from `pagehide`, although the document still counts as visible then.
  expect(seen).toEqual(['resumed', 'hidden', 'resumed', 'hidden', 'resumed']);
});

test('tells when the network returns; a host answer from a moment without one counts only until the next look', async () => {
  const returned = new Emitter();
  let kind = 'none';
  const connectivity = new PageConnectivity({ returned, call: async () => kind } as never);
  const restored = vi.fn();
  const stop = connectivity.restored.listen(restored);
  const look = async () => {
    returned.emit();
    await Promise.resolve();
  };
  await look();
  expect(connectivity.network.value).toBe('unknown'); // the browser reports a network
  kind = 'wifi';
  await look();
  // Polls because the value follows the host's answer a few promise steps later.
  await expect.poll(() => connectivity.network.value).toBe('wifi');
  // One for each return of the host. Going offline adds none, and `online` brings the third.
  expect(restored).toHaveBeenCalledTimes(2);
  dispatchEvent(new Event('offline'));
  expect(restored).toHaveBeenCalledTimes(2);
  dispatchEvent(new Event('online'));
  expect(restored).toHaveBeenCalledTimes(3);
  stop();
});

test('opens only web addresses, and gives the new tab no reference to the application', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  const tapped = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  const launcher = new PageLauncher();
  expect(await launcher.open('javascript:alert(1)')).toBe(false);
  expect(await launcher.open('https://a.example/')).toBe(true);
  tapped.mockReturnValue(false);
  expect(await launcher.open('https://b.example/')).toBe(false); // a browser would block it
  // Neither refused address got as far as `window.open`.
  expect(open.mock.calls).toEqual([['https://a.example/', '_blank', 'noopener']]);
  vi.restoreAllMocks();
});

test('a file input stays in the document until the person has chosen', async () => {
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  // A real click would open the file dialog; the test sends the event that ends the choice itself.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockReturnValue();
  const file = new File(['x'], 'a.png');
  for (const chosen of [file, null]) {
    const picked = new PageGallery().pick('image');
    // `pick` runs up to its first `await` at once, so the input is already in the document.
    const input = document.querySelector<HTMLInputElement>('input[type=file]')!;
    // `files` accepts no plain array by assignment, so a property on the input itself hides the
    // inherited one.
    if (chosen) Object.defineProperty(input, 'files', { value: [chosen] });
    input.dispatchEvent(new Event(chosen ? 'change' : 'cancel'));
    expect(await picked).toBe(chosen);
    expect(input.isConnected).toBe(false);
  }
  vi.restoreAllMocks();
});

test('the small window continues with the next video after its own has left the page', async () => {
  const window = new PagePictureInPicture();
  const addVideo = () => {
    const video = document.body.appendChild(document.createElement('video'));
    const happens = (event: string) => video.dispatchEvent(new Event(event, { bubbles: true }));
    // Acts as the browser does once the small window shows the video. The event bubbles to
    // `document`, where `show` records the video.
    const asked = vi.fn(async () => void happens('enterpictureinpicture'));
    video.requestPictureInPicture = asked as never;
    return { video, happens, asked };
  };
  const [first, second, third] = [addVideo(), addVideo(), addVideo()];
  first.happens('enterpictureinpicture');
  // The first video is still in the page, so another one that starts playing must not take its
  // window.
  second.happens('playing');
  expect(second.asked).not.toHaveBeenCalled();
  first.video.remove();
  second.happens('playing');
  // The leave event of the first video arrives late. Its listener finds the second video in
  // `inWindow` and does nothing, so `shown` stays true.
  first.happens('leavepictureinpicture');
  expect([second.asked.mock.calls.length, window.shown.value]).toEqual([1, true]);

  second.video.remove();
  second.happens('leavepictureinpicture'); // the person closed it
  // With `inWindow` empty there is nothing to continue, so a window that the person closed does
  // not come back.
  third.happens('playing');
  expect([third.asked.mock.calls.length, window.shown.value]).toEqual([0, false]);
  third.video.remove();
});

test('without automatic picture-in-picture, the browser lays no button of its own over a video', () => {
  // Has to come before the constructor, which reads the property once and then decides whether to
  // listen for `loadedmetadata`.
  vi.spyOn(document, 'pictureInPictureEnabled', 'get').mockReturnValue(false);
  new PagePictureInPicture();
  vi.restoreAllMocks();
  const video = document.body.appendChild(document.createElement('video'));
  // This event does not bubble, so a listener on `document` gets it only in the capture phase.
  video.dispatchEvent(new Event('loadedmetadata'));
  expect(video.disablePictureInPicture).toBe(true);
  video.remove();
});
