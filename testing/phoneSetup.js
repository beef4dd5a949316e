// The real one draws nothing before the phone has told the size of its bars.
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);

// With it the app's requests fail as on phones.
require('@/device/reachability/index.simulated');
