/*
 * Runs the real room state against fakes and records what it does. Requests to the room server
 * land in `asked` and get the current `answer`; opening the poll stores the page that `receive`
 * later feeds, and calls on the poll are noted in `commands`. Room, gateway and session are shared
 * with the test, which can change them midway.
 */
import type { ReadonlySignal } from '#core/value_holder.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import { roomDetailWire } from '#data/rooms/wire.ts';
import type { RoomPollPage } from '#live_room/connection/room_poll.ts';
import type { RoomUpdate } from '#live_room/connection/room_update.ts';
import { RoomStateHolder } from '#live_room/state/room_state_holder.ts';
import { roomServerWire, roomRequests as wire } from '#live_room/wire.ts';
import type { HttpRequest } from '#platform/platform.ts';
import { FakeGateway } from './fake_gateway.ts';
import { FakeSession } from './fake_session.ts';

/**
 * A live room for tests, with person '1' in the room of host '7'. The test supplies the worker's messages:
 *
 *     const test = new TestRoom();
 *     test.room.start();
 *     test.receive({ onAir: false });
 */
export class TestRoom {
  readonly gateway = new FakeGateway({
    [wire.detailPath]: {
      [profileWire.userId]: '7',
      [roomDetailWire.roomId]: '9001',
      [roomDetailWire.host]: 'rooms.example',
    },
    [wire.entryPath]: {},
    [wire.callOfferPath]: {},
    [wire.offerPath]: {},
    [wire.contestPath]: {},
    [wire.modesPath]: [],
    [wire.eventsPath]: {},
  });
  readonly session = new FakeSession('1');
  /** The requests to the room server, and its answer to all of them. */
  readonly asked: HttpRequest[] = [];
  /**
   * Read anew for each request, so a test can replace it between two of them. An `Error` makes the
   * request fail instead of answering.
   */
  answer: object | Error = { [roomServerWire.status]: roomServerWire.ok };
  /** The rooms that were removed from the lists. */
  readonly gone: string[] = [];
  /** The commands sent to the worker. */
  readonly commands: string[] = [];
  readonly room: RoomStateHolder;
  private worker: RoomPollPage | undefined;

  /**
   * `host` also applies to everyone found by the default `lookUp`, and as it is spread last, an
   * `id` in it would replace the requested one.
   */
  constructor(
    host: Partial<UserProfile> = {},
    readonly lookUp = async (id: string): Promise<UserProfile> => newUserProfile({ id, ...host }),
    more: { isCall?: boolean; admitted?: ReadonlySignal<true | null> } = {},
  ) {
    // Field initializers run before this body, so the gateway and session already exist here.
    this.room = new RoomStateHolder('9001', newUserProfile({ id: '7', ...host }), {
      ...more,
      gateway: this.gateway,
      session: this.session,
      profiles: { lookupCachedOrLoad: lookUp },
      relations: { current: (profile) => profile },
      rooms: { removeItemById: (id) => this.gone.push(id) },
      wallet: { sendGift: async () => {} },
      config: { development: false, services: {} },
      deviceId: () => 'phone',
      http: {
        send: async (request) => {
          this.asked.push(request);
          if (this.answer instanceof Error) throw this.answer;
          return {
            status: 200,
            headers: {},
            body: new Uint8Array(),
            // Only `text()` carries the answer, as `body` stays empty. It is serialized when read,
            // not when sent.
            text: () => JSON.stringify(this.answer),
          };
        },
      },
      // Keeps the page for `receive`. Releasing the poll only adds a command, so `started` stays
      // true afterwards.
      openPoll: (page) => {
        this.worker = page;
        return {
          start: () => this.commands.push('start'),
          refresh: () => this.commands.push('refresh'),
          release: () => this.commands.push('release'),
        };
      },
    });
  }

  /** Whether the worker has started. */
  get started(): boolean {
    return this.worker !== undefined;
  }

  /**
   * Does nothing until the room has opened its poll, so an update sent too early is lost without
   * an error.
   */
  readonly receive = (update: RoomUpdate): void => this.worker?.onUpdate(update, [1], 2000);
}
