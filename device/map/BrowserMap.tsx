import {
  createContext,
  type CSSProperties,
  type KeyboardEvent,
  type SyntheticEvent,
  use,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { StyleSheet, View } from 'react-native';

import { pointOf, TOWN_CENTER } from '@/domain/coordinates';

import { createElementOverlay } from './elementOverlay';
import { loadMaps, onKeyRefused } from './loadMaps';
import { createScriptMap, type ScriptMap } from './scriptMap';
import type { MapProps, MarkerProps, PolylineProps, Region } from './types';
import { useOwnPlace } from './useOwnPlace';

const MapContext = createContext<ScriptMap | null>(null);

function useMap(): ScriptMap {
  const map = use(MapContext);
  if (!map) throw new Error('A marker or line stands inside a MapView.');
  return map;
}

const EVERYWHERE: Region = {
  ...TOWN_CENTER,
  latitudeDelta: 0.045,
  longitudeDelta: 0.045,
};

/** The phone's map in a browser page. Its children are drawn once there is a map. */
export function MapView(props: MapProps) {
  const { ref, source, region, customMapStyle, children, style, accessibilityLabel } = props;
  const { scrollEnabled = true, zoomEnabled = true, rotateEnabled = true, onLayout } = props;
  const { url, key } = source;
  const box = useRef<View>(null);
  const latest = useRef(props);
  latest.current = props;
  const [shown, setShown] = useState<ScriptMap | null>(null);
  const ownPlace = useOwnPlace(props.showsUserLocation === true);

  const options: google.maps.MapOptions = {
    styles: customMapStyle,
    gestureHandling: scrollEnabled ? 'greedy' : 'none',
    draggable: scrollEnabled,
    scrollwheel: zoomEnabled,
    disableDoubleClickZoom: !zoomEnabled,
    headingInteractionEnabled: rotateEnabled,
  };

  useEffect(() => {
    let isGone = false;
    let made: ScriptMap | undefined;
    const fail = (reason: string) => {
      if (!isGone) latest.current.onMapFailure?.(reason);
    };
    if (!key) {
      fail('Falta configurar Google Maps para web.');
      return undefined;
    }
    const forget = onKeyRefused(() =>
      fail(
        'Google Maps no pudo autorizar este dominio. Verifica la clave web y sus restricciones.',
      ),
    );
    loadMaps({ url, key }).then(
      () => {
        const element = box.current as unknown as HTMLElement | null;
        if (isGone || !element) return;
        const start = latest.current.region ?? latest.current.initialRegion ?? EVERYWHERE;
        made = createScriptMap(element, start, options, () => latest.current);
        setShown(made);
      },
      (error: Error) => fail(error.message || 'Mapa no disponible'),
    );
    return () => {
      isGone = true;
      forget();
      made?.close();
      setShown(null);
    };
    // Only another script needs a new map. The effects below pass on all other changes.
    // oxlint-disable-next-line react/exhaustive-deps
  }, [url, key]);

  useEffect(() => {
    let isGone = false;
    void shown?.drawn.then(() => isGone || latest.current.onMapReady?.());
    return () => {
      isGone = true;
    };
  }, [shown]);

  const wanted = JSON.stringify(options);
  useEffect(() => shown?.map.setOptions(JSON.parse(wanted)), [shown, wanted]);

  const asked = region && JSON.stringify(region);
  useEffect(() => {
    if (asked) shown?.commands.animateToRegion(JSON.parse(asked), 0);
  }, [shown, asked]);

  useImperativeHandle(
    ref,
    () =>
      shown?.commands ?? {
        animateToRegion() {},
        setCenter() {},
        camera: () => Promise.reject(new Error('No map')),
        moveCamera() {},
        pointFor: () => Promise.reject(new Error('No map')),
      },
    [shown],
  );

  return (
    <View
      style={[styles.frame, style]}
      role={accessibilityLabel ? 'region' : undefined}
      accessibilityLabel={accessibilityLabel}
      onLayout={(event) => {
        shown?.resized();
        onLayout?.(event);
      }}
    >
      <View ref={box} style={StyleSheet.absoluteFill} />
      {shown && (
        <MapContext value={shown}>
          {ownPlace && (
            <Marker coordinate={ownPlace} anchor={MIDDLE} zIndex={ABOVE_VEHICLES}>
              <View style={styles.ownPlace} />
            </Marker>
          )}
          {children}
        </MapContext>
      )}
    </View>
  );
}

export function Marker({ ref, coordinate, rotation = 0, anchor, zIndex, ...props }: MarkerProps) {
  const { title = '', description = '', accessibilityLabel = title, image, flat = false } = props;
  const { onPress, children } = props;
  const { latitude, longitude } = coordinate;
  const { map, markers } = useMap();
  const [overlay] = useState(() => createElementOverlay(coordinate, flat));
  const held = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    overlay.hold(held.current);
    return () => overlay.hold(null);
  }, [overlay]);

  useEffect(() => {
    overlay.setMap(map);
    return () => overlay.setMap(null);
  }, [overlay, map]);
  useEffect(
    () => overlay.place({ latitude, longitude }, rotation),
    [overlay, latitude, longitude, rotation],
  );
  const [x, y] = [anchor?.x ?? 0.5, anchor?.y ?? 1];
  useEffect(() => overlay.setAnchor({ x, y }), [overlay, x, y]);
  useImperativeHandle(
    ref,
    () => ({ moveTo: (place, turned) => overlay.place(place, turned), redraw() {} }),
    [overlay],
  );

  const press = (event: SyntheticEvent) => {
    // Otherwise, the map would treat it as a press on itself.
    event.stopPropagation();
    onPress?.();
  };
  const button = onPress && {
    role: 'button',
    tabIndex: 0,
    // Without a label, screen readers name the marker by its content.
    'aria-label': accessibilityLabel || undefined,
    onClick: press,
    onKeyDown: (event: KeyboardEvent) =>
      (event.key === 'Enter' || event.key === ' ') && press(event),
  };
  return createPortal(
    <div
      ref={held}
      // Browsers show this as a tooltip.
      title={[title, description].filter(Boolean).join(' · ') || undefined}
      style={{ ...MARKER, zIndex: zIndex ?? 0, cursor: onPress && 'pointer' }}
      // Dragging a picture must move the map, not a copy of the picture.
      onDragStart={(event) => event.preventDefault()}
      {...button}
    >
      {image?.uri ? <img src={image.uri} alt="" /> : children}
    </div>,
    markers,
  );
}

