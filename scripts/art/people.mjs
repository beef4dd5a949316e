// People, about 400 units tall, standing at y 0 with their middle at x 0.
import { LIME, NAVY, WHITE } from './colours.mjs';

export const SKIN = { light: '#D9A27C', tan: '#BE8560', brown: '#94603F' };
export const HAIR = { black: '#1C1712', brown: '#40281B' };

/**
 * One line with round ends and joints, so the elbow needs no shape of its own.
 */
const limb = (points, width, colour) =>
  `<path d="M${points.map((p) => p.join(' ')).join('L')}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`;

/**
 * A `t` of 0 gives `a` and 1 gives `b`.
 */
const between = (a, b, t) => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];

/** An arm from shoulder over elbow to hand, with a short sleeve that ends in a straight hem. */
function arm([shoulder, elbow, hand], skin, sleeve) {
  // The sleeve stops at 88 percent of the way to the elbow: from [0, -300] to [10, -246] the hem
  // is at about [8.8, -252.5]. Its line has SVG's default flat ends, which keep the hem straight,
  // and a circle rounds the shoulder. The dark copy is painted 5 lower and before the sleeve, so
  // only a strip of shadow shows.
  const hem = between(shoulder, elbow, 0.88);
  return (
    limb([shoulder, elbow, hand], 19, skin) +
    `<circle cx="${hand[0]}" cy="${hand[1]}" r="11.5" fill="${skin}"/>` +
    `<path d="M${shoulder.join(' ')}L${hem.join(' ')}" stroke="#071E46" stroke-opacity=".14" stroke-width="28" transform="translate(0 5)"/>` +
    `<circle cx="${shoulder[0]}" cy="${shoulder[1]}" r="14.5" fill="${sleeve}"/>` +
    `<path d="M${shoulder.join(' ')}L${hem.join(' ')}" stroke="${sleeve}" stroke-width="29"/>`
  );
}

/** A trouser leg from the hip over the knee to the ankle, narrower towards the foot. */
function trouserLeg([hip, knee, ankle], colour) {
  // Half the width is 19 at the hip, 16 at the knee and 14 at the ankle. `way` is -1 for the left
  // edge and 1 for the right. The width is measured level, so a leg that is nearly level would
  // look thin.
  const side = (half, way) => [
    [hip[0] + way * half, hip[1]],
    [knee[0] + way * (half - 3), knee[1]],
    [ankle[0] + way * (half - 5), ankle[1]],
  ];
  // The second edge is reversed so that the outline goes down one side and up the other without
  // crossing itself.
  const round = [...side(19, -1), ...side(19, 1).reverse()];
  return `<path d="M${round.map((p) => p.join(' ')).join('L')}Z" fill="${colour}" stroke="${colour}" stroke-width="2" stroke-linejoin="round"/>`;
}

/**
 * `x` and `y` are the middle of the phone, and `turn` is in degrees about that point.
 */
const phone = (x, y, turn) =>
  `<g transform="translate(${x} ${y}) rotate(${turn})"><rect x="-11" y="-21" width="22" height="42" rx="5" fill="${NAVY}"/><rect x="-8" y="-17" width="16" height="32" rx="2" fill="${LIME}"/></g>`;

/** Leg positions of somebody walking to the right. */
export const WALKING = [
  [
    [-3, -192],
    [-14, -104],
    [-52, -26],
  ],
  [
    [3, -192],
    [30, -108],
    [42, -12],
  ],
];

