import { Emitter } from '#core/emitter.ts';
import type { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readAppConfig } from '#data/app_config.ts';
import { NodeDatagrams } from '#host/datagrams.ts';
import { ServiceGateway } from '#net/service_gateway.ts';
import type { LifecycleState, NetworkKind } from '#platform/platform.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import type { Person } from '#sandbox/world/people.ts';
import { fakeHeldLocks } from './fake_window_locks.ts';
import { openHttpClient } from './http_client.ts';

/** Creates the real gateway client, signed in to a running sandbox as one of its people. */
export function openSandboxGateway(
  scope: Scope,
  sandbox: Sandbox,
  person: Person,
  token = sandbox.sessions.open(person),
): ServiceGateway {
  // Arguments are evaluated first, so the scope owns the HTTP client before the gateway. Each
  // gateway gets its own lock table and never waits for another's locks.
  return scope.own(
    new ServiceGateway({
      platform: {
        http: openHttpClient(scope),
        datagrams: new NodeDatagrams(),
        settings: { load: async () => new Map(), write: async () => {} },
        lifecycle: { state: new ValueHolder<LifecycleState>('resumed') },
        connectivity: { network: new ValueHolder<NetworkKind>('wifi'), restored: new Emitter() },
      },
      config: readAppConfig(sandbox.deployment),
      session: { token: () => token, sessionEnded: () => {} },
      identity: { deviceId: () => 'test', clientInfo: () => '' },
      holdWindowLock: fakeHeldLocks(),
    }),
  );
}
