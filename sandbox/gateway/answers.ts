import type { IncomingHttpHeaders } from 'node:http';
import type { RequestKind } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import type { Sandbox } from '../sandbox.ts';
import type { Person } from '../world/people.ts';
import type { Params } from './params.ts';

export interface AnswerCall {
  readonly kind: RequestKind;
  readonly method: 'GET' | 'POST';
  readonly path: string;
  readonly params: Params;
  readonly headers: IncomingHttpHeaders;
  /** Who asks. Reading it when nobody is signed in ends the call with 401. */
  readonly person: Person;
  /** The same for calls that also a visitor may make. */
  readonly visitor: Person | undefined;
  /** The session that the call belongs to, empty when there is none. */
  readonly token: string;
}

/** Gives the `data` of the reply, or throws `refuse(...)`. */
export type Answer = (call: AnswerCall) => unknown;

/** A feature's answers by the paths of its `wire.ts`. */
export type Answers = Readonly<Record<string, Answer>>;

/** What an answer file exports. It is asked once, when the sandbox starts. */
export type AnswersOf = (sandbox: Sandbox) => Answers;

/** The part of a list that begins at `position`, and where the next one begins: -1 at the end. */
export function pageOf<T>(items: readonly T[], position: number, size: number): { items: T[]; next: number } {
  const end = Math.max(position, 0) + size;
  return { items: items.slice(Math.max(position, 0), end), next: end < items.length ? end : -1 };
}

/** The part of a list that the call asks for, as every paged list of the application expects it. */
export function pageJson<T>(
  params: Params,
  all: readonly T[],
  /** `place` is that in the whole list, 0 for the first. */
  itemJson: (item: T, place: number) => unknown,
) {
  const position = params.int(pageWire.position);
  const { items, next } = pageOf(all, position, params.int(pageWire.size));
  return { [pageWire.next]: next, [pageWire.items]: items.map((item, at) => itemJson(item, position + at)) };
}
