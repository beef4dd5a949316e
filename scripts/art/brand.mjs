import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';
import { svg } from './svg.mjs';

/** The mark, scaled from its 512 area to `size`, with its middle at x, y. */
const markAt = (x, y, size, fill) =>
  `<path fill="${fill}" transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 512})" d="${MARK}"/>`;

// The name. The mark is its K, and the other letters are drawn with the same round ends. It covers
// x 50 to 1500 and y 42 to 470.
const LETTERS = [
  'M537 316H777A120 120 0 1 0 728 413', // e
  'M894 80V432', // l
  'M1052 132V356A76 76 0 0 0 1128 432M1004 234H1128', // t
  'M1222 316A120 120 0 1 0 1462 316A120 120 0 1 0 1222 316Z', // o
].join('');
const NAME_WIDTH = 1450;

function name(width, height, margin, mark, letters) {
  const scale = Math.min((width - 2 * margin) / NAME_WIDTH, (height - 2 * margin) / 428);
  const x = (width - NAME_WIDTH * scale) / 2 - 50 * scale;
  const y = height / 2 - 256 * scale;
  return svg(
    width,
    height,
    `<g transform="translate(${+x.toFixed(2)} ${+y.toFixed(2)}) scale(${+scale.toFixed(4)})">
  <path fill="${mark}" d="${MARK}"/>
  <g fill="none" stroke="${letters}" stroke-width="76" stroke-linecap="round" stroke-linejoin="round">
    <path d="${LETTERS}"/>
  </g>
</g>`,
  );
}

export const brand = {
  'brand/kelto-mark': svg(512, 512, `<path fill="${NAVY}" d="${MARK}"/>`, {
    'data-picture': 'none',
  }),
  'brand/kelto-logo-light': name(1168, 320, 10, LIME, WHITE),
  logo: name(784, 232, 8, LIME, WHITE),
  'kelto/kelto-wordmark-mode': name(592, 176, 6, BLUE, NAVY),
  'kelto/kelto-wordmark-mode-dark': name(592, 176, 6, LIME, WHITE),
  'passenger/brand/kelto-mark': svg(
    272,
    272,
    `<rect width="272" height="272" rx="68" fill="${NAVY}"/>${markAt(136, 136, 196, LIME)}`,
  ),
  icon: svg(
    1024,
    1024,
    `<rect width="1024" height="1024" fill="${NAVY}"/>${markAt(512, 512, 700, LIME)}`,
  ),
  'adaptive-icon': svg(1024, 1024, markAt(512, 512, 560, LIME)),
  'splash-icon': svg(1024, 1024, markAt(512, 512, 760, LIME)),
  'notification-icon': svg(96, 96, markAt(48, 48, 92, WHITE)),
  favicon: svg(
    64,
    64,
    `<rect width="64" height="64" rx="14" fill="${NAVY}"/>${markAt(32, 32, 50, LIME)}`,
  ),
};
