import type { MapStyleRule } from './types';

/** One rule of a map's style: the colour of an element of the map. */

export const paint = (color: string, elementType: string, featureType?: string): MapStyleRule => ({
  ...(featureType && { featureType }),
  elementType,
  stylers: [{ color }],
});

export const hide = (featureType: string, elementType?: string): MapStyleRule => ({
  featureType,
  ...(elementType && { elementType }),
  stylers: [{ visibility: 'off' }],
});
