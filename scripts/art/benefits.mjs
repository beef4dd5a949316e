import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { MARK } from './mark.mjs';
import { HAIR, SKIN, frontFigure, sideFigure } from './people.mjs';
import { bush, cloud, hillTown, palm, pin, sceneryDefs, streetLamp, tree } from './scenery.mjs';
import { defs, place, svg } from './svg.mjs';
import { ownCar, van, vehicleDefs } from './vehicles.mjs';

const benefitDefs = `
<linearGradient id="inside" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#BFD9F2"/><stop offset="1" stop-color="#8DB4DE"/></linearGradient>
<linearGradient id="coin" x1="0" y1="0" x2="1" y2="1"><stop offset="0" stop-color="#FFE08A"/><stop offset="1" stop-color="#F6B84A"/></linearGradient>`;

const skyline = `
<rect width="1000" height="750" fill="#FFC98F"/><rect width="1000" height="440" fill="url(#sky)"/>
<circle cx="300" cy="350" r="330" fill="url(#sun)"/>
${cloud(760, 130, 0.9, 0.5)}${cloud(220, 90, 0.66, 0.36)}
<path d="M-10 340C100 240 210 210 330 280C430 336 500 350 600 290C720 220 830 230 1010 300V560H-10Z" fill="url(#farHill)"/>
<path d="M-10 410C130 330 280 340 420 380C570 420 720 340 1010 370V600H-10Z" fill="url(#midHill)"/>`;

const coin = (x, y, r) =>
  `<circle cx="${x}" cy="${y + r * 0.12}" r="${r}" fill="#C98A25"/><circle cx="${x}" cy="${y}" r="${r}" fill="url(#coin)"/><circle cx="${x}" cy="${y}" r="${r * 0.74}" fill="none" stroke="#D99A33" stroke-width="${r * 0.09}"/><path fill="#B87A1C" transform="translate(${x - r * 0.44} ${y - r * 0.44}) scale(${(r * 0.88) / 512})" d="${MARK}"/>`;

// Two windows of a van from close up, with two travellers behind each.
const WINDOWS = [
  [70, 196],
  [520, 196],
];
const pane = ([x, y]) => `<rect x="${x}" y="${y}" width="410" height="290" rx="44"/>`;
const seat = (x) =>
  `<rect x="${x - 78}" y="322" width="156" height="220" rx="44" fill="#2C5EA5"/><rect x="${x - 50}" y="286" width="100" height="64" rx="26" fill="#2C5EA5"/>`;
/** Arms down, the hands below the window. */
const SITTING = {
  leftArm: [
    [-44, -298],
    [-52, -214],
    [-40, -180],
  ],
  rightArm: [
    [44, -298],
    [52, -214],
    [40, -180],
  ],
};
const traveller = (x, looks) =>
  `${seat(x)}${place(frontFigure({ ...looks, ...SITTING }), x, 826, 1.4)}`;

const shared = `
<rect y="-240" width="1000" height="241" fill="#123F86"/><rect width="1000" height="300" fill="url(#sky)"/>
<path d="M-20 780V190Q-20 88 90 88H1020V780Z" fill="url(#body)"/>
<path d="M-20 138H1020" stroke="#C9D6E4" stroke-width="5"/>
<rect y="560" width="1000" height="240" fill="url(#lime)"/><path d="M0 560H1000" stroke="#97CB00" stroke-width="5"/>
<path d="M500 138V800" stroke="#B4C4D6" stroke-width="6"/><path d="M500 562V800" stroke="#97CB00" stroke-width="6"/>
<rect y="800" width="1000" height="70" fill="#12305F"/><rect y="870" width="1000" height="180" fill="url(#road)"/>
<rect y="870" width="1000" height="34" fill="${NAVY}" opacity=".4"/>
<path d="M-20 980H1020" stroke="#8FA9CB" stroke-width="12" stroke-dasharray="96 66" opacity=".7"/>
<rect x="404" y="516" width="66" height="16" rx="8" fill="#7F94AE"/>
<clipPath id="windows">${WINDOWS.map(pane).join('')}</clipPath>
<g fill="${NAVY}">${WINDOWS.map(([x, y]) => `<rect x="${x - 12}" y="${y - 12}" width="434" height="314" rx="54"/>`).join('')}</g>
<g clip-path="url(#windows)"><rect width="1000" height="560" fill="url(#inside)"/>
  <path d="M0 400C160 330 300 340 480 380S800 330 1000 370V560H0Z" fill="#6FA0D6"/>
  ${traveller(176, { skin: SKIN.brown, shirt: WHITE, shirtShade: '#D5E0EC' })}
  ${traveller(374, { skin: SKIN.light, hair: HAIR.brown, long: true, shirt: BLUE, shirtShade: '#0547BF' })}
  ${traveller(626, { skin: SKIN.tan, long: true, shirt: LIME, shirtShade: '#9BD100' })}
  ${traveller(824, { skin: SKIN.tan, hair: '#8C97A6', shirt: NAVY, shirtShade: '#0A2A5E' })}
  <path d="M120 150L-40 520H60L220 150ZM250 150L90 520H116L276 150ZM700 150L540 520H640L800 150ZM830 150L670 520H696L856 150Z" fill="${WHITE}" opacity=".1"/></g>
${[176, 374, 626, 824].map((x) => coin(x, 640, 44)).join('')}
<path d="M242 640H308M440 640H560M692 640H758" stroke="${NAVY}" stroke-width="9" stroke-linecap="round" stroke-dasharray="1 21"/>`;

