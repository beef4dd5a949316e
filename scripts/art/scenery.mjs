// The surroundings of the vehicles: sky, hills, the town on the slope, plants and stops.
import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';
import { place } from './svg.mjs';

export const sceneryDefs = `
<linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#123F86"/><stop offset=".34" stop-color="#4078C6"/><stop offset=".6" stop-color="#9DB9E0"/><stop offset=".8" stop-color="#FFD9AE"/><stop offset="1" stop-color="#FFC98F"/></linearGradient>
<radialGradient id="sun"><stop offset="0" stop-color="#FFF3D2" stop-opacity=".95"/><stop offset=".35" stop-color="#FFE6B4" stop-opacity=".55"/><stop offset="1" stop-color="#FFE0A6" stop-opacity="0"/></radialGradient>
<linearGradient id="farHill" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#5F8FCB"/><stop offset="1" stop-color="#9FC0E2"/></linearGradient>
<linearGradient id="midHill" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#2F66AE"/><stop offset="1" stop-color="#5D8FC9"/></linearGradient>
<linearGradient id="nearHill" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#1D4E93"/><stop offset="1" stop-color="#2A62AC"/></linearGradient>
<linearGradient id="road" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#33507C"/><stop offset="1" stop-color="#223C66"/></linearGradient>
<linearGradient id="pavement" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#E3ECF5"/><stop offset="1" stop-color="#C3D3E4"/></linearGradient>
<radialGradient id="lamp"><stop offset="0" stop-color="#FFF0C4" stop-opacity=".9"/><stop offset="1" stop-color="#FFE6A8" stop-opacity="0"/></radialGradient>`;

/**
 * A house on the hillside: a plain front, a side in shadow and up to two lit windows. Its walls
 * continue below `height`, behind whatever is in front.
 */
function house(x, y, width, height, wall, lit) {
  const pane = (px, on) =>
    `<rect x="${px}" y="${y + height * 0.26}" width="${width * 0.2}" height="${height * 0.3}" rx="2" fill="${on ? '#FFE29A' : '#3E6BA8'}"/>`;
  return `<rect x="${x}" y="${y}" width="${width}" height="${height * 1.6}" fill="${wall}"/><rect x="${x + width * 0.76}" y="${y}" width="${width * 0.24}" height="${height * 1.6}" fill="${NAVY}" opacity=".12"/><rect x="${x - 3}" y="${y - 5}" width="${width + 6}" height="7" rx="2" fill="#234F8E"/>${pane(x + width * 0.14, lit & 1)}${pane(x + width * 0.46, lit & 2)}`;
}

const WALLS = ['#F3F7FB', '#C9DCEF', '#FFD9AE', '#A9C6E6', '#E2ECF6', '#F6C79A'];

/** Rows of houses going up a slope; `rows` are [y, first x, last x] from the top down. */
export function hillTown(rows, size = 1) {
  let seed = 7;
  const next = () => {
    seed = (seed * 16807) % 2147483647;
    return seed / 2147483647;
  };
  return rows
    .map(([y, from, to]) => {
      let row = '';
      for (let x = from; x < to;) {
        const width = (44 + next() * 26) * size;
        const height = (46 + next() * 26) * size;
        const wall = WALLS[Math.floor(next() * WALLS.length)];
        row += house(
          Math.round(x),
          Math.round(y - height + next() * 12 * size),
          Math.round(width),
          Math.round(height + 40 * size),
          wall,
          Math.floor(next() * 4),
        );
        x += width + (next() < 0.25 ? 18 : 2) * size;
      }
      return row;
    })
    .join('');
}

const frond = (angle, length, colour) =>
  `<path d="M0 0C${length * 0.3} ${-length * 0.34} ${length * 0.78} ${-length * 0.3} ${length} ${length * 0.16}C${length * 0.72} ${-length * 0.06} ${length * 0.36} ${-length * 0.06} 0 0Z" fill="${colour}" transform="rotate(${angle})"/>`;

/** A palm, about 400 units tall, standing at y 0. */
export const palm = (dark = '#0F5A4E', light = '#1C7A62') => `<g>
<path d="M-13 0C-8 -120 -2 -220 14 -330L26 -328C16 -220 12 -120 15 0Z" fill="#5B6E8C"/><path d="M2 0C5 -120 10 -220 20 -329L26 -328C16 -220 12 -120 15 0Z" fill="#465A7A"/>
<g transform="translate(20 -330)">
${frond(-168, 128, dark)}<g transform="scale(-1 1)">${frond(-28, 140, dark)}${frond(12, 130, light)}${frond(44, 104, dark)}</g>
${frond(-66, 104, light)}${frond(-30, 140, light)}${frond(10, 138, dark)}${frond(42, 108, light)}
<circle r="11" fill="#7A5B3A"/><circle cx="12" cy="8" r="9" fill="#936E46"/></g></g>`;

