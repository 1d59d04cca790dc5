import { type Age, ageFromNow } from '#core/age.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { roomServerWire as wire } from '../wire.ts';
import type { RoomCursors, RoomPoll, RoomPollPage } from './room_poll.ts';
import type { RoomServer } from './room_server.ts';
import type { RoomFigures, RoomUpdate } from './room_update.ts';

const RESTART_MS = 2000;
/** An update that comes this much later than it was due is late. */
const LATE_MS = 15_000;

/** A `RoomPoll` that runs in another thread. */
export type RemotePoll = Pick<RoomPoll, 'start' | 'refresh' | 'release'>;

/** Creates a poll in its own worker. Calls `died` when the worker ends without a release. */
export type OpenPoll = (page: RoomPollPage, died: () => void) => RemotePoll;

/**
 * Emits a room's updates from `start` until release. The polling runs in a worker; when that dies, a new one
 * continues from its cursors.
 */
export class RoomWorker {
  private readonly scope = new Scope();
  private readonly updatesEmitter = new Emitter<RoomUpdate>();
  private readonly figuresHolder = new ValueHolder<RoomFigures | null>(null);
  private cursors: RoomCursors = [];
  private sinceUpdate: Age | undefined;
  private nextUpdateInMs = 0;
  private poll: RemotePoll | undefined;
  private roomServer: RoomServer | undefined;

  /** Updates are not buffered: subscribe before `start` to get all of them. */
  readonly updates: Events<RoomUpdate> = this.updatesEmitter;
  readonly figures: ReadonlySignal<RoomFigures | null> = this.figuresHolder;

  constructor(private readonly openPoll: OpenPoll) {
    this.scope.own(this.updatesEmitter);
    this.scope.own(this.figuresHolder);
  }

  /** The room's server, once started. */
  get server(): RoomServer | undefined {
    return this.scope.released ? undefined : this.roomServer;
  }

  /** The time from the last update to the next one, in milliseconds. */
  get nextInMs(): number {
    return this.nextUpdateInMs;
  }

  start(server: RoomServer): void {
    if (this.scope.released || this.roomServer) return;
    this.roomServer = server;
    this.scope.own(() => void server.ask(wire.leavePath).catch(() => {})); // released last, so that no poll follows it
    this.begin(server);
  }

  /** Polls at once, so that the person soon sees the result of their own action. */
  refresh(): void {
    this.poll?.refresh();
  }

  release(): void {
    this.poll = undefined;
    this.scope.release();
  }

  private begin(server: RoomServer): void {
    const page: RoomPollPage = {
      ask: (path, query) => server.ask(path, query, this.scope.signal),
      onUpdate: (update, cursors, nextInMs) => {
        this.cursors = cursors;
        const late = (this.sinceUpdate?.() ?? 0) > this.nextUpdateInMs + LATE_MS;
        this.sinceUpdate = ageFromNow();
        this.nextUpdateInMs = nextInMs;
        if (update.figures) this.figuresHolder.value = update.figures;
        this.updatesEmitter.emit(late ? { ...update, late } : update);
      },
    };
    const poll = this.openPoll(page, () => {
      this.poll = undefined;
      this.scope.drop(poll);
      this.scope.after(RESTART_MS, () => this.begin(server));
    });
    this.poll = this.scope.own(poll);
    poll.start(this.cursors);
  }
}
