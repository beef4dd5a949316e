// The vehicle on the driver's home, seen from the front and a little from the side. It is built in
// metres (x across, y up, z towards its back) and projected, so that all parts have the same
// perspective. The app puts a glow on the headlights. Their centres are at LAMPS, in an area of
// 1420 by 1000.
import { LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';
import { defs, svg } from './svg.mjs';

/**
 * These are the drawing's own units. The picture itself is 994 by 700, the same shape (1.42 to 1),
 * so nothing is stretched.
 */
const AREA = { width: 1420, height: 1000 };
/**
 * The first centre belongs to the lamp at x -0.7, the second to the one at x 0.7. `fit` is worked
 * out from this pair, so moving one of them moves, turns and scales the whole vehicle, not just
 * its lamp.
 */
const LAMPS = [
  [119, 483],
  [672, 471],
];

/**
 * With this turn the side at positive x comes towards the viewer, which is why only that side is
 * drawn.
 */
const TURN = (27 * Math.PI) / 180;
/**
 * `distance` is added to each point's depth before the division in `seen`. A point at `height`
 * lands on the horizontal zero line, whatever its depth.
 */
const EYE = { distance: 7.4, height: 0.92 };
/**
 * Half the width of the front in metres. The bend in `bow` is measured against it, so at x 0.94
 * the front is 0.26 further back than in the middle.
 */
const HALF = 0.94;

/** The front is curved: its corners are further back than its middle. */
const bow = (x) => 0.26 * Math.abs(x / HALF) ** 3.2;

/**
 * Turns the place about the upright axis, then divides by its distance from the eye, so that far
 * parts become smaller. The result has y downwards, as SVG needs, but is still tiny: [0.94, 0.92,
 * 0] gives about [0.12, 0]. `fit` brings it to drawing units. A place must be less than 7.4 in
 * front of the origin, or the divisor reaches zero.
 */
function seen([x, y, z]) {
  const across = x * Math.cos(TURN) + z * Math.sin(TURN);
  const deep = -x * Math.sin(TURN) + z * Math.cos(TURN);
  const scale = 1 / (EYE.distance + deep);
  return [across * scale, (EYE.height - y) * scale];
}

/**
 * The lamp lies 0.01 in front of the curved surface, since z grows towards the back. `fit` and
 * `lamp` both use this, so the drawn centre and LAMPS agree.
 */
const lampAt = (x, y = 0.74) => [x, y, bow(x) - 0.01];
/**
 * Finds the one turn, scale and shift that carries both projected lamp centres onto LAMPS. It
 * scales equally in both directions, so the perspective from `seen` is not distorted. It is worked
 * out once, and the function it returns is used for each point.
 */
const fit = (() => {
  const [a, b] = [seen(lampAt(-0.7)), seen(lampAt(0.7))];
  const [from, to] = [
    [b[0] - a[0], b[1] - a[1]],
    [LAMPS[1][0] - LAMPS[0][0], LAMPS[1][1] - LAMPS[0][1]],
  ];
  // This is the square of the length. The division below needs it that way, so no root is taken.
  const length = from[0] ** 2 + from[1] ** 2;
  // Divides `to` by `from` as complex numbers, which gives scale times cosine and scale times
  // sine. With `from` [2, 0] and `to` [0, 4] the result is [0, 2]: a quarter turn at double size.
  const turn = [
    (to[0] * from[0] + to[1] * from[1]) / length,
    (to[1] * from[0] - to[0] * from[1]) / length,
  ];
  // Measures from the first lamp, so that lamp has dx and dy 0 and lands exactly on LAMPS[0].
  return ([x, y]) => {
    const [dx, dy] = [x - a[0], y - a[1]];
    return [LAMPS[0][0] + dx * turn[0] - dy * turn[1], LAMPS[0][1] + dx * turn[1] + dy * turn[0]];
  };
})();

const point = (place) => fit(seen(place));
const text = (place) =>
  point(place)
    .map((value) => value.toFixed(1))
    .join(' ');
/**
 * Leaves the path open. `area` and the clip paths add the Z that closes it.
 */
const line = (places) => `M${places.map(text).join('L')}`;
const area = (places, fill, more = '') => `<path d="${line(places)}Z" fill="${fill}" ${more}/>`;
/**
 * The width is in drawing units and does not shrink with distance, unlike the places.
 */
const stroke = (places, colour, width, more = '') =>
  `<path d="${line(places)}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

/**
 * Both ends are included, so a count of 4 from 0 to 1 gives five places: 0, 0.25, 0.5, 0.75 and 1.
 * `from` may be larger than `to`; outlines use that to come back along their other edge.
 */
const steps = (from, to, place, count = 24) =>
  Array.from({ length: count + 1 }, (_, index) => place(from + ((to - from) * index) / count));

/** A band of the front between two heights. `half` is half its width. */
const band = (low, high, half = HALF, lift = () => 0) => [
  ...steps(-half, half, (x) => [x, high + lift(x), bow(x)]),
  ...steps(half, -half, (x) => [x, low, bow(x)]),
];

// The outline of the side, from the front over the roof to the back: z and y.
const BELT = 1.06;
const SIDE = HALF;
/**
 * Half the width at 0.74 above BELT, the height at which `side` has leaned in fully.
 */
const ROOF = 0.74;
/**
 * Takes z and y but returns x, y, z. Up to BELT the side is upright; above it, it leans inwards.
 * At y 1.43, halfway through the 0.74, x is 0.94 - 0.5 * 0.2 = 0.84.
 */
const side = (z, y) => [SIDE - (y > BELT ? ((y - BELT) / 0.74) * (SIDE - ROOF) : 0), y, z];

/** Projects a picture of 512 by 512 onto the vehicle, by its corner and the ends of two edges. */
function laid(path, fill, corner, right, down) {
  // Only these three points are projected. The picture between them is laid flat, without
  // perspective of its own, which suits small areas.
  const [o, r, d] = [corner, right, down].map(point);
  // SVG expects the right edge first, then the downward edge, then the corner. Each edge is
  // divided by 512 because the picture's coordinates run that far.
  const matrix = [r[0] - o[0], r[1] - o[1], d[0] - o[0], d[1] - o[1]].map((v) => v / 512);
  return `<path d="${path}" fill="${fill}" transform="matrix(${[...matrix, ...o].map((v) => v.toFixed(4)).join(' ')})"/>`;
}

/**
 * The z of the front and the back axle. The tyres, arches and wheels are all placed from it.
 */
const AXLES = [0.98, 3.72];
/**
 * An upright circle at a fixed x. Its centre is 0.34 high, so a radius of 0.34 just touches the
 * ground at y 0.
 */
const ring = (z, radius, x) =>
  steps(0, 2 * Math.PI, (a) => [x, 0.34 + radius * Math.sin(a), z + radius * Math.cos(a)], 40);

/** The part of a tyre that the body covers, and the arch that is cut into it. */
const tread = (z) =>
  steps(SIDE - 0.22, SIDE, (x) => area(ring(z, 0.34, x), '#0E1B30'), 10).join('');
/**
 * The radius is 0.08 more than the tyre's, which leaves a dark gap around it. The circle reaches
 * below the ground, so it has to be drawn inside the flank-edge clip.
 */
const arch = (z) => area(ring(z, 0.42, SIDE), '#081730');

/**
 * Discs are painted from large to small, each leaving a rim of the one before. The spokes run from
 * the hub's edge at 0.06 to 0.19, inside the bright disc of 0.225.
 */
function wheel(z) {
  const spokes = [0, 1, 2, 3, 4].map((index) => {
    const a = (index * 2 * Math.PI) / 5 + 0.3;
    const at = (radius) => [SIDE + 0.005, 0.34 + radius * Math.sin(a), z + radius * Math.cos(a)];
    return stroke([at(0.06), at(0.19)], '#7F94AE', 9);
  });
  return [
    area(ring(z, 0.34, SIDE), '#1A2942'),
    area(ring(z, 0.3, SIDE), '#22344F'),
    area(ring(z, 0.225, SIDE), '#DCE6F0'),
    ...spokes,
    area(ring(z, 0.06, SIDE + 0.01), '#5F7696'),
  ].join('');
}

/**
 * Runs from the lower front corner up, along the belt and down the back. The same outline serves
 * as the clip for the stripes and arches.
 */
const sideBody = [
  [0.26, 0.3],
  [0.2, 0.7],
  [0.28, 0.92],
  [0.9, BELT],
  [4.35, BELT + 0.02],
  [4.5, 0.9],
  [4.5, 0.4],
  [4.4, 0.28],
].map(([z, y]) => side(z, y));

/**
 * Starts and ends at BELT, so its closing edge lies along the top of `sideBody`, which is painted
 * later and covers the joint.
 */
const cabin = [
  [0.9, BELT],
  [1.62, 1.66],
  [1.95, 1.73],
  [3.9, 1.73],
  [4.2, 1.65],
  [4.38, BELT],
].map(([z, y]) => side(z, y));

/**
 * `front` and `back` each hold two z values, at the lower and at the upper edge. With [1.18, 1.72]
 * the front edge slopes back by 0.54 on its way up.
 */
const pane = (front, back) =>
  [
    [front[0], BELT + 0.05],
    [front[1], 1.6],
    [back[1], 1.6],
    [back[0], BELT + 0.05],
  ].map(([z, y]) => side(z, y));

/**
 * A curved line from left to right whose middle is at z and whose ends lie `curve` further back.
 */
const across = (half, y, z, curve) =>
  steps(-half, half, (x) => [x, y, z + curve * (x / half) ** 2]);

/**
 * The back edge is reversed so that the outline runs round the bonnet. Without that its sides
 * would cross.
 */
const bonnet = [
  ...steps(-HALF, HALF, (x) => [x, 0.9, bow(x) + 0.03]),
  ...across(0.86, BELT + 0.02, 0.86, 0.1).reverse(),
];
const windscreen = [
  ...across(0.85, BELT + 0.03, 0.88, 0.1),
  ...across(0.69, 1.65, 1.56, 0.08).reverse(),
];
/**
 * The second edge needs no reverse, because its steps already run from right to left. It is 1.77
 * high in the middle and 1.72 at the ends.
 */
const roofEdge = [
  ...across(0.71, 1.64, 1.56, 0.08),
  ...steps(0.72, -0.72, (x) => [x, 1.77 - 0.05 * (x / 0.72) ** 2, 2]),
];

/**
 * The edge is a circle pushed out towards its corners, then bent round the front.
 */
const lamp = (x) => {
  const [half, height] = [0.17, 0.085];
  const edge = steps(
    0,
    2 * Math.PI,
    (a) => {
      // The power below 1 fills the corners: a cosine of 0.5 becomes about 0.66. The sign is taken
      // out first, since a negative number to a broken power is NaN.
      const dx = half * Math.sign(Math.cos(a)) * Math.abs(Math.cos(a)) ** 0.6;
      const dy = height * Math.sign(Math.sin(a)) * Math.abs(Math.sin(a)) ** 0.6;
      // The tilt is 0 at 0.7 from the middle, because 0.7 * 0.09 = 0.063, so the lamp's centre
      // stays at height 0.74. The outer end rises and the inner end drops.
      return [x + dx, 0.74 + dy + Math.abs(x + dx) * 0.09 - 0.063, bow(x + dx) - 0.01];
    },
    48,
  );
  const [cx, cy] = point(lampAt(x));
  return `${area(edge, '#0C2448')}${area(edge, 'url(#lens)', 'stroke="#B7C7D9" stroke-width="5"')}
<ellipse cx="${cx}" cy="${cy}" rx="28" ry="25" fill="#F7FBFF" stroke="#8FA6C0" stroke-width="5"/><circle cx="${cx - 7}" cy="${cy - 8}" r="8" fill="${WHITE}"/>`;
};

/**
 * `out` points away from the vehicle, so one function serves both sides. The housing is an upright
 * rectangle in drawing units, painted after the arm to hide its end.
 */
const mirror = (x) => {
  const out = Math.sign(x);
  const [cx, cy] = point([x + out * 0.14, BELT + 0.14, 1.0]);
  return `${stroke(
    [
      [x, BELT + 0.06, 1],
      [x + out * 0.12, BELT + 0.1, 1],
    ],
    '#0C2448',
    14,
  )}<rect x="${cx - 32}" y="${cy - 30}" width="64" height="56" rx="20" fill="url(#paint)" stroke="#AFC0D3" stroke-width="4"/>`;
};

/**
 * There is no test of depth: a later entry covers an earlier one, so the order runs from the far
 * and low parts to the front. Each clip group is opened in one entry and closed by a later '</g>',
 * and what stands between them is cut to that outline. Moving an entry can therefore change both
 * what hides it and what clips it.
 */
const vehicle = [
  // The parts in the dark under the vehicle.
  area(
    [
      [-0.86, 0.36, 0.3],
      [0.9, 0.36, 0.3],
      [0.9, 0.16, 0.6],
      [-0.8, 0.16, 0.6],
    ],
    '#081730',
  ),
  area(
    [
      [-0.9, 0.36, 0.55],
      [-0.62, 0.36, 0.55],
      [-0.64, 0.02, 0.62],
      [-0.88, 0.02, 0.62],
    ],
    '#121F36',
  ),
  area(
    [
      [SIDE - 0.05, 0.4, 0.3],
      [SIDE - 0.05, 0.4, 4.4],
      [SIDE - 0.2, 0.2, 4.3],
      [SIDE - 0.2, 0.2, 0.5],
    ],
    '#081730',
  ),
  ...AXLES.map(tread),
  area(cabin, 'url(#shade)'),
  area(roofEdge, 'url(#paint)'),
  area(sideBody, 'url(#flank)'),
  `<clipPath id="flank-edge"><path d="${line(sideBody)}Z"/></clipPath><g clip-path="url(#flank-edge)">`,
  area(
    [side(0, 0.62), side(1.3, 0.66), side(4.6, 0.86), side(4.6, 0.2), side(0, 0.2)],
    'url(#lime)',
  ),
  area([side(0, 0.4), side(4.6, 0.4), side(4.6, 0.2), side(0, 0.2)], '#12305F'),
  ...AXLES.map(arch),
  '</g>',
  area(pane([1.18, 1.72], [2.02, 2.04]), 'url(#glass)'),
  area(pane([2.12, 2.14], [3.08, 3.06]), 'url(#glass)'),
  area(pane([3.18, 3.16], [4.18, 4.02]), 'url(#glass)'),
  stroke([side(2.07, 1.1), side(2.07, 0.45)], '#9FB2C8', 4),
  stroke([side(3.13, 1.1), side(3.13, 0.45)], '#9FB2C8', 4),
  stroke([side(1.84, 0.97), side(1.98, 0.97)], '#7F94AE', 10),
  stroke([side(2.2, 0.97), side(2.34, 0.97)], '#7F94AE', 10),
  laid(MARK, NAVY, side(2.3, 0.86), side(2.92, 0.86), side(2.3, 0.44)),
  ...AXLES.map(wheel),
  area(bonnet, 'url(#bonnet)'),
  stroke(across(0.5, 0.99, 0.5, 0.06), '#C9D6E4', 4),
  area(windscreen, 'url(#screen)'),
  `<clipPath id="screen-edge"><path d="${line(windscreen)}Z"/></clipPath><g clip-path="url(#screen-edge)">`,
  area(
    [
      [-0.5, 1.0, 0.85],
      [-0.2, 1.0, 0.85],
      [0.12, 1.8, 1.6],
      [-0.2, 1.8, 1.6],
    ],
    WHITE,
    'opacity=".12"',
  ),
  area(
    [
      [-0.1, 1.0, 0.85],
      [-0.02, 1.0, 0.85],
      [0.3, 1.8, 1.6],
      [0.22, 1.8, 1.6],
    ],
    WHITE,
    'opacity=".12"',
  ),
  '</g>',
  stroke(
    [
      [0.05, BELT + 0.05, 0.86],
      [-0.5, BELT + 0.16, 1.0],
    ],
    '#081730',
    7,
  ),
  stroke(
    [
      [0.62, BELT + 0.05, 0.9],
      [0.1, BELT + 0.16, 1.0],
    ],
    '#081730',
    7,
  ),
  mirror(-0.9),
  mirror(0.9),
  // The front.
  area(
    band(0.3, 0.9, HALF, (x) => 0.03 * (1 - (x / HALF) ** 2)),
    'url(#paint)',
  ),
  area(
    band(0.3, 0.6, HALF, (x) => -0.05 * (1 - (x / HALF) ** 2)),
    'url(#lime)',
  ),
  area(band(0.24, 0.42), '#12305F'),
  area(band(0.3, 0.39, 0.5), '#081730'),
  area(band(0.62, 0.83, 0.45), '#0C2448'),
  stroke(
    steps(-0.42, 0.42, (x) => [x, 0.685, bow(x) - 0.01]),
    '#2A4A7C',
    6,
  ),
  stroke(
    steps(-0.42, 0.42, (x) => [x, 0.765, bow(x) - 0.01]),
    '#2A4A7C',
    6,
  ),
  lamp(-0.7),
  lamp(0.7),
  ((centre) =>
    `<circle cx="${centre[0]}" cy="${centre[1]}" r="56" fill="${NAVY}" stroke="${WHITE}" stroke-width="7"/>`)(
    point([0, 0.725, -0.02]),
  ),
  laid(MARK, LIME, [-0.09, 0.815, -0.02], [0.09, 0.815, -0.02], [-0.09, 0.635, -0.02]),
  area(band(0.45, 0.55, 0.25), WHITE, 'stroke="#8FA6C0" stroke-width="4"'),
  // The sign on the roof.
  area(
    [
      [-0.3, 1.75, 1.9],
      [0.3, 1.75, 1.9],
      [0.27, 1.89, 1.95],
      [-0.27, 1.89, 1.95],
    ],
    'url(#lime)',
    `stroke="${NAVY}" stroke-width="5" stroke-linejoin="round"`,
  ),
  stroke(
    [
      [-0.16, 1.82, 1.9],
      [0.12, 1.82, 1.9],
    ],
    NAVY,
    11,
  ),
].join('\n');

/**
 * Runs from top to bottom unless `way` says otherwise. It is measured on each shape's own box, so
 * one gradient fits both a mirror and the whole front.
 */
const gradient = (id, stops, way = 'x2="0" y2="1"') =>
  `<linearGradient id="${id}" ${way}>${stops.map(([offset, colour]) => `<stop offset="${offset}" stop-color="${colour}"/>`).join('')}</linearGradient>`;

/**
 * The parts refer to these ids with url(#...), so PAINT must be in the same picture as `vehicle`.
 */
const PAINT = defs(
  gradient('paint', [
    [0, '#FFFFFF'],
    [0.6, '#F3F7FB'],
    [1, '#D5E0EC'],
  ]),
  gradient('bonnet', [
    [0, '#E4ECF5'],
    [1, '#FFFFFF'],
  ]),
  gradient(
    'flank',
    [
      [0, '#E9F0F7'],
      [1, '#B9C9DA'],
    ],
    'x2="1" y2="0"',
  ),
  gradient(
    'shade',
    [
      [0, '#DCE6F0'],
      [1, '#AEBFD2'],
    ],
    'x2="1" y2="0"',
  ),
  gradient('lime', [
    [0, LIME],
    [1, '#9FD600'],
  ]),
  gradient('glass', [
    [0, '#1B4583'],
    [1, '#0A2450'],
  ]),
  gradient('screen', [
    [0, '#2A5A9E'],
    [1, '#0A2450'],
  ]),
  gradient('lens', [
    [0, '#E9F2FB'],
    [1, '#A9BED4'],
  ]),
);

/**
 * Unlike `gradient`, each stop also has an opacity. The last stop is 0, so the ellipse fades out
 * before its edge.
 */
const glow = (id, stops) =>
  `<radialGradient id="${id}">${stops.map(([offset, colour, opacity]) => `<stop offset="${offset}" stop-color="${colour}" stop-opacity="${opacity}"/>`).join('')}</radialGradient>`;

/**
 * The halo's ellipses are centred at 240, 154, the middle of their area, so the middle of that
 * picture belongs on a lamp. The shadow's area of 710 by 500 is AREA at half size.
 */
export const hero = {
  'brand/kelto-vehiculo-rotulado': svg(994, 700, PAINT + vehicle, { 'data-dither': 0.5 }, AREA),
  // Light and shadow have no edge that a small picture could blur.
  'brand/headlight-halo': svg(
    160,
    103,
    `${defs(
      glow('haze', [
        [0, '#FFF7C8', 0.62],
        [0.35, '#FFF3B0', 0.24],
        [1, '#FFF3B0', 0],
      ]),
      glow('beam', [
        [0, WHITE, 1],
        [0.5, '#FFFBE2', 0.8],
        [1, '#FFF7C8', 0],
      ]),
    )}<ellipse cx="240" cy="154" rx="238" ry="150" fill="url(#haze)"/><ellipse cx="240" cy="154" rx="52" ry="44" fill="url(#beam)"/>`,
    { 'data-colours': 'all' },
    { width: 480, height: 308 },
  ),
  'brand/vehicle-shadow': svg(
    237,
    167,
    `${defs(
      glow('ground', [
        [0, '#04122B', 0.46],
        [0.55, '#04122B', 0.24],
        [1, '#04122B', 0],
      ]),
    )}<ellipse cx="348" cy="356" rx="300" ry="40" transform="rotate(-4 348 356)" fill="url(#ground)"/>`,
    { 'data-colours': 'all' },
    { width: 710, height: 500 },
  ),
};
