import { createReadStream, existsSync, statSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.ico': 'image/x-icon',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.mp3': 'audio/mpeg',
};

/** Serves the exported app. A path without a file is a client-side route, which gets index.html. */
export function sendStaticFile(folder: string, path: string, response: ServerResponse) {
  const wanted = join(folder, normalize(decodeURIComponent(path)));
  const found = existsSync(wanted) && statSync(wanted).isFile();
  if (!found && extname(path)) return response.writeHead(404).end();
  const file = found ? wanted : join(folder, 'index.html');
  response.writeHead(200, {
    'content-type': TYPES[extname(file)] ?? 'application/octet-stream',
    // File names contain a content hash. Immutable scripts are also cached in compiled form.
    'cache-control': path.startsWith('/_expo/static/') ? 'max-age=31536000, immutable' : 'no-cache',
  });
  return createReadStream(file).pipe(response);
}
