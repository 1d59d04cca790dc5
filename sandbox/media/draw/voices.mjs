/** Hums the recordings of `files/voices`: `node sandbox/media/draw/voices.mjs` (it needs ffmpeg). */
import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';

const folder = new URL('../files/voices/', import.meta.url);
const NOTE_S = 0.45;

/** Steps of a pentatonic scale, from its first note on. */
const tunes = [
  [0, 2, 4, 2, 7, 4, 2, 0, 2, 0],
  [7, 4, 2, 4, 0, 2, 4, 7, 9, 7, 4, 2, 4, 2, 0],
  [4, 4, 7, 9, 7, 4, 2],
];

/** A soft voice: the note and a little of its octave, fading in and out. */
function hum(step, at) {
  const pitch = (220 * 2 ** (step / 12)).toFixed(2);
  const since = `(t-${(at * NOTE_S).toFixed(2)})`;
  const sound = `(sin(2*PI*${pitch}*t)+0.3*sin(4*PI*${pitch}*t))`;
  return `between(${since},0,${NOTE_S})*0.3*sin(PI*${since}/${NOTE_S})*${sound}`;
}

mkdirSync(folder, { recursive: true });
for (const [at, tune] of tunes.entries()) {
  const source = `aevalsrc=${tune.map(hum).join('+')}:d=${tune.length * NOTE_S}:s=24000`.replaceAll(
    ',',
    '\\,',
  );
  const file = new URL(`0${at + 1}.mp4`, folder).pathname;
  execFileSync('ffmpeg', [
    '-y',
    '-v',
    'error',
    '-f',
    'lavfi',
    '-i',
    source,
    '-c:a',
    'aac',
    '-b:a',
    '24k',
    file,
  ]);
  console.log(`voices/0${at + 1}.mp4: ${(tune.length * NOTE_S).toFixed(1)} s`);
}
