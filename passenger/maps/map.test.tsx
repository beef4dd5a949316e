import { act, render, renderHook } from '@testing-library/react-native';
import { createRef } from 'react';
import { Text } from 'react-native';

import { mapControls } from '@/device/map/MemoryMap';
import type { MapCommands, Region } from '@/device/map/types';
import { KeltoThemeProvider } from '@/passenger/kit/KeltoThemeProvider';

import { LiveVehicleMarker } from './LiveVehicleMarker';
import { MapView } from './MapView';
import { Marker } from './Marker';
import { Polyline } from './Polyline';
import { type FollowVehicle, useMapCamera, type VehiclePoint } from './useMapCamera';

const HERE = { latitude: 9.75, longitude: -63.17 };
const region = (latitude: number) => ({
  latitude,
  longitude: -63.17,
  latitudeDelta: 0.02,
  longitudeDelta: 0.02,
});
const unit = { lat: 9.75, lng: -63.17, heading: 90, status: 'ACTIVE', code: 'KM-001' };

test('the camera obeys each new command, and jumps while it follows a vehicle', () => {
  const follow = createRef<FollowVehicle>();
  const draw = (command: object, followed = '') => (
    <MapView
      initialRegion={region(9.7)}
      cameraCommand={command as ReturnType<typeof region>}
      followVehicleId={followed}
      followCoordinate={HERE}
      vehicleFollowRef={follow}
    />
  );
  const first = region(9.8);
  const { rerender } = render(draw(first), { wrapper: KeltoThemeProvider });
  expect(mapControls.region()).toEqual(region(9.7));

  rerender(draw({ ...first }));
  expect([mapControls.region()?.latitude, mapControls.movedInMs()]).toEqual([9.8, 280]);

  rerender(draw(region(9.9), 'unidad-1'));
  expect(mapControls.movedInMs()).toBe(0);
  act(() => follow.current?.({ latitude: 9.76, longitude: -63.18 }));
  expect(mapControls.region()).toEqual({ ...region(9.76), longitude: -63.18 });
  act(() => follow.current?.({ latitude: 95, longitude: 0 }));
  expect(mapControls.region()?.latitude).toBe(9.76);

  rerender(draw(region(9.9)));
  expect(follow.current).toBeNull();
});

test('a map that is drawn again repeats its last command, unless the user has moved it', () => {
  const animateToRegion = jest.fn();
  const map = { current: { animateToRegion } as unknown as MapCommands };
  const use = (cameraCommand: Region) => useMapCamera(map, { cameraCommand });
  const { result, rerender } = renderHook(use, { initialProps: region(9.7) });
  result.current.ready();
  rerender(region(9.8));
  result.current.ready();
  const command = [region(9.8), 280];
  expect(animateToRegion.mock.calls).toEqual([command, command]);
  result.current.touched();
  result.current.ready();
  expect(animateToRegion).toHaveBeenCalledTimes(2);
});

test('the map tells a card where its vehicle is drawn, until it is unmounted', async () => {
  const point = createRef<VehiclePoint>();
  const { unmount } = render(<MapView vehiclePointRef={point} />, { wrapper: KeltoThemeProvider });
  expect(await point.current?.('unidad-1', HERE)).toEqual({ x: 195, y: 422 });
  unmount();
  expect(point.current).toBeNull();
});

test('invalid coordinates aren’t drawn, and coordinates may come as text', () => {
  const asText = { latitude: '9.75', longitude: '-63.17' } as unknown as typeof HERE;
  const nowhere = { latitude: 95, longitude: 0 };
  render(
    <MapView>
      <Marker coordinate={asText} vehicleHeading={-90} title="uno" />
      <Marker coordinate={nowhere} title="dos" />
      <Marker markerKind="stop" coordinate={HERE} title="parada">
        <Text>1</Text>
      </Marker>
      <Polyline coordinates={[nowhere, HERE]} />
      <Polyline coordinates={[HERE, nowhere, asText]} />
    </MapView>,
    { wrapper: KeltoThemeProvider },
  );
  expect(mapControls.markers()).toMatchObject([
    { title: 'uno', coordinate: HERE, rotation: 270, zIndex: 20 },
    { title: 'parada', zIndex: 10 },
  ]);
  expect(mapControls.lines()).toMatchObject([{ coordinates: [HERE, HERE] }]);
});

test('a moving vehicle glides on the map, and its follower gets every step', async () => {
  const heard = jest.fn();
  const draw = (lat: number, followed: boolean) => (
    <MapView initialRegion={region(9.75)}>
      <LiveVehicleMarker unit={{ ...unit, lat }} onFollowPoint={followed ? heard : undefined} />
    </MapView>
  );
  const { rerender } = render(draw(9.75, false), { wrapper: KeltoThemeProvider });
  expect(heard).not.toHaveBeenCalled();
  rerender(draw(9.75, true));
  expect(heard).toHaveBeenCalledWith(HERE);

  rerender(draw(9.7502, true));
  await act(() => new Promise((resolve) => setTimeout(resolve, 700)));
  const [marker] = mapControls.markers();
  expect(marker).toMatchObject({ title: 'KM-001', coordinate: { latitude: 9.7502 }, rotation: 0 });
  expect(heard.mock.calls.length).toBeGreaterThan(3);
});
