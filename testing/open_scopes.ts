import { afterEach, beforeEach, expect, vi } from 'vitest';
import { type Scope, watchScopes } from '#core/scope.ts';
import { releaseThings } from './release_after_test.ts';

/** A test that leaves a scope open leaves a timer or a listener behind: it fails. */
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
  vi.useRealTimers(); // the next file may share this one's world
  expect([...open.values()], 'scopes left open').toEqual([]);
});
