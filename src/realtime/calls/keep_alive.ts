import type { Scope } from '#core/scope.ts';
import { askOnce, type Gateway } from '#net/gateway.ts';
import { callWire as wire } from './wire.ts';

/** Reports now and then every `ms` that the person's device is still there. Returns the function that stops it. */
export function keepAlive(scope: Scope, gateway: Gateway, ms: number): () => void {
  const report = () => {
    askOnce(gateway, { path: wire.alivePath, changes: [] }).catch(() => {}); // the next report follows soon
  };
  report();
  return scope.every(ms, report);
}
