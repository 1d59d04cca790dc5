/*
 * Records what the callbacks of `useController` and `useEvents` do in arrays that the tests own.
 * Starting and listening happen some time after a render, so the tests poll for them.
 */
import { expect, test } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { render } from '#testing/render.tsx';
import { useController } from './use_controller.ts';
import { useEvents } from './use_events.ts';

function Profile({ id, told }: { id: string; told: string[] }) {
  useController(
    () => ({ start: () => told.push(`start ${id}`), release: () => told.push(`release ${id}`) }),
    [id],
  );
  return null;
}

function Listener({ events, heard }: { events: Emitter<string>; heard: string[] }) {
  useEvents(events, (event) => heard.push(event));
  return null;
}

test('a controller is released when its view leaves or its inputs change', async () => {
  const told: string[] = [];
  render(<Profile id="1" told={told} />);
  await expect.poll(() => told).toEqual(['start 1']);
  // An equal `id` keeps the memoized controller, although `make` is a new function, so this render
  // adds no entry.
  render(<Profile id="1" told={told} />);
  render(<Profile id="2" told={told} />);
  await expect.poll(() => told).toEqual(['start 1', 'release 1', 'start 2']);
  render(null);
  await expect.poll(() => told).toEqual(['start 1', 'release 1', 'start 2', 'release 2']);
});

test('a view listens to the latest emitter it was given', async () => {
  const heard: string[] = [];
  const [first, second] = [new Emitter<string>(), new Emitter<string>()];
  render(<Listener events={first} heard={heard} />);
  await expect.poll(() => first.listened).toBe(true);
  render(<Listener events={second} heard={heard} />);
  // A changed emitter reruns the effect, whose cleanup leaves the first one. Emitting before this
  // holds could reach no listener.
  await expect.poll(() => [first.listened, second.listened]).toEqual([false, true]);
  second.emit('b');
  expect(heard).toEqual(['b']);
});
