import type { Emitter } from '#core/emitter.ts';
import type { PrivateCalls } from './calls/private_calls.ts';
import type { writeDeployment } from './deployment.ts';
import type { Sessions } from './gateway/sessions.ts';
import type { LogService } from './log_service/log_service.ts';
import type { RealtimeServer } from './realtime/realtime_server.ts';
import type { RoomServer } from './rooms/room_server.ts';
import type { ObjectStorage } from './storage/object_storage.ts';
import type { Push, Switches } from './switches.ts';
import type { World } from './world/world.ts';

/** Stands in for every outside service, with a small world of people behind them. */
export interface Sandbox {
  /** The content of a deployment file that points to this sandbox. */
  readonly deployment: ReturnType<typeof writeDeployment>;
  /** Printed at the start: the accounts, how to sign in, and the port. */
  readonly notes: readonly string[];
  readonly world: World;
  readonly sessions: Sessions;
  readonly switches: Switches;
  /** The messages to push to single people. */
  readonly pushes: Emitter<Push>;
  readonly realtime: RealtimeServer;
  /** The server of live rooms. */
  readonly rooms: RoomServer;
  /** The private calls. */
  readonly calls: PrivateCalls;
  /** The uploaded files. */
  readonly storage: ObjectStorage;
  /** The application's reports. */
  readonly logs: LogService;
  /** The calls to the gateway that a correct application never sends. */
  readonly wrongCalls: string[];
  readonly log: boolean;
  release(): Promise<void>;
}