/** A person seen from the side, looking to the right. */
export function sideFigure({
  skin = SKIN.tan,
  hair = HAIR.black,
  shirt = WHITE,
  shirtShade = '#D5E0EC',
  trousers = '#173D78',
  trousersShade = '#102E5E',
  shoes = WHITE,
  legs = [
    [
      [-4, -192],
      [-10, -104],
      [-18, -12],
    ],
    [
      [4, -192],
      [12, -104],
      [16, -12],
    ],
  ],
  frontArm = [
    [0, -300],
    [10, -246],
    [44, -214],
  ],
  backArm,
  bag,
  long = false,
  hasPhone = false,
}) {
  /** The heel leaves the ground when the ankle is high. */
  const shoe = ([x, y], shade = 0) => {
    // The sole is 12 below the ankle, so an ankle at y -12 puts the shoe on the ground at 0.
    const d = `M${x - 14} ${y + 12}V${y - 6}H${x + 10}Q${x + 16} ${y + 1} ${x + 26} ${y + 3}Q${x + 33} ${y + 5} ${x + 33} ${y + 12}Z`;
    // The back ankle in WALKING is at -26, so that shoe turns by 32 degrees about the ankle with
    // its toe down. An ankle at -12 keeps the shoe flat.
    const heelUp = y < -20 ? ` transform="rotate(32 ${x} ${y})"` : '';
    // The same shape is laid over in navy to darken the far shoe. With the default of 0 it does
    // not show.
    return `<g${heelUp}><path d="${d}" fill="${shoes}"/><path d="${d}" fill="${NAVY}" opacity="${shade}"/></g>`;
  };
  // The last point of the arm. The phone is placed from it and painted before the arm, so that the
  // hand lies over the phone.
  const hand = frontArm[2];
  // Painted from the far side to the near one: the back arm, then legs[0] in the darker colour,
  // legs[1], body, head and last the front arm. The bag comes before the shirt and its strap after
  // it, so the strap crosses the chest. Parts that are not asked for leave an empty string.
  return `<g>
${backArm ? arm(backArm, skin, shirtShade) : ''}
${shoe(legs[0][2], 0.22)}${trouserLeg(legs[0], trousersShade)}
${shoe(legs[1][2])}${trouserLeg(legs[1], trousers)}
${bag ? `<path d="M-20 -318C-62 -322 -74 -296 -74 -262V-222Q-74 -204 -54 -204H-20Z" fill="${bag}"/><path d="M-72 -250H-40" stroke="#071E46" stroke-opacity=".28" stroke-width="5"/>` : ''}
${long ? `<path d="M-6 -396C-46 -396 -44 -350 -44 -330C-44 -306 -50 -296 -40 -284C-24 -276 -6 -288 -6 -306Z" fill="${hair}"/>` : ''}
<path d="M-8 -352H14V-314Q4 -304 -8 -314Z" fill="${skin}"/><path d="M-8 -340Q6 -326 14 -328V-318L-8 -322Z" fill="#071E46" opacity=".16"/>
<path d="M-12 -322Q4 -312 16 -322C32 -318 34 -290 33 -262L31 -178Q2 -168 -29 -178C-33 -226 -38 -262 -35 -288Q-32 -316 -12 -322Z" fill="${shirt}"/>
<path d="M-12 -322C-30 -318 -36 -300 -35 -284C-37 -250 -32 -214 -29 -178Q-18 -174 -8 -173C-16 -226 -18 -280 -12 -322Z" fill="${shirtShade}"/>
${bag ? `<path d="M-10 -320C6 -296 6 -262 -24 -232" fill="none" stroke="${bag}" stroke-width="9"/>` : ''}
<path d="M-22 -370C-22 -394 -6 -402 8 -402C26 -402 36 -390 35 -374L40 -362Q41 -358 35 -357C35 -342 28 -332 12 -332C-10 -332 -22 -348 -22 -370Z" fill="${skin}"/>
<path d="M-14 -338C-30 -350 -34 -378 -22 -394C-8 -414 26 -414 36 -392C30 -384 16 -386 6 -384C4 -374 2 -368 -3 -364C-9 -366 -12 -358 -6 -352C-6 -344 -10 -340 -14 -338Z" fill="${hair}"/>
<circle cx="25" cy="-369" r="2.8" fill="#071E46"/><path d="M22 -348Q28 -345 32 -349" fill="none" stroke="#071E46" stroke-opacity=".7" stroke-width="2.6" stroke-linecap="round"/>
${hasPhone ? phone(hand[0] + 8, hand[1] - 14, 14) : ''}
${arm(frontArm, skin, shirt)}
</g>`;
}

