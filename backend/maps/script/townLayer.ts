import Feature from 'ol/Feature';
import MultiLineString from 'ol/geom/MultiLineString';
import Point from 'ol/geom/Point';
import Polygon from 'ol/geom/Polygon';
import VectorLayer from 'ol/layer/Vector';
import { fromLonLat } from 'ol/proj';
import VectorSource from 'ol/source/Vector';
import Fill from 'ol/style/Fill';
import Stroke from 'ol/style/Stroke';
import Style from 'ol/style/Style';
import Text from 'ol/style/Text';

import type { Drawn } from '../town';
import type { painter, Feature as Kind } from './styleRules';

/**
 * The town to draw. The service writes it into this script, since a phone would need seconds to
 * calculate it.
 */
declare const TOWN: readonly Drawn[];

type Paint = ReturnType<typeof painter>;

/** The width of a road in metres, and its smallest width in pixels. */
const ROADS: Partial<Record<Kind, [meters: number, least: number]>> = {
  'road.highway': [22, 3.5],
  'road.arterial': [17, 1.8],
  'road.local': [11, 0.8],
};

/**
 * The resolutions (in metres per pixel) at which a name is shown, and its font. If two names
 * overlap, the one with the higher rank is hidden.
 */
const NAMES: Partial<Record<Kind, { until: number; from?: number; font: string; rank: number }>> = {
  'administrative.locality': { from: 25, until: Infinity, font: '700 17px', rank: 9 },
  'administrative.neighborhood': { until: 25, font: '700 13px', rank: 8 },
  'road.arterial': { until: 9, font: '600 11px', rank: 5 },
  water: { until: 12, font: 'italic 500 12px', rank: 6 },
  'poi.park': { until: 6, font: '600 11px', rank: 4 },
  poi: { until: 6, font: '500 11px', rank: 3 },
};
const FONT = 'Manrope_700Bold, system-ui, sans-serif';

export function townLayer(): VectorLayer {
  const features = TOWN.map((drawn, order) => {
    const feature = new Feature({ geometry: geometryOf(drawn) });
    feature.set('drawn', drawn, true);
    feature.set('order', order, true);
    return feature;
  });
  return new VectorLayer({ source: new VectorSource({ features }), declutter: true });
}

export function paintTown(layer: VectorLayer, paint: Paint, hasNames: boolean): void {
  layer.setStyle((feature, resolution) => {
    const drawn = feature.get('drawn') as Drawn;
    const shown = hasNames ? drawn : { ...drawn, name: undefined };
    return stylesOf(shown, feature.get('order') as number, resolution, paint);
  });
}

const toMap = ({ lat, lng }: { lat: number; lng: number }) => fromLonLat([lng, lat]);

function geometryOf({ shape, lines }: Drawn) {
  const drawn = lines.map((line) => line.map(toMap));
  if (shape === 'point') return new Point(drawn[0]?.[0] ?? [0, 0]);
  return shape === 'area' ? new Polygon(drawn) : new MultiLineString(drawn);
}

function stylesOf(
  { feature, name, shape }: Drawn,
  order: number,
  resolution: number,
  paint: Paint,
): Style[] {
  const styles: Style[] = [];
  const fill = paint(feature, 'geometry.fill');
  const road = ROADS[feature];
  if (road && fill) {
    const width = Math.max(road[1], road[0] / resolution);
    const edge = paint(feature, 'geometry.stroke');
    if (edge && width > 2) styles.push(roadStyle(edge, width + 2, order));
    styles.push(roadStyle(fill, width, order + 0.5));
  } else if (shape === 'area' && fill) {
    styles.push(new Style({ fill: new Fill({ color: fill }), zIndex: order }));
  }

  const label = NAMES[feature];
  const ink = paint(feature, 'labels.text.fill');
  const isNear = label && resolution <= label.until && resolution > (label.from ?? 0);
  if (name && ink && isNear) {
    const halo = paint(feature, 'labels.text.stroke');
    styles.push(
      new Style({
        text: new Text({
          text: name,
          font: `${label.font} ${FONT}`,
          placement: shape === 'lines' ? 'line' : 'point',
          overflow: shape === 'area',
          fill: new Fill({ color: ink }),
          stroke: halo ? new Stroke({ color: halo, width: 3 }) : undefined,
        }),
        zIndex: 1000 - label.rank,
      }),
    );
  }
  return styles;
}

const roadStyle = (color: string, width: number, zIndex: number) =>
  new Style({ stroke: new Stroke({ color, width, lineCap: 'round', lineJoin: 'round' }), zIndex });
