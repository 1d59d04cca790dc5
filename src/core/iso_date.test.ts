/*
 * Checks that a date without an offset is read as local time and one with an offset as an instant:
 * 08:30 at +08:00 is 00:30 UTC. Month 4 is May, since Date counts months from zero.
 */
import { expect, test } from 'vitest';
import { parseIsoDate } from './iso_date.ts';

test.each([
  ['a date alone is a local day', '2001-05-21', new Date(2001, 4, 21)],
  ['without dashes', '20010521', new Date(2001, 4, 21)],
  ['a time without an offset is local', '2001-05-21 08:30:15', new Date(2001, 4, 21, 8, 30, 15)],
  ['an offset counts', '2001-05-21T08:30:00+08:00', new Date(Date.UTC(2001, 4, 21, 0, 30))],
  ['UTC', '2001-05-21T08:30:00.250Z', new Date(Date.UTC(2001, 4, 21, 8, 30, 0, 250))],
  ['no such month', '2001-13-21', null],
  ['a number', '7', null],
  ['nothing', '', null],
])('reads a date: %s', (_, text, expected) => {
  expect(parseIsoDate(text)).toEqual(expected);
});
