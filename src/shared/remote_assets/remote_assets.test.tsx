/*
 * Runs `AssetImage` with a real `RemoteAssetStore` on a fake gateway. The gateway serves the start
 * of a data address as the base address and the rest is used as the file name, so base plus name
 * is a loadable picture without a network.
 */
import { expect, test } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { AssetImage } from './asset_image.tsx';
import { RemoteAssetStore } from './remote_asset_store.ts';
import { assetRequests as wire } from './wire.ts';

const picture = 'data:image/gif;base64,R0lGODlhAQABAIAAAP///wAAACH5BAAAAAAALAAAAAABAAEAAAICRAEAOw==';

function open(gateway: FakeGateway) {
  const restored = new Emitter();
  // Only the video and download methods read the services, and showing a picture calls neither.
  const services = {} as ConstructorParameters<typeof RemoteAssetStore>[2];
  const holders = new HolderScope().provide(
    RemoteAssetStore,
    () => new RemoteAssetStore(gateway, restored, services),
  );
  releaseAfterTest(holders);
  // A new key mounts a new `AssetImage`, whose effect then asks the store for the base address
  // again.
  const place = (key: number) =>
    render(
      <HolderProvider scope={holders}>
        <AssetImage key={key} name={picture.slice(10)} width={40} height={20} alt="图" />
      </HolderProvider>,
    );
  return { restored, place };
}

test('a picture keeps its size until the base address is known', async () => {
  const gateway = new FakeGateway({ [wire.basePath]: { [wire.baseUrl]: picture.slice(0, 10) } });
  // The store requests the address in its constructor, so the hold has to be in place before the
  // picture is rendered.
  const held = gateway.hold(wire.basePath);
  const view = open(gateway).place(1);
  const size = () => {
    const { width, height } = view.element().firstElementChild!.getBoundingClientRect();
    return [width, height, view.element().querySelector('img')?.getAttribute('src')];
  };
  expect(size()).toEqual([40, 20, undefined]);
  held.release();
  await expect.poll(size).toEqual([40, 20, picture]);
  const ground = getComputedStyle(view.element().querySelector('.remote-image')!, '::before');
  expect(ground.content, 'a grey box over the video').toBe('none');
});

test('the base address is requested again after a failure and when the connection returns', async () => {
  const gateway = new FakeGateway({ [wire.basePath]: new Error('no network') });
  const { restored, place } = open(gateway);
  const view = place(1);
  await expect.poll(() => gateway.callsOf(wire.basePath)).toHaveLength(1);
  gateway.answer(wire.basePath, { [wire.baseUrl]: picture.slice(0, 10) });
  // The first picture stays empty after the failure, as its effect runs again only for another
  // store.
  expect(view.element().querySelector('img')).toBeNull();
  // The failed promise was dropped by the store, so this second picture causes the second request.
  place(2);
  await expect.poll(() => view.element().querySelector('img')?.src).toBe(picture);
  expect(gateway.callsOf(wire.basePath)).toHaveLength(2);

  // This time an address is already known: the third request fails, the store falls back to the
  // earlier promise, and a new picture still loads.
  gateway.answer(wire.basePath, new Error('no network'));
  restored.emit();
  expect(gateway.callsOf(wire.basePath)).toHaveLength(3);
  const later = place(3);
  await expect.poll(() => later.element().querySelector('img')?.src).toBe(picture);
});
