/**
 * Draws the sandbox's pictures and videos into `files/`: all of them, or only those named.
 *
 *     node sandbox/media/draw/draw.mjs photos/noodles avatars
 */
import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { zipSync } from 'fflate';
import { chromium } from 'playwright-core';
import { newcomer, pets, portrait } from './avatars.mjs';
import { banners, coinBanner } from './banners.mjs';
import {
  assetFilms,
  assetMovies,
  assetPictures,
  clearFilms,
  movies,
  packMovie,
  pictureOf,
  STAGE,
} from './effects.mjs';
import { frames } from './frames.mjs';
import { gifts } from './gifts.mjs';
import { COVER, FILM, hostCover, hostFrame, WIDE_FILM, wideHostFrame } from './hosts.mjs';
import { nature } from './nature.mjs';
import { notices } from './notices.mjs';
import { senders } from './senders.mjs';
import { things } from './things.mjs';
import { town } from './town.mjs';
import { worn } from './worn.mjs';

/**
 * On a duplicate name the later group wins: things over town over nature.
 */
const photos = { ...nature, ...town, ...things };
/**
 * Paths resolve from the parent of this script's folder, so the working directory doesn't matter.
 */
const folder = new URL('../', import.meta.url);
const manifest = JSON.parse(readFileSync(new URL('manifest.json', folder), 'utf8'));
const wanted = process.argv.slice(2);
/**
 * Matches by prefix: `avatars/1` selects avatars 10 to 19, and `assets` selects pictures, movies
 * and films alike.
 */
const isWanted = (name) => wanted.length === 0 || wanted.some((one) => name.startsWith(one));

/**
 * Without CHROMIUM the browser is looked up on the path. The trim removes the line break that
 * `which` prints, and a failed lookup throws here, before anything is drawn.
 */
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? execFileSync('which', ['chromium']).toString().trim(),
});
const page = await browser.newPage();

/**
 * The SVG is drawn in `drawnWidth` by `drawnHeight` and scaled by its viewBox to the output size:
 * avatars drawn in 200 come out at 256, a factor of 1.28. All drawings share one page, so each
 * call must be awaited before the next, or they would replace each other's content.
 */
async function show(width, height, svg, [drawnWidth, drawnHeight] = [width, height]) {
  await page.setViewportSize({ width, height });
  await page.setContent(
    `<body style="margin:0;background:transparent"><svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${drawnWidth} ${drawnHeight}" style="display:block">${svg}</svg>`,
  );
  return page.screenshot({ omitBackground: true });
}

/**
 * Pipes the PNG through ffmpeg into a WebP, replacing an older file. The call blocks, and a
 * failing ffmpeg throws and ends the run.
 */
function save(name, png, quality) {
  const file = new URL(`files/${name}`, folder).pathname;
  mkdirSync(new URL('.', `file://${file}`), { recursive: true });
  execFileSync(
    'ffmpeg',
    [
      '-v',
      'error',
      '-y',
      '-i',
      '-',
      '-c:v',
      'libwebp',
      '-quality',
      String(quality),
      '-compression_level',
      '6',
      file,
    ],
    { input: png },
  );
  console.log(name);
}

// A photo that the manifest lists but no module draws is skipped without a message.
for (const [name, { width, height }] of Object.entries(manifest.photos)) {
  if (!isWanted(`photos/${name}`) || !photos[name]) continue;
  save(`photos/${name}.webp`, await show(width, height, photos[name](width, height)), 78);
}

/**
 * People are counted from 0 in the code and from 1 in file names: 0 becomes `01`, 9 becomes `10`.
 */
const two = (number) => String(number + 1).padStart(2, '0');
/** The people whose picture shows their pet. */
const owners = { 10: pets.cat, 24: pets.dog, 31: pets.rabbit, 44: pets.panda };
/**
 * A letter's position is the person's number, so inserting one shifts everybody after it,
 * including the keys of `owners`, where 10 means the file `avatars/11.webp`.
 */
const genders = [...manifest.avatars.people].map((letter) => (letter === 'f' ? 'female' : 'male'));

for (const [number, gender] of genders.entries()) {
  if (!isWanted(`avatars/${two(number)}`)) continue;
  const drawing = owners[number]?.() ?? portrait(gender, number);
  save(`avatars/${two(number)}.webp`, await show(256, 256, drawing, [200, 200]), 82);
}
if (isWanted('avatars/newcomer'))
  save('avatars/newcomer.webp', await show(256, 256, newcomer(), [200, 200]), 82);

