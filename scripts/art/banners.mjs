import { busAbove, fromAboveDefs, vanAbove } from './fromAbove.mjs';
import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { HAIR, SKIN, WALKING, sideFigure } from './people.mjs';
import { bush, cloud, hillTown, palm, pin, sceneryDefs, stopSign, streetLamp, tree } from './scenery.mjs';
import { defs, place, svg } from './svg.mjs';
import { bus, car, van, vehicleDefs } from './vehicles.mjs';

const parts = defs(vehicleDefs, sceneryDefs, fromAboveDefs);

/** A route on the map: a coloured line with a dark edge and rings where it stops. */
const route = (d, colour, stops) =>
  `<path d="${d}" fill="none" stroke="${NAVY}" stroke-opacity=".35" stroke-width="28" stroke-linecap="round" stroke-linejoin="round" transform="translate(0 5)"/>` +
  `<path d="${d}" fill="none" stroke="${colour}" stroke-width="19" stroke-linecap="round" stroke-linejoin="round"/>` +
  stops.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="13" fill="${WHITE}" stroke="${NAVY}" stroke-width="6"/>`).join('');

const street = (d, width) => `<path d="${d}" fill="none" stroke="#3F6CAB" stroke-width="${width}" stroke-linejoin="round"/>`;

const onMap = (vehicle, x, y, turn, scale) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale}) translate(-80 -80)">${vehicle}</g>`;

const routes = `
<rect width="1200" height="500" fill="#23508F"/>
<path d="M-10 -10H260L180 190L-10 230ZM860 320L1210 260V510H800Z" fill="#2A5C9F"/>
<path d="M480 -10H660L640 92L470 110ZM216 392L392 372L420 510H196Z" fill="#2B7F78"/>
<path d="M1010 -10C990 70 1060 120 1210 128V-10Z" fill="#5F9BDD"/>
${street('M-10 130L1210 36M-10 262L1210 168M-10 384L1210 300M-10 490L1210 420', 13)}
${street('M150 -10L120 510M310 -10L286 510M452 -10L430 510M700 -10L668 510M850 -10L828 510M1080 -10L1040 510', 13)}
${route('M-20 386L286 363Q304 362 305 344L314 260Q316 240 336 237L560 218Q578 216 580 198L592 106Q594 86 614 84L1220 36', '#FFB765', [[130, 375], [450, 227], [850, 65]])}
${route('M130 520L146 160Q147 142 166 140L436 96Q444 96 443 116L430 322Q430 344 450 342L680 327Q690 326 692 306L700 214Q701 206 720 205L1220 166', WHITE, [[137, 340], [310, 117], [560, 335]])}
${route('M-20 470L640 456Q668 455 669 430L674 348Q676 320 700 318L820 312Q838 310 840 290L846 216', LIME, [[210, 465], [430, 460]])}
${route('M846 216L850 160Q852 140 872 138L1220 110', LIME, [])}
${onMap(vanAbove, 843, 250, 4, 1.12)}
${onMap(busAbove, 250, 246, 0, 0)}
${place(pin(BLUE), 1010, 128, 1.35)}`;

const town = `
<rect width="1200" height="500" fill="#FFC98F"/><rect width="1200" height="330" fill="url(#sky)"/>
<circle cx="880" cy="240" r="300" fill="url(#sun)"/>
<path d="M-10 230C120 130 240 120 360 170C470 214 540 230 640 190C760 130 860 160 960 200C1060 232 1130 200 1210 170V420H-10Z" fill="url(#farHill)"/>
<path d="M-10 290C140 220 300 230 440 262C600 290 740 230 900 250C1020 262 1120 250 1210 236V460H-10Z" fill="url(#midHill)"/>`;

const stops = `${town}
${hillTown([[292, 20, 420], [330, -10, 560], [330, 700, 1210]], 0.8)}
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
${place(sideFigure({ skin: SKIN.brown, shirt: LIME, shirtShade: '#9BD100', bag: BLUE, legs: WALKING, hasPhone: true, frontArm: [[0, -300], [14, -246], [50, -238]] }), 376, 438, 0.86)}`;

const moving = `${town}
${hillTown([[280, 560, 1210], [318, -10, 1210]], 0.76)}
${place(tree(), 60, 340, 0.5)}${place(tree(), 620, 340, 0.46)}${place(palm(), 1130, 344, 0.6)}
<rect y="326" width="1200" height="14" fill="#D6E2EE"/><rect y="338" width="1200" height="170" fill="url(#road)"/>
<path d="M-20 404H1220" stroke="#8FA9CB" stroke-width="7" stroke-dasharray="58 40" opacity=".7"/>
<g transform="translate(560 400) scale(-.66 .66) translate(0 -350)">${bus}</g>
${place(car, 800, 266, 0.48)}
${place(van, 300, 184, 0.78)}
<path d="M60 300H270M130 340H300M20 386H250M180 424H300" stroke="${WHITE}" stroke-width="8" stroke-linecap="round" opacity=".75"/>`;

const banner = (drawing) => svg(1200, 500, parts + drawing, { 'data-dither': 0.6 });

export const banners = {
  'passenger/banners/rutas-proximas': banner(routes),
  'passenger/banners/paradas-cercanas': banner(stops),
  'passenger/banners/unidades-en-movimiento': banner(moving),
};
