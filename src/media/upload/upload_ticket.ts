import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { asTextOrNull, decodeJsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import type { JsonValue } from '#core/json_value.ts';
import { uploadWire as wire } from './wire.ts';

export const UploadKind = enumeration('UploadKind', {
  picture: { code: 1 },
  video: { code: 2 },
});
export type UploadKind = MemberOf<typeof UploadKind>;

/** The storage provider. It decides how a file is sent. */
export type StorageVendor = 'ali' | 'tencent';

const vendors: readonly StorageVendor[] = ['ali', 'tencent'];

/** Where the service wants a file to go. Using a ticket again uploads to the same place. */
export interface UploadTicket {
  /** Null for a provider that this version does not support. */
  readonly vendor: StorageVendor | null;
  readonly region: string | null;
  readonly endpoint: string;
  readonly bucket: string;
  readonly directory: string;
  readonly objectName: string;
  /** The storage calls this address of the service when the file has arrived. */
  readonly callbackUrl: string | null;
  readonly callbackTag: string;
  readonly publicBaseUrl: string | null;
}

/** Short-lived storage credentials. They are never stored. */
export interface StorageCredentials {
  readonly accessKeyId: string;
  readonly accessKeySecret: string;
  readonly securityToken: string;
  /** Milliseconds since 1970. */
  readonly expiration: number;
}

export const objectKeyOf = ({ directory, objectName }: UploadTicket) => directory + objectName;

export function readUploadTicket(value: unknown): UploadTicket {
  const map = decodeJsonMap(value);
  return {
    vendor: vendors.find((vendor) => vendor === map[wire.vendor]) ?? null,
    region: optionalText(map, wire.region),
    endpoint: requiredText(map, wire.endpoint),
    bucket: requiredText(map, wire.bucket),
    directory: requiredText(map, wire.directory),
    objectName: requiredText(map, wire.objectName),
    callbackUrl: asTextOrNull(map[wire.callbackUrl]),
    callbackTag: requiredText(map, wire.callbackTag),
    publicBaseUrl: optionalText(map, wire.publicBaseUrl),
  };
}

export function writeUploadTicket(ticket: UploadTicket): JsonValue {
  return {
    [wire.vendor]: ticket.vendor,
    [wire.region]: ticket.region,
    [wire.endpoint]: ticket.endpoint,
    [wire.bucket]: ticket.bucket,
    [wire.directory]: ticket.directory,
    [wire.objectName]: ticket.objectName,
    [wire.callbackUrl]: ticket.callbackUrl,
    [wire.callbackTag]: ticket.callbackTag,
    [wire.publicBaseUrl]: ticket.publicBaseUrl,
  };
}

export function readStorageCredentials(value: unknown): StorageCredentials {
  const map = decodeJsonMap(value);
  return {
    accessKeyId: requiredText(map, wire.accessKeyId),
    accessKeySecret: requiredText(map, wire.accessKeySecret),
    securityToken: requiredText(map, wire.securityToken),
    expiration: requiredInt(map, wire.expiration),
  };
}
