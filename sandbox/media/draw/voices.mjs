/** Creates the recordings in `files/voices` and a chime: `node sandbox/media/draw/voices.mjs` (needs ffmpeg). */
import { execFileSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';

const folder = new URL('../files/voices/', import.meta.url);
const NOTE_S = 0.45;

/** The notes of each tune, in semitones above the first note of a pentatonic scale. */
const tunes = [
  [0, 2, 4, 2, 7, 4, 2, 0, 2, 0],
  [7, 4, 2, 4, 0, 2, 4, 7, 9, 7, 4, 2, 4, 2, 0],
  [4, 4, 7, 9, 7, 4, 2],
];

/** A soft humming note with a little of its octave, which fades in and out. */
function hum(step, at) {
  const pitch = (220 * 2 ** (step / 12)).toFixed(2);
  const since = `(t-${(at * NOTE_S).toFixed(2)})`;
  const sound = `(sin(2*PI*${pitch}*t)+0.3*sin(4*PI*${pitch}*t))`;
  return `between(${since},0,${NOTE_S})*0.3*sin(PI*${since}/${NOTE_S})*${sound}`;
}

function record(name, sound, seconds) {
  const source = `aevalsrc=${sound}:d=${seconds}:s=24000`.replaceAll(',', '\\,');
  const file = new URL(name, folder).pathname;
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
  console.log(`${name}: ${seconds.toFixed(1)} s`);
}

mkdirSync(folder, { recursive: true });
for (const [at, tune] of tunes.entries()) {
  record(`0${at + 1}.mp4`, tune.map(hum).join('+'), tune.length * NOTE_S);
}
record('../assets/challenge_hit.mp4', '0.25*exp(-9*t)*(sin(2*PI*1046*t)+0.5*sin(2*PI*1568*t))', 0.5);
