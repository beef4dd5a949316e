// Makes the picture files from the drawings in assets/.
//   node scripts/render-art.mjs            every drawing
//   node scripts/render-art.mjs vehicles   only those whose path contains "vehicles"
//
// The root element of a drawing says what it becomes: `width` and `height` in pixels, and
// `data-picture`: "png" (the default), "jpg", or "none" for a drawing that is only a source. A PNG
// gets 256 colours, dithered as `data-dither` says, unless `data-colours` is "all". The drawings
// themselves are made by scripts/art/draw.mjs.
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';

import { palettePng } from './art/palettePng.mjs';
import { needChromium } from './chromium.mjs';

const ASSETS = fileURLToPath(new URL('../assets/', import.meta.url));
const JPG_LIMIT = 110_000;
const JPG_QUALITIES = [0.97, 0.95, 0.93, 0.9, 0.87, 0.84, 0.8, 0.75, 0.7];

const wanted = process.argv[2] ?? '';
const drawings = readdirSync(ASSETS, { recursive: true })
  .filter((name) => name.endsWith('.svg') && name.includes(wanted))
  .sort();
if (!drawings.length) throw new Error(`No drawing in assets/ has "${wanted}" in its path.`);

const browser = await chromium.launch({ executablePath: await needChromium() });
try {
  const page = await browser.newPage();
  for (const name of drawings) await render(page, name);
} finally {
  await browser.close();
}

async function render(page, name) {
  const svg = readFileSync(path.join(ASSETS, name), 'utf8');
  const root = svg.match(/<svg[^>]*>/)?.[0] ?? '';
  const read = (attribute) => root.match(new RegExp(`\\s${attribute}="([^"]*)"`))?.[1];
  const kind = read('data-picture') ?? 'png';
  if (kind === 'none') return;
  const width = Number(read('width'));
  const height = Number(read('height'));
  if (!width || !height) throw new Error(`${name} has no width and height.`);

  const file = name.replace(/svg$/, kind);
  const bytes =
    kind === 'jpg' || read('data-colours') === 'all'
      ? await encoded(page, { svg, width, height }, `image/${kind.replace('jpg', 'jpeg')}`)
      : palettePng(
          await pixels(page, { svg, width, height }),
          width,
          height,
          Number(read('data-dither') ?? 0),
        );
  writeFileSync(path.join(ASSETS, file), bytes);
  console.log(`${file}  ${width}x${height}  ${Math.round(bytes.length / 1000)} kB`);
}

/** The drawing's RGBA bytes. */
async function pixels(page, drawing) {
  const base64 = await page.evaluate(async ({ svg, width, height }) => {
    const image = new Image();
    image.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
    await image.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const context = canvas.getContext('2d', { willReadFrequently: true });
    context.drawImage(image, 0, 0, width, height);
    const blob = new Blob([context.getImageData(0, 0, width, height).data]);
    return new Promise((resolve) => {
      const reader = new FileReader();
      reader.addEventListener('load', () => resolve(reader.result.split(',')[1]));
      reader.readAsDataURL(blob);
    });
  }, drawing);
  return Buffer.from(base64, 'base64');
}

/** The drawing as a PNG, or as a JPEG of the best quality that stays below the size limit. */
async function encoded(page, drawing, type) {
  const base64 = await page.evaluate(
    async ({ svg, width, height, type, limit, qualities }) => {
      const image = new Image();
      image.src = URL.createObjectURL(new Blob([svg], { type: 'image/svg+xml' }));
      await image.decode();
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      canvas.getContext('2d').drawImage(image, 0, 0, width, height);
      let data = '';
      for (const quality of qualities) {
        data = canvas.toDataURL(type, quality).split(',')[1];
        if (type === 'image/png' || data.length * 0.75 <= limit) break;
      }
      return data;
    },
    { ...drawing, type, limit: JPG_LIMIT, qualities: JPG_QUALITIES },
  );
  return Buffer.from(base64, 'base64');
}
