import { Emitter, type Events } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { roomServerWire as wire } from '../wire.ts';
import type { RoomCursors, RoomPoll, RoomPollPage } from './room_poll.ts';
import type { RoomServer } from './room_server.ts';
import type { RoomFigures, RoomUpdate } from './room_update.ts';

const RESTART_MS = 2000;

/** A poll that runs elsewhere. */
export type RemotePoll = Pick<RoomPoll, 'start' | 'refresh' | 'release'>;

/** Makes a poll in a worker of its own; `died` is told when that has ended without having been released. */
export type OpenPoll = (page: RoomPollPage, died: () => void) => RemotePoll;

/**
 * Hears what happens in a room, from `start` until release. A worker does the work; when it dies, another
 * goes on where it was.
 */
export class RoomWorker {
  private readonly scope = new Scope();
  private readonly heard = new Emitter<RoomUpdate>();
  private readonly lastFigures = new ValueHolder<RoomFigures | null>(null);
  private cursors: RoomCursors = [];
  private poll: RemotePoll | undefined;
  private roomServer: RoomServer | undefined;

  /** Nothing is kept for later: whoever must hear all of it listens before `start`. */
  readonly updates: Events<RoomUpdate> = this.heard;
  readonly figures: ReadonlySignal<RoomFigures | null> = this.lastFigures;

  constructor(private readonly openPoll: OpenPoll) {
    this.scope.own(this.heard);
    this.scope.own(this.lastFigures);
  }

  /** The room's server, while the room is heard. */
  get server(): RoomServer | undefined {
    return this.scope.released ? undefined : this.roomServer;
  }

  start(server: RoomServer): void {
    if (this.scope.released || this.roomServer) return;
    this.roomServer = server;
    this.scope.own(() => void server.ask(wire.leavePath).catch(() => {})); // once nobody asks any more
    this.begin(server);
  }

  /** Asks for news at once: what the person has done should soon be seen. */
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
      heard: (update, cursors) => {
        this.cursors = cursors;
        if (update.figures) this.lastFigures.value = update.figures;
        this.heard.emit(update);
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
