import { ageFromNow } from '#core/age.ts';
import { delay } from '#core/delay.ts';
import { asTextOrNull, readJsonList } from '#core/json.ts';
import type { RoomId } from '#data/ids.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower } from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';

const ASKED_EVERY_MS = 15_000;

interface RemovedRoomsOptions {
  readonly session: Session;
  readonly gateway: Gateway;
  /** Server time in milliseconds since the epoch. */
  serverTime(): number;
  onRemoved(ids: RoomId[]): void;
}

/** Asks the service again and again which rooms it has removed, while somebody is signed in. */
export function followRemovedRooms(options: RemovedRoomsOptions): SessionFollower {
  return followSession(options.session, {
    onIn: ({ signal }) => poll(options, signal).catch(() => {}), // the person has signed out
  });
}

/** Each request covers the time since the last answer, so a lost answer loses nothing. */
async function poll(options: RemovedRoomsOptions, signal: AbortSignal): Promise<void> {
  const { gateway, serverTime, onRemoved } = options;
  let sinceAnswered = ageFromNow();
  for (;;) {
    await delay(ASKED_EVERY_MS, signal);
    const sinceAsked = ageFromNow();
    const params = { [wire.removedSince]: Math.floor(serverTime() - sinceAnswered()) };
    const call = { path: wire.removedRoomsPath, params, signal, timeoutMs: ASKED_EVERY_MS };
    const removed = await ask(gateway, call, (data) => readJsonList(data, asTextOrNull)).catch(() => null);
    if (signal.aborted || !removed) continue;
    sinceAnswered = sinceAsked;
    onRemoved(removed);
  }
}