/**
 * `drawing` holds the leading arguments of both `hostCover` and `hostFrame`. Object keys are
 * strings, hence `Number`. The place is passed as a function, not yet drawn, and must stay last,
 * because the films look it up there.
 */
const peopleIn = (places) =>
  Object.entries(places).map(([number, place]) => ({
    name: two(Number(number)),
    drawing: [genders[number], Number(number), photos[place]],
  }));
const hosts = peopleIn(manifest.hosts.behind);
/**
 * Converted to file names, since the films compare them with `name`.
 */
const wide = manifest.hosts.wide.map(two);
for (const { name, drawing } of hosts) {
  if (!isWanted(`hosts/${name}`)) continue;
  const { width, height } = manifest.hosts;
  save(`hosts/${name}.webp`, await show(width, height, hostCover(...drawing), COVER), 78);
}

for (const name of manifest.gifts) {
  if (isWanted(`gifts/${name}`))
    save(`gifts/${name}.webp`, await show(192, 192, gifts[name]().join(''), [200, 200]), 86);
}

for (const name of manifest.notices) {
  if (isWanted(`notices/${name}`)) save(`notices/${name}.webp`, await show(720, 720, notices[name]()), 82);
}

for (const name of manifest.banners) {
  if (isWanted(`banners/${name}`)) save(`banners/${name}.webp`, await show(900, 264, banners[name]()), 80);
}
// Apart from the loop because of its own height of 383.
if (isWanted('banners/coins')) save('banners/coins.webp', await show(900, 383, coinBanner()), 80);

for (const name of manifest.senders) {
  if (isWanted(`senders/${name}`)) {
    save(`senders/${name}.webp`, await show(144, 144, senders[name](), [200, 200]), 84);
  }
}

for (const [name, [[width, height], draw]] of Object.entries(worn)) {
  if (isWanted(`worn/${name}`)) save(`worn/${name}.webp`, await show(width, height, draw().join('')), 88);
}

for (const [name, [width, draw]] of Object.entries(frames)) {
  if (isWanted(`frames/${name}`)) save(`frames/${name}.webp`, await show(width, 123, draw()), 90);
}

for (const [name, [width, height, draw]] of Object.entries(assetPictures)) {
  if (isWanted(`assets/${name}`)) save(`assets/${name}.webp`, await show(width, height, draw()), 84);
}

/** The view of each video, and its drawn width. A smaller width zooms in. */
const films = {
  sea_waves: [nature.sea_sunset, 900],
  lanterns: [town.lanterns, 900],
  snow_night: [town.snow_cabin, 900],
  rain_neon: [town.rain_street, 900],
  fireworks: [town.fireworks, 900],
  campfire: [nature.tent_stars, 660],
  koi: [things.koi, 900],
  night_drive: [town.night_drive, 900],
  snow_cabin: [town.snow_cabin, 1600],
};
/**
 * The rate of the video files only; the packed movies have their own rate in effects.mjs.
 */
const FRAMES_A_SECOND = 24;
/** The length of the hosts' films, also of those side by side. */
const HOST_SECONDS = 8;

/** Encodes a film of drawings in `drawnSize`. `draw` gets the time, from 0 to 1. Returns the picture for its cover. */
async function film(name, { width, height, seconds }, drawnSize, draw) {
  // Frames go to ffmpeg as PNGs over its standard input, so none are stored on disk.
  const file = new URL(`files/${name}.mp4`, folder).pathname;
  mkdirSync(new URL('.', `file://${file}`), { recursive: true });
  const options = [
    '-c:v',
    'libx264',
    '-profile:v',
    'main',
    '-preset',
    'veryslow',
    '-tune',
    'animation',
    '-crf',
    '26',
    '-pix_fmt',
    'yuv420p',
  ];
  const encoder = spawn(
    'ffmpeg',
    [
      '-v',
      'error',
      '-y',
      '-f',
      'image2pipe',
      '-r',
      String(FRAMES_A_SECOND),
      '-i',
      '-',
      ...options,
      '-movflags',
      '+faststart',
      file,
    ],
    { stdio: ['pipe', 'inherit', 'inherit'] },
  );
  // A film of 8 seconds has 192 frames.
  const count = seconds * FRAMES_A_SECOND;
  let cover;
  for (let frame = 0; frame < count; frame++) {
    // Dividing by `count` stops just short of 1, at 191/192 in a film of 192 frames. A drawing
    // that ends as it began therefore loops without showing the same frame twice.
    const png = await show(width, height, draw(frame / count), drawnSize);
    // Frame 57 of 192 becomes the cover.
    if (frame === Math.floor(count * 0.3)) cover = png;
    // A false result means that the pipe is full. Waiting for the drain keeps the PNGs from piling
    // up in memory when ffmpeg is slower than the drawing.
    if (!encoder.stdin.write(png)) await once(encoder.stdin, 'drain');
  }
  // Ending the input lets ffmpeg finish the file. The wait for its exit matters, as the contest
  // films read the host films afterwards.
  encoder.stdin.end();
  await once(encoder, 'close');
  console.log(`${name}.mp4`);
  return cover;
}

