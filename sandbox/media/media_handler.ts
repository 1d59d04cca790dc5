/*
 * Answers a path such as `videos/koi.mp4` with the file's content, its type chosen by the ending,
 * and anything unsuitable with a 404.
 */
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { filesFolder } from '../files_folder.ts';
import { type HttpHandler, sendText } from '../http_server.ts';
import { sendFile } from '../send_file.ts';

const TYPES: Record<string, string> = {
  webp: 'image/webp',
  mp4: 'video/mp4',
  svga: 'application/octet-stream',
  zip: 'application/zip',
};

/** Serves the pictures, videos and animations to any page. */
export function mediaHandler(): HttpHandler {
  const folder = filesFolder('media/files');
  return async (request, response, path) => {
    // Only one folder and one plain name match. Other paths get an empty ending, thus no type, and
    // are refused without a look at the disk.
    const [, ending = ''] = /^\w+\/\w+\.(\w+)$/.exec(path) ?? [];
    const type = TYPES[ending];
    const file = join(folder, path);
    const size = type && (await sizeOf(file));
    response.setHeader('access-control-allow-origin', '*');
    if (!type || !size) return sendText(response, 404, 'no such file');
    sendFile(request, response, { file, size, type });
  };
}

async function sizeOf(file: string): Promise<number | undefined> {
  return stat(file).then(
    ({ size }) => size,
    () => undefined,
  );
}
