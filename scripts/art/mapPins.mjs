// The vehicles and the passenger as markers on a map, drawn at three times their size. The colour
// around a vehicle shows how fresh its position is. A lime ring means selected, a star favourite.
import { BLUE, LIME, NAVY, WHITE } from './colours.mjs';
import { fromAboveDefs, vanAbove } from './fromAbove.mjs';
import { defs, place, svg } from './svg.mjs';

/**
 * On the map this is 48 by 62.
 */
const [WIDTH, HEIGHT] = [144, 186];
/**
 * The keys also become part of the picture names, so renaming one renames its pictures.
 */
const SIGNALS = { live: '#18A96F', stale: '#F59E0B', offline: '#E44949', demo: BLUE };

/**
 * Centred on the pin. The corner radius is half the width, which makes the ends round as long as
 * the height is larger.
 */
const capsule = (width, height, attributes) =>
  `<rect x="${(WIDTH - width) / 2}" y="${(HEIGHT - height) / 2}" width="${width}" height="${height}" rx="${width / 2}" ${attributes}/>`;

const star = `<circle cx="114" cy="146" r="21" fill="${NAVY}" stroke="${WHITE}" stroke-width="4"/>
<path d="M114 132.500L118 141.500L127.800 142.500L120.400 149L122.600 158.600L114 153.600L105.400 158.600L107.600 149L100.200 142.500L110 141.500Z" fill="${LIME}"/>`;

/**
 * The larger capsule comes first and shows only as a rim: selected, (112 - 94) / 2 leaves 9 units
 * of lime and navy on each side.
 */
function pin(signal, { selected, favorite }) {
  const color = SIGNALS[signal];
  const frame = selected
    ? capsule(112, 180, `fill="${LIME}" stroke="${NAVY}" stroke-width="5"`) +
      capsule(94, 162, `fill="${color}"`)
    : capsule(104, 172, `fill="${color}" fill-opacity=".24"`) +
      capsule(92, 160, `fill="${color}" fill-opacity=".92" stroke="${WHITE}" stroke-width="4"`);
  // 80 * 0.9 is 72, so the drawing goes to 0, 21 and its point 80, 80 falls on the pin's middle.
  // Change all three 0.9 together.
  const vehicle = place(vanAbove, WIDTH / 2 - 80 * 0.9, HEIGHT / 2 - 80 * 0.9, 0.9);
  // Only the vehicle fades; the frame and the star keep their strength.
  const isSilent = signal === 'offline';
  return svg(
    WIDTH,
    HEIGHT,
    `${defs(fromAboveDefs)}${frame}<g opacity="${isSilent ? 0.72 : 1}">${vehicle}</g>${favorite ? star : ''}`,
  );
}

const name = (key) => `passenger/map/kelto-vehicle-native-${key}`;
const states = [false, true].flatMap((selected) =>
  [false, true].map((favorite) => ({ selected, favorite })),
);

/**
 * Three signals have four states each and demo has two, since it is never a favourite: 14 vehicle
 * pictures.
 */
export const mapPins = {
  ...Object.fromEntries(
    Object.keys(SIGNALS).flatMap((signal) =>
      states
        .filter(({ favorite }) => signal !== 'demo' || !favorite)
        .map((state) => {
          // The order of the endings is fixed, as in live-selected-favorite.
          const key = `${signal}${state.selected ? '-selected' : ''}${state.favorite ? '-favorite' : ''}`;
          return [name(key), pin(signal, state)];
        }),
    ),
  ),
  'passenger/map/kelto-passenger-dot': svg(
    108,
    108,
    `<circle cx="54" cy="54" r="52" fill="${BLUE}" fill-opacity=".16"/><circle cx="54" cy="56" r="30" fill="${NAVY}" fill-opacity=".25"/><circle cx="54" cy="54" r="27" fill="${BLUE}" stroke="${WHITE}" stroke-width="8"/>`,
  ),
};
