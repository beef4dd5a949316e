/*
 * Builds two upright scenes as SVG text, a passenger at a stop and a driver beside a road, and
 * gives each out as a card with round corners and as a full photo. Each scene is painted from back
 * to front: sky and hills first, people and the nearest bushes last. The scenes use gradients by
 * id, so `card` and `photo` put the shared definitions in `parts` before them. In the driver's
 * scene the road, dashes, lime route, stops and signs all follow ROAD and move with it, while the
 * hills, trees, van and driver have fixed places.
 */
import { LIME, NAVY, WHITE } from './colours.mjs';
import { SKIN, frontFigure, sideFigure } from './people.mjs';
import {
  along,
  bush,
  cloud,
  hillTown,
  palm,
  ribbon,
  sceneryDefs,
  stopSign,
  streetLamp,
  tree,
} from './scenery.mjs';
import { defs, place, svg } from './svg.mjs';
import { van, vanFromBehind, vehicleDefs } from './vehicles.mjs';

/**
 * `sideFigure` looks to the right, so the negative x scale mirrors the passenger to look left. The
 * hand at -324 is above the shoulder at -300, which makes the arm a raised one. The shadow is
 * centred on the same point as the feet, 912, 1334, so move both together.
 */
const passengerScene = `
<rect width="1120" height="1400" fill="#FFE3B8"/>
<rect width="1120" height="660" fill="url(#sky)"/>
<circle cx="330" cy="610" r="420" fill="url(#sun)"/><circle cx="330" cy="600" r="74" fill="#FFF6DD"/>
${cloud(820, 250, 1.15, 0.5)}${cloud(250, 330, 0.85, 0.34)}${cloud(1010, 400, 0.7, 0.3)}
<path d="M-10 640C90 560 170 600 260 560C370 500 430 420 540 400C640 384 700 470 800 462C900 454 980 380 1130 430V900H-10Z" fill="url(#farHill)"/>
<path d="M-10 720C110 640 220 690 330 650C450 606 560 540 690 560C830 582 930 520 1130 560V960H-10Z" fill="url(#midHill)"/>
<path d="M-10 800C140 740 300 770 460 730C640 684 800 640 1130 650V1000H-10Z" fill="url(#nearHill)"/>
${hillTown(
  [
    [716, 720, 1130],
    [766, 560, 1130],
    [822, 330, 1130],
    [882, -10, 1130],
  ],
  1,
)}
${place(tree(), 90, 930, 0.9)}${place(tree(), 690, 936, 0.78)}${place(palm(), 250, 936, 1.12)}${place(tree(), 1010, 936, 0.9)}
<rect y="916" width="1120" height="54" fill="#D6E2EE"/><rect y="962" width="1120" height="12" fill="#9DB3CC"/>
<rect y="972" width="1120" height="262" fill="url(#road)"/>
<path d="M-40 1052H1160" stroke="#8FA9CB" stroke-width="9" stroke-dasharray="74 52" opacity=".65"/>
${place(streetLamp, 560, 930, 0.9)}
<ellipse cx="880" cy="1112" rx="250" ry="54" fill="url(#lamp)" opacity=".5"/>
${place(van, -60, 756, 1.16)}
<rect y="1226" width="1120" height="18" fill="#F4F8FC"/><rect y="1240" width="1120" height="160" fill="url(#pavement)"/>
<path d="M150 1244L60 1400M480 1244L440 1400M810 1244L830 1400M1060 1244L1130 1400" stroke="#AFC3D8" stroke-width="4"/>
${place(stopSign, 1036, 1286, 1.28)}
<ellipse cx="912" cy="1334" rx="92" ry="14" fill="${NAVY}" opacity=".24"/>
<g transform="translate(912 1334) scale(-1.26 1.26)">${sideFigure({
  skin: SKIN.tan,
  long: true,
  bag: LIME,
  shirt: '#0757E8',
  shirtShade: '#0547BF',
  frontArm: [
    [0, -300],
    [42, -292],
    [84, -324],
  ],
})}</g>
${place(bush(), 80, 1412, 1.15)}${place(bush('#0F5A4E', '#1C7A62'), 236, 1422, 0.8)}`;

// The road from the viewer to the pass between the hills: x, y and half its width.
const ROAD = [
  [-190, 1500, 900],
  [66, 1260, 610],
  [300, 1060, 400],
  [506, 920, 258],
  [648, 820, 164],
  [684, 748, 106],
  [610, 696, 70],
  [520, 658, 46],
  [516, 626, 28],
  [580, 602, 15],
  [622, 588, 7],
];
/**
 * A share of the road's half width: 0 is the middle and 1 the right edge. The lime route and the
 * rings both use it, so the rings stay on the route.
 */
const LANE = 0.5;

/** A stop on the route: a ring on the lane, drawn as flat as the road. */
function roadStop(t) {
  const [x, y, half] = along(ROAD, t);
  // The route is 0.17 of the half width across, so a ring with this radius is twice as wide. Where
  // the half width is 258, the radius is about 44 and shrinks with the road.
  const r = half * 0.17;
  return `<ellipse cx="${x + half * LANE}" cy="${y}" rx="${r}" ry="${r * 0.46}" fill="${WHITE}" stroke="${NAVY}" stroke-width="${r * 0.3}"/>`;
}

