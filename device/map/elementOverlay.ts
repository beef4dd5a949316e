import type { Coordinates } from '@/domain/coordinates';

import type { ScreenPoint } from './types';

/** A marker as an element of the page: moving it costs one style, and no drawing of the map. */
export function createElementOverlay(place: Coordinates, isFlat: boolean) {
  const element = document.createElement('div');
  // Wide enough for its content at the very edge of the map, and not in the way of the map's gestures.
  element.style.cssText =
    'position:absolute;left:0;top:0;display:flex;width:max-content;pointer-events:auto;will-change:transform';
  // A mouse that begins on a picture moves the map, and takes no copy of the picture along.
  element.addEventListener('dragstart', (event) => event.preventDefault());
  let at = place;
  let rotation = 0;
  let anchor: ScreenPoint = { x: 0.5, y: 1 };

  const overlay = new google.maps.OverlayView();
  const draw = () => {
    const pixel = overlay
      .getProjection()
      ?.fromLatLngToDivPixel(new google.maps.LatLng(at.latitude, at.longitude));
    if (!pixel) return;
    // What lies on the map turns with it.
    const mapHeading = (isFlat && (overlay.getMap() as google.maps.Map).getHeading()) || 0;
    element.style.transform = `translate(${pixel.x}px,${pixel.y}px) translate(${-anchor.x * 100}%,${-anchor.y * 100}%) rotate(${rotation - mapHeading}deg)`;
  };
  overlay.onAdd = () => void overlay.getPanes()?.overlayMouseTarget.append(element);
  overlay.onRemove = () => element.remove();
  overlay.draw = draw;

  return {
    element,
    place(coordinate: Coordinates, turned = rotation) {
      [at, rotation] = [coordinate, turned];
      draw();
    },
    setAnchor(point: ScreenPoint) {
      anchor = point;
      element.style.transformOrigin = `${point.x * 100}% ${point.y * 100}%`;
      draw();
    },
    setMap: (map: google.maps.Map | null) => overlay.setMap(map),
  };
}
