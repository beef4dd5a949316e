import { LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';
import { defs, svg } from './svg.mjs';

const SIZE = 192;
const MIDDLE = SIZE / 2;

/** A shield around the middle, made wider by `grown` on every side. */
const shield = (grown) => {
  const half = 56 + grown;
  const [top, waist, foot] = [30 - grown, 102, 166 + grown * 1.15];
  return `M${MIDDLE} ${top}C${MIDDLE + half * 0.34} ${top + 13} ${MIDDLE + half * 0.68} ${top + 17} ${MIDDLE + half} ${top + 17}V${waist}C${MIDDLE + half} ${waist + 33} ${MIDDLE + half * 0.48} ${foot - 13} ${MIDDLE} ${foot}C${MIDDLE - half * 0.48} ${foot - 13} ${MIDDLE - half} ${waist + 33} ${MIDDLE - half} ${waist}V${top + 17}C${MIDDLE - half * 0.68} ${top + 17} ${MIDDLE - half * 0.34} ${top + 13} ${MIDDLE} ${top}Z`;
};

/** One leaf of the wreath at this angle, for both sides. */
const leaf = (degrees) =>
  [1, -1]
    .map(
      (side) =>
        `<path transform="translate(${MIDDLE} 100) scale(${side} 1) rotate(${degrees}) translate(0 82) rotate(-58)" d="M0 -15C11 -7 11 7 0 15C-11 7 -11 -7 0 -15Z"/>`,
    )
    .join('');
const wreath = (color, leaves) =>
  `<g fill="${color}" stroke="${NAVY}" stroke-width="2.5">${leaves.map(leaf).join('')}</g>`;

const star = (x, y, radius) => {
  const points = Array.from({ length: 10 }, (_, index) => {
    const angle = (index * Math.PI) / 5 - Math.PI / 2;
    const length = index % 2 ? radius * 0.46 : radius;
    return `${(x + length * Math.cos(angle)).toFixed(1)} ${(y + length * Math.sin(angle)).toFixed(1)}`;
  });
  return `<path d="M${points.join('L')}Z"/>`;
};

const crown = `<path d="M66 30L58 4L80 17L96 -2L112 17L134 4L126 30Z" transform="translate(0 8)" fill="url(#rim)" stroke="${NAVY}" stroke-width="4" stroke-linejoin="round"/>`;

/** The higher the level, the more its badge carries: stars, then a wreath, then a crown. */
function badge({ light, deep, rim, stars, leaves = [], hasCrown = false }) {
  const gradient = (id, from, to) =>
    `<linearGradient id="${id}" x1="0" y1="0" x2=".5" y2="1"><stop offset="0" stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`;
  const places = { 0: [], 1: [0], 2: [-13, 13], 3: [-24, 0, 24] }[stars];
  const markSize = stars ? 66 : 80;
  const markTop = stars ? 46 : 56;
  return svg(
    SIZE,
    SIZE,
    `${defs(gradient('face', light, deep), gradient('rim', ...rim), `<clipPath id="inside"><path d="${shield(0)}"/></clipPath>`)}
${leaves.length ? wreath(rim[0], leaves) : ''}
<path d="${shield(13)}" fill="${NAVY}"/><path d="${shield(9)}" fill="url(#rim)"/><path d="${shield(0)}" fill="url(#face)"/>
<path clip-path="url(#inside)" d="M20 20H118L52 190H20Z" fill="${WHITE}" opacity=".14"/>
<path fill="${WHITE}" transform="translate(${MIDDLE - markSize / 2} ${markTop}) scale(${markSize / 512})" d="${MARK}"/>
<g fill="${LIME}" stroke="${NAVY}" stroke-width="2">${places.map((x) => star(MIDDLE + x, x === 0 ? 133 : 127, 12)).join('')}</g>
${hasCrown ? crown : ''}`,
  );
}

const SILVER = ['#F5F9FD', '#A9BBCE'];
const GOLD = ['#FFE48C', '#E59A1F'];

export const badges = {
  'reputation/kelto-inicio': badge({
    light: '#7D93AC',
    deep: '#4A627E',
    rim: ['#DCE6F0', '#A3B4C6'],
    stars: 0,
  }),
  'reputation/kelto-avance': badge({ light: '#3C8BFF', deep: '#0747C4', rim: SILVER, stars: 1 }),
  'reputation/kelto-confianza': badge({ light: '#23C583', deep: '#0B7A4B', rim: SILVER, stars: 2 }),
  'reputation/kelto-experto': badge({ light: '#8E6BFF', deep: '#4C2AB8', rim: GOLD, stars: 3 }),
  'reputation/kelto-referente': badge({
    light: '#FF8A4C',
    deep: '#C33A12',
    rim: GOLD,
    stars: 3,
    leaves: [14, 36, 58, 80, 102],
  }),
  'reputation/kelto-embajador': badge({
    light: '#1B4E9C',
    deep: NAVY,
    rim: GOLD,
    stars: 3,
    leaves: [14, 36, 58, 80, 102],
    hasCrown: true,
  }),
};