const pickup = `<rect y="-240" width="1000" height="241" fill="#123F86"/>${skyline}
${cloud(420, -40, 0.8, 0.22)}
${hillTown(
  [
    [402, 560, 1010],
    [450, 420, 1010],
    [496, -10, 1010],
  ],
  0.86,
)}
${place(tree(), 70, 530, 0.66)}${place(tree(), 560, 530, 0.6)}${place(palm(), 936, 534, 0.82)}${place(streetLamp, 330, 532, 0.66)}
<rect y="516" width="1000" height="22" fill="#D6E2EE"/><rect y="536" width="1000" height="130" fill="url(#road)"/>
<path d="M-20 614H1020" stroke="${NAVY}" stroke-opacity=".4" stroke-width="22"/><path d="M-20 610H1020" stroke="${LIME}" stroke-width="16"/>
${[640, 930].map((x) => `<ellipse cx="${x}" cy="610" rx="22" ry="13" fill="${WHITE}" stroke="${NAVY}" stroke-width="6"/>`).join('')}
<rect y="662" width="1000" height="10" fill="#F8FBFE"/><rect y="670" width="1000" height="380" fill="url(#pavement)"/>
<path d="M-20 800H1020M-20 930H1020M230 672L150 1050M520 672L500 1050M810 672L850 1050" stroke="#AFC2D6" stroke-width="6" opacity=".7"/>
${place(van, -26, 336, 0.84)}
<ellipse cx="770" cy="708" rx="72" ry="11" fill="${NAVY}" opacity=".24"/>
<g transform="translate(770 708) scale(-.96 .96)">${sideFigure({
  skin: SKIN.brown,
  shirt: WHITE,
  bag: BLUE,
  trousers: '#2F4566',
  trousersShade: '#22344F',
  shoes: LIME,
  frontArm: [
    [0, -300],
    [42, -292],
    [84, -324],
  ],
})}</g>
${place(pin(BLUE), 770, 296, 1.15)}
${place(bush(), 950, 930, 1.1)}${place(bush(), 60, 1010, 1.3)}`;

