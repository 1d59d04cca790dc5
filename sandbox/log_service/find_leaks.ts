import { createHash } from 'node:crypto';
import { diagnosticNames, reportKeys } from '#telemetry/wire.ts';
import type { Sandbox } from '../sandbox.ts';
import type { LogRecord } from './log_service.ts';

/** Shorter ones stand in innocent texts too: they count only when they are all of a value. */
const TELLING_LENGTH = 4;
/** A small number stands in every record, whoever typed it. */
const ANY_COUNT = /^\d{1,2}$/;

/**
 * Everything private in what was reported so far: a line for each find, without the text itself.
 * `typed` is what the journey wrote or chose besides: names, searched words.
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

/** What the application itself refused to report as it was told, by its own words. */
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
