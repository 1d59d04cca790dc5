import { createHash } from 'node:crypto';
import { diagnosticNames, reportKeys } from '#telemetry/wire.ts';
import type { Sandbox } from '../sandbox.ts';
import type { LogRecord } from './log_service.ts';

/** Shorter secrets also occur in harmless texts, so they must match a whole value. */
const TELLING_LENGTH = 4;
/** Small numbers occur in every record, so they are ignored. */
const ANY_COUNT = /^\d{1,2}$/;

/**
 * Finds private data in the reports so far. Returns a line for each find, without the text itself. `typed` lists what
 * the test typed or chose besides, such as names and search words.
 */
export function findLeaks(sandbox: Sandbox, typed: readonly string[] = []): string[] {
  const secrets = secretsOf(sandbox, typed);
  return sandbox.logs.records.flatMap((record, at) =>
    Object.entries(record).flatMap(([key, value]) =>
      typeof value === 'string'
        ? leaksIn(value, secrets).map((what) => `record ${at} (${nameOf(record)}), ${key}: ${what}`)
        : [],
    ),
  );
}

/** The events that the application itself refused to report as invalid. */
export function findInvalidEvents({ logs }: Sandbox): string[] {
  return logs.records
    .filter((record) => record[reportKeys.diagnostic] === diagnosticNames.invalidEvent)
    .map((record) => `invalid event: ${record[reportKeys.message]}`);
}

function secretsOf({ sessions, world }: Sandbox, typed: readonly string[]): [string, ReadonlySet<string>][] {
  const accounts = world.accounts.all;
  const passwords = accounts.map(({ password }) => password).filter(Boolean);
  const digests = passwords.map((password) => createHash('sha256').update(password).digest('hex'));
  const letters = accounts
    .flatMap(({ person }) => world.chats.conversationsOf(person))
    .flatMap(({ messages }) => messages.map(({ content }) => content));
  const said = world.rooms.all.flatMap(({ lines }) => lines.map(({ text }) => text));
  return [
    ['a session token', sessions.issued],
    ['a password', new Set([...passwords, ...digests])],
    ['a telephone number', new Set(accounts.map(({ phone }) => phone))],
    ['the text of a message', new Set([...letters, ...said])],
    ['what a person typed', new Set(typed.filter((text) => !ANY_COUNT.test(text)))],
  ];
}

function leaksIn(value: string, secrets: [string, ReadonlySet<string>][]): string[] {
  const found = secrets
    .filter(([, texts]) =>
      [...texts].some((text) =>
        text.length < TELLING_LENGTH ? text && value === text : value.includes(text),
      ),
    )
    .map(([what]) => what);
  return /[?&#][\w.%-]+=/.test(value) ? [...found, 'an address with a query'] : found;
}

const nameOf = (record: LogRecord) => record[reportKeys.name] ?? record[reportKeys.diagnostic];
