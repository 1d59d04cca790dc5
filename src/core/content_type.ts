/**
 * Finds a content type by the last extension of a name, and gives application/octet-stream when
 * there is none or it is not listed. Keys must be in lower case with their dot, as the lookup uses
 * them.
 */
const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.avif': 'image/avif',
  '.heic': 'image/heic',
  '.ico': 'image/x-icon',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.mov': 'video/quicktime',
  '.mp3': 'audio/mpeg',
  '.m4a': 'audio/mp4',
  '.aac': 'audio/aac',
  '.wav': 'audio/wav',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.ttf': 'font/ttf',
};

/** The content type for the extension of a file name or path. */
export function contentTypeOf(name: string): string {
  // Needs a character other than a slash before the dot: `a.tar.gz` gives `.gz`, but `a/.txt` and
  // `a.b/c` give nothing.
  const [ending = ''] = /(?<=[^/])\.[^./]*$/.exec(name) ?? [];
  return TYPES[ending.toLowerCase()] ?? 'application/octet-stream';
}
