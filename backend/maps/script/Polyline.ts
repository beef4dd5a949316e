import Feature from 'ol/Feature';
import LineString from 'ol/geom/LineString';
import VectorLayer from 'ol/layer/Vector';
import VectorSource from 'ol/source/Vector';
import Stroke from 'ol/style/Stroke';
import Style from 'ol/style/Style';

import type { Map } from './Map';
import { toFlat } from './places';
import type { LatLngLike } from './places';

interface PolylineOptions {
  map?: Map | null;
  path?: readonly LatLngLike[];
  strokeColor?: string;
  strokeWeight?: number;
  strokeOpacity?: number;
  zIndex?: number;
  /**
   * Only used for dashes. The first icon's `repeat` is the length of a dash and its gap, in pixels.
   */
  icons?: readonly { repeat?: string }[] | null;
}

export class Polyline {
  private readonly line = new Feature(new LineString([]));
  private readonly layer = new VectorLayer({
    source: new VectorSource({ features: [this.line] }),
    updateWhileAnimating: true,
    updateWhileInteracting: true,
  });
  private map: Map | null = null;
  private options: PolylineOptions = {};

  constructor(options: PolylineOptions = {}) {
    this.setOptions(options);
  }

  setOptions(options: PolylineOptions): void {
    this.options = { ...this.options, ...options };
    const {
      path,
      strokeColor,
      strokeWeight = 3,
      strokeOpacity = 1,
      icons,
      zIndex = 0,
    } = this.options;
    if (options.path) this.line.getGeometry()?.setCoordinates((path ?? []).map(toFlat));
    const step = Number.parseFloat(icons?.[0]?.repeat ?? '');
    this.layer.setOpacity(icons?.length ? 1 : strokeOpacity);
    this.layer.setZIndex(zIndex + 1);
    this.layer.setStyle(
      new Style({
        stroke: new Stroke({
          color: strokeColor,
          width: strokeWeight,
          lineDash: step ? [step / 2, step / 2] : undefined,
          lineCap: step ? 'butt' : 'round',
          lineJoin: 'round',
        }),
      }),
    );
    if (options.map !== undefined) this.setMap(options.map);
  }

  setMap(map: Map | null): void {
    this.map?.removeLayer(this.layer);
    this.map = map;
    map?.addLayer(this.layer);
  }
}