for (const [name, size] of Object.entries(manifest.videos)) {
  if (!isWanted(`videos/${name}`)) continue;
  const [draw, drawnWidth] = films[name];
  // The drawn height follows the proportions of the video: a width of 660 for a video of 540 by
  // 960 gives 1173.
  const drawnSize = [drawnWidth, Math.round((drawnWidth * size.height) / size.width)];
  const cover = await film(`videos/${name}`, size, drawnSize, (time) => draw(...drawnSize, time));
  save(`videos/${name}.webp`, cover, 78);
}

/** Places that move too slowly when the film of a host shows their movement once. */
const brisk = [nature.tent_stars, town.fireworks, town.night_drive, town.rain_street];
for (const { name, drawing } of [...hosts, ...peopleIn(manifest.callees)]) {
  if (!isWanted(`live/${name}`)) continue;
  // Compares the drawing functions themselves, so `brisk` must hold the same functions as
  // `photos`. Two rounds in 8 seconds take 4 seconds each.
  const rounds = brisk.includes(drawing.at(-1)) ? 2 : 1;
  const [size, drawnSize, draw] = wide.includes(name)
    ? [{ width: 960, height: 540 }, WIDE_FILM, wideHostFrame]
    : [{ width: 540, height: 960 }, FILM, hostFrame];
  await film(`live/${name}`, { ...size, seconds: HOST_SECONDS }, drawnSize, (time) =>
    draw(...drawing, time, rounds),
  );
}

/** Combines the films of two hosts side by side, in the layout of a contest. */
function contestFilm(own, peer) {
  // Cuts 704 rows from row 64 on out of a film of 540 by 960 and halves them to 270 by 352. This
  // fits the upright films.
  const half = 'fps=16,crop=540:704:0:64,scale=270:352';
  const ground = `gradients=s=540x960:r=16:c0=#33215c:c1=#120f1f:x0=0:y0=0:x1=0:y1=960:speed=0.00001:d=${HOST_SECONDS}`;
  const file = new URL(`files/contests/${own}_${peer}.mp4`, folder).pathname;
  mkdirSync(new URL('files/contests/', folder), { recursive: true });
  // The order of the inputs sets the numbers in the graph: 0 is the ground, 1 is `own`, 2 is
  // `peer`.
  const films = [own, peer].flatMap((name) => ['-i', new URL(`files/live/${name}.mp4`, folder).pathname]);
  // Two halves of 270 fill the width of 540 and cover rows 192 to 544.
  const graph = `[1]${half}[left];[2]${half}[right];[0][left]overlay=0:192[one];[one][right]overlay=270:192`;
  const encoding = '-c:v libx264 -profile:v main -preset veryslow -tune animation -crf 31 -pix_fmt yuv420p';
  execFileSync('ffmpeg', [
    ...['-v', 'error', '-y', '-f', 'lavfi', '-i', ground, ...films, '-filter_complex', graph],
    ...['-t', String(HOST_SECONDS), ...encoding.split(' '), '-movflags', '+faststart', file],
  ]);
  console.log(`contests/${own}_${peer}.mp4`);
}

for (const [one, other] of manifest.contests.map((pair) => pair.map(two))) {
  // Tests the whole group, so a single pair can't be named. The films of the hosts must be in
  // `files/live` by now, from this run or an earlier one.
  if (!isWanted('contests')) break;
  // Each pair is made in both orders, so that either host has a film with themselves on the left.
  contestFilm(one, other);
  contestFilm(other, one);
}

