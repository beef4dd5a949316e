import { deflateSync } from 'node:zlib';

import type { Picture } from '../pictures/pictures';

type Color = readonly [red: number, green: number, blue: number];

interface Shape {
  color: Color;
  middle: readonly [x: number, y: number];
  /** From the middle to the edges. */
  reach: readonly [width: number, height: number];
  isRound?: true;
}

const SIZE = 256;
const SKIN: Color = [232, 190, 160];
const GREY: Color = [150, 160, 175];
const DARK: Color = [40, 50, 65];
const WHITE: Color = [250, 250, 250];
const GLASS: Color = [120, 165, 200];

// The photos of the demo accounts. They show no real face, document or vehicle.

/** A plain head and shoulders in front of a coloured wall. */
export const portrait = (wall: Color, shirt: Color): Picture =>
  drawn(wall, [
    { color: shirt, middle: [128, 262], reach: [96, 84], isRound: true },
    { color: SKIN, middle: [128, 104], reach: [46, 56], isRound: true },
  ]);

/** A card with a grey figure and a few lines, instead of a driving licence. */
export const licence = (): Picture =>
  drawn(
    [205, 190, 165],
    [
      { color: WHITE, middle: [128, 128], reach: [112, 72] },
      { color: [0, 130, 120], middle: [128, 70], reach: [112, 14] },
      { color: [220, 226, 234], middle: [62, 140], reach: [32, 42] },
      { color: GREY, middle: [62, 130], reach: [13, 16], isRound: true },
      { color: GREY, middle: [62, 170], reach: [24, 12] },
      ...[110, 134, 158].map((y) => ({ color: GREY, middle: [168, y], reach: [56, 5] }) as const),
    ],
  );

/** A white car in a street, from the side. */
export const car = (): Picture =>
  drawn(
    [190, 220, 240],
    [
      { color: [125, 130, 138], middle: [128, 222], reach: [128, 34] },
      { color: WHITE, middle: [124, 122], reach: [66, 54], isRound: true },
      { color: GLASS, middle: [124, 122], reach: [54, 42], isRound: true },
      { color: WHITE, middle: [124, 110], reach: [5, 40] },
      { color: WHITE, middle: [128, 156], reach: [112, 30] },
      ...[66, 190].flatMap(
        (x) =>
          [
            { color: DARK, middle: [x, 188], reach: [25, 25], isRound: true },
            { color: GREY, middle: [x, 188], reach: [11, 11], isRound: true },
          ] as const,
      ),
    ],
  );

/** Draws each shape over those before it. */
function drawn(background: Color, shapes: readonly Shape[]): Picture {
  const onTop = shapes.toReversed();
  const rows: Buffer[] = [];
  for (let y = 0; y < SIZE; y += 1) {
    const row = [0]; // no filter
    for (let x = 0; x < SIZE; x += 1) {
      row.push(...(onTop.find((shape) => covers(shape, x, y))?.color ?? background));
    }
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

function covers({ middle, reach, isRound }: Shape, x: number, y: number): boolean {
  const across = Math.abs(x - middle[0]) / reach[0];
  const down = Math.abs(y - middle[1]) / reach[1];
  return isRound ? across ** 2 + down ** 2 <= 1 : Math.max(across, down) <= 1;
}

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
  return ~crc >>> 0;
}
