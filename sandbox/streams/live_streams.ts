import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { AsyncCache } from '#core/async_cache.ts';
import { videoLayoutWire as wire } from '#live_room/wire.ts';
import { filesFolder } from '../files_folder.ts';
import { type HttpHandler, sendText } from '../http_server.ts';
import type { HostContests } from '../rooms/host_contests.ts';
import type { Room, Rooms } from '../world/rooms.ts';
import { flvHeader, frameTag, setupTag } from './flv_writer.ts';
import { type Film, readFilm } from './mp4_frames.ts';

const SENT_EVERY_MS = 40;
/** A page that falls behind by this many bytes is disconnected. */
const MAX_UNSENT_BYTES = 8 * 1024 * 1024;

export const STREAMS_PATH = 'streams';

/** The RTMP address that the application gets for a room. */
export function streamAddress({ id, host }: Room): string {
  return `rtmp://${new URL(host.filmUrl).host}/${STREAMS_PATH}/${id}`;
}

const place = (left: number, top: number, width: number, height: number) => ({
  [wire.left]: left,
  [wire.top]: top,
  [wire.width]: width,
  [wire.height]: height,
});
const alone = ({ width, height }: Film) => ({
  [wire.width]: width,
  [wire.height]: height,
  [wire.split]: false,
  [wire.first]: place(0, 0, width, height),
});
/** The layout of the films in `media/files/contests`. */
const sideBySide = {
  [wire.width]: 540,
  [wire.height]: 960,
  [wire.split]: true,
  [wire.first]: place(0, 192, 270, 352),
  [wire.second]: place(270, 192, 270, 352),
};

interface Shown {
  readonly film: Film;
  readonly layout: object;
}

/**
 * Serves the hosts' live streams at `ROOM.flv`: the room's film in a loop, at the same position for everybody. During
 * a contest both hosts are shown side by side. The stream ends with the room.
 */
export function liveStreams(rooms: Rooms, contests: Pick<HostContests, 'peerOf'>): HttpHandler {
  const began = Date.now();
  const films = new AsyncCache(async (name: string) =>
    readFilm(await readFile(join(filesFolder('media/files'), name))),
  );
  /** Null for pairs of hosts without a film, who meet only in tests. */
  const contestFilms = new AsyncCache((name: string) => films.get(`contests/${name}.mp4`).catch(() => null));
  const showing = async (room: Room): Promise<Shown> => {
    const [own, peer] = [filmNameOf(room), contests.peerOf(room)];
    const both = peer && (await contestFilms.get(`${own}_${filmNameOf(peer)}`));
    if (both) return { film: both, layout: sideBySide };
    const film = await films.get(fileOf(room));
    // During a contest, the other host's picture is missing.
    return { film, layout: { ...alone(film), [wire.split]: peer !== undefined } };
  };
  return async (_request, response, path) => {
    response.setHeader('access-control-allow-origin', '*');
    const room = rooms.find(path.replace(/\.flv$/, ''));
    if (!room) return sendText(response, 404, 'nobody is live here');
    let shown = await showing(room);
    response.writeHead(200, { 'content-type': 'video/x-flv', 'cache-control': 'no-store' });
    response.write(flvHeader);

    // Starts at the last keyframe, which is the film's first frame.
    let round = Math.floor((Date.now() - began) / shown.film.ms) * shown.film.ms;
    let next = 0;
    response.write(setupTag(shown.film, round));
    const send = () => {
      if (!rooms.find(room.id)) return response.end();
      if (response.writableLength > MAX_UNSENT_BYTES) return response.destroy();
      const { film, layout } = shown;
      for (;;) {
        const frame = film.frames[next]!;
        if (began + round + frame.at > Date.now()) return;
        response.write(frameTag(frame, round + frame.at, frame.whole ? layout : undefined));
        next++;
        if (next < film.frames.length) continue;
        next = 0;
        round += film.ms;
      }
    };
    const change = (other: Shown) => {
      const { film } = shown;
      shown = other;
      if (other.film === film || response.writableEnded || response.destroyed) return;
      round = Date.now() - began;
      next = 0;
      response.write(setupTag(other.film, round));
    };
    const timer = setInterval(() => {
      send();
      void showing(room).then(change);
    }, SENT_EVERY_MS);
    response.on('close', () => clearInterval(timer));
    send();
  };
}

const fileOf = ({ host }: Room) => host.filmUrl.split('/').slice(-2).join('/');
const filmNameOf = (room: Room) => basename(fileOf(room), '.mp4');
