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
  /** The signed-in person. Without a session, reading it ends the call with 401. */
  readonly person: Person;
  /** The signed-in person, if any, for calls that need no session. */
  readonly visitor: Person | undefined;
  /** The token of the session. Empty without one. */
  readonly token: string;
}

/** Returns the `data` of the reply, or throws `refuse(...)`. */
export type Answer = (call: AnswerCall) => unknown;

/** A feature's answers by the paths of its `wire.ts`. */
export type Answers = Readonly<Record<string, Answer>>;

/** The export of an answer file. Called once, when the sandbox starts. */
export type AnswersOf = (sandbox: Sandbox) => Answers;

/** Cuts a page out of a list. `next` is the position of the next page, -1 at the end. */
export function pageOf<T>(items: readonly T[], position: number, size: number): { items: T[]; next: number } {
  const end = Math.max(position, 0) + size;
  return { items: items.slice(Math.max(position, 0), end), next: end < items.length ? end : -1 };
}

/** The requested page of a list, in the format of all paged lists. */
export function pageJson<T>(
  params: Params,
  all: readonly T[],
  /** `place` is the item's index in the whole list. */
  itemJson: (item: T, place: number) => unknown,
) {
  const position = params.int(pageWire.position);
  const { items, next } = pageOf(all, position, params.int(pageWire.size));
  return { [pageWire.next]: next, [pageWire.items]: items.map((item, at) => itemJson(item, position + at)) };
}
