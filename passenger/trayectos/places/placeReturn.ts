import { type Coordinates, plainDecimal } from '@/domain/coordinates';
import { humanPlaceLabel } from '@/domain/placeLabels';
import { pointParam, textParam } from '@/passenger/kit/routeParams';

export type PickerParams = Partial<
  Record<
    'mode' | 'returnTo' | 'lat' | 'lng' | 'otherLat' | 'otherLng' | 'otherLabel',
    string | string[]
  >
>;

export type PickerMode = 'origin' | 'destination';

export const modeOf = ({ mode }: PickerParams): PickerMode =>
  textParam(mode) === 'origin' ? 'origin' : 'destination';

/** How each screen names the parameters for the two ends of a trip. */
const TARGETS = {
  scheduled: {
    pathname: '/passenger/(tabs)/profile/scheduled-rides',
    name: (end: PickerMode, field: string) => `${end}${field}`,
    unnamed: { origin: 'Punto seleccionado', destination: 'Punto seleccionado' },
  },
  routes: {
    pathname: '/passenger/(tabs)/routes',
    name: (end: PickerMode, field: string) => `${end}Map${field}`,
    unnamed: { origin: 'Punto de recogida', destination: 'Destino' },
  },
} as const;

/**
 * The screen that the chosen point returns to, with its parameters. Screens other than the home
 * also get the other end of the trip back.
 */
export function placeReturn(params: PickerParams, point: Coordinates, label: string) {
  const [lat, lng] = [plainDecimal(point.latitude), plainDecimal(point.longitude)];
  const returnTo = textParam(params.returnTo);
  if (returnTo !== 'scheduled' && returnTo !== 'routes') {
    return {
      pathname: '/passenger/(tabs)',
      params: { destination: label, destinationLat: lat, destinationLng: lng },
    } as const;
  }
  const { pathname, name, unnamed } = TARGETS[returnTo];
  const mode = modeOf(params);
  const end = (which: PickerMode, place: { lat: string; lng: string; label: string }) => ({
    [name(which, 'Lat')]: place.lat,
    [name(which, 'Lng')]: place.lng,
    [name(which, 'Label')]: place.label,
  });

  const other = mode === 'origin' ? 'destination' : 'origin';
  const [otherLat, otherLng] = [textParam(params.otherLat), textParam(params.otherLng)];
  const hasOther = pointParam(otherLat, otherLng) !== null;
  const otherLabel = humanPlaceLabel(textParam(params.otherLabel), unnamed[other]);
  return {
    pathname,
    params: {
      ...end(mode, { lat, lng, label }),
      // Tells the screen which end was chosen. The time makes it a new choice even if the place is
      // the same.
      mapPicked: `${mode} ${Date.now()}`,
      ...(hasOther && end(other, { lat: otherLat, lng: otherLng, label: otherLabel })),
    },
  };
}