export function Polyline({
  coordinates,
  strokeColor = '#000000',
  strokeWidth = 1,
  lineDashPattern,
  zIndex = 0,
}: PolylineProps) {
  const { map } = useMap();
  const [line] = useState(() => new google.maps.Polyline({ clickable: false }));
  useEffect(() => {
    line.setMap(map);
    return () => line.setMap(null);
  }, [line, map]);

  const step = lineDashPattern?.reduce((sum, length) => sum + length, 0);
  useEffect(() => {
    line.setOptions({
      path: coordinates.map(pointOf),
      strokeColor,
      strokeWeight: strokeWidth,
      zIndex,
      // The browser library has no dashes: short strokes are drawn along an invisible line.
      ...(step && {
        strokeOpacity: 0,
        icons: [
          {
            icon: { path: 'M 0,-1 0,1', strokeOpacity: 1, strokeColor, scale: strokeWidth },
            offset: '0',
            repeat: `${step}px`,
          },
        ],
      }),
    });
  }, [line, coordinates, strokeColor, strokeWidth, step, zIndex]);
  return null;
}

// `max-content` keeps a marker at the map's edge as wide as its content.
const MARKER: CSSProperties = {
  position: 'absolute',
  left: 0,
  top: 0,
  display: 'flex',
  width: 'max-content',
  pointerEvents: 'auto',
  willChange: 'transform',
};

const MIDDLE = { x: 0.5, y: 0.5 };
const ABOVE_VEHICLES = 100;

const styles = StyleSheet.create({
  frame: { overflow: 'hidden' },
  // The user's position looks the same as on phones.
  ownPlace: {
    width: 20,
    height: 20,
    borderWidth: 3,
    borderColor: '#FFFFFF',
    borderRadius: 10,
    backgroundColor: '#4285F4',
    boxShadow: '0 1px 5px rgba(0, 0, 0, 0.4)',
  },
});
