/*
 * Builds a PNG picture byte by byte, with zlib as the only help. portrait asks colorAt for the
 * colour of each pixel, compresses the rows and wraps them in chunks, which carry a length and a
 * checksum.
 */
import { deflateSync } from 'node:zlib';

import type { Picture } from '../pictures/pictures';

type Color = readonly [red: number, green: number, blue: number];

const SIZE = 256;
const SKIN: Color = [232, 190, 160];

/**
 * Draws a plain head and shoulders in front of a coloured wall, so that demo accounts don't show a
 * real face.
 */
export function portrait(wall: Color, shirt: Color): Picture {
  const rows: Buffer[] = [];
  for (let y = 0; y < SIZE; y += 1) {
    const row = [0]; // no filter
    for (let x = 0; x < SIZE; x += 1) row.push(...colorAt(x, y, wall, shirt));
    rows.push(Buffer.from(row));
  }
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIZE, 0);
  header.writeUInt32BE(SIZE, 4);
  header.set([8, 2], 8); // eight bits each for red, green and blue
  const bytes = Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
  return { type: 'image/png', bytes };
}

function colorAt(x: number, y: number, wall: Color, shirt: Color): Color {
  // Tells whether the pixel lies in an ellipse. The first two numbers are its centre, the others
  // its radii, so the head reaches from x 82 to 174 and from y 48 to 160. The shirt's centre lies
  // below the picture, so just its upper part shows.
  const isIn = (middle: number, top: number, width: number, height: number) =>
    ((x - middle) / width) ** 2 + ((y - top) / height) ** 2 <= 1;
  if (isIn(128, 104, 46, 56)) return SKIN;
  if (isIn(128, 262, 96, 84)) return shirt;
  return wall;
}

/**
 * The PNG format counts just the data in the length, but the checksum covers the name, too.
 */
function chunk(name: string, data: Buffer): Buffer {
  const content = Buffer.concat([Buffer.from(name), data]);
  const size = Buffer.alloc(4);
  size.writeUInt32BE(data.length);
  const check = Buffer.alloc(4);
  check.writeUInt32BE(crc32(content));
  return Buffer.concat([size, content, check]);
}

function crc32(bytes: Buffer): number {
  let crc = ~0;
  for (const byte of bytes) {
    crc ^= byte;
    for (let bit = 0; bit < 8; bit += 1) crc = (crc >>> 1) ^ (crc & 1 ? 0xedb88320 : 0);
  }
  // The shift makes the number unsigned, since writeUInt32BE refuses negative ones.
  return ~crc >>> 0;
}
