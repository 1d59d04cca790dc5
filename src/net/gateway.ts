import type { JsonValue } from '#core/json_value.ts';
import { HttpError } from '#platform/platform.ts';

/**
 * Which part of the service a request is for, and with it how the request is written: `plain` and
 * `live` as JSON, `signed` with signed headers, `chat` as a form. The gateway knows the person
 * whatever the kind.
 */
export type RequestKind = 'plain' | 'live' | 'signed' | 'chat';

export interface GatewayCall {
  readonly kind: RequestKind;
  /** From the feature's `wire.ts`. */
  readonly path: string;
  readonly params?: Readonly<Record<string, JsonValue>>;
  /** POST when absent. */
  readonly method?: 'GET' | 'POST';
  /** For the whole call, repeats included; a minute when absent. */
  readonly timeoutMs?: number;
  readonly signal?: AbortSignal;
  /**
   * Doing it twice is as good as once, so it may be sent again when its answer is lost. For a GET it is
   * true when absent: one that changes something says false.
   */
  readonly repeatable?: boolean;
  /** For what the first page shows: other requests of the start wait until that is seen. */
  readonly forFirstPage?: boolean;
  /** Without the session's token, also when someone is signed in. */
  readonly anonymous?: boolean;
}

/** The application's one way to its service. */
export abstract class Gateway {
  /**
   * Sends the call and gives the answer's `data` to the reader. Fails with a `GatewayError`, also
   * when the answer cannot be read.
   */
  abstract request<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T>;
}

/** A call that names its kind only when it is not `signed`. */
export type ShortCall = Omit<GatewayCall, 'kind' | 'repeatable'> & Partial<Pick<GatewayCall, 'kind'>>;

/** Sends a request that may arrive twice: it reads something, or sets it to the same value again. */
export const ask = <T = void>(
  gateway: Pick<Gateway, 'request'>,
  call: ShortCall,
  read: (data: unknown) => T = () => undefined as T,
): Promise<T> => gateway.request({ kind: 'signed', ...call, repeatable: true }, read);

/** Sends a request once: it pays, gives or creates something, or is not worth repeating. */
export const askOnce = <T = void>(
  gateway: Pick<Gateway, 'request'>,
  call: ShortCall,
  read: (data: unknown) => T = () => undefined as T,
): Promise<T> => gateway.request({ kind: 'signed', ...call, repeatable: false }, read);

export type GatewayFailure =
  /** The service understood and said no: `code` and `message` are its own words. */
  | 'refused'
  /** The session is no longer valid. */
  | 'signedOut'
  /** Nothing answered within the time. */
  | 'unreachable'
  | 'cancelled'
  /** An answer that makes no sense. */
  | 'unreadable'
  | 'unexpected';

/** Every failed call ends with this one; its message can be shown to the person. */
export class GatewayError extends Error {
  override readonly name = 'GatewayError';

  constructor(
    readonly kind: GatewayFailure,
    message: string,
    /** The service's own code for a refusal. */
    readonly code: number = 0,
    /** What the service sent along with a refusal. */
    readonly data: unknown = undefined,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

/** The service said no, as against a call of which nobody knows whether it has reached it. */
export const isRefusal = (error: unknown): error is GatewayError =>
  error instanceof GatewayError && error.kind === 'refused';

/**
 * What was asked for once has certainly not been done: the service said no, or never heard of it. After any
 * other failure it may have been.
 */
export function isUndone(error: unknown): boolean {
  if (!(error instanceof GatewayError)) return false;
  const { kind, cause } = error;
  const lost = cause instanceof HttpError && cause.maybeReached;
  return kind === 'refused' || (kind === 'unreachable' && !lost);
}
