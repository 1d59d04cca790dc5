/*
 * Turns an HTTP request into a call, lets the feature that owns its path answer it, and wraps the
 * result in the code and data the application expects. A request passes the switches, the checks,
 * the lookup by path and the session, in that order. A `Refusal` thrown in any of these steps
 * after arrival becomes a normal reply, while other errors go on to the caller. The handlers of
 * all kinds can share one map of answers, built by `joinAnswers`.
 */
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import type { JsonValue } from '#core/json_value.ts';
import type { RequestKind } from '#net/gateway.ts';
import { wire } from '#net/wire.ts';
import { type HttpHandler, readBody, sendJson, sendText } from '../http_server.ts';
import type { Sandbox } from '../sandbox.ts';
import type { Answer, AnswerCall, AnswersOf } from './answers.ts';
import { Params } from './params.ts';
import { Refusal, signedOut, WRONG_CALL } from './refusal.ts';

/** A call as received. */
interface RawCall {
  readonly kind: RequestKind;
  readonly method: 'GET' | 'POST';
  /**
   * For `/live/people/greet?count=3` this is `people/greet`.
   */
  readonly path: string;
  readonly headers: IncomingHttpHeaders;
  /**
   * Not decoded yet: a signed call still has its Base64 here.
   */
  readonly body: string;
}

/** Checks every call before it is answered. Throws `refuse(...)` to refuse it. */
export type CallCheck = (call: RawCall) => void;

/** Handles one kind of request with the answers of all features. */
export function gatewayHandler(
  kind: RequestKind,
  sandbox: Sandbox,
  answers: ReadonlyMap<string, Answer>,
  checks: readonly CallCheck[],
): HttpHandler {
  return async (request, response, path) => {
    const startedAt = performance.now();
    await sandbox.switches.arrival(path);
    if (request.destroyed) return; // given up on the way
    const { status, reply } = await answer(request, path);
    // Asked only after the answer has run, so a dropped reply leaves the call's changes in place.
    // Destroying the socket gives the client a connection error instead of a status.
    const sent = await sandbox.switches.mayReply(path);
    if (sent) sendJson(response, status, reply);
    else request.socket.destroy();
    if (!sandbox.log) return;
    const ms = Math.round(performance.now() - startedAt);
    console.log(`${kind} ${request.method} ${path} ${sent ? status : 'reply dropped'} ${ms} ms`);
  };

  async function answer(request: IncomingMessage, path: string): Promise<{ status: number; reply: unknown }> {
    try {
      // Inside the `try`, so that a refusal set by a switch takes the same way as one thrown by an
      // answer.
      sandbox.switches.enter(path);
      const raw: RawCall = {
        kind,
        path,
        method: request.method === 'GET' ? 'GET' : 'POST',
        headers: request.headers,
        body: (await readBody(request)).toString('utf8'),
      };
      // Runs before the lookup, so a call in the wrong form is refused as such even if its path
      // has no answer.
      for (const check of checks) check(raw);
      const answer = answers.get(path);
      if (!answer) return { status: 404, reply: replyOf(404, `sandbox: no answer for ${path}`) };
      const data = await answer(callOf(raw, request.url ?? '', sandbox));
      // JSON would leave out an undefined `data`, so an answer without a result sends null.
      return { status: 200, reply: { [wire.code]: wire.ok, [wire.data]: data ?? null } };
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      if (error.code === WRONG_CALL) sandbox.wrongCalls.push(`${path}: ${error.message}`);
      // Status and code are separate: following someone twice gives status 422 with code 13021.
      return { status: error.status, reply: replyOf(error.code, error.message, error.data) };
    }
  }
}

const replyOf = (code: number, message: string, data: JsonValue = null) => ({
  [wire.code]: code,
  [wire.message]: message,
  [wire.data]: data,
});

/** Answers the health check by which the application finds a working endpoint. */
export function healthHandler(sandbox: Sandbox): HttpHandler {
  return async (request, response) => {
    sandbox.switches.enter('auok');
    if (await sandbox.switches.mayReply('auok')) sendText(response, 200, 'IAMOK');
    else request.socket.destroy();
  };
}

/** Joins the answers of all features. Fails if two of them answer the same path. */
export function joinAnswers(sandbox: Sandbox, features: readonly AnswersOf[]): ReadonlyMap<string, Answer> {
  const answers = new Map<string, Answer>();
  // Each feature is called once, so what it keeps in its closure is shared by all its calls.
  for (const [path, answer] of features.flatMap((feature) => Object.entries(feature(sandbox)))) {
    if (answers.has(path)) throw new Error(`sandbox: two answers for ${path}`);
    answers.set(path, answer);
  }
  return answers;
}

function callOf(raw: RawCall, url: string, sandbox: Sandbox): AnswerCall {
  const { kind, method, path, headers } = raw;
  const token = tokenOf(headers);
  const visitor = sandbox.sessions.personOf(token);
  // A token without a session ends the call even if the answer needs no person. A call without a
  // token goes on, with `visitor` undefined.
  if (token && !visitor) throw signedOut();
  return {
    kind,
    method,
    path,
    headers,
    params: new Params(readParams(raw, url)),
    token,
    visitor,
    // Must stay a getter: the refusal may come only when an answer reads `person`. Destructuring
    // or spreading the call reads it at once.
    get person() {
      if (!visitor) throw signedOut();
      return visitor;
    },
  };
}

function tokenOf(headers: IncomingHttpHeaders): string {
  // Node gives header names in lower case, so the name from `wire` is lowered as well. `vx-auth`
  // wins if both are present.
  return String(headers['vx-auth'] ?? headers[wire.token.toLowerCase()] ?? '');
}

function readParams({ kind, method, body }: RawCall, url: string): Record<string, unknown> {
  // Tested before the kind, so a signed GET is read from its query too.
  if (method === 'GET') return fromQuery(url.split('?')[1] ?? '');
  // The body `dGV4dD0x` decodes to `text=1`.
  if (kind === 'signed') return fromQuery(Buffer.from(body, 'base64').toString('utf8'));
  if (kind === 'chat') return fromQuery(body);
  // Only here do values keep their JSON types; the other forms give strings. An empty body means
  // no parameters.
  return body ? JSON.parse(body) : {};
}

/**
 * Decodes percent signs and plus signs; of a repeated name the last value stays.
 */
const fromQuery = (query: string) => Object.fromEntries(new URLSearchParams(query));
