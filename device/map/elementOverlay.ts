import type { Coordinates } from '@/domain/coordinates';

import type { ScreenPoint } from './types';

/**
 * Keeps an element of the page at its place on the map. Moving it only changes one style, without
 * drawing the map again.
 */
export function createElementOverlay(place: Coordinates, isFlat: boolean) {
  let element: HTMLElement | null = null;
  let at = place;
  let rotation = 0;
  let anchor: ScreenPoint = { x: 0.5, y: 1 };

  const overlay = new google.maps.OverlayView();
  const draw = () => {
    const pixel = overlay
      .getProjection()
      ?.fromLatLngToDivPixel(new google.maps.LatLng(at.latitude, at.longitude));
    if (!pixel || !element) return;
    // A flat marker turns with the map.
    const mapHeading = (isFlat && (overlay.getMap() as google.maps.Map).getHeading()) || 0;
    element.style.transform = `translate(${pixel.x}px,${pixel.y}px) translate(${-anchor.x * 100}%,${-anchor.y * 100}%) rotate(${rotation - mapHeading}deg)`;
  };
  overlay.onAdd = () => {};
  overlay.onRemove = () => {};
  overlay.draw = draw;

  return {
    hold(held: HTMLElement | null) {
      element = held;
    },
    place(coordinate: Coordinates, turned = rotation) {
      [at, rotation] = [coordinate, turned];
      draw();
    },
    setAnchor(point: ScreenPoint) {
      anchor = point;
      if (element) element.style.transformOrigin = `${point.x * 100}% ${point.y * 100}%`;
      draw();
    },
    setMap: (map: google.maps.Map | null) => overlay.setMap(map),
  };
}