function roadsideSign(t) {
  const [x, y, half] = along(ROAD, t);
  // At 1.25 the sign stands beyond the road's edge, on the pavement that reaches to 1.5. It has
  // full size where the half width is 330; at 164 it is about half as large.
  return place(stopSign, x + half * 1.25, y, half / 330);
}

/**
 * Each dash is 0.018 long in steps of 0.036, so gaps and dashes are equal shares of the route. The
 * last one ends at 0.968, short of the road's end. All are joined into one path.
 */
const dashes = Array.from({ length: 26 }, (_, i) =>
  ribbon(ROAD, -0.012, 0.012, 0.05 + i * 0.036, 0.05 + i * 0.036 + 0.018),
).join('');

/**
 * The signs are listed from far to near, so that a nearer one covers those behind it. The stop at
 * 0.34 has a ring but no sign.
 */
const driverScene = `
<rect width="1120" height="1400" fill="#FFC98F"/>
<rect width="1120" height="640" fill="url(#sky)"/>
<circle cx="640" cy="520" r="400" fill="url(#sun)"/><circle cx="640" cy="500" r="66" fill="#FFF6DD"/>
${cloud(250, 190, 1.1, 0.46)}${cloud(880, 280, 0.8, 0.34)}${cloud(60, 330, 0.7, 0.28)}
<path d="M-10 470C90 410 170 350 290 340C410 332 480 500 620 504C760 500 820 360 930 350C1010 342 1060 390 1130 410V800H-10Z" fill="url(#farHill)"/>
<path d="M-10 560C120 470 250 480 350 530C450 580 520 586 620 592C740 584 800 500 930 490C1020 484 1080 500 1130 520V860H-10Z" fill="url(#midHill)"/>
<path d="M-10 640C140 590 330 610 470 606C560 602 700 590 800 590C930 590 1040 570 1130 590V1400H-10Z" fill="#2F8574"/>
${hillTown(
  [
    [640, -10, 210],
    [690, -10, 330],
  ],
  0.8,
)}${hillTown(
  [
    [636, 860, 1130],
    [688, 810, 1130],
  ],
  0.8,
)}
${place(tree(), 348, 726, 0.5)}${place(tree(), 800, 720, 0.44)}${place(tree(), 60, 736, 0.56)}
<path d="M-10 716C160 690 300 716 420 704C560 690 720 704 860 700C980 694 1060 700 1130 690V1400H-10Z" fill="#3C9580"/>
<path d="M-10 900C140 820 300 830 420 860V1400H-10ZM760 900C880 820 1040 810 1130 830V1400H760Z" fill="#4BA48B"/>
<path d="${ribbon(ROAD, -1.12, 1.5)}" fill="#DCE7F1"/><path d="${ribbon(ROAD, 1, 1.05)}" fill="#F8FBFE"/>
<path d="${ribbon(ROAD)}" fill="url(#road)"/>
<path d="${dashes}" fill="#C7D6E8"/>
<path d="${ribbon(ROAD, LANE - 0.085, LANE + 0.085, 0, 1)}" fill="${LIME}"/>
${[0.34, 0.47, 0.62, 0.75].map(roadStop).join('')}
${[0.75, 0.62, 0.47].map(roadsideSign).join('')}
${place(vanFromBehind, 372, 1290, 1.24)}
${place(palm(), 1044, 1040, 0.98)}${place(bush(), 1060, 1052, 0.8)}
<ellipse cx="920" cy="1336" rx="96" ry="16" fill="${NAVY}" opacity=".26"/>
${place(
  frontFigure({
    uniform: true,
    hasPhone: true,
    skin: SKIN.tan,
    rightArm: [
      [44, -298],
      [62, -240],
      [26, -226],
    ],
  }),
  920,
  1336,
  1.3,
)}`;

/**
 * Both output sizes, 840 by 1050 and 800 by 1000, have this 4 to 5 shape. ROAD starts at y 1500,
 * below the area, so the road runs off the lower edge.
 */
const SIZE = { width: 1120, height: 1400 };
const parts = defs(vehicleDefs, sceneryDefs);

/** The cards show the whole picture on light or navy, so its corners are transparent. */
const card = (scene) =>
  svg(
    // Three pixels for each point of the card on a phone.
    840,
    1050,
    `${parts}<clipPath id="card"><rect width="1120" height="1400" rx="84"/></clipPath><g clip-path="url(#card)">${scene}</g>`,
    { 'data-dither': 0.5 },
    SIZE,
  );

/**
 * A JPEG has no transparency, so there is no clip here and the scene's first rectangle fills the
 * picture to its corners.
 */
const photo = (scene) => svg(800, 1000, parts + scene, { 'data-picture': 'jpg' }, SIZE);

export const modes = {
  'kelto/modes/passenger-selector-static': card(passengerScene),
  'kelto/modes/driver-selector-static': card(driverScene),
  'kelto/modes/passenger-static': photo(passengerScene),
  'kelto/modes/driver-static': photo(driverScene),
};
