import { GatewayError } from '#net/gateway.ts';

/** Each paid thing has its own code for the same refusal. */
const codes: readonly unknown[] = [16002, 19009, 24003, 60012];

/** The service refused a payment because the person has too few coins. */
export function isBalanceTooLow(error: unknown): error is GatewayError {
  return error instanceof GatewayError && error.kind === 'refused' && codes.includes(error.code);
}
