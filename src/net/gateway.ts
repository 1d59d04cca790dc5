import { ErrorForPeople } from '#core/error_for_people.ts';
import type { JsonValue } from '#core/json_value.ts';
import { HttpError } from '#platform/platform.ts';

/**
 * The part of the service that a request is for. It decides the format: `plain` and `live` send JSON, `signed`
 * adds signed headers, `chat` sends a form. Every kind carries the session's token.
 */
export type RequestKind = 'plain' | 'live' | 'signed' | 'chat';

export interface GatewayCall {
  readonly kind: RequestKind;
  /** A path from the feature's `wire.ts`. */
  readonly path: string;
  readonly params?: Readonly<Record<string, JsonValue>>;
  /** POST by default. */
  readonly method?: 'GET' | 'POST';
  /** From the call's turn to the end of its repeats; one minute by default. */
  readonly timeoutMs?: number;
  readonly signal?: AbortSignal;
  /**
   * Names what the request changes, such as `['block 10023']`. Requests that change the same thing are sent one
   * after the other: a late repeat of an earlier one would undo the later one. Without names, one that may not be
   * repeated counts as a change too: pass an empty list if other windows need not load anything after it.
   */
  readonly changes?: readonly string[];
  /**
   * The request sets all that it names in `changes`. An earlier one for the same that still waits for its turn is not
   * sent, and fails as cancelled: people who tap on and off on a slow line get what the last tap meant.
   */
  readonly replaces?: boolean;
  /**
   * Whether the request may be sent again when its answer is lost, because doing it twice does no harm. True
   * by default for GET, so a GET that changes something must set it to false.
   */
  readonly repeatable?: boolean;
  /** Marks a request of the first page. Other requests wait until that page is shown. */
  readonly forFirstPage?: boolean;
  /** Sends no session token, even when someone is signed in. */
  readonly anonymous?: boolean;
}

/** Sends all requests of the application to its service. */
export abstract class Gateway {
  /**
   * Sends a call and passes the answer's `data` to `read`. Rejects with a `GatewayError`, also when `read`
   * throws.
   */
  abstract request<T>(call: GatewayCall, read: (data: unknown) => T): Promise<T>;
}

/** A call whose kind is `signed` by default. */
export type ShortCall = Omit<GatewayCall, 'kind' | 'repeatable'> & Partial<Pick<GatewayCall, 'kind'>>;

/** Sends a request that may arrive twice, because it only reads something or sets a value. */
export const ask = <T = void>(
  gateway: Gateway,
  call: ShortCall,
  read: (data: unknown) => T = () => undefined as T,
): Promise<T> => gateway.request({ kind: 'signed', ...call, repeatable: true }, read);

/** Sends a request at most once, because it pays, gives or creates something, or is not worth repeating. */
export const askOnce = <T = void>(
  gateway: Gateway,
  call: ShortCall,
  read: (data: unknown) => T = () => undefined as T,
): Promise<T> => gateway.request({ kind: 'signed', ...call, repeatable: false }, read);

export type GatewayFailure =
  /** The service refused the request; `code` and `message` come from the service. */
  | 'refused'
  /** The session is no longer valid. */
  | 'signedOut'
  /** No answer arrived in time. */
  | 'unreachable'
  | 'cancelled'
  /** The answer could not be read. */
  | 'unreadable'
  | 'unexpected';

/** The error of every failed call. */
export class GatewayError extends ErrorForPeople {
  override readonly name = 'GatewayError';

  constructor(
    readonly kind: GatewayFailure,
    message: string,
    /** The service's code for a refusal. */
    readonly code: number = 0,
    /** Data that the service sent with a refusal. */
    readonly data: unknown = undefined,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }

  get cancelled(): boolean {
    return this.kind === 'cancelled';
  }
}

/** Whether the service refused the request. After other errors it may have carried the request out. */
export const isRefusal = (error: unknown): error is GatewayError =>
  error instanceof GatewayError && error.kind === 'refused';

/** Whether the same request would fail again: the service refused it, or its answer could not be read. */
export const isLasting = (error: unknown): boolean =>
  isRefusal(error) || (error instanceof GatewayError && error.kind === 'unreadable');

/**
 * Whether a request that was sent once has certainly had no effect: the service refused it or never received
 * it. After any other error it may have had one.
 */
export function isUndone(error: unknown): boolean {
  if (!(error instanceof GatewayError)) return false;
  const { kind, cause } = error;
  const lost = cause instanceof HttpError && cause.maybeReached;
  return kind === 'refused' || (kind === 'unreachable' && !lost);
}
