import { afterEach, beforeEach, expect, vi } from 'vitest';
import { type Scope, watchScopes } from '#core/scope.ts';
import { releaseThings } from './release_after_test.ts';

/** Fails a test that leaves a scope open, and with it a timer or a listener. */
const open = new Map<Scope, string>();

beforeEach(() => {
  open.clear();
  watchScopes({
    made: (scope) => open.set(scope, new Error('made here').stack ?? ''),
    released: (scope) => open.delete(scope),
  });
});

afterEach(async () => {
  await releaseThings();
  watchScopes(undefined);
  vi.useRealTimers(); // the next file may run in the same environment
  expect([...open.values()], 'scopes left open').toEqual([]);
});
