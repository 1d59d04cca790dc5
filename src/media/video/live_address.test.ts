/*
 * Checks how RTMP addresses become playable ones: port 1935 goes, another port and the query stay,
 * and a listed host gets http.
 */
import { expect, test } from 'vitest';
import { liveStreamUrl } from './live_address.ts';

test.each([
  ['rtmp://live.example/room/1', 'https://live.example/room/1.flv'],
  ['rtmp://live.example:1935/room/1?key=a%2F1', 'https://live.example/room/1.flv?key=a%2F1'],
  ['rtmp://127.0.0.1:44100/live/1', 'http://127.0.0.1:44100/live/1.flv'],
])('a page plays %s for %s', (address, url) => {
  expect(liveStreamUrl(address, ['127.0.0.1'])).toBe(url);
});
