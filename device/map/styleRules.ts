import type { MapStyleRule } from './types';

/** The rules of which a map's style is written. */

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
