import type { JsonValue } from '#core/json_value.ts';

/** The service understood the call and refuses it. */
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

/** The session has ended: the application returns to the sign-in page. */
export function signedOut(): Refusal {
  return new Refusal(401, 401, '登录已失效，请重新登录');
}

/** The code for a call that a correct application never sends. */
export const WRONG_CALL = 40000;
