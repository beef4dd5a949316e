import {
  CameraPerspective,
  type MapViewController,
  NavigationView,
} from '@googlemaps/react-native-navigation-sdk';
import { useCallback, useMemo } from 'react';
import { PixelRatio } from 'react-native';

import { placeOf, pointOf } from '@/domain/coordinates';

import { guidanceColors, TEXT_SIZES } from './guidanceStyle';
import { colorText, type GuidedMapProps, type MapController } from './types';

/**
 * The SDK's own plain map is a fragment, which Android finds only in the app's main window. In a
 * modal it would crash the app.
 */
export { PlainMap } from './DrawnMap';

const MIDDLE = { u: 0.5, v: 0.5 };

function controllerOf(map: MapViewController): MapController {
  // Android decodes a picture again with every update that names it. An update without a picture
  // keeps the last one.
  const withPicture = new Set<string>();
  return {
    async clear() {
      withPicture.clear();
      await map.clearMapView();
    },
    async addMarker({ id, position, picture, title, snippet, rotation, zIndex }) {
      const isNew = picture !== undefined && !withPicture.has(id);
      const marker = {
        id,
        position: pointOf(position),
        title,
        snippet,
        rotation,
        alpha: 1,
        visible: true,
        draggable: false,
        // The SDK's types lack it, but both systems follow it.
        zIndex,
        ...(picture !== undefined && { flat: true, anchor: MIDDLE }),
        ...(isNew && { imgPath: picture }),
      };
      const added = await map.addMarker(marker);
      if (isNew && added) withPicture.add(id);
      return added?.id;
    },
    async removeMarker(id) {
      withPicture.delete(id);
      await map.removeMarker(id);
    },
    markerIds: async () => (await map.getMarkers()).map(({ id }) => id),
    async addLine({ id, points, width, color, zIndex }) {
      const line = {
        id,
        points: points.map(pointOf),
        // The SDK counts in physical pixels.
        width: PixelRatio.getPixelSizeForLayoutSize(width),
        color: colorText(color),
        clickable: false,
        visible: true,
        zIndex,
      };
      await map.addPolyline(line);
    },
    removeLine: async (id) => map.removePolyline(id),
    lineIds: async () => (await map.getPolylines()).map(({ id }) => id),
    async camera() {
      const { target, bearing = 0, tilt = 0, zoom = 0 } = await map.getCameraPosition();
      return { target: placeOf(target), bearing, tilt, zoom };
    },
    moveCamera: async ({ target, ...rest }) => map.moveCamera({ target: pointOf(target), ...rest }),
  };
}

/**
 * The map for the phone's turn-by-turn guidance. The SDK's own instructions are off, since the
 * screen has a banner for them.
 */
export function GuidedMap({ isDark, onController, onGuidance, ...props }: GuidedMapProps) {
  const created = useCallback(
    (map: MapViewController) => onController(controllerOf(map)),
    [onController],
  );
  const [android, ios] = useMemo(() => {
    const { primary, secondary, text, distance, header } = guidanceColors(isDark);
    return [
      {
        primaryDayModeThemeColor: primary,
        secondaryDayModeThemeColor: secondary,
        headerNextStepTextColor: text,
        headerSmallManeuverIconColor: text,
        headerDistanceValueTextColor: distance,
        ...TEXT_SIZES,
      },
      {
        navigationHeaderPrimaryBackgroundColor: header,
        navigationHeaderDistanceValueTextColor: distance,
      },
    ];
  }, [isDark]);
  return (
    <NavigationView
      style={props.style}
      mapStyle={props.mapStyle}
      mapPadding={props.insets}
      androidStylingOptions={android}
      iOSStylingOptions={ios}
      trafficEnabled={false}
      trafficPromptsEnabled={false}
      trafficIncidentCardsEnabled={false}
      indoorEnabled={false}
      indoorLevelPickerEnabled={false}
      myLocationEnabled={props.showsPosition}
      myLocationButtonEnabled={false}
      mapToolbarEnabled={false}
      reportIncidentButtonEnabled={false}
      compassEnabled
      headerEnabled={false}
      footerEnabled={false}
      tripProgressBarEnabled={false}
      speedometerEnabled={false}
      speedLimitIconEnabled
      recenterButtonEnabled={props.showsRecenter}
      scrollGesturesEnabled
      zoomGesturesEnabled
      rotateGesturesEnabled
      tiltGesturesEnabled
      scrollGesturesDuringRotateOrZoomEnabled
      onRecenterButtonClick={props.onRecenter}
      onMapReady={props.onReady}
      onMarkerClick={({ id }) => props.onMarkerPress(id)}
      onMarkerInfoWindowTapped={({ id }) => props.onMarkerPress(id)}
      onMapViewControllerCreated={created}
      onNavigationViewControllerCreated={(view) =>
        onGuidance({
          follow: (zoomLevel) =>
            view.setFollowingPerspective(CameraPerspective.TOP_DOWN_HEADING_UP, { zoomLevel }),
          setGuidanceShown: (isShown) => view.setNavigationUIEnabled(isShown),
        })
      }
    />
  );
}
