import type { JsonValue } from '#core/json_value.ts';

/** The service understood the call and says no. */
export class Refusal extends Error {
  override readonly name = 'Refusal';

  constructor(
    readonly status: number,
    readonly code: number,
    message: string,
    readonly data: JsonValue = null,
  ) {
    super(message);
  }
}

/** `throw refuse(13021, '已经关注了')`; the message is shown to the person. */
export function refuse(code: number, message: string, data?: JsonValue): Refusal {
  return new Refusal(422, code, message, data);
}

/** The session is over: the application goes back to the sign-in page. */
export function signedOut(): Refusal {
  return new Refusal(401, 401, '登录已失效，请重新登录');
}

/** A call that no correct application sends. */
export const WRONG_CALL = 40000;
