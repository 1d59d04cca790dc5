import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { AsyncCache } from '#core/async_cache.ts';
import { filesFolder } from '../files_folder.ts';
import { type HttpHandler, sendText } from '../http_server.ts';
import type { Room, Rooms } from '../world/rooms.ts';
import { flvHeader, frameTag, setupTag } from './flv_writer.ts';
import { readFilm } from './mp4_frames.ts';

const SENT_EVERY_MS = 40;
/** A page that takes in less than it is sent is let go. */
const MOST_WAITING = 8 * 1024 * 1024;

export const STREAMS_PATH = 'streams';

/** Where a host seems to send to: it is what the application is told. */
export function streamAddress({ id, stream }: Room): string {
  return `rtmp://${new URL(stream.url).host}/${STREAMS_PATH}/${id}`;
}

/**
 * What the hosts send, at `ROOM.flv`: the room's film again and again, for everybody at the same place. It
 * ends with the room.
 */
export function liveStreams(rooms: Rooms): HttpHandler {
  const began = Date.now();
  const films = new AsyncCache(async (address: string) => {
    const name = /videos\/\w+\.mp4$/.exec(address)![0];
    return readFilm(await readFile(join(filesFolder('media/files'), name)));
  });
  return async (_request, response, path) => {
    response.setHeader('access-control-allow-origin', '*');
    const room = rooms.find(path.replace(/\.flv$/, ''));
    if (!room) return sendText(response, 404, 'nobody is live here');
    const film = await films.get(room.stream.url);
    response.writeHead(200, { 'content-type': 'video/x-flv', 'cache-control': 'no-store' });
    response.write(flvHeader);

    // From the last whole picture: the film's first one.
    let round = Math.floor((Date.now() - began) / film.ms) * film.ms;
    let next = 0;
    response.write(setupTag(film, round));
    const send = () => {
      if (!rooms.find(room.id)) return response.end();
      if (response.writableLength > MOST_WAITING) return response.destroy();
      for (;;) {
        const frame = film.frames[next]!;
        if (began + round + frame.at > Date.now()) return;
        response.write(frameTag(frame, round + frame.at, frame.whole ? { roomId: room.id } : undefined));
        next++;
        if (next < film.frames.length) continue;
        next = 0;
        round += film.ms;
      }
    };
    const timer = setInterval(send, SENT_EVERY_MS);
    response.on('close', () => clearInterval(timer));
    send();
  };
}
