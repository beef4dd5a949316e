import { act } from 'react';

import { DRIVER_THEME_STORAGE_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { KeltoDriverThemeProvider } from '@/core/theme/KeltoDriverThemeProvider';
import { show } from '@/testing/browserPage';

import { WebMap } from './WebMap';

/** The part of the provider's library that the map uses, with the given kind of drawing. */
function library(rendering: 'VECTOR' | 'RASTER') {
  class Listened {
    heard: Record<string, () => void> = {};
    addListener(name: string, hear: () => void) {
      this.heard[name] = hear;
    }
  }
  class Map extends Listened {
    static last: Map;
    camera: { heading?: number } = {};
    constructor(
      _element: HTMLElement,
      readonly options: { colorScheme?: string },
    ) {
      super();
      Map.last = this;
    }
    getRenderingType = () => rendering;
    getCenter = () => undefined;
    getZoom = () => undefined;
    setOptions() {}
    moveCamera(camera: object) {
      this.camera = camera;
    }
  }
  class OverlayView {
    setMap() {}
  }
  const event = { clearInstanceListeners() {}, trigger() {} };
  Object.assign(globalThis, { google: { maps: { Map, OverlayView, event } } });
  return Map;
}

async function open(rendering: 'VECTOR' | 'RASTER', key?: string) {
  const Map = library(rendering);
  const told = { isReady: false, canTurn: false };
  await show(
    <KeltoDriverThemeProvider>
      <WebMap
        key={key}
        center={{ lat: 9.75, lng: -63.18 }}
        zoom={15}
        heading={90}
        onReady={(isReady) => Object.assign(told, { isReady })}
        onTurnable={(canTurn) => Object.assign(told, { canTurn })}
      />
    </KeltoDriverThemeProvider>,
  );
  await act(async () => Map.last.heard.tilesloaded?.());
  return { told, camera: Map.last.camera, options: Map.last.options };
}

const page = () => document.body.textContent;

test.each([
  ['VECTOR', true, 90],
  ['RASTER', false, 0],
] as const)('a map drawn as %s turns with the unit: %j', async (rendering, canTurn, heading) => {
  const { told, camera } = await open(rendering);
  expect(told).toEqual({ isReady: true, canTurn });
  expect(camera.heading).toBe(heading);
});

test('a map that opens in dark mode is dark', async () => {
  await setStoredItem(DRIVER_THEME_STORAGE_KEY, 'dark');
  await open('VECTOR'); // the app reads the mode
  const { options } = await open('VECTOR', 'again');
  expect(options.colorScheme).toBe('DARK');
});

test('after a refused key, neither the map nor a new one on the same page can be used', async () => {
  const { told } = await open('VECTOR');
  await act(async () => globalThis.gm_authFailure?.());
  expect(told).toEqual({ isReady: false, canTurn: false });
  expect(page()).toContain('Google Maps no pudo autorizar este dominio.');

  const again = await open('VECTOR', 'again');
  expect(again.told).toEqual({ isReady: false, canTurn: false });
  expect(page()).toContain('Google Maps no pudo autorizar este dominio.');
});
