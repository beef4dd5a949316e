import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { fromAboveDefs, vanAbove } from './fromAbove.mjs';
import { SKIN, WALKING, sideFigure } from './people.mjs';
import { hillTown, palm, pin, sceneryDefs, stopSign, tree } from './scenery.mjs';
import { defs, place, svg } from './svg.mjs';
import { bus, car, van, vehicleDefs } from './vehicles.mjs';

const parts = defs(vehicleDefs, sceneryDefs, fromAboveDefs);

/** A line through corner points, every corner rounded. */
function rounded(points, radius = 26) {
  const towards = ([x, y], [u, v]) => {
    const length = Math.hypot(u - x, v - y);
    return `${x + ((u - x) / length) * radius} ${y + ((v - y) / length) * radius}`;
  };
  const corners = points
    .slice(1, -1)
    .map((p, i) => `L${towards(p, points[i])}Q${p.join(' ')} ${towards(p, points[i + 2])}`);
  return `M${points[0].join(' ')}${corners.join('')}L${points.at(-1).join(' ')}`;
}

const route = (points, colour) =>
  `<path d="${rounded(points)}" stroke="${NAVY}" stroke-opacity=".4" stroke-width="30" transform="translate(0 4)"/><path d="${rounded(points)}" stroke="${colour}" stroke-width="20"/>`;

const ring = ([x, y]) =>
  `<circle cx="${x}" cy="${y}" r="14" fill="${WHITE}" stroke="${NAVY}" stroke-width="7"/>`;

const ACROSS = [-90, 20, 130, 240, 350, 460, 570];
const DOWN = [-40, 120, 280, 440, 600, 760, 920, 1080, 1240];

const routes = `
<rect width="1200" height="500" fill="#24528F"/>
<g transform="rotate(-7 600 250)" fill="none" stroke-linecap="round">
  <path d="M-100 -100H280V130H-100ZM760 350H1300V600H760Z" fill="#2B5E9F"/>
  <path d="M440 20H760V130H440ZM-40 460H280V600H-40Z" fill="#2B8078"/>
  <path d="M1080 -200C1060 -60 1130 10 1400 20V-200Z" fill="#6BA5E2"/>
  <path d="${ACROSS.map((y) => `M-100 ${y}H1300`).join('')}${DOWN.map((x) => `M${x} -120V620`).join('')}" stroke="#4271B0" stroke-width="13"/>
  ${route(
    [
      [120, 640],
      [120, 130],
      [440, 130],
      [440, -120],
    ],
    WHITE,
  )}
  ${route(
    [
      [600, 640],
      [600, 460],
      [1080, 460],
      [1080, 240],
      [1320, 240],
    ],
    '#FFB765',
  )}
  ${route(
    [
      [-120, 350],
      [440, 350],
      [440, 240],
      [920, 240],
      [920, 130],
      [1320, 130],
    ],
    LIME,
  )}
  ${[
    [120, 350],
    [120, 220],
    [300, 130],
    [280, 350],
    [840, 460],
    [1080, 350],
    [1080, 130],
  ]
    .map(ring)
    .join('')}
  <g transform="translate(690 240) rotate(90) scale(1.5) translate(-80 -80)">${vanAbove}</g>
</g>
${place(pin(BLUE), 295, 386, 1.3)}`;

const town = `
<rect width="1200" height="500" fill="#FFC98F"/><rect width="1200" height="330" fill="url(#sky)"/>
<circle cx="880" cy="240" r="300" fill="url(#sun)"/>
<path d="M-10 230C120 130 240 120 360 170C470 214 540 230 640 190C760 130 860 160 960 200C1060 232 1130 200 1210 170V420H-10Z" fill="url(#farHill)"/>
<path d="M-10 290C140 220 300 230 440 262C600 290 740 230 900 250C1020 262 1120 250 1210 236V460H-10Z" fill="url(#midHill)"/>`;

const stops = `${town}
${hillTown(
  [
    [292, 20, 420],
    [330, -10, 560],
    [330, 700, 1210],
  ],
  0.8,
)}
${place(tree(), 650, 372, 0.62)}${place(palm(), 470, 376, 0.66)}${place(tree(), 1150, 372, 0.66)}
<rect y="362" width="1200" height="150" fill="url(#pavement)"/><rect y="362" width="1200" height="7" fill="#F8FBFE"/>
<path d="M250 424H830" stroke="${BLUE}" stroke-width="11" stroke-linecap="round" stroke-dasharray="1 27"/>
<g><ellipse cx="950" cy="428" rx="180" ry="12" fill="${NAVY}" opacity=".2"/>
<rect x="806" y="196" width="12" height="232" fill="#5F7696"/><rect x="1082" y="196" width="12" height="232" fill="#5F7696"/>
<rect x="818" y="214" width="264" height="150" fill="#BFE0F5" opacity=".55"/><path d="M880 214L820 330V364H838L914 214ZM1010 214L934 364H960L1036 214Z" fill="${WHITE}" opacity=".4"/>
<rect x="846" y="368" width="208" height="14" rx="5" fill="${BLUE}"/><rect x="866" y="382" width="10" height="46" fill="#46628C"/><rect x="1024" y="382" width="10" height="46" fill="#46628C"/>
<path d="M778 184H1122Q1130 184 1130 192V206Q1130 214 1122 214H778Q770 214 770 206V192Q770 184 778 184Z" fill="${NAVY}"/><path d="M770 206H1130Q1130 214 1122 214H778Q770 214 770 206Z" fill="${LIME}"/></g>
${place(stopSign, 726, 430, 0.7)}
${place(stopSign, 108, 400, 0.5)}
<ellipse cx="380" cy="438" rx="70" ry="10" fill="${NAVY}" opacity=".22"/>
${place(
  sideFigure({
    skin: SKIN.brown,
    shirt: LIME,
    shirtShade: '#9BD100',
    bag: BLUE,
    legs: WALKING,
    hasPhone: true,
    frontArm: [
      [0, -300],
      [14, -246],
      [50, -238],
    ],
  }),
  376,
  438,
  0.86,
)}`;

const moving = `${town}
${hillTown(
  [
    [280, 560, 1210],
    [318, -10, 1210],
  ],
  0.76,
)}
${place(tree(), 60, 340, 0.5)}${place(tree(), 620, 340, 0.46)}${place(palm(), 1130, 344, 0.6)}
<rect y="326" width="1200" height="14" fill="#D6E2EE"/><rect y="338" width="1200" height="170" fill="url(#road)"/>
<path d="M-20 412H1220" stroke="#8FA9CB" stroke-width="7" stroke-dasharray="58 40" opacity=".7"/>
${place(bus, 6, 166, 0.64)}
${place(car, 914, 257, 0.38)}
<path d="M250 446H390M170 470H410M310 422H390" stroke="${WHITE}" stroke-width="8" stroke-linecap="round" opacity=".55"/>
${place(van, 384, 204, 0.75)}`;

const banner = (drawing) => svg(1200, 500, parts + drawing, { 'data-dither': 1 });

export const banners = {
  'passenger/banners/rutas-proximas': banner(routes),
  'passenger/banners/paradas-cercanas': banner(stops),
  'passenger/banners/unidades-en-movimiento': banner(moving),
};
