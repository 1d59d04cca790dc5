import type { Events } from './emitter.ts';

let changes = 0;

/** Tells the application's other windows when this one has changed something at the service, and hears of their changes. */
export function shareChanges(changed: Events): void {
  const channel = new BroadcastChannel('changes');
  changed.listen(() => channel.postMessage(null));
  channel.onmessage = () => {
    changes++;
  };
}

/** Returns a function that tells whether another window has changed something since this call. */
export function watchOtherWindows(): () => boolean {
  const before = changes;
  return () => changes !== before;
}
