import { cameraFor } from './camera';
import { createScriptMap } from './scriptMap';

const [WIDTH, HEIGHT] = [390, 600];
const around = (latitude: number) => ({
  latitude,
  longitude: -63.17,
  latitudeDelta: 0.02,
  longitudeDelta: 0.02,
});

/** The part of the provider's library that only remembers where a map looks. */
class Map {
  constructor(
    _element: HTMLElement,
    public camera: { center: { lat: number; lng: number }; zoom: number },
  ) {}
  addListener() {}
  getCenter = () => ({ toJSON: () => this.camera.center });
  getZoom = () => this.camera.zoom;
  moveCamera(camera: Map['camera']) {
    this.camera = { ...this.camera, ...camera };
  }
}
class OverlayView {
  setMap() {}
}
Object.assign(globalThis, { google: { maps: { Map, OverlayView, event: { trigger() {} } } } });

function open(isHidden: boolean) {
  let isShown = !isHidden;
  const element = document.createElement('div');
  Object.defineProperties(element, {
    clientWidth: { get: () => (isShown ? WIDTH : 0) },
    clientHeight: { get: () => (isShown ? HEIGHT : 0) },
  });
  const { commands, map, resized } = createScriptMap(element, around(9.7), {}, () => ({}));
  return {
    commands,
    setShown(next: boolean) {
      isShown = next;
      resized();
    },
    looksAt: () => ({ latitude: map.getCenter()?.toJSON().lat, zoom: map.getZoom() }),
  };
}

const { zoom } = cameraFor(around(9.7), { width: WIDTH, height: HEIGHT });
const at = (latitude: number) => ({
  latitude: expect.closeTo(latitude, 6),
  zoom: expect.closeTo(zoom, 2),
});

test.each([true, false])(
  'a hidden map shows what it was last asked for once it appears (opened hidden: %j)',
  (isHidden) => {
    const { commands, looksAt, setShown } = open(isHidden);
    if (!isHidden) setShown(false);
    setShown(true);
    expect(looksAt()).toEqual(at(9.7));

    setShown(false);
    commands.animateToRegion(around(9.8), 0);
    commands.setCenter({ latitude: 9.75, longitude: -63.17 });
    setShown(true);
    expect(looksAt()).toEqual(at(9.75));

    // The user may have moved the map since then.
    commands.setCenter({ latitude: 9.6, longitude: -63.17 });
    setShown(true);
    expect(looksAt()).toEqual(at(9.6));
  },
);
