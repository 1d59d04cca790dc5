/*
 * Runs `VideoView` and `VideoTextureView` in a browser page with real films, a real registry and
 * real decoding, which is why many conditions are polled with a long timeout. `openPlayers` builds
 * the surroundings: it returns the registry, the holders that a rendered view reads, and the two
 * signals with which a test hides the application or opens the small window. Many tests acquire
 * the player first, under the film's address, to get at its media; the view then receives the same
 * player, as the registry shares by key.
 */
import { expect, test, vi } from 'vitest';
import { SettingsProvider } from '#account/settings_provider.ts';
import { delay } from '#core/delay.ts';
import { Emitter } from '#core/emitter.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type LifecycleState, Platform } from '#platform/platform.ts';
import film from '#sandbox/media/files/videos/campfire.mp4?url';
import wideFilm from '#sandbox/media/files/videos/snow_cabin.mp4?url';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { LayerContext } from '#ui_kit/layers/use_layers.ts';
import { sharedPlayers } from './shared_players.ts';
import { texts } from './texts.ts';
import { usePreparedVideo } from './use_prepared_video.ts';
import type { VideoPlayer } from './video_player.ts';
import { VideoPlayerRegistry } from './video_player_registry.ts';
import { VideoTextureView } from './video_texture_view.tsx';
import { VideoView } from './video_view.tsx';

/**
 * Serves as both key and source, so that a player acquired by a test is the one the view finds
 * under the same address.
 */
const address = new URL(film, location.href).href;
/** Decoding takes longer on a busy machine. */
const patient = { timeout: 10_000 };
/**
 * A second host beside the view. It keeps the player alive after the view has gone, and as it
 * wants no sound, the view's own wish decides about muting.
 */
const here = { wantsVideo: true, wantsMuted: true };

function openPlayers() {
  const players = releaseAfterTest(sharedPlayers({ development: false, services: {} }, new Emitter()));
  const lifecycle = { state: new ValueHolder<LifecycleState>('resumed') };
  const pictureInPicture = { shown: new ValueHolder(false) };
  const usual = { pictureInPicture: false, feedLayout: null, autoplayOnWifi: true };
  // The platform and the settings provider hold only the fields set here, hence the casts; code
  // that reads another field of them gets undefined.
  const holders = releaseAfterTest(new HolderScope())
    .lend(VideoPlayerRegistry, players)
    .lend(Platform, { lifecycle, pictureInPicture } as unknown as Platform)
    .lend(SettingsProvider, { settings: new ValueHolder(usual) } as unknown as SettingsProvider);
  return { players, holders, state: lifecycle.state, smallWindow: pictureInPicture.shown };
}

test('plays a video until it is tapped, and shows its position', async () => {
  const { players, holders } = openPlayers();
  const { media } = players.acquire(here, address, address);
  media.element.loop = true; // keeps it from ending before the tap
  const view = render(
    <HolderProvider scope={holders}>
      <VideoView address={address} />
    </HolderProvider>,
  );
  await view.getByRole('button', { name: texts.pause }).click();
  await expect.element(view.getByRole('button', { name: texts.play }), patient).toBeVisible();

  const bar = view.getByRole('slider', { name: texts.position });
  // The film is paused now, so the position holds still: a seek to 2.7 s is reported as 2 and
  // written as 00:02. The text then goes to opacity 0 but stays in the document.
  await bar.fill('2.7');
  await expect.poll(() => media.position.value, patient).toBe(2);
  await expect.poll(() => view.getByText('00:02 / 00:04').element().style.opacity, patient).toBe('0');

  render(null);
  expect(media.element.isConnected).toBe(true); // another view still holds it
});

test('a video plays on in the small window after the person leaves the application, and waits without it', async () => {
  const { players, holders, state, smallWindow } = openPlayers();
  const { media } = players.acquire(here, address, address);
  media.element.loop = true;
  render(
    <HolderProvider scope={holders}>
      <VideoView address={address} />
    </HolderProvider>,
  );
  await expect.poll(() => media.playing.value, patient).toBe(true);
  // The order matters: a view is away when the application is hidden and no small window is shown.
  // Hiding first would make it away for a moment and could pause the film.
  smallWindow.value = true;
  state.value = 'hidden';
  // No event tells that nothing happened, so the test gives a wrong pause 100 ms to show itself.
  await delay(100);
  expect(media.element.paused).toBe(false);
  smallWindow.value = false;
  await expect.poll(() => media.element.paused).toBe(true);
  state.value = 'resumed';
  await expect.poll(() => media.element.paused).toBe(false);
});

