import { fromLonLat, toLonLat } from 'ol/proj';

interface LatLngLiteral {
  lat: number;
  lng: number;
}
export type LatLngLike = LatLngLiteral | LatLng;

export class LatLng {
  private readonly literal: LatLngLiteral;

  constructor(place: LatLngLike | number, lng = 0) {
    this.literal = typeof place === 'number' ? { lat: place, lng } : literalOf(place);
  }

  lat = () => this.literal.lat;
  lng = () => this.literal.lng;
  toJSON = () => this.literal;
}

const literalOf = (place: LatLngLike): LatLngLiteral =>
  place instanceof LatLng ? place.toJSON() : { lat: place.lat, lng: place.lng };

/** A place in metres on the flat map. */
export const toFlat = (place: LatLngLike): [x: number, y: number] => {
  const { lat, lng } = literalOf(place);
  const [x = 0, y = 0] = fromLonLat([lng, lat]);
  return [x, y];
};

export function fromFlat(flat: readonly number[]): LatLng {
  const [lng = 0, lat = 0] = toLonLat([...flat]);
  return new LatLng(lat, lng);
}
