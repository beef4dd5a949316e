// Writes the drawings in assets/ from the parts in this folder.
//   node scripts/art/draw.mjs && node scripts/render-art.mjs
import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

import { badges } from './badges.mjs';
import { banners } from './banners.mjs';
import { benefits } from './benefits.mjs';
import { brand } from './brand.mjs';
import { fromAbove } from './fromAbove.mjs';
import { hero } from './hero.mjs';
import { mapPins } from './mapPins.mjs';
import { MARK } from './mark.mjs';
import { modes } from './modes.mjs';
import { sideViews } from './sideViews.mjs';

const ASSETS = fileURLToPath(new URL('../../assets/', import.meta.url));

for (const [name, drawing] of Object.entries({
  ...brand,
  ...sideViews,
  ...fromAbove,
  ...hero,
  ...mapPins,
  ...modes,
  ...banners,
  ...benefits,
  ...badges,
})) {
  const file = path.join(ASSETS, `${name}.svg`);
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, drawing);
}
writeFileSync(
  path.join(ASSETS, 'brand/markPath.ts'),
  `/** The Kelto mark: one outline in a 512 by 512 area. */
export const KELTO_MARK_PATH =
  '${MARK}';
`,
);