/** A round tree, about 200 units tall, standing at y 0. */
export const tree = (dark = '#14655A', light = '#23836A') =>
  `<g><rect x="-8" y="-80" width="16" height="80" rx="5" fill="#4B5E7D"/><circle cx="0" cy="-136" r="64" fill="${dark}"/><circle cx="-40" cy="-108" r="42" fill="${dark}"/><circle cx="42" cy="-106" r="40" fill="${dark}"/><path d="M-62 -140A64 64 0 0 1 40 -186A70 70 0 0 0 -62 -140Z" fill="${light}"/><circle cx="-20" cy="-146" r="38" fill="${light}"/></g>`;

export const bush = (dark = '#14655A', light = '#23836A') =>
  `<g><path d="M-90 0C-96 -40 -62 -58 -42 -50C-30 -86 28 -90 40 -54C66 -64 96 -38 88 0Q0 18 -90 0Z" fill="${dark}"/><path d="M-70 0C-72 -26 -48 -38 -34 -32C-24 -58 12 -58 20 -34C36 -40 52 -22 50 0Q-10 10 -70 0Z" fill="${light}"/></g>`;

/** The sign of a stop, about 480 units tall, standing at y 0. */
export const stopSign = `<g>
<ellipse cx="4" cy="0" rx="34" ry="8" fill="${NAVY}" opacity=".25"/>
<rect x="-7" y="-400" width="14" height="402" rx="6" fill="#8CA1BC"/><rect x="1" y="-400" width="6" height="402" rx="3" fill="#6F86A5"/>
<circle cx="0" cy="-424" r="62" fill="${WHITE}"/><circle cx="0" cy="-424" r="53" fill="${BLUE}"/>
<path fill="${WHITE}" transform="translate(-35 -460) scale(.137)" d="${MARK}"/>
<rect x="-44" y="-346" width="88" height="58" rx="10" fill="${WHITE}"/>
<path d="M-28 -326H10" stroke="${BLUE}" stroke-width="7" stroke-linecap="round"/><circle cx="24" cy="-326" r="6" fill="${LIME}" stroke="${NAVY}" stroke-width="3"/><path d="M-28 -306H20" stroke="#B9C9DB" stroke-width="7" stroke-linecap="round"/></g>`;

/** A street lamp, about 560 units tall, reaching to the right. */
export const streetLamp = `<g><rect x="-6" y="-520" width="12" height="520" rx="5" fill="#3E5A86"/><circle cx="96" cy="-544" r="90" fill="url(#lamp)"/><path d="M0 -514C2 -552 30 -560 84 -556" fill="none" stroke="#3E5A86" stroke-width="11" stroke-linecap="round"/><rect x="66" y="-564" width="62" height="15" rx="7" fill="#3E5A86"/><rect x="74" y="-551" width="46" height="8" rx="4" fill="#FFF3CF"/></g>`;

/**
 * A strip along a curved line: a road, a lane or a route. `line` has [x, y, half width] from the
 * front to the far end. `left` and `right` say which part of the width is filled, from -1 to 1.
 */
export function ribbon(line, left = -1, right = 1, from = 0, to = 1) {
  const steps = 60;
  const edge = (side) =>
    Array.from({ length: steps + 1 }, (_, i) => {
      const [x, y, half] = along(line, from + ((to - from) * i) / steps);
      return `${(x + side * half).toFixed(1)} ${y.toFixed(1)}`;
    });
  return `M${[...edge(left), ...edge(right).reverse()].join('L')}Z`;
}

/** The point of a smooth line at `t`, from 0 to 1. */
export function along(line, t) {
  const spans = line.length - 1;
  const at = Math.min(Math.floor(t * spans), spans - 1);
  const u = t * spans - at;
  const [a, b, c, d] = [at - 1, at, at + 1, at + 2].map(
    (i) => line[Math.min(Math.max(i, 0), spans)],
  );
  return b.map(
    (_, k) =>
      0.5 *
      (2 * b[k] +
        (c[k] - a[k]) * u +
        (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * u * u +
        (3 * b[k] - a[k] - 3 * c[k] + d[k]) * u ** 3),
  );
}

export const cloud = (x, y, scale, opacity) =>
  place(
    `<path d="M-120 0C-120 -26 -92 -34 -76 -28C-66 -62 -14 -68 4 -36C26 -54 66 -42 66 -14C92 -20 116 -10 116 0Z" fill="${WHITE}" opacity="${opacity}"/>`,
    x,
    y,
    scale,
  );

/** A place on the map, with its tip at y 0. */
export const pin = (fill = BLUE, dot = WHITE) =>
  `<g><path d="M0 0C-14 -34 -44 -52 -44 -88A44 44 0 0 1 44 -88C44 -52 14 -34 0 0Z" fill="${fill}"/><circle cy="-88" r="18" fill="${dot}"/></g>`;