test('a video that ends during a drag back does not go on to the next one', async () => {
  const { players, holders } = openPlayers();
  const { media } = players.acquire(here, address, address);
  const ended = vi.fn();
  const view = render(
    <HolderProvider scope={holders}>
      <VideoView address={address} onEnded={ended} />
    </HolderProvider>,
  );
  const bar = view.getByRole('slider', { name: texts.position });
  await expect.element(bar, patient).toBeVisible();
  const input = bar.element() as HTMLInputElement;
  const hold = (seconds: number) => {
    input.valueAsNumber = seconds;
    input.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const letGo = () => input.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  hold(3);
  await media.seek(media.duration.value - 0.2);
  await expect.poll(() => media.phase.value, patient).toBe('ended');
  hold(1);
  letGo();
  await expect.poll(() => media.playing.value, patient).toBe(true);
  // The end reached during the drag has gone unreported. Playing on from 1 s, the film ends a
  // second time, and that end is the one call counted below.
  expect(ended).not.toHaveBeenCalled();
  await expect.poll(() => ended.mock.calls.length, patient).toBe(1);
});

test('a double tap is reported as one and does not pause the video', async () => {
  const { players, holders } = openPlayers();
  const { media } = players.acquire(here, address, address);
  media.element.loop = true;
  const events: string[] = [];
  media.element.addEventListener('pause', () => events.push('paused'));
  const view = render(
    <HolderProvider scope={holders}>
      <VideoView address={address} onDoubleTap={() => events.push('double tap')} />
    </HolderProvider>,
  );
  await view.getByRole('button', { name: texts.pause }).dblClick();
  // One list takes both kinds of event, so a pause caused by the double tap would show up in it.
  // The exact list after the single tap also rules out a late one.
  expect(events).toEqual(['double tap']);
  await view.getByRole('button', { name: texts.pause }).click();
  await expect.poll(() => events, patient).toEqual(['double tap', 'paused']);
});

test('a landscape video that covers its place fills it; above the slider, a tap reaches what lies below', async () => {
  const { holders } = openPlayers();
  const address = new URL(wideFilm, location.href).href;
  const view = render(
    <HolderProvider scope={holders}>
      <VideoView address={address} covers />
    </HolderProvider>,
  );
  const bar = view.getByRole('slider', { name: texts.position });
  await expect.element(bar, patient).toBeVisible();
  const [place, picture] = ['.video-view', 'video'].map((name) =>
    document.querySelector(name)?.getBoundingClientRect(),
  );
  expect(picture).toEqual(place);
  const { top } = bar.element().getBoundingClientRect();
  // Finds what a tap 20 pixels above the slider would hit. The pause button there shows that
  // nothing laid over the picture catches the tap.
  const below = () => document.elementFromPoint(200, top - 20)?.closest('button')?.ariaLabel;
  await expect.poll(below, patient).toBe(texts.pause);
});

test('a prepared video waits unseen, starts at once where it is shown, and goes on where it was left', async () => {
  const { players, holders } = openPlayers();
  const made = vi.spyOn(players, 'acquire');
  const ended = vi.fn();
  const Page = ({ active }: { active: boolean }) => {
    usePreparedVideo(address);
    return active ? <VideoView address={address} onEnded={ended} /> : null;
  };
  const place = (active: boolean) =>
    render(
      <HolderProvider scope={holders}>
        <Page active={active} />
      </HolderProvider>,
    );
  place(false);
  // The hook acquires in an effect, after the render, so the first call has to be awaited. It is
  // the hook's own, since no view is mounted yet.
  await expect.poll(() => made.mock.results.length, patient).toBe(1);
  const { media } = made.mock.results[0]!.value as VideoPlayer;
  await expect.poll(() => media.phase.value, patient).toBe('ready');
  expect(media.element.paused).toBe(true);
  place(true);
  await expect.poll(() => media.playing.value, patient).toBe(true);
  expect(media.element.isConnected).toBe(true);
  await media.seek(2);
  // Only the hook's host is left, and it is `away`, so the registry pauses the player instead of
  // disposing of it, and the position survives.
  place(false);
  await expect.poll(() => media.element.paused).toBe(true);
  place(true);
  await expect.poll(() => media.playing.value, patient).toBe(true);
  expect(media.position.value).toBeGreaterThanOrEqual(2);

  await expect.poll(() => ended.mock.calls.length, patient).toBe(1);
  place(false);
  await delay(50);
  place(true);
  await expect.poll(() => media.playing.value, patient).toBe(true);
  // A film that has ended starts over; a position under 2 rules out both the earlier place and the
  // end. Coming back must not report the old end again either.
  expect(media.position.value).toBeLessThan(2);
  expect(ended).toHaveBeenCalledOnce();
  // Now the hook's host goes as well; without any host the player is disposed of, and its element
  // leaves the page.
  render(null);
  await expect.poll(() => media.element.isConnected).toBe(false);
});

test('a prepared video that fails while it plays is opened anew when the person tries again', async () => {
  const { holders } = openPlayers();
  const Page = () => {
    usePreparedVideo(address);
    return <VideoView address={address} />;
  };
  const view = render(
    <HolderProvider scope={holders}>
      <Page />
    </HolderProvider>,
  );
  const pause = view.getByRole('button', { name: texts.pause });
  await expect.element(pause, patient).toBeInTheDocument();
  // On this failure the hook gives up its hold. Without that, its host would keep the failed
  // player registered under the key, and the retry would be handed the same closed one.
  document.querySelector('video')!.dispatchEvent(new Event('error'));
  await view.getByRole('button', { name: '重新加载' }).click();
  await expect.element(pause, patient).toBeInTheDocument();
});

/** Shows the video on a page that another one covers, and returns the stack of both. */
async function showBelowPage(holders: HolderScope): Promise<LayerStack> {
  const stack = new LayerStack();
  // Taken before the push, while it is still the top layer; the view is then rendered in it with
  // the other page already above.
  const covered = stack.top as Layer;
  void stack.push(() => null);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerContext.Provider value={covered}>
        <VideoView address={address} />
      </LayerContext.Provider>
    </HolderProvider>,
  );
  await expect.element(view.getByRole('slider', { name: texts.position }), patient).toBeInTheDocument();
  return stack;
}

