// The map's markers: vehicles from above, driving north, each in an area of 160 by 160.
import { LIME, NAVY } from './colours.mjs';
import { defs, svg } from './svg.mjs';

export const fromAboveDefs = `
<linearGradient id="roof"><stop offset="0" stop-color="#FFFFFF"/><stop offset=".6" stop-color="#F3F7FB"/><stop offset="1" stop-color="#D2DEEB"/></linearGradient>
<linearGradient id="roofLime"><stop offset="0" stop-color="${LIME}"/><stop offset="1" stop-color="#9BD100"/></linearGradient>`;

const GLASS = '#12336B';

/** A rounded body with a soft shadow and a navy edge, so that it stands out on any map. */
function body(width, length, front, back) {
  const [l, r, t, b] = [80 - width / 2, 80 + width / 2, 80 - length / 2, 80 + length / 2];
  const d = `M${l} ${t + front}Q${l} ${t} ${80} ${t}Q${r} ${t} ${r} ${t + front}V${b - back}Q${r} ${b} ${r - back} ${b}H${l + back}Q${l} ${b} ${l} ${b - back}Z`;
  const mirrors = `<path d="M${l - 7} ${t + 40}H${l + 6}M${r - 6} ${t + 40}H${r + 7}" stroke="${NAVY}" stroke-width="9" stroke-linecap="round"/>`;
  const lights = `<path d="M${l + 9} ${t + 15}L${l + 17} ${t + 9}M${r - 9} ${t + 15}L${r - 17} ${t + 9}" stroke="#FFE9A6" stroke-width="6" stroke-linecap="round"/><path d="M${l + 9} ${b - 6}H${l + 18}M${r - 18} ${b - 6}H${r - 9}" stroke="#F0524B" stroke-width="5" stroke-linecap="round"/>`;
  return `<path d="${d}" transform="translate(3 4)" fill="${NAVY}" opacity=".22" stroke="${NAVY}" stroke-width="9" stroke-opacity=".5"/>${mirrors}<path d="${d}" fill="url(#roof)" stroke="${NAVY}" stroke-width="5"/>${lights}`;
}

const glass = (d) => `<path d="${d}" fill="${GLASS}"/>`;
const lime = (x, y, width, height, r = 8) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${r}" fill="url(#roofLime)"/>`;
const line = (d) =>
  `<path d="${d}" stroke="#AFC1D5" stroke-width="3" stroke-linecap="round" fill="none"/>`;
/** An arrowhead on the roof, which shows the direction of travel. */
const ahead = (y) =>
  `<path d="M66 ${y + 12}L80 ${y - 2}L94 ${y + 12}" fill="none" stroke="${NAVY}" stroke-width="8" stroke-linecap="round" stroke-linejoin="round"/>`;

export const carAbove = `${body(66, 130, 26, 16)}
${glass('M53 62Q80 44 107 62L101 78Q80 70 59 78Z')}${glass('M58 116Q80 122 102 116L106 127Q80 135 54 127Z')}
${glass('M52 70L57 82V110L52 120ZM108 70L103 82V110L108 120Z')}${lime(61, 84, 38, 22, 7)}<path d="M71 99L80 90L89 99" fill="none" stroke="${NAVY}" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>`;

export const vanAbove = `${body(70, 140, 22, 13)}
${glass('M50 48Q80 32 110 48L104 65Q80 56 56 65Z')}${lime(57, 72, 46, 62, 9)}${line('M51 70V136M109 70V136')}${ahead(97)}`;

export const smallBusAbove = `${body(72, 142, 14, 10)}
${glass('M50 28Q80 16 110 28L106 42Q80 34 54 42Z')}${lime(54, 50, 52, 34, 8)}${ahead(62)}
<rect x="60" y="92" width="40" height="24" rx="6" fill="#C6D3E1"/>${line('M68 100H92M68 108H92')}${lime(54, 124, 52, 13, 6)}`;

export const busAbove = `${body(60, 148, 12, 9)}
${glass('M56 22Q80 13 104 22L101 34Q80 28 59 34Z')}${lime(57, 41, 46, 42, 8)}${ahead(57)}
<rect x="62" y="90" width="36" height="16" rx="5" fill="#C6D3E1"/><rect x="62" y="111" width="36" height="16" rx="5" fill="#C6D3E1"/>${line('M69 98H91M69 119H91')}${lime(57, 133, 46, 9, 4)}`;

const marker = (drawing) => svg(160, 160, defs(fromAboveDefs) + drawing);

export const fromAbove = {
  'passenger/map/carro': marker(carAbove),
  'passenger/map/van': marker(vanAbove),
  'passenger/map/buseta': marker(smallBusAbove),
  'passenger/map/autobus': marker(busAbove),
};
