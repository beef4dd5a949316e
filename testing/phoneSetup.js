// The real package renders nothing until the phone has reported the size of its system bars.
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);

// The simulated connection makes the app's requests fail as on phones.
require('@/device/reachability/index.simulated');
