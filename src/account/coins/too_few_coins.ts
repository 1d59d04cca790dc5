import { GatewayError } from '#net/gateway.ts';

/** Every kind of purchase has its own code for too few coins. */
const codes: readonly unknown[] = [16002, 19009, 24003, 60012];

/** Whether a request was refused because the person has too few coins. */
export function isTooFewCoins(error: unknown): error is GatewayError {
  return error instanceof GatewayError && codes.includes(error.code);
}
