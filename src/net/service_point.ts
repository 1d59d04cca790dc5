/*
 * Converts service addresses between their outside formats and one common type. The deployment
 * file and the stored copy share a flat format, which the writer produces too, while a resolver's
 * answer nests part of the data in a list. The readers throw on input that does not fit and leave
 * it to the caller to skip it or fail.
 */
import {
  asTextOrNull,
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
  optionalBool,
  optionalList,
  optionalText,
  requiredInt,
  requiredText,
  requiredTexts,
} from '#core/json.ts';
import { textTable } from '#core/text_table.ts';

/** The addresses of one service: host names and bare IP addresses, the preferred one first. */
export interface ServicePoint {
  readonly domains: readonly string[];
  readonly addresses: readonly string[];
  readonly scheme: string;
  readonly port: number;
  /** Prefix of every request path. */
  readonly point: string;
  readonly direct: boolean;
}

/** Service points by the service's host name. */
export type ServiceMap = ReadonlyMap<string, ServicePoint>;

/**
 * Readers and writer share these keys, so changing one makes copies that are already stored
 * unreadable.
 */
const wire = textTable({
  domain: 'domain',
  backup: 'backup',
  entries: 'sp',
  protocol: 'protocol',
  ip: 'ip',
  port: 'port',
  point: 'point',
  direct: 'direct',
});

/** Reads an entry of the deployment file or of the stored copy. */
export function readServicePointFromConfig(entry: unknown): ServicePoint {
  const map = decodeJsonMap(entry);
  return {
    domains: requiredTexts(map, wire.domain),
    addresses: requiredTexts(map, wire.ip),
    scheme: requiredText(map, wire.protocol),
    port: requiredInt(map, wire.port),
    point: requiredText(map, wire.point),
    direct: optionalBool(map, wire.direct) ?? false,
  };
}

export function writeServicePoint(point: ServicePoint) {
  // The comparison of maps uses this output as well, so a field left out here would be lost in
  // storage and its changes would go unnoticed.
  return {
    [wire.protocol]: point.scheme,
    [wire.domain]: point.domains,
    [wire.ip]: point.addresses,
    [wire.port]: point.port,
    [wire.point]: point.point,
    [wire.direct]: point.direct,
  };
}

/** Reads an entry of a resolver server's answer, which has its own format. */
export function readServicePointFromAnswer(entry: unknown): ServicePoint {
  const map = decodeJsonMap(entry);
  // Only the first entry counts. It supplies protocol, IP addresses and prefix, while the domains
  // and the direct flag come from the level above.
  const [first] = optionalList(map, wire.entries) ?? [];
  if (first === undefined) throw new JsonReadError('No service points');
  const place = decodeJsonMap(first);
  return {
    domains: [requiredText(map, wire.domain), ...textsOf(map, wire.backup)],
    addresses: textsOf(place, wire.ip),
    ...readProtocol(requiredText(place, wire.protocol)),
    point: optionalText(place, wire.point) ?? '/',
    direct: optionalBool(map, wire.direct) ?? false,
  };
}

export function sameServiceMap(one: ServiceMap, other: ServiceMap): boolean {
  // With equal sizes, finding each name of one map in the other is enough. The order of services
  // does not matter, but that of domains and addresses does, since it expresses preference.
  return (
    one.size === other.size &&
    [...one].every(([name, point]) => {
      const match = other.get(name);
      return match !== undefined && textOf(match) === textOf(point);
    })
  );
}

const textOf = (point: ServicePoint) => JSON.stringify(writeServicePoint(point));

/** "https:443" */
function readProtocol(text: string): { scheme: string; port: number } {
  // "https:443" gives 'https' and '443'; "https" leaves the digits empty, and "a:1:2" leaves a
  // third part, so both are refused.
  const [scheme = '', digits = '', ...more] = text.split(':');
  if (more.length > 0 || !/^\d{1,5}$/.test(digits)) {
    throw new JsonReadError(`Invalid protocol format: ${text}`);
  }
  return { scheme, port: Number(digits) };
}

/**
 * A missing list counts as empty, and items that give no text are dropped.
 */
const textsOf = (map: JsonMap, key: string) =>
  (optionalList(map, key) ?? []).flatMap((item) => asTextOrNull(item) ?? []);
