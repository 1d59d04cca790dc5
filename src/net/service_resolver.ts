import { type Age, ageFromNow, neverYet } from '#core/age.ts';
import { delay } from '#core/delay.ts';
import { decodeJsonMap, optionalList } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { ResolverServer, ResolverSettings } from '#data/app_config.ts';
import type { Datagrams, HttpClient, SettingsStorage } from '#platform/platform.ts';
import { lookupHostAddress } from './dns_lookup.ts';
import { ResolverClient } from './resolver_client.ts';
import { type ServiceMap, type ServicePoint, sameServiceMap } from './service_point.ts';
import { ServicePointStore } from './service_point_store.ts';

const TICK_MS = 1000;
const REFRESH_MS = 3_600_000;
const RETRY_MS = 30_000;
const MIN_PAUSE_MS = 5000;

interface ResolverServices {
  readonly http: HttpClient;
  readonly datagrams: Pick<Datagrams, 'open'>;
  readonly storage: Pick<SettingsStorage, 'load' | 'write'>;
  readonly settings: ResolverSettings;
  /** The service points of the deployment file. Only these names are resolved, in this order. */
  readonly requested: ServiceMap;
  /** Also accepts points without TLS. */
  readonly development: boolean;
  readonly clientText: () => string;
  /** Called when the service points have changed. */
  readonly onChange: (services: ServiceMap) => void;
}

/**
 * Keeps the addresses of the services up to date. Uses the latest answers of the resolver servers, then those
 * stored by an earlier run, then the deployment file.
 */
export class ServiceResolver {
  private readonly scope = new Scope();
  private readonly store: ServicePointStore;
  private stored: ServiceMap = new Map();
  private resolved: ServiceMap = new Map();
  private refreshRequested = false;

  constructor(private readonly services: ResolverServices) {
    this.store = new ServicePointStore(services.storage, services.settings);
  }

  async start(): Promise<void> {
    const resolves = this.services.settings.servers.length > 0;
    // Without resolver servers, nothing would ever replace the points that an earlier deployment stored.
    if (resolves) this.stored = this.trusted(await this.store.loadStoredServicePoints());
    if (this.scope.released) return;
    this.services.onChange(this.effectiveMap());
    if (resolves) void this.keepFresh();
  }

  /** Call when a service has no working endpoint left: asks the resolver servers again soon. */
  requestRefresh(): void {
    this.refreshRequested = true;
  }

  release(): void {
    this.scope.release();
  }

  private async keepFresh(): Promise<void> {
    let servers: readonly ResolverClient[] | undefined;
    let age: Age = neverYet;
    let pauseMs = 0;
    const tick = () =>
      delay(TICK_MS, this.scope.signal).then(
        () => true,
        () => false,
      );
    while (await tick()) {
      if (!servers) {
        servers = await this.discoverServers();
        continue;
      }
      if (age() < (this.refreshRequested ? MIN_PAUSE_MS : pauseMs)) continue;
      this.refreshRequested = false;
      pauseMs = (await this.resolveBatch(servers)) ? REFRESH_MS : RETRY_MS;
      age = ageFromNow();
    }
  }

  /** The servers that answer, quickest first; all of them when none does. */
  private async discoverServers(): Promise<readonly ResolverClient[]> {
    const { settings, http, datagrams, clientText } = this.services;
    const clientOf = (server: ResolverServer) => new ResolverClient(http, settings, server, clientText);
    const available: ResolverClient[] = [];
    await Promise.all(
      settings.servers.map(async (server) => {
        const { dnsServers } = settings;
        const address = await lookupHostAddress(datagrams, dnsServers, server.host, this.scope.signal);
        const client = clientOf(address ? { ...server, connectAddress: address } : server);
        if (await answersProbe(client)) available.push(client);
      }),
    );
    console.info(`[pelk] Available Pelk servers: ${available.length}`);
    return available.length > 0 ? available : settings.servers.map(clientOf);
  }

  /** Asks one server after another for the names that are still missing. Returns true when all were found. */
  private async resolveBatch(servers: readonly ResolverClient[]): Promise<boolean> {
    const pending = new Set(this.services.requested.keys());
    const found = new Map<string, ServicePoint>();
    for (const server of servers) {
      if (pending.size === 0) break;
      try {
        const answer = this.trusted(await server.resolveNamesOnServer([...pending]));
        for (const [name, point] of answer) if (pending.delete(name)) found.set(name, point);
      } catch (error) {
        console.warn(`[pelk] Resolve failed on ${server}: ${error}`);
      }
    }
    if (found.size === 0 || this.scope.released) return pending.size === 0;
    const before = this.effectiveMap();
    this.resolved = pending.size === 0 ? found : new Map([...this.resolved, ...found]);
    void this.store.storeServicePoints(this.learnedPoints());
    const after = this.effectiveMap();
    if (!sameServiceMap(before, after)) this.services.onChange(after);
    return pending.size === 0;
  }

  private effectiveMap(): ServiceMap {
    return new Map([...this.services.requested, ...this.learnedPoints()]);
  }

  /** The points that resolver servers gave in this or an earlier run, for the names in use. */
  private learnedPoints(): ServiceMap {
    const learned = [...this.stored, ...this.resolved];
    return new Map(learned.filter(([name]) => this.services.requested.has(name)));
  }

  /** Drops points without TLS, which would send the session token unencrypted. */
  private trusted(services: ServiceMap): ServiceMap {
    const schemes = this.services.development ? ['https', 'http'] : ['https'];
    return new Map([...services].filter(([, { scheme }]) => schemes.includes(scheme)));
  }
}

async function answersProbe(client: ResolverClient): Promise<boolean> {
  try {
    const entries = optionalList(await client.resolveProbeName(), 'sp') ?? [];
    return entries.some((entry) => optionalList(decodeJsonMap(entry), 'ip')?.includes('0.0.0.0'));
  } catch {
    return false;
  }
}
