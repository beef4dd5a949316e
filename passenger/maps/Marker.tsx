import {
  memo,
  type ReactNode,
  type Ref,
  useCallback,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';

import { Marker as PlatformMarker } from '@/device/map';
import type { MarkerCommands, MarkerProps as PlatformProps } from '@/device/map/types';
import { packageImage } from '@/device/package-image';
import type { Coordinates } from '@/domain/coordinates';

import { MapArtwork } from './MapArtwork';
import { validCoordinate } from './mapRegions';
import { PASSENGER_TIP, PassengerArtwork } from './PassengerArtwork';
import { useWalkingMarker } from './useWalkingMarker';
import { androidVehicleKey, type ArtworkKey, packageName } from './vehicleArtwork';

export interface MarkerProps extends Omit<PlatformProps, 'ref' | 'image' | 'rotation' | 'flat'> {
  ref?: Ref<MarkerCommands>;
  /** Any other kind, such as "stop", shows its children. */
  markerKind?: 'vehicle' | 'user' | (string & {});
  /** "DEMO" marks a simulated vehicle. */
  routeCode?: string;
  /** How fresh the vehicle's position is, as a colour. */
  signalColor?: string;
  vehicleHeading?: number;
  selected?: boolean;
  favorite?: boolean;
  /** Draws a smaller vehicle, for a map that is zoomed out. */
  small?: boolean;
  avatarUrl?: string | null;
  avatarInitial?: string;
  /** Whether the marker moves smoothly between positions, for a passenger on foot. */
  walkingMotion?: boolean;
  children?: ReactNode;
}

const MIDDLE = { x: 0.5, y: 0.5 };

/** A marker on a passenger's map. It isn't drawn if its coordinate is invalid. */
export const Marker = memo(function Marker({ walkingMotion = false, ...props }: MarkerProps) {
  const walks = walkingMotion && props.markerKind !== undefined && props.markerKind !== 'vehicle';
  const coordinate = validCoordinate(useWalkingMarker(props.coordinate, walks));
  return coordinate && <PlacedMarker {...props} coordinate={coordinate} />;
});

function PlacedMarker(props: MarkerProps & { coordinate: Coordinates }) {
  const { ref, markerKind = 'vehicle', selected = false, small = false, ...rest } = props;
  const { vehicleHeading, avatarUrl, avatarInitial, ...marker } = rest;
  const isVehicle = markerKind === 'vehicle';
  const isUser = markerKind === 'user';
  const zIndex = props.zIndex ?? (isUser ? 100 : selected ? 40 : isVehicle ? 20 : 10);

  const artwork = artworkOf(props);
  const content = artwork ? `${artwork} ${small}` : isUser ? `user ${avatarUrl}` : '';
  const platform = useRef<MarkerCommands>(null);
  const [drawn, setDrawn] = useState('');
  const onReady = useCallback(() => {
    platform.current?.redraw();
    setDrawn(content);
  }, [content]);
  useImperativeHandle(ref, () => ({
    moveTo: (coordinate, rotation) => platform.current?.moveTo(coordinate, rotation),
    redraw: () => platform.current?.redraw(),
  }));

  if (!artwork && !isUser) {
    return <PlatformMarker anchor={MIDDLE} {...marker} ref={platform} zIndex={zIndex} />;
  }
  // Some maps show a snapshot of the marker's views. They need new ones only until the views are
  // drawn.
  const tracksViewChanges = drawn !== content;
  if (!artwork) {
    return (
      <PlatformMarker
        anchor={PASSENGER_TIP}
        {...marker}
        ref={platform}
        zIndex={zIndex}
        tracksViewChanges={tracksViewChanges}
      >
        <PassengerArtwork avatarUrl={avatarUrl} avatarInitial={avatarInitial} onReady={onReady} />
      </PlatformMarker>
    );
  }

  const image = packageImage.source(packageName(artwork, small));
  const heading = Number(vehicleHeading);
  return (
    <PlatformMarker
      {...marker}
      ref={platform}
      zIndex={zIndex}
      anchor={MIDDLE}
      flat={isVehicle}
      rotation={isVehicle && Number.isFinite(heading) ? ((heading % 360) + 360) % 360 : 0}
      image={image ?? undefined}
      tracksViewChanges={!image && tracksViewChanges}
    >
      {!image && <MapArtwork key={artwork} artwork={artwork} small={small} onReady={onReady} />}
    </PlatformMarker>
  );
}

function artworkOf(props: MarkerProps): ArtworkKey | null {
  const { markerKind = 'vehicle', selected = false, favorite = false } = props;
  if (markerKind === 'user') return props.avatarUrl ? null : 'passenger';
  if (markerKind !== 'vehicle') return null;
  if (props.routeCode === 'DEMO') return selected ? 'demo-selected' : 'demo';
  return androidVehicleKey(props.signalColor, selected, favorite);
}
