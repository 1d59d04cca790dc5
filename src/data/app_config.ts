import {
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalBool,
  requiredInt,
  requiredMap,
  requiredText,
  requiredTexts,
} from '#core/json.ts';

/** Where one service of the deployment answers, as written in the deployment file. */
export interface ServerEntry {
  readonly protocol: 'https' | 'http';
  readonly domain: readonly string[];
  readonly ip: readonly string[];
  readonly port: number;
  /** Path in front of every request's own, without slashes at its ends. */
  readonly point: string;
  readonly direct: boolean;
}

/**
 * Everything that differs between deployments: addresses, keys and ids. It is read from one file and
 * never changes while the application runs. A wrong entry is refused by its full name.
 */
export interface AppConfig {
  /** Marks this application's records at the log service. */
  readonly appTag: string;
  /** Plain http and hosts without a certificate are allowed: for the sandbox and test servers only. */
  readonly development: boolean;
  readonly services: Readonly<Record<string, ServerEntry>>;
  /** Hosts whose pages may be given the session's values. */
  readonly ownWebHosts: readonly string[];
}

/** The services that the application cannot do without. */
const REQUIRED_SERVICES = ['plain', 'live', 'signed', 'chat'];

export function readAppConfig(json: unknown): AppConfig {
  const map = decodeJsonMap(json);
  const services = readSection(map, 'services', readServices);
  const development = optionalBool(map, 'development') ?? false;
  for (const [name, { protocol }] of Object.entries(services)) {
    if (protocol === 'http' && !development) {
      throw new JsonReadError(`services.${name}.protocol: "http" is for development only`);
    }
  }
  return {
    appTag: requiredText(map, 'appTag'),
    development,
    services,
    ownWebHosts: requiredTexts(map, 'ownWebHosts'),
  };
}

/** Reads a map inside the file; what is wrong in it is told with the section's name in front. */
export function readSection<T>(from: JsonMap, name: string, read: (section: JsonMap) => T): T {
  const section = requiredMap(from, name);
  try {
    return read(section);
  } catch (error) {
    if (error instanceof JsonReadError) throw new JsonReadError(`${name}.${error.message}`);
    throw error;
  }
}

function readServices(map: JsonMap): Record<string, ServerEntry> {
  const missing = REQUIRED_SERVICES.find((name) => !(name in map));
  if (missing) throw new JsonReadError(`${missing}: missing`);
  return Object.fromEntries(Object.keys(map).map((name) => [name, readSection(map, name, readServerEntry)]));
}

function readServerEntry(map: JsonMap): ServerEntry {
  const protocol = requiredText(map, 'protocol');
  if (protocol !== 'https' && protocol !== 'http') {
    throw new JsonReadError(`protocol: expected "https" or "http", got "${protocol}"`);
  }
  return {
    protocol,
    domain: requiredTexts(map, 'domain'),
    ip: requiredTexts(map, 'ip'),
    port: requiredInt(map, 'port'),
    point: requiredText(map, 'point'),
    direct: optionalBool(map, 'direct') ?? false,
  };
}
