import { act, render, screen } from '@testing-library/react-native';

import type * as PhoneMap from './index';
import type { MarkerProps } from './types';

type Moved = (region: object, details: { isGesture: boolean }) => void;
interface NativeProps {
  onRegionChangeStart: Moved;
  onRegionChangeComplete: Moved;
}

/** The phone's map: where it is turned to, and how often the app has asked for that. */
const mockMap = { heading: 0, questions: 0, props: null as NativeProps | null };

jest.mock('react-native-maps', () => {
  const { useImperativeHandle } = jest.requireActual('react');
  const { View } = jest.requireActual('react-native');
  function NativeMap({ ref, children, ...props }: { ref: object; children: object }) {
    mockMap.props = props as unknown as NativeProps;
    useImperativeHandle(ref, () => ({
      async getCamera() {
        mockMap.questions += 1;
        return { heading: mockMap.heading };
      },
    }));
    return children;
  }
  const Marker = ({ rotation }: MarkerProps) => (
    <View testID="vehicle" accessibilityValue={{ now: rotation }} />
  );
  return { __esModule: true, default: NativeMap, Marker, Polyline: () => null };
});

// The simulated phone would replace this map.
const { MapView, Marker } = jest.requireActual<typeof PhoneMap>('./index.tsx');

/** Turns the map to `heading`, as the phone reports it. */
const move = (isGesture: boolean, heading = mockMap.heading) =>
  act(async () => {
    mockMap.props?.onRegionChangeStart({}, { isGesture });
    mockMap.heading = heading;
    // A map that follows a vehicle has already moved on when it reports the end of a gesture.
    mockMap.props?.onRegionChangeComplete({}, { isGesture: false });
  });

test('vehicles turn with the map, which is asked for its direction only if that may have changed', async () => {
  await render(
    <MapView source={{ url: '', key: '' }}>
      <Marker coordinate={{ latitude: 0, longitude: 0 }} rotation={90} flat />
    </MapView>,
  );
  const rotation = () => screen.getByTestId('vehicle').props.accessibilityValue.now;
  for (let count = 0; count < 20; count += 1) await move(false);
  expect(mockMap.questions).toBe(0);
  await move(true, 30);
  expect(rotation()).toBe(60);
  await move(false, 0); // a tap on the compass
  expect(rotation()).toBe(90);
  await move(false);
  expect(mockMap.questions).toBe(2);
});