const price = `
<rect y="-240" width="1000" height="1300" fill="#24528F"/>
<path d="M-10 -10H330V210H-10ZM700 470H1010V760H700Z" fill="#2B5E9F"/><path d="M700 -10H1010V190H700Z" fill="#2B8078"/>
<path d="M-20 -34H1020M-20 226H1020M-20 486H1020M-20 770H1020M160 -250V1070M840 -250V1070M330 -250V1070M690 -250V1070" stroke="#4271B0" stroke-width="16"/>
<path d="M160 1070V520Q160 486 194 486H806Q840 486 840 452V-250" fill="none" stroke="${NAVY}" stroke-opacity=".4" stroke-width="34" transform="translate(0 5)"/><path d="M160 1070V520Q160 486 194 486H806Q840 486 840 452V-250" fill="none" stroke="${LIME}" stroke-width="22"/>
<circle cx="160" cy="630" r="18" fill="${WHITE}" stroke="${NAVY}" stroke-width="8"/><circle cx="840" cy="226" r="18" fill="${WHITE}" stroke="${NAVY}" stroke-width="8"/>
<rect x="318" y="44" width="380" height="850" rx="58" fill="#04122B" opacity=".34"/>
<rect x="306" y="30" width="388" height="850" rx="60" fill="${NAVY}"/><rect x="324" y="48" width="352" height="814" rx="44" fill="#F3F8FC"/>
<rect x="446" y="62" width="108" height="20" rx="10" fill="${NAVY}"/>
<clipPath id="screen"><rect x="324" y="100" width="352" height="214"/></clipPath>
<g clip-path="url(#screen)"><rect x="324" y="100" width="352" height="214" fill="#D8E8F6"/><path d="M324 160H676M324 262H676M400 100V314M510 100V314M620 100V314" stroke="${WHITE}" stroke-width="12"/><path d="M380 258H610Q620 258 620 248V150" fill="none" stroke="${BLUE}" stroke-width="11" stroke-linecap="round"/><circle cx="376" cy="258" r="11" fill="${WHITE}" stroke="${NAVY}" stroke-width="6"/>${place(pin(BLUE), 620, 160, 0.42)}</g>
${place(van, 344, 250, 0.39)}
<rect x="348" y="424" width="304" height="148" rx="30" fill="${WHITE}"/><rect x="348" y="424" width="304" height="148" rx="30" fill="none" stroke="#D3E0EC" stroke-width="4"/>
${coin(412, 498, 40)}
<g fill="${NAVY}"><path d="M476 486L490 474V522" fill="none" stroke="${NAVY}" stroke-width="16" stroke-linecap="round" stroke-linejoin="round"/><circle cx="516" cy="520" r="7"/><rect x="532" y="470" width="44" height="56" rx="20"/><rect x="586" y="470" width="44" height="56" rx="20"/></g><rect x="545" y="484" width="18" height="28" rx="9" fill="${WHITE}"/><rect x="599" y="484" width="18" height="28" rx="9" fill="${WHITE}"/>
<rect x="348" y="598" width="304" height="78" rx="39" fill="url(#lime)"/><path d="M478 638L494 654L526 620" fill="none" stroke="${NAVY}" stroke-width="12" stroke-linecap="round" stroke-linejoin="round"/>
<rect x="380" y="702" width="240" height="14" rx="7" fill="#C6D5E4"/>
<rect x="348" y="742" width="304" height="76" rx="26" fill="${WHITE}"/><circle cx="390" cy="780" r="20" fill="#C6D5E4"/><path d="M430 770H600M430 792H540" stroke="#C6D5E4" stroke-width="12" stroke-linecap="round"/>
<path d="M450 842H550" stroke="${NAVY}" stroke-width="8" stroke-linecap="round"/>`;

const driver = `${skyline}
${hillTown(
  [
    [410, -10, 430],
    [460, -10, 1010],
  ],
  0.86,
)}
${place(tree(), 500, 514, 0.72)}${place(palm(), 70, 520, 0.92)}${place(tree(), 930, 514, 0.7)}
<rect y="500" width="1000" height="20" fill="#D6E2EE"/><rect y="518" width="1000" height="240" fill="url(#road)"/>
<path d="M-20 566H1020" stroke="#8FA9CB" stroke-width="8" stroke-dasharray="64 44" opacity=".7"/>
${place(ownCar, -62, 272, 1.08)}
<rect y="690" width="1000" height="9" fill="#F8FBFE"/><rect y="698" width="1000" height="60" fill="url(#pavement)"/>
<ellipse cx="828" cy="722" rx="104" ry="13" fill="${NAVY}" opacity=".28"/>
${place(
  frontFigure({
    uniform: true,
    hasPhone: true,
    rightArm: [
      [44, -298],
      [62, -240],
      [26, -226],
    ],
  }),
  828,
  722,
  1.36,
)}`;

const parts = defs(vehicleDefs, sceneryDefs, benefitDefs);
const benefit = (drawing, height = 750) =>
  svg(1000, height, parts + drawing, { 'data-picture': 'jpg' });
/** The planner crops these pictures to the space on the screen. What matters is in the middle. */
const slide = (drawing) => benefit(`<g transform="translate(0 230)">${drawing}</g>`, 1250);

export const benefits = {
  'kelto/benefits/shared': slide(shared),
  'kelto/benefits/pickup': slide(pickup),
  'kelto/benefits/price': slide(price),
  'kelto/benefits/driver-art': benefit(driver),
};
