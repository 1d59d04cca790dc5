import { fromBase64 } from '#core/base64.ts';
import {
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalBool,
  optionalText,
  requiredInt,
  requiredList,
  requiredMap,
  requiredText,
  requiredTexts,
} from '#core/json.ts';

/** The address of one service, as written in the deployment file. */
export interface ServerEntry {
  /**
   * The service's host name, by which the resolver knows it. It is also sent to a server reached by a bare IP
   * address.
   */
  readonly name: string;
  readonly protocol: 'https' | 'http';
  readonly domain: readonly string[];
  readonly ip: readonly string[];
  readonly port: number;
  /** Prefix of every request path, without slashes at its ends. */
  readonly point: string;
  readonly direct: boolean;
}

/** Keys for signed requests. */
export interface GatewaySigning {
  readonly keyArray: Uint8Array;
  readonly signText: string;
  readonly version: string;
}

/** A resolver server, which returns the addresses of the services. */
export interface ResolverServer {
  readonly host: string;
  /** The IP address to use when public DNS does not know the host; empty for a normal look-up. */
  readonly connectAddress: string;
  readonly scheme: 'https' | 'http';
  readonly port: number;
}

export interface ResolverSettings {
  readonly keyArray: Uint8Array;
  readonly signText: string;
  readonly encryptionText: string;
  readonly servers: readonly ResolverServer[];
  /** `address:port` of the public DNS servers that look up the resolver servers. */
  readonly dnsServers: readonly string[];
  /** Identifies this application to the resolver servers. */
  readonly client: {
    readonly product: string;
    readonly version: string;
    readonly system: string;
    readonly channel: string;
  };
  /** Encrypts the last answers, which are kept on the device. */
  readonly storeKey: Uint8Array;
  readonly storeVector: Uint8Array;
}

/** Keys that encrypt parameters sent as one sealed text. */
export interface EnvelopeKeys {
  readonly hmacKey: string;
  readonly cipherText: string;
}

/** Address and keys of the log service that receives reports. */
export interface LogServiceSettings {
  /** The address of the region's web interface, without the project and without a final slash. */
  readonly endpoint: string;
  /** The IP address to use when public DNS does not know the host; empty for a normal look-up. */
  readonly connectAddress: string;
  readonly project: string;
  readonly store: string;
  readonly accessId: string;
  readonly accessSecret: string;
}

/** Settings of the object storage. Buckets, regions and keys come with each upload. */
export interface StorageSettings {
  readonly scheme: 'https' | 'http';
  /** The IP address to use when public DNS does not know the hosts; empty for a normal look-up. */
  readonly connectAddress: string;
  /** Host of a bucket at the second storage vendor; contains `{bucket}` and `{region}`. */
  readonly cosHost: string;
  /** The region of a bucket whose upload ticket names none. */
  readonly cosRegion: string;
}

/**
 * Everything that differs between deployments: addresses, keys and ids. Read from one file, and constant while
 * the application runs. An error names the wrong entry in full.
 */
export abstract class AppConfig {
  /** Marks this application's records in the log service. */
  abstract readonly appTag: string;
  /** Allows plain http and hosts without a certificate, for the sandbox and test servers only. */
  abstract readonly development: boolean;
  abstract readonly services: Readonly<Record<string, ServerEntry>>;
  abstract readonly signing: GatewaySigning;
  abstract readonly envelope: EnvelopeKeys;
  abstract readonly resolver: ResolverSettings;
  /** `host:port` of the time servers; the first answer counts. */
  abstract readonly timeServers: readonly string[];
  abstract readonly logService: LogServiceSettings;
  abstract readonly storage: StorageSettings;
  /** The deployment's own voice server. Without one, calls use Agora. */
  abstract readonly voiceServer: string | null;
  /** Hosts whose pages may receive session values. */
  abstract readonly ownWebHosts: readonly string[];
  /**
   * Hosts from which pictures and videos may load, as `media.example` or `*.media.example`. An empty list
   * allows any host, so that the owner of a foreign server can see who loads a picture from it.
   */
  abstract readonly mediaHosts: readonly string[];
  /** Web addresses of the agreements that a person accepts before signing in. */
  abstract readonly agreements: { readonly terms: string; readonly privacy: string };
}

/** Services that every deployment must have. */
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
  const resolver = readSection(map, 'resolver', readResolver);
  if (!development && resolver.servers.some(({ scheme }) => scheme === 'http')) {
    throw new JsonReadError('resolver.servers: "http" is for development only');
  }
  return {
    appTag: filledText(map, 'appTag'),
    development,
    services,
    signing: readSection(map, 'signing', (section) => ({
      keyArray: requiredBytes(section, 'keyArray', 48),
      signText: requiredKeyText(section, 'signText'),
      version: filledText(section, 'version'),
    })),
    envelope: readSection(map, 'envelope', (section) => ({
      hmacKey: filledText(section, 'hmacKey'),
      cipherText: requiredKeyText(section, 'cipherText'),
    })),
    resolver,
    timeServers: requiredTexts(map, 'timeServers'),
    logService: readSection(map, 'logService', (section) => ({
      endpoint: requiredEndpoint(section, 'endpoint', development),
      connectAddress: optionalText(section, 'connectAddress') ?? '',
      project: filledText(section, 'project'),
      store: filledText(section, 'store'),
      accessId: filledText(section, 'accessId'),
      accessSecret: filledText(section, 'accessSecret'),
    })),
    storage: readSection(map, 'storage', (section) => readStorage(section, development)),
    voiceServer: optionalSocketAddress(map, 'voiceServer', development),
    ownWebHosts: requiredTexts(map, 'ownWebHosts'),
    mediaHosts: readMediaHosts(map),
    agreements: readSection(map, 'agreements', (section) => ({
      terms: requiredWebAddress(section, 'terms', development),
      privacy: requiredWebAddress(section, 'privacy', development),
    })),
  };
}

