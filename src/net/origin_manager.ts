import type { HttpClient } from '#platform/platform.ts';
import { type Endpoint, endpointsOf, type Origin, originKey } from './endpoint.ts';
import { EndpointPool } from './endpoint_pool.ts';
import { OriginProbe } from './origin_probe.ts';
import type { ServiceMap } from './service_point.ts';

interface Tracked {
  readonly origin: Origin;
  endpoints: readonly Endpoint[];
  /** While true, its failed endpoints stay out of the pool until it answers a probe. */
  bad: boolean;
  probe?: OriginProbe;
}

/** Tracks the addresses of all services and which of them work. */
export class OriginManager {
  readonly pool: EndpointPool;
  private readonly origins = new Map<string, Tracked>();

  constructor(
    private readonly http: HttpClient,
    onServiceEmptied: (serviceName: string) => void,
  ) {
    this.pool = new EndpointPool(onServiceEmptied);
  }

  /** Replaces all service points. Keeps the known state of each origin. */
  installServiceMap(services: ServiceMap): void {
    const byOrigin = new Map<string, Endpoint[]>();
    for (const endpoint of endpointsOf(services)) {
      const key = originKey(endpoint.origin);
      byOrigin.set(key, [...(byOrigin.get(key) ?? []), endpoint]);
    }
    for (const [key, { probe }] of this.origins) {
      if (byOrigin.has(key)) continue;
      this.origins.delete(key);
      probe?.release();
    }
    for (const [key, endpoints] of byOrigin) {
      const known = this.origins.get(key);
      if (known) known.endpoints = endpoints;
      else this.origins.set(key, { origin: endpoints[0]!.origin, endpoints, bad: false });
    }
    for (const tracked of this.origins.values()) this.probeOriginHealth(tracked);
    this.pool.updatePool(
      [...this.origins.values()].filter(({ bad }) => !bad).flatMap(({ endpoints }) => endpoints),
    );
  }

  /** Removes an endpoint that did not reply from the pool until its origin answers a probe. */
  reportEndpointFailure(endpoint: Endpoint): void {
    const tracked = this.origins.get(originKey(endpoint.origin));
    if (!tracked) return;
    tracked.bad = true;
    this.pool.removePoolEndpoint(endpoint);
    tracked.probe?.wake();
    this.probeOriginHealth(tracked);
  }

  /** Ends the pauses of all probes, so that they try again at once. */
  wakeProbes(): void {
    for (const { probe } of this.origins.values()) probe?.wake();
  }

  release(): void {
    for (const { probe } of this.origins.values()) probe?.release();
    this.origins.clear();
    this.pool.release();
  }

  private probeOriginHealth(tracked: Tracked): void {
    tracked.probe ??= new OriginProbe(this.http, tracked.origin, () => {
      tracked.probe = undefined;
      tracked.bad = false;
      for (const endpoint of tracked.endpoints) this.pool.addPoolEndpoint(endpoint);
    });
  }
}