/** A person seen from the front. `uniform` adds the cap, collar and card of Kelto's drivers. */
export function frontFigure({
  skin = SKIN.tan,
  hair = HAIR.black,
  shirt = NAVY,
  shirtShade = '#051633',
  trousers = '#2F4566',
  shoes = '#0B1830',
  leftArm = [
    [-44, -298],
    [-58, -242],
    [-52, -188],
  ],
  rightArm = [
    [44, -298],
    [60, -242],
    [54, -188],
  ],
  long = false,
  uniform = false,
  hasPhone = false,
}) {
  // The sole is at y 0 while the trousers end at -14, so they cover the top of the shoe. `way`
  // moves each shoe 3 outwards.
  const shoe = (x, way) =>
    `<path d="M${x - 18} 0V-10Q${x - 16} -22 ${x} -22T${x + 18} -10V0Z" transform="translate(${way * 3} 0)" fill="${shoes}"/>`;
  // `rightArm` is the arm on the right of the picture, at positive x. It is the one that holds the
  // phone.
  const hand = rightArm[2];
  const face = `
<circle cx="-10" cy="-364" r="3" fill="#071E46"/><circle cx="10" cy="-364" r="3" fill="#071E46"/>
<path d="M-9 -350Q0 -342 9 -350" fill="none" stroke="#071E46" stroke-opacity=".75" stroke-width="3" stroke-linecap="round"/>`;
  // Long hair takes two shapes: this one over the forehead, and one behind the neck that is
  // painted before the body.
  const hairShape = long
    ? `<path d="M-30 -352C-36 -396 -18 -406 0 -406S36 -396 30 -352C28 -374 16 -384 2 -386C-14 -384 -28 -374 -30 -352Z" fill="${hair}"/>`
    : `<path d="M-28 -360C-34 -394 -14 -405 0 -405S34 -394 28 -360C26 -372 22 -380 14 -382C2 -378 -12 -379 -20 -384C-25 -378 -27 -370 -28 -360Z" fill="${hair}"/>`;
  // Painted after the hair, so it hides the crown and leaves the hair at the sides visible. It is
  // added only with `uniform`.
  const cap = `
<path d="M-31 -374C-32 -400 -18 -412 0 -412S32 -400 31 -374Q0 -384 -31 -374Z" fill="${NAVY}"/>
<path d="M-33 -373Q0 -386 33 -373Q36 -366 30 -367Q0 -376 -30 -367Q-36 -366 -33 -373Z" fill="${LIME}"/>
<circle cx="0" cy="-394" r="6" fill="none" stroke="${LIME}" stroke-width="4"/>`;
  // The left arm comes before the shirt and uses the darker colour, so it lies behind the body.
  // The right arm comes last, in front of the body and the phone. The head has to follow the
  // collar and neck, and the face and hair have to follow the head, because each covers part of
  // what is below it.
  return `<g>
${long ? `<path d="M-30 -372C-38 -330 -44 -312 -34 -296H34C44 -312 38 -330 30 -372Z" fill="${hair}"/>` : ''}
${shoe(-20, -1)}${shoe(20, 1)}
${trouserLeg(
  [
    [-19, -186],
    [-20, -104],
    [-21, -14],
  ],
  trousers,
)}${trouserLeg(
    [
      [19, -186],
      [20, -104],
      [21, -14],
    ],
    trousers,
  )}
${arm(leftArm, skin, shirtShade)}
<path d="M-11 -346H11V-312Q0 -300 -11 -312Z" fill="${skin}"/><path d="M-11 -338Q0 -326 11 -338V-326Q0 -316 -11 -326Z" fill="#071E46" opacity=".18"/>
<path d="M-14 -320Q0 -304 14 -320L40 -311Q56 -304 55 -282L42 -262L39 -176Q0 -166 -39 -176L-42 -262L-55 -282Q-56 -304 -40 -311Z" fill="${shirt}"/>
<path d="M-40 -311Q-56 -304 -55 -282L-42 -262L-39 -176Q-26 -172 -14 -171C-26 -216 -30 -266 -26 -316Z" fill="${shirtShade}" opacity=".8"/>
${uniform ? `<path d="M-15 -322L0 -300L15 -322L22 -312L4 -290L0 -296L-4 -290L-22 -312Z" fill="${LIME}"/><path d="M-39 -190Q0 -180 39 -190" fill="none" stroke="${LIME}" stroke-width="6"/><path d="M-12 -304L4 -250L18 -306" fill="none" stroke="${WHITE}" stroke-width="3.5"/><rect x="-8" y="-252" width="24" height="30" rx="4" fill="${WHITE}"/><circle cx="4" cy="-241" r="5" fill="#0757E8"/><path d="M-3 -229H11" stroke="#A9BACE" stroke-width="3"/>` : ''}
<ellipse cx="0" cy="-366" rx="28" ry="33" fill="${skin}"/>
<circle cx="-28" cy="-363" r="6" fill="${skin}"/><circle cx="28" cy="-363" r="6" fill="${skin}"/>
${face}${hairShape}${uniform ? cap : ''}
${hasPhone ? phone(hand[0], hand[1] - 18, 8) : ''}
${arm(rightArm, skin, shirt)}
</g>`;
}
