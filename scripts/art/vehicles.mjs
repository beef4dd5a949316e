// The vehicles from the side, driving to the right, each in an area of 800 by 400. The road is at y
// 350. Light falls from the upper left, as in every scene.
import { LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';

/**
 * The default colour of the seams, and also the text that `vehicle()` searches for: it swaps this
 * exact string in `details` for its `seam` option. Anything else in `details` written in this
 * colour is therefore recoloured too.
 */
const SEAM = '#B4C4D6';
/**
 * For seams that run across the lime part of a body. `vehicle()` doesn't replace this colour, so
 * it stays the same whatever `seam` is.
 */
const LIME_SHADE = '#97CB00';

/** The gradients of the vehicles. Put them into each drawing once. */
export const vehicleDefs = `
<linearGradient id="body" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#FFFFFF"/><stop offset=".55" stop-color="#F4F8FC"/><stop offset="1" stop-color="#D3DFEC"/></linearGradient>
<linearGradient id="lime" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="${LIME}"/><stop offset="1" stop-color="#9FD600"/></linearGradient>
<linearGradient id="glass" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#1B4583"/><stop offset="1" stop-color="#0C2A5B"/></linearGradient>
<linearGradient id="windscreen" gradientUnits="userSpaceOnUse" x1="600" y1="94" x2="676" y2="194"><stop offset="0" stop-color="#1B4583"/><stop offset="1" stop-color="#0C2A5B"/></linearGradient>
<linearGradient id="blue-body" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#2C77F4"/><stop offset="1" stop-color="#0548C4"/></linearGradient>
<radialGradient id="ground"><stop offset="0" stop-color="#04122B" stop-opacity=".5"/><stop offset=".6" stop-color="#04122B" stop-opacity=".26"/><stop offset="1" stop-color="#04122B" stop-opacity="0"/></radialGradient>`;

/**
 * The group's origin is the hub, set at 350 - r so that the tyre touches the road at any radius:
 * 44 puts the hub at y 306, 36 at y 314. The other sizes are shares of `r`. The five slots are one
 * rectangle turned about the hub in steps of 72 degrees. With r 44 it lies 10.6 to 22 units from
 * the hub, between the cap at 7.5 and the edge of the rim at 27.3.
 */
const wheel = (x, r = 44) => `<g transform="translate(${x} ${350 - r})">
  <circle r="${r}" fill="#1A2942"/><circle r="${r * 0.93}" fill="none" stroke="#33476A" stroke-width="2.5"/>
  <circle r="${r * 0.62}" fill="#E4ECF4"/><circle r="${r * 0.62}" fill="none" stroke="#A9BACE" stroke-width="3"/>
  ${[0, 72, 144, 216, 288].map((a) => `<rect x="-3.5" y="${-r * 0.5}" width="7" height="${r * 0.26}" rx="3.5" fill="#8CA0BA" transform="rotate(${a})"/>`).join('')}
  <circle r="${r * 0.17}" fill="#5F7696"/>
</g>`;

/**
 * Takes the two ends of the vehicle and reaches 26 units past each, because the gradient fades to
 * nothing at the rim. For the van, 62 and 740 give a centre of 401 and a radius of 365, so the
 * shadow runs from 36 to 766. The fill needs `vehicleDefs` in the same drawing.
 */
const shadow = (left, right) =>
  `<ellipse cx="${(left + right) / 2}" cy="351" rx="${(right - left) / 2 + 26}" ry="17" fill="url(#ground)"/>`;

/** Somebody behind a window: only a plain outline, cut off by the window's lower edge. */
const rider = (x, y, hair, shirt) =>
  `<g transform="translate(${x} ${y})"><path d="M-30 64C-30 34 -18 26 0 26S30 34 30 64Z" fill="${shirt}"/><rect x="-7" y="12" width="14" height="20" rx="7" fill="#9A6748"/><circle r="17" fill="#B57C58"/><path d="M-18 1C-20 -22 18 -24 18 -3C8 -3 2 -7 -3 -9C-6 -3 -10 2 -18 1Z" fill="${hair}"/></g>`;

/**
 * Here x and y are the middle of the mark. The path is treated as drawn in a square of 512 units
 * from the origin, so it is scaled by size / 512 and moved back by half the size. On the van, 326,
 * 260 and 42 give a move to 305, 239 and a scale of about 0.082.
 */
const mark = (x, y, size, fill) =>
  `<path fill="${fill}" transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 512})" d="${MARK}"/>`;

/**
 * Passed as `behind`, so the body is painted over the lower part of the foot and the sign seems to
 * stand on the roof. The foot ends at y + 30, which has to be below the roof line: the van's sign
 * at y 58 has its foot from 76 to 88, and the roof is at 82. The board comes after the foot and
 * hides its top 4 units. The stripe ends inside the dot, which covers its end.
 */
const roofSign = (x, y, width) => `<g>
  <rect x="${x + 10}" y="${y + 18}" width="${width - 20}" height="12" fill="#8FA3BC"/>
  <rect x="${x}" y="${y - 6}" width="${width}" height="28" rx="9" fill="url(#lime)"/>
  <path d="M${x + 16} ${y + 8}H${x + width - 22}" stroke="${NAVY}" stroke-width="5" stroke-linecap="round"/>
  <circle cx="${x + width - 18}" cy="${y + 8}" r="6" fill="${WHITE}" stroke="${NAVY}" stroke-width="4"/>
</g>`;

/**
 * Puts a vehicle together. The body's outline clips the coloured parts, and the windows clip the
 * riders and the light on the glass.
 */
function vehicle(
  id,
  {
    outline,
    trim,
    sill,
    windows,
    riders = '',
    arches,
    wheelRadius = 44,
    details,
    inBody = '',
    behind = '',
    span,
    paint = 'url(#body)',
    seam = SEAM,
  },
) {
  // All windows become one path, used once as the clip and once as the painted glass. Each entry
  // must therefore be closed path data that starts with an absolute M, not an element. The
  // gradient runs over the box around all the windows together, so a tall door deepens the range
  // and the shorter windows show just part of it. Below, `id` names the two clip paths and must be
  // unique within a drawing. The order of the parts is the order of painting: `inBody` lies under
  // the glass, `details` over it and unclipped, and the wheels cover the middle of the dark
  // arches.
  const glass = windows.join('');
  return `<g>
${shadow(...span)}
${behind}
<clipPath id="${id}-body"><path d="${outline}"/></clipPath>
<clipPath id="${id}-glass"><path d="${glass}"/></clipPath>
<path d="${outline}" fill="${paint}"/>
<g clip-path="url(#${id}-body)">
  <path d="${trim}" fill="url(#lime)"/>
  <path d="${sill}" fill="#12305F"/>
  ${inBody}
  ${arches.map((x) => `<circle cx="${x}" cy="${350 - wheelRadius}" r="${wheelRadius + 12}" fill="#0A1B3A"/>`).join('')}
</g>
<path d="${glass}" fill="url(#glass)"/>
<g clip-path="url(#${id}-glass)">
  <g opacity=".92">${riders}</g>
  <path d="M150 40L60 260H130L220 40ZM250 40L160 260H178L268 40ZM470 40L380 260H440L530 40ZM560 40L470 260H486L576 40ZM730 40L640 260H690L780 40Z" fill="#FFFFFF" opacity=".13"/>
</g>
${details.replaceAll(SEAM, seam)}
${arches.map((x) => wheel(x, wheelRadius)).join('')}
</g>`;
}

/**
 * One string may hold several lines, each starting with its own M. Without `fill="none"` SVG would
 * fill the bent ones with black. The colour follows a vehicle's `seam` option when the result is
 * part of `details`; elsewhere it stays at the default.
 */
const seams = (d) =>
  `<path d="${d}" fill="none" stroke="${SEAM}" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/>`;
/**
 * Kept apart from `seams` so that a door line can change colour where it crosses from the body's
 * paint into the lime trim.
 */
const limeSeams = (d) =>
  `<path d="${d}" fill="none" stroke="${LIME_SHADE}" stroke-width="3" stroke-linecap="round"/>`;
/**
 * Here x and y are the upper left corner, not the middle. The corner radius is half the height,
 * which makes the ends round.
 */
const handle = (x, y, w = 26) =>
  `<rect x="${x}" y="${y}" width="${w}" height="7" rx="3.5" fill="#7F94AE"/>`;
/**
 * Returns path data rather than an element, because `vehicle()` joins the windows into one path.
 * The radius must not exceed half of the width or height, or the straight edges would run
 * backwards. For example, pane(92, 112, 142, 82) covers x 92 to 234 and y 112 to 194, with its
 * straight top edge from 104 to 222.
 */
const pane = (x, y, w, h, r = 12) =>
  `M${x + r} ${y}H${x + w - r}Q${x + w} ${y} ${x + w} ${y + r}V${y + h - r}Q${x + w} ${y + h} ${x + w - r} ${y + h}H${x + r}Q${x} ${y + h} ${x} ${y + h - r}V${y + r}Q${x} ${y} ${x + r} ${y}Z`;

/**
 * The windscreen is in `inBody`, not in `windows`: its shape runs past the nose and relies on the
 * body's clip to cut it off. Its gradient has fixed coordinates, so moving the front of the van
 * means moving the gradient as well. `trim` and `sill` also overshoot the outline on purpose of
 * the clip. Riders need y + 64 to lie below the window's lower edge, or their shirts would end in
 * mid-air: 152 + 64 is 216, and the glass ends at 194.
 */
export const van = vehicle('van', {
  span: [62, 740],
  outline:
    'M66 284V124Q66 82 108 82H508C560 82 590 92 616 124L664 186C706 192 728 210 733 244L737 280Q738 304 716 304H86Q66 304 66 284Z',
  trim: 'M40 232H540C620 232 690 226 760 206V320H40Z',
  sill: 'M40 288H760V320H40Z',
  windows: [
    pane(92, 112, 142, 82),
    pane(246, 112, 158, 82),
    'M430 112H508C546 112 566 118 584 140L618 182Q628 194 612 194H430Q418 194 418 182V124Q418 112 430 112Z',
  ],
  riders:
    rider(140, 152, '#14213A', '#3F79D8') +
    rider(196, 156, '#3B2417', '#E9EEF5') +
    rider(318, 152, '#22160F', '#B6D94C') +
    rider(508, 150, '#14213A', '#E9EEF5'),
  arches: [186, 606],
  behind: roofSign(392, 58, 112),
  inBody:
    '<path d="M588 106Q596 108 602 117L649 183Q652 187 657 187H700L620 70Z" fill="url(#windscreen)"/>',
  details: `
  ${seams('M411 96V232M240 96V232M411 96H240M411 96H520')}
  ${limeSeams('M240 236V286M411 236V286M552 236C556 256 546 262 542 286')}
  ${handle(372, 212)}${handle(428, 212)}
  <path d="M600 176C600 164 624 160 630 172L632 200Q632 206 626 206H608Q600 206 600 198Z" fill="#12305F"/>
  <path d="M694 210C714 214 725 226 728 244L704 240Q690 236 688 220Q688 209 694 210Z" fill="#FFF6CF"/><path d="M694 210C714 214 725 226 728 244L704 240Q690 236 688 220Q688 209 694 210Z" fill="none" stroke="#C9D6E4" stroke-width="3"/>
  <rect x="66" y="202" width="13" height="46" rx="6" fill="#F0524B"/>
  <path d="M700 276H736" stroke="#0A1B3A" stroke-width="8" stroke-linecap="round"/>
  ${mark(326, 260, 42, NAVY)}`,
});

/**
 * Options rather than a finished drawing, since two cars spread them into `vehicle()` and override
 * some. `details` holds what both share; lines that suit just the deep lime trim are left to
 * `car`. With a radius of 42 the wheels' centres are at y 308 and the arches reach up to 254,
 * where this trim begins.
 */
const CAR = {
  span: [84, 716],
  wheelRadius: 42,
  outline:
    'M84 286V250C84 224 98 212 128 206L176 200L232 146C252 127 272 120 300 120H420C452 120 474 128 498 146L566 198C632 202 690 212 708 240C716 254 718 268 717 288Q716 306 698 306H102Q84 306 84 286Z',
  trim: 'M60 254H560C630 254 680 248 740 232V320H60Z',
  sill: 'M60 292H740V320H60Z',
  windows: [
    'M250 158C264 146 280 142 300 142H356V200H216Q204 200 212 192Z',
    'M370 142H418C446 142 464 148 484 163L524 194Q532 200 520 200H370Z',
  ],
  riders: rider(322, 176, '#3B2417', '#B6D94C') + rider(434, 174, '#14213A', '#E9EEF5'),
  arches: [206, 592],
  behind: roofSign(322, 96, 96),
  details: `
  ${seams('M363 128V252M206 206C214 226 230 236 236 252M530 204C536 222 532 240 528 252')}
  ${handle(318, 218)}${handle(470, 218)}
  <path d="M500 184C504 174 524 174 528 186V196Q528 204 520 204H508Q498 204 498 194Z" fill="#12305F"/>
  <path d="M654 214C680 218 698 228 704 242L676 240Q654 238 648 222Q646 212 654 214Z" fill="#FFF6CF" stroke="#C9D6E4" stroke-width="3"/>
  <path d="M84 246C85 226 98 216 116 212V234Q114 246 100 246Z" fill="#F0524B"/>
  <path d="M690 282H716" stroke="#0A1B3A" stroke-width="8" stroke-linecap="round"/>`,
};

/**
 * The spread must come first, so that the longer `details` replaces the shared one. The lime seams
 * carry on below the edge of the trim at y 254: the door line at x 363 ends at 252 in grey and
 * resumes at 256 in the lime shade. The mark, 30 units around y 273, fits between that edge and
 * the sill at 292.
 */
export const car = vehicle('car', {
  ...CAR,
  details: `${CAR.details}${limeSeams('M363 256V290M524 256L514 290M250 256C258 270 258 280 258 290')}${mark(440, 273, 30, NAVY)}`,
});

/**
 * The same car in its driver's own colour, with a lime stripe and the roof sign. Nobody is in it.
 */
export const ownCar = vehicle('own-car', {
  ...CAR,
  paint: 'url(#blue-body)',
  seam: '#0A3FA8',
  trim: 'M60 250H560C630 250 680 244 740 228V236C680 252 630 258 560 258H60Z',
  riders: '',
});

/**
 * The four side windows are 112 wide with gaps of 10, so they start 122 apart. The tall fifth pane
 * is the door. Glass is painted after the trim, so the door can reach down to y 266 although the
 * lime starts at 216 there. The line at x 609 halves the pane, and the seams at 564 and 654 stand
 * 8 units outside it. The front arch ends at x 556, just short of them, so moving the wheel
 * forward would cut into the door frame.
 */
export const smallBus = vehicle('buseta', {
  span: [46, 754],
  outline:
    'M48 282V88Q48 52 86 52H650C694 52 712 66 720 102L746 216Q752 240 752 262V282Q752 304 730 304H70Q48 304 48 282Z',
  trim: 'M20 216H560C640 216 700 210 780 190V320H20Z',
  sill: 'M20 286H780V320H20Z',
  windows: [
    pane(72, 88, 112, 92),
    pane(194, 88, 112, 92),
    pane(316, 88, 112, 92),
    pane(438, 88, 112, 92),
    pane(572, 84, 74, 182, 14),
    'M672 84H684Q697 84 700 98L722 188Q725 202 710 202H672Q662 202 662 192V94Q662 84 672 84Z',
  ],
  riders:
    rider(128, 136, '#14213A', '#E9EEF5') +
    rider(250, 138, '#3B2417', '#B6D94C') +
    rider(350, 136, '#14213A', '#3F79D8') +
    rider(398, 140, '#22160F', '#E9EEF5') +
    rider(494, 136, '#3B2417', '#3F79D8') +
    rider(690, 140, '#14213A', '#E9EEF5'),
  arches: [178, 500],
  behind: roofSign(548, 28, 132),
  details: `
  ${seams('M64 70H630M564 76V216M654 76V216M564 76H654')}
  ${limeSeams('M564 216V286M654 216V286')}
  <path d="M609 90V262" stroke="#0A2350" stroke-width="5"/>
  <path d="M724 120C742 116 752 124 752 136V164Q752 172 744 172H738" fill="none" stroke="#12305F" stroke-width="8" stroke-linecap="round"/><rect x="743" y="134" width="16" height="40" rx="7" fill="#12305F"/>
  <path d="M722 222H744L749 250H728Q714 250 714 236Q714 222 722 222Z" fill="#FFF6CF" stroke="#C9D6E4" stroke-width="3"/>
  <rect x="48" y="196" width="13" height="52" rx="6" fill="#F0524B"/>
  <path d="M716 280H751" stroke="#0A1B3A" stroke-width="8" stroke-linecap="round"/>
  ${mark(338, 250, 50, NAVY)}`,
});

/**
 * The side windows start 88 apart, 80 of glass and a gap of 8, and the two tall panes are doors,
 * split by the lines at x 337 and 681. Riders are drawn at the origin and then moved and scaled,
 * so that the scaling leaves their heads at the given x and at y 166. At .82 a shirt ends at about
 * 218.5, barely below the front window's edge at 218, so a smaller scale or a higher position
 * would leave a gap there.
 */
export const bus = vehicle('autobus', {
  span: [14, 786],
  wheelRadius: 36,
  outline:
    'M16 296V124Q16 96 46 96H730C758 96 768 106 772 130L784 236V296Q784 314 766 314H34Q16 314 16 296Z',
  trim: 'M0 236H590C670 236 730 230 800 212V330H0Z',
  sill: 'M0 298H800V330H0Z',
  windows: [
    ...[36, 124, 212].map((x) => pane(x, 126, 80, 76, 9)),
    pane(304, 124, 66, 160, 10),
    ...[382, 470, 558].map((x) => pane(x, 126, 80, 76, 9)),
    pane(652, 124, 58, 160, 10),
    'M728 124H742Q753 124 755 136L764 206Q766 218 754 218H728Q720 218 720 210V132Q720 124 728 124Z',
  ],
  riders: [
    [76, '#14213A', '#E9EEF5'],
    [150, '#3B2417', '#B6D94C'],
    [186, '#14213A', '#3F79D8'],
    [252, '#22160F', '#E9EEF5'],
    [422, '#14213A', '#B6D94C'],
    [496, '#3B2417', '#E9EEF5'],
    [598, '#14213A', '#3F79D8'],
    [742, '#14213A', '#E9EEF5'],
  ]
    .map(
      ([x, hair, shirt]) =>
        `<g transform="translate(${x} 166) scale(.82)">${rider(0, 0, hair, shirt)}</g>`,
    )
    .join(''),
  arches: [170, 560],
  behind: `<rect x="90" y="82" width="150" height="22" rx="9" fill="#C6D3E1"/>${roofSign(610, 74, 130)}`,
  details: `
  ${seams('M30 112H712')}
  <path d="M337 128V280M681 128V280" stroke="#0A2350" stroke-width="5"/>
  <path d="M768 140C784 136 792 142 792 152V160" fill="none" stroke="#12305F" stroke-width="7" stroke-linecap="round"/><rect x="783" y="154" width="14" height="34" rx="6" fill="#12305F"/>
  <path d="M758 246H782L784 268H766Q752 268 752 257Q752 246 758 246Z" fill="#FFF6CF" stroke="#C9D6E4" stroke-width="3"/>
  <rect x="16" y="222" width="12" height="44" rx="6" fill="#F0524B"/>
  ${mark(464, 268, 44, NAVY)}`,
});

/** The van from behind and slightly above, 400 units wide: wheels at y 0, its middle at x 0. */
export const vanFromBehind = `<g>
<ellipse cx="0" cy="-4" rx="236" ry="30" fill="url(#ground)"/>
<rect x="-182" y="-96" width="62" height="96" rx="14" fill="#1A2942"/><rect x="120" y="-96" width="62" height="96" rx="14" fill="#1A2942"/>
<path d="M-150 -424L-116 -512Q-112 -524 -98 -524H98Q112 -524 116 -512L150 -424Z" fill="#E6EEF6"/>
<path d="M-136 -440L-108 -512Q-106 -518 -98 -518H-60L-78 -440Z" fill="#FFFFFF"/>
<path d="M-92 -498H92M-104 -466H104" stroke="#C6D3E1" stroke-width="4"/>
<path d="M-74 -486H74Q84 -486 86 -476L92 -436Q94 -424 82 -424H-82Q-94 -424 -92 -436L-86 -476Q-84 -486 -74 -486Z" fill="#97CB00"/><rect x="-92" y="-470" width="184" height="46" rx="12" fill="url(#lime)"/>
<path d="M-62 -447H48" stroke="${NAVY}" stroke-width="8" stroke-linecap="round"/><circle cx="60" cy="-447" r="10" fill="${WHITE}" stroke="${NAVY}" stroke-width="6"/>
<path d="M-206 -330C-226 -330 -232 -318 -232 -302V-276Q-232 -264 -220 -264H-190V-330ZM206 -330C226 -330 232 -318 232 -302V-276Q232 -264 220 -264H190V-330Z" fill="#12305F"/>
<clipPath id="behind-body"><path d="M-148 -430H148Q176 -430 182 -402L200 -250V-84Q200 -56 172 -56H-172Q-200 -56 -200 -84V-250L-182 -402Q-176 -430 -148 -430Z"/></clipPath>
<g clip-path="url(#behind-body)">
  <rect x="-210" y="-440" width="420" height="400" fill="url(#body)"/>
  <rect x="-210" y="-212" width="420" height="170" fill="url(#lime)"/>
  <rect x="-210" y="-98" width="420" height="60" fill="#12305F"/>
  <path d="M120 -440H220V-40H176C186 -200 170 -330 120 -440Z" fill="${NAVY}" opacity=".07"/>
</g>
<clipPath id="behind-glass"><path d="M-138 -396H-16Q-8 -396 -8 -388V-262Q-8 -254 -16 -254H-150Q-162 -254 -160 -266L-148 -388Q-147 -396 -138 -396ZM138 -396H16Q8 -396 8 -388V-262Q8 -254 16 -254H150Q162 -254 160 -266L148 -388Q147 -396 138 -396Z"/></clipPath>
<g clip-path="url(#behind-glass)"><rect x="-170" y="-400" width="340" height="150" fill="url(#glass)"/>
  <g fill="#0A2350"><rect x="-128" y="-306" width="84" height="80" rx="18"/><rect x="44" y="-306" width="84" height="80" rx="18"/></g>
  <circle cx="-86" cy="-326" r="25" fill="#22160F"/><circle cx="86" cy="-322" r="25" fill="#40281B"/>
  <path d="M-60 -400L-130 -250H-84L-14 -400ZM120 -400L50 -250H72L142 -400Z" fill="${WHITE}" opacity=".13"/></g>
<path d="M0 -412V-100" stroke="${SEAM}" stroke-width="4"/><path d="M0 -210V-100" stroke="${LIME_SHADE}" stroke-width="4"/>
<rect x="-38" y="-236" width="26" height="9" rx="4.5" fill="#7F94AE"/><rect x="12" y="-236" width="26" height="9" rx="4.5" fill="#7F94AE"/>
<rect x="-196" y="-246" width="26" height="82" rx="11" fill="#F0524B"/><rect x="170" y="-246" width="26" height="82" rx="11" fill="#F0524B"/><rect x="-196" y="-186" width="26" height="22" rx="9" fill="#FFD5A0"/><rect x="170" y="-186" width="26" height="22" rx="9" fill="#FFD5A0"/>
${mark(-84, -156, 70, NAVY)}
<rect x="38" y="-178" width="92" height="42" rx="7" fill="${WHITE}"/><path d="M52 -157H116" stroke="#B4C4D6" stroke-width="8" stroke-linecap="round" stroke-dasharray="20 12"/>
<path d="M-186 -76H186" stroke="#2A4D85" stroke-width="7" stroke-linecap="round"/>
</g>`;
