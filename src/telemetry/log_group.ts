import { md5 } from '@noble/hashes/legacy.js';
import { bytesToHex } from '@noble/hashes/utils.js';
import { Writer } from 'protobufjs/minimal';
import type { LogRecord } from './telemetry.ts';
import { recordKeys } from './wire.ts';

/** The protobuf tag of a length-prefixed field of the service's `LogGroup`. */
const part = (field: number) => (field << 3) | 2;
const LOGS = part(1);
const CONTENTS = part(2);
const KEY = part(1);
const VALUE = part(2);
/** The protobuf tag of a plain number. */
const TIME = 1 << 3;

const utf8 = new TextEncoder(); // replaces half a surrogate pair, which would make the batch invalid

/** Encodes records for the log service, with every value as text. */
export function writeLogGroup(records: readonly LogRecord[]): Uint8Array<ArrayBuffer> {
  const group = Writer.create();
  for (const record of records) {
    group.uint32(LOGS).fork();
    group.uint32(TIME).uint32(Math.floor(Number(record[recordKeys.time]) / 1000));
    for (const [key, value] of Object.entries(record)) {
      if (value === null) continue;
      group.uint32(CONTENTS).fork();
      group.uint32(KEY).string(key);
      group.uint32(VALUE).bytes(utf8.encode(String(value)));
      group.ldelim();
    }
    group.ldelim();
  }
  return new Uint8Array(group.finish());
}

/** The checksum with which the service verifies a body. */
export const md5Of = (body: Uint8Array): string => bytesToHex(md5(body)).toUpperCase();
