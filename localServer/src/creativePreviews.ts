// Generates sample images and clips for the previews of creative apps.
import type { ServerResponse } from 'node:http';
import { crc32, deflateSync } from 'node:zlib';
import { CLIP_BASE64 } from './sampleClip';

const FOLDER = '/creative-apps/previews/';
const WIDTH = 240;
const HEIGHT = 180;

export const isPreviewPath = (path: string) => path.startsWith(FOLDER);

export function sendPreview(path: string, response: ServerResponse) {
  const isVideo = path.endsWith('.mp4');
  const file = isVideo ? Buffer.from(CLIP_BASE64, 'base64') : poster(crc32(path));
  response.writeHead(200, {
    'content-type': isVideo ? 'video/mp4' : 'image/png',
    'content-length': file.length,
    'cache-control': 'max-age=3600',
  });
  return response.end(file);
}

/** Draws a ball in an evening sky. The seed determines colors and position. */
function poster(seed: number): Buffer {
  const hue = seed % 360;
  const ball = { x: 60 + (seed % 120), y: 70 + (seed % 50), radius: 28 + (seed % 17) };
  const rows = Buffer.alloc(HEIGHT * (1 + WIDTH * 3));
  let at = 0;
  for (let y = 0; y < HEIGHT; y += 1) {
    at += 1; // PNG rows start with a filter type; 0 is none.
    const sky = colorOf(hue + y / 4, 0.35 + (0.45 * y) / HEIGHT);
    const light = colorOf(hue + 160, 0.8 - (0.25 * (y - ball.y)) / ball.radius);
    for (let x = 0; x < WIDTH; x += 1) {
      const isBall = Math.hypot(x - ball.x, y - ball.y) < ball.radius;
      at += (isBall ? light : sky).copy(rows, at);
    }
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(WIDTH, 0);
  header.writeUInt32BE(HEIGHT, 4);
  header.set([8, 2], 8); // 8 bits per channel, RGB.
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/** A soft color of the hue. Lightness ranges from 0 to 1. */
const colorOf = (hue: number, lightness: number) =>
  Buffer.from(
    [0, 120, 240].map((shift) => {
      const wave = Math.cos(((hue - shift) * Math.PI) / 180);
      return Math.round(Math.min(1, Math.max(0, lightness + 0.2 * wave)) * 255);
    }),
  );

function chunk(type: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(type), data]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(content));
  return Buffer.concat([length, content, check]);
}
