import { deflateSync } from 'node:zlib';

const COLOURS = 256;

/**
 * Encodes a picture as a PNG with at most 256 colours, each with its own opacity. `pixels` are RGBA
 * bytes, row by row. `dither` (0 to 1) says how much of the rounding error is passed on to the
 * neighbours: 0 for marks and logos, more for soft gradients.
 */
export function palettePng(pixels, width, height, dither) {
  const palette = choosePalette(pixels);
  const rows = assign(pixels, width, height, palette, dither);
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 3, 0, 0, 0], 8);
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(palette.flatMap(([r, g, b]) => [r, g, b]))),
    chunk('tRNS', Buffer.from(palette.map(([, , , a]) => a))),
    chunk('IDAT', deflateSync(rows, { level: 9, memLevel: 9 })),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/** Splits the used colours into boxes of similar ones. Each box's middle is a palette entry. */
function choosePalette(pixels) {
  const counts = new Map();
  for (let i = 0; i < pixels.length; i += 4) {
    const a = pixels[i + 3];
    const key =
      a === 0 ? 0 : ((pixels[i] << 24) | (pixels[i + 1] << 16) | (pixels[i + 2] << 8) | a) >>> 0;
    counts.set(key, (counts.get(key) ?? 0) + 1);
  }
  const colours = [...counts].map(([key, count]) => ({
    c: [key >>> 24, (key >>> 16) & 255, (key >>> 8) & 255, key & 255],
    // The colour of a large plain area must not crowd out the small details.
    weight: count ** 0.6,
  }));
  if (colours.length <= COLOURS) return colours.map(({ c }) => c);

  const boxes = [box(colours)];
  while (boxes.length < COLOURS) {
    let widest = 0;
    boxes.forEach((b, i) => {
      if (b.score > boxes[widest].score) widest = i;
    });
    const { members, axis, mean } = boxes[widest];
    const low = members.filter(({ c }) => c[axis] <= mean[axis]);
    const high = members.filter(({ c }) => c[axis] > mean[axis]);
    if (!low.length || !high.length) break;
    boxes.splice(widest, 1, box(low), box(high));
  }
  return boxes.map(({ mean }) => mean.map(Math.round));
}

function box(members) {
  const total = members.reduce((sum, m) => sum + m.weight, 0);
  const mean = [0, 1, 2, 3].map(
    (k) => members.reduce((sum, m) => sum + m.c[k] * m.weight, 0) / total,
  );
  const spread = mean.map((v, k) =>
    members.reduce((sum, m) => sum + (m.c[k] - v) ** 2 * m.weight, 0),
  );
  const axis = spread.indexOf(Math.max(...spread));
  return { members, mean, axis, score: spread[axis] };
}

/** Gives each pixel its nearest palette entry. Returns PNG rows that start with a filter byte. */
function assign(pixels, width, height, palette, dither) {
  const out = Buffer.alloc((width + 1) * height);
  const nearest = nearestIn(palette);
  let here = new Float32Array((width + 2) * 4);
  let below = new Float32Array((width + 2) * 4);
  const want = [0, 0, 0, 0];
  for (let y = 0; y < height; y += 1) {
    for (let x = 0; x < width; x += 1) {
      const at = (y * width + x) * 4;
      const e = (x + 1) * 4;
      const clear = pixels[at + 3] === 0;
      for (let k = 0; k < 4; k += 1) {
        want[k] = clear ? 0 : Math.min(255, Math.max(0, Math.round(pixels[at + k] + here[e + k])));
      }
      const index = nearest(want);
      out[y * (width + 1) + 1 + x] = index;
      if (clear || !dither || isClose(want, palette[index])) continue;
      for (let k = 0; k < 4; k += 1) {
        const off = (want[k] - palette[index][k]) * dither;
        here[e + 4 + k] += (off * 7) / 16;
        below[e - 4 + k] += (off * 3) / 16;
        below[e + k] += (off * 5) / 16;
        below[e + 4 + k] += off / 16;
      }
    }
    [here, below] = [below, here.fill(0)];
  }
  return out;
}

/** Whether the difference is too small to see. Passing it on would put patterns on plain areas. */
const isClose = (want, got) => want.every((value, k) => Math.abs(value - got[k]) <= 3);

function nearestIn(palette) {
  const known = new Map();
  return ([r, g, b, a]) => {
    const key = ((r << 24) | (g << 16) | (b << 8) | a) >>> 0;
    let best = known.get(key);
    if (best !== undefined) return best;
    let least = Infinity;
    palette.forEach((p, i) => {
      const d = (p[0] - r) ** 2 + (p[1] - g) ** 2 + (p[2] - b) ** 2 + 2 * (p[3] - a) ** 2;
      if (d < least) [least, best] = [d, i];
    });
    known.set(key, best);
    return best;
  };
}

const CRC = Array.from({ length: 256 }, (_, n) => {
  let c = n;
  for (let k = 0; k < 8; k += 1) c = c & 1 ? (c >>> 1) ^ 0xedb88320 : c >>> 1;
  return c >>> 0;
});

function chunk(type, data) {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  let crc = 0xffffffff;
  for (const byte of body) crc = CRC[(crc ^ byte) & 255] ^ (crc >>> 8);
  const out = Buffer.alloc(body.length + 8);
  out.writeUInt32BE(data.length, 0);
  body.copy(out, 4);
  out.writeUInt32BE((crc ^ 0xffffffff) >>> 0, body.length + 4);
  return out;
}