test('a video that loads after another page has covered it does not take that page’s sound', async () => {
  const { players, holders } = openPlayers();
  players.bringToFront('the other page');
  const stack = await showBelowPage(holders);
  expect(players.activeScope.value).toBe('the other page');
  // The other page's claim is never released. The view takes the sound because it makes its claim
  // later, and the last claim wins.
  stack.popRouteWithResult();
  await expect.poll(() => players.activeScope.value).toBe(address);
});

test('a prepared video that first appears below another page plays once that page has closed', async () => {
  const { players, holders } = openPlayers();
  const { media } = players.acquire({ ...here, away: true }, address, address);
  await expect.poll(() => media.phase.value, patient).toBe('ready');
  const stack = await showBelowPage(holders);
  await delay(50);
  expect(media.element.paused).toBe(true);
  stack.popRouteWithResult();
  await expect.poll(() => media.playing.value, patient).toBe(true);
});

test('reports that a video cannot be played, and tries again on request', async () => {
  const { players, holders } = openPlayers();
  const opened = vi.spyOn(players, 'acquire');
  const view = (broken: string) =>
    render(
      <HolderProvider scope={holders}>
        <VideoView address={broken} />
      </HolderProvider>,
    );
  // Text that is no valid URL fails before a player is asked for; the missing file below has a
  // valid address, so it gets a player, which then fails.
  await expect.element(view('no address').getByText(texts.failed), patient).toBeVisible();
  expect(opened).not.toHaveBeenCalled();
  const reload = view(new URL('/nothing.mp4', location.href).href).getByRole('button', { name: '重新加载' });
  await reload.click();
  await expect.poll(() => opened.mock.calls.length, patient).toBe(2);
  const [first, second] = opened.mock.results.map(({ value }) => value);
  expect(second).not.toBe(first); // the failed player would not load again
  await expect.element(reload, patient).toBeVisible();
});

test('of two views of one player the later one shows the picture; the player outlives it', async () => {
  const { players } = openPlayers();
  const player = players.acquire(here, address, address);
  const { media } = player;
  const places = (both: boolean) => (
    <>
      <div data-testid="list" style={{ width: 90, height: 160 }}>
        <VideoTextureView media={media} />
      </div>
      {both && (
        <div data-testid="page" style={{ width: 90, height: 160 }}>
          <VideoTextureView media={media} />
        </div>
      )}
    </>
  );
  const view = render(places(false));
  // Muted, because browsers commonly refuse to start a video with sound before the person has
  // touched the page.
  await player.resume({ muted: true });
  await expect.poll(() => media.playing.value, patient).toBe(true);
  render(places(true));
  expect(view.getByTestId('page').element().contains(media.element)).toBe(true);
  // Moves the element back to the older place, the last one left in its list. The position must
  // then go on growing, as a move must not stop playback.
  render(places(false));
  expect(view.getByTestId('list').element().contains(media.element)).toBe(true);
  const before = media.position.value;
  await expect.poll(() => media.position.value, patient).toBeGreaterThan(before);
  expect(media.playing.value).toBe(true);
});