/** The movies that are packed into an archive. */
const ARCHIVED = ['star'];

async function drawMovie(movie) {
  const pictures = {};
  // Sprites share pictures, and `??=` draws each just once: the 17 sprites of the kite movie need
  // only `petal` and `kite`.
  for (const [piece] of movie[1]) pictures[piece] ??= await show(200, 200, pictureOf(piece)());
  return packMovie(movie, pictures);
}

for (const [name, movie] of Object.entries(assetMovies)) {
  if (!isWanted(`assets/${name}`)) continue;
  writeFileSync(new URL(`files/assets/${name}.svga`, folder), await drawMovie(movie));
  console.log(`assets/${name}.svga`);
}
// Selected as `effects/` but written to `files/gifts/`, as are the transparent films of gifts
// below.
for (const [name, movie] of Object.entries(movies)) {
  if (!isWanted(`effects/${name}`)) continue;
  const packed = await drawMovie(movie);
  // The archive holds the movie in a folder of its own name. A fixed `mtime` keeps the time of the
  // run out of the bytes.
  const [ending, file] = ARCHIVED.includes(name)
    ? ['zip', zipSync({ [`${name}/${name}.svga`]: packed }, { mtime: '2026-01-01' })]
    : ['svga', packed];
  writeFileSync(new URL(`files/gifts/${name}.${ending}`, folder), file);
  console.log(`gifts/${name}.${ending}`);
}

/** Draws a transparent film: the left half is the opacity of the right half. The file's last box tells players so. */
async function clearFilm(name, [seconds, draw, stage = STAGE]) {
  // Rounding before doubling makes the height even, as yuv420p needs: the stage of 750 by 1334
  // gives 384 times 2, or 768.
  const [width, height] = [432, Math.round((216 * stage.height) / stage.width) * 2];
  const file = new URL(`files/${name}.mp4`, folder);
  mkdirSync(new URL('.', file), { recursive: true });
  // Splits each frame, turns the alpha channel of one copy into grey and sets it left of the
  // colours. Both halves get the same pixel format before they are stacked, and the result is 864
  // wide.
  const halves =
    '[0]format=rgba,split[one][two];[one]alphaextract[left];[two]format=yuv420p[right];[left]format=yuv420p[gray];[gray][right]hstack';
  const input = ['-f', 'image2pipe', '-r', String(FRAMES_A_SECOND), '-i', '-', '-filter_complex', halves];
  const output = [
    '-c:v',
    'libx264',
    '-preset',
    'veryslow',
    '-crf',
    '27',
    '-pix_fmt',
    'yuv420p',
    '-movflags',
    '+faststart',
  ];
  const encoder = spawn('ffmpeg', ['-v', 'error', '-y', ...input, ...output, file.pathname], {
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  const count = seconds * FRAMES_A_SECOND;
  for (let frame = 0; frame < count; frame++) {
    // Unlike in `film`, the last frame gets exactly 1, so that closing fades reach their end.
    const png = await show(width, height, draw(frame / (count - 1)), [stage.width, stage.height]);
    if (!encoder.stdin.write(png)) await once(encoder.stdin, 'drain');
  }
  encoder.stdin.end();
  await once(encoder, 'close');
  // Tells where the two halves lie: opacity from column 0, colours from column 432.
  const info = {
    ...{ v: 2, f: count, w: width, h: height, fps: FRAMES_A_SECOND, videoW: width * 2, videoH: height },
    aFrame: [0, 0, width, height],
    rgbFrame: [width, 0, width, height],
  };
  const json = Buffer.from(JSON.stringify({ info }));
  // Eight bytes: four for the size, overwritten below, and four for the type. The size is
  // big-endian and counts these eight bytes too, so 200 bytes of JSON give 208.
  const head = Buffer.from('....vapc');
  head.writeUInt32BE(json.length + head.length);
  // Possible only after ffmpeg has closed, since the box goes behind everything it wrote.
  writeFileSync(file, Buffer.concat([readFileSync(file), head, json]));
  console.log(`${name}.mp4`);
}

for (const [name, film] of Object.entries(clearFilms)) {
  if (isWanted(`effects/${name}`)) await clearFilm(`gifts/${name}`, film);
}
for (const [name, film] of Object.entries(assetFilms)) {
  if (isWanted(`assets/${name}`)) await clearFilm(`assets/${name}`, film);
}

// An open browser would keep the script from ending.
await browser.close();