/** Reads a nested map; an error in it starts with the section's name. */
function readSection<T>(from: JsonMap, name: string, read: (section: JsonMap) => T): T {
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
  const entries = Object.keys(map).map((key) => [key, readSection(map, key, readServerEntry)] as const);
  const names = entries.map(([, { name }]) => name);
  const again = entries.find(([, { name }], at) => names.indexOf(name) !== at);
  if (again) throw new JsonReadError(`${again[0]}.name: "${again[1].name}" is another service’s name`);
  return Object.fromEntries(entries);
}

function readServerEntry(map: JsonMap): ServerEntry {
  return {
    name: filledText(map, 'name'),
    protocol: requiredScheme(map, 'protocol'),
    domain: requiredTexts(map, 'domain'),
    ip: requiredTexts(map, 'ip'),
    port: requiredInt(map, 'port'),
    point: requiredText(map, 'point'),
    direct: optionalBool(map, 'direct') ?? false,
  };
}

function readResolver(map: JsonMap): ResolverSettings {
  return {
    keyArray: requiredBytes(map, 'keyArray', 48),
    signText: requiredKeyText(map, 'signText'),
    encryptionText: requiredKeyText(map, 'encryptionText'),
    servers: filledList(map, 'servers').map((server, at) =>
      readSection({ [`servers[${at}]`]: server }, `servers[${at}]`, (entry) => ({
        host: filledText(entry, 'host'),
        connectAddress: requiredText(entry, 'connectAddress'),
        scheme: requiredScheme(entry, 'scheme'),
        port: requiredInt(entry, 'port'),
      })),
    ),
    dnsServers: requiredTexts(map, 'dnsServers'),
    client: readSection(map, 'client', (client) => ({
      product: filledText(client, 'product'),
      version: filledText(client, 'version'),
      system: filledText(client, 'system'),
      channel: filledText(client, 'channel'),
    })),
    storeKey: requiredBytes(map, 'storeKey', 16),
    storeVector: requiredBytes(map, 'storeVector', 16),
  };
}

function readStorage(map: JsonMap, development: boolean): StorageSettings {
  const scheme = requiredScheme(map, 'scheme');
  if (scheme === 'http' && !development) throw new JsonReadError('scheme: "http" is for development only');
  return {
    scheme,
    connectAddress: requiredText(map, 'connectAddress'),
    cosHost: filledText(map, 'cosHost'),
    cosRegion: filledText(map, 'cosRegion'),
  };
}

function readMediaHosts(map: JsonMap): readonly string[] {
  const hosts = map['mediaHosts'] == null ? [] : requiredTexts(map, 'mediaHosts');
  const wrong = hosts.find((host) => !/^(\*\.)?[\w-]+(\.[\w-]+)*(:\d+)?$/.test(host));
  if (wrong === undefined) return hosts;
  throw new JsonReadError(`mediaHosts: expected the names of hosts, got "${wrong}"`);
}

/** In a deployment file an empty text is one that somebody has yet to fill in. */
function filledText(map: JsonMap, key: string): string {
  const text = requiredText(map, key);
  if (text !== '') return text;
  throw new JsonReadError(`${key}: expected a text, got an empty one`);
}

function filledList(map: JsonMap, key: string): readonly unknown[] {
  const list = requiredList(map, key);
  if (list.length > 0) return list;
  throw new JsonReadError(`${key}: expected a list, got an empty one`);
}

function requiredScheme(map: JsonMap, key: string): 'https' | 'http' {
  const scheme = filledText(map, key);
  if (scheme === 'https' || scheme === 'http') return scheme;
  throw new JsonReadError(`${key}: expected "https" or "http", got "${scheme}"`);
}

function requiredWebAddress(map: JsonMap, key: string, development: boolean): string {
  const address = filledText(map, key);
  const [, scheme] = /^(https?):\/\/\S+$/.exec(address) ?? [];
  if (!scheme) throw new JsonReadError(`${key}: expected a web address`);
  if (scheme === 'http' && !development) throw new JsonReadError(`${key}: "http" is for development only`);
  return address;
}

function optionalSocketAddress(map: JsonMap, key: string, development: boolean): string | null {
  const address = optionalText(map, key);
  if (address === null) return null;
  const [, scheme] = /^(wss?):\/\/\S+$/.exec(address) ?? [];
  if (!scheme) throw new JsonReadError(`${key}: expected the address of a socket`);
  if (scheme === 'ws' && !development) throw new JsonReadError(`${key}: "ws" is for development only`);
  return address;
}

function requiredEndpoint(map: JsonMap, key: string, development: boolean): string {
  const address = requiredWebAddress(map, key, development);
  if (address.endsWith('/')) throw new JsonReadError(`${key}: expected no slash at its end`);
  return address;
}

/** Reads Base64 text as bytes. */
function requiredBytes(map: JsonMap, key: string, length: number): Uint8Array {
  const text = filledText(map, key);
  let bytes: Uint8Array;
  try {
    bytes = fromBase64(text);
  } catch {
    throw new JsonReadError(`${key}: expected bytes in Base64`);
  }
  if (bytes.length === length) return bytes;
  throw new JsonReadError(`${key}: expected ${length} bytes, got ${bytes.length}`);
}

/** Reads a text whose UTF-8 bytes are part of a key. */
function requiredKeyText(map: JsonMap, key: string): string {
  const text = filledText(map, key);
  const { length } = new TextEncoder().encode(text);
  if (length === 16) return text;
  throw new JsonReadError(`${key}: expected a text of 16 bytes, got ${length}`);
}
