// The Kelto mark: a K whose arm is a route that bends at the stem and ends at a stop.
// One outline in a 512 by 512 area. Lengths are from the centre line of each stroke.

const HALF = 46; // half the stroke's width
const STEM = { x: 96, top: 88, bottom: 424 };
const STOP = { at: [372, 134], outer: 92, inner: 40 };
const BEND = { at: [148, 284], radius: 34 };
const FOOT = [404, 418];

const plus = (a, b, k = 1) => [a[0] + b[0] * k, a[1] + b[1] * k];
const cross = (a, b) => a[0] * b[1] - a[1] * b[0];
const towards = (a, b) => {
  const d = [b[0] - a[0], b[1] - a[1]];
  const length = Math.hypot(...d);
  return [d[0] / length, d[1] / length];
};
const meet = (p, d, q, e) => plus(p, d, cross(plus(q, p, -1), e) / cross(d, e));
const at = ([x, y]) => `${+x.toFixed(1)} ${+y.toFixed(1)}`;

function outline() {
  const arm = towards(BEND.at, STOP.at);
  const leg = towards(BEND.at, FOOT);
  const overArm = [arm[1], -arm[0]];
  const underLeg = [-leg[1], leg[0]];
  const armTop = plus(BEND.at, overArm, HALF);
  const armUnder = plus(BEND.at, overArm, -HALF);
  const legTop = plus(BEND.at, underLeg, -HALF);
  const legUnder = plus(BEND.at, underLeg, HALF);

  const edge = STEM.x + HALF;
  const reach = Math.sqrt(STOP.outer ** 2 - HALF ** 2);
  const corner = meet(armUnder, arm, legTop, leg);
  const angle = Math.acos(arm[0] * leg[0] + arm[1] * leg[1]);
  const back = BEND.radius / Math.tan(angle / 2);
  const { outer, inner, at: stop } = STOP;
  const left = STEM.x - HALF;

  return [
    `M${left} ${STEM.top}`,
    `A${HALF} ${HALF} 0 0 1 ${edge} ${STEM.top}`,
    `L${at(meet(armTop, arm, [edge, 0], [0, 1]))}`,
    `L${at(plus(plus(stop, overArm, HALF), arm, -reach))}`,
    `A${outer} ${outer} 0 1 1 ${at(plus(plus(stop, overArm, -HALF), arm, -reach))}`,
    `L${at(plus(corner, arm, back))}`,
    `A${BEND.radius} ${BEND.radius} 0 0 0 ${at(plus(corner, leg, back))}`,
    `L${at(plus(FOOT, underLeg, -HALF))}`,
    `A${HALF} ${HALF} 0 0 1 ${at(plus(FOOT, underLeg, HALF))}`,
    `L${at(meet(legUnder, leg, [edge, 0], [0, 1]))}`,
    `L${edge} ${STEM.bottom}`,
    `A${HALF} ${HALF} 0 0 1 ${left} ${STEM.bottom}Z`,
    // The hole is drawn in the other direction, so that either fill rule leaves it open.
    `M${stop[0] + inner} ${stop[1]}`,
    `A${inner} ${inner} 0 1 0 ${stop[0] - inner} ${stop[1]}`,
    `A${inner} ${inner} 0 1 0 ${stop[0] + inner} ${stop[1]}Z`,
  ].join('');
}

export const MARK = outline();
