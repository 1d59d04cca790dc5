/*
 * Compares the texts and request paths in the source tables with the scripts of the built
 * application, whose folder the global setup provides.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, inject, test } from 'vitest';

test('the shipped files contain no readable screen texts and request paths', () => {
  const tables = import.meta.glob<Record<string, object>>('../src/**/{texts,wire}.ts', { eager: true });
  const texts = Object.values(tables)
    .flatMap((module) => Object.values(module))
    .flatMap((table) => Object.values(table))
    .filter((text) => typeof text === 'string' && /^\/\w|\p{Script=Han}{2}/u.test(text));
  // If the pattern or the filter matched nothing, the last check would pass without having
  // searched for anything.
  expect(texts.length).toBeGreaterThan(100);

  const folder = join(inject('build'), 'page/assets');
  const scripts = readdirSync(folder)
    .filter((name) => name.endsWith('.js'))
    .map((name) => readFileSync(join(folder, name), 'utf8'))
    .join('\n');
  expect(scripts.length).toBeGreaterThan(100_000);
  expect(texts.filter((text) => scripts.includes(text))).toEqual([]);
});
