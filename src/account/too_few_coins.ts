import { GatewayError } from '#net/gateway.ts';

/** Each paid thing has its own code for the same refusal. */
const codes: readonly unknown[] = [16002, 19009, 24003, 60012];

/** Whether something was refused because the person has not enough to pay for it. */
export function isTooFewCoins(error: unknown): error is GatewayError {
  return error instanceof GatewayError && codes.includes(error.code);
}
