import { effect } from '@preact/signals-core';
import { ageFromNow } from '#core/age.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { InOrder, Replaced } from '#core/in_order.ts';
import { Scope } from '#core/scope.ts';
import { noteChange } from '#core/unanswered_changes.ts';
import type { holdWindowLock } from '#core/window_lock.ts';
import type { AppConfig } from '#data/app_config.ts';
import type { Platform } from '#platform/platform.ts';
import { buildClientText, headerText } from './client_text.ts';
import { Gateway, type GatewayCall, GatewayError } from './gateway.ts';
import { GatewayExchange } from './gateway_exchange.ts';
import type { AnswerDate } from './ntp_time_service.ts';
import { OriginManager } from './origin_manager.ts';
import { readReply } from './read_reply.ts';
import { RetryBudget } from './retry_budget.ts';
import { readServicePointFromConfig } from './service_point.ts';
import { ServiceResolver } from './service_resolver.ts';
import { texts } from './texts.ts';

/** The session whose token the calls carry. */
interface GatewaySession {
  token(): string | null;
  /** Called when the service rejects this token, with its reason. By now another person may have signed in. */
  sessionEnded(token: string, reason: string): void;
}

/** How this installation identifies itself; empty texts until known. */
interface ClientIdentity {
  deviceId(): string;
  clientInfo(): string;
}

interface GatewayOptions {
  readonly platform: Pick<Platform, 'http' | 'datagrams' | 'settings' | 'lifecycle' | 'connectivity'>;
  readonly config: Pick<AppConfig, 'services' | 'signing' | 'resolver' | 'development'>;
  readonly session: GatewaySession;
  readonly identity: ClientIdentity;
  readonly holdWindowLock: typeof holdWindowLock;
}

interface FailedCall {
  readonly path: string;
  readonly error: GatewayError;
}

/** The gateway client for real requests. Finds the addresses of the services and keeps them up to date. */
export class ServiceGateway extends Gateway {
  private readonly scope = new Scope();
  private readonly budget = new RetryBudget();
  private readonly inOrder: InOrder;
  private readonly failedEmitter = new Emitter<FailedCall>();
  private readonly origins: OriginManager;

  private readonly changedEmitter = new Emitter();
  private readonly datedEmitter = new Emitter<AnswerDate>();

  /** Emits before and after every call that may change something at the service: its answer may be late. */
  readonly changed: Events = this.changedEmitter;
  /** Emits the date of each answer. */
  readonly dated: Events<AnswerDate> = this.datedEmitter;
  /** Emits every failed call, for telemetry. */
  readonly failed: Events<FailedCall> = this.failedEmitter;

  constructor(private readonly options: GatewayOptions) {
    super();
    const { platform, config, identity } = options;
    this.inOrder = new InOrder(options.holdWindowLock);
    const { http, datagrams, settings, lifecycle, connectivity } = platform;
    const requested = new Map(
      Object.values(config.services).map((entry) => [entry.name, readServicePointFromConfig(entry)]),
    );
    this.origins = this.scope.own(new OriginManager(http, () => resolver.requestRefresh()));
    const resolver = this.scope.own(
      new ServiceResolver({
        http,
        datagrams,
        storage: settings,
        settings: config.resolver,
        development: config.development,
        requested,
        clientText: () => buildClientText(config.resolver.client, identity.deviceId(), identity.clientInfo()),
        onChange: (services) => this.origins.installServiceMap(services),
      }),
    );
    this.origins.installServiceMap(requested);
    void resolver.start();

    this.scope.own(
      effect(() => {
        if (connectivity.network.value !== 'none') this.origins.wakeProbes();
      }),
    );
    this.scope.own(connectivity.restored.listen(() => this.origins.wakeProbes()));
    this.scope.own(
      effect(() => {
        if (lifecycle.state.value === 'resumed') this.origins.wakeProbes();
      }),
    );
  }

  override async request<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T> {
    const { session } = this.options;
    const token = call.anonymous ? null : session.token();
    const { changes = [] } = call;
    const changing = call.changes ? changes.length > 0 : call.repeatable === false;
    const changed = () => changing && this.changedEmitter.emit();
    changed();
    try {
      const send = () => this.exchange(call, token, read);
      // Views show the latest of these ahead of all answers, so no list has to load again after them.
      if (call.replaces) return await this.inOrder.runLatest(changes, send, call.signal);
      const answer = this.inOrder.run(changes, send, call.signal);
      if (changes.length > 0) noteChange(answer);
      return await answer;
    } catch (cause) {
      const error = cause instanceof GatewayError ? cause : unexpectedError(cause, call);
      if (error.kind === 'signedOut' && token) session.sessionEnded(token, error.message);
      this.failedEmitter.emit({ path: call.path, error });
      throw error;
    } finally {
      changed();
    }
  }

  release(): void {
    this.scope.release();
    this.changedEmitter.release();
    this.datedEmitter.release();
    this.failedEmitter.release();
  }

  private async exchange<T>(call: GatewayCall, token: string | null, read: (data: unknown) => T): Promise<T> {
    const { identity, config, platform } = this.options;
    const age = ageFromNow();
    const reply = await new GatewayExchange(
      {
        http: platform.http,
        origins: this.origins,
        connectivity: platform.connectivity,
        budget: this.budget,
        signing: config.signing,
        clientInfo: headerText(identity.clientInfo()),
      },
      call,
      config.services[call.kind]!.name,
      token,
    ).reply();
    const result = readReply(reply, read);
    const time = Date.parse(reply.headers['date'] ?? '');
    // An answer to a GET may be an old one that a proxy has kept.
    if (time && call.method !== 'GET') this.datedEmitter.emit({ time, age: age() });
    return result;
  }
}

function unexpectedError(cause: unknown, { signal }: GatewayCall): GatewayError {
  const kind = signal?.aborted || cause instanceof Replaced ? 'cancelled' : 'unexpected';
  return new GatewayError(kind, texts[kind], 0, undefined, { cause });
}
