/**
 * Lint holds the walls of the house: a room may use every room to its right, and `driver` and
 * `passenger` don't know each other.
 *
 *   screens -> start -> web -> driver | passenger -> core -> device -> domain
 *   backend -> domain, and the types of any room
 */
const ROOMS = ['screens', 'start', 'web', 'driver', 'passenger', 'core', 'device', 'domain'];
const EVERY_ROOM = [...ROOMS, 'backend'];

const ADVICE = {
  screens:
    'A route file only names a screen: move what you need out of it, into the room of that screen.',
  start: 'Move what both need down to core/.',
  web: 'Move what the phone screens need too down to driver/ or core/.',
  driver:
    'Passenger and driver code don’t know each other: move what both need to core/, or to domain/ when it is a pure rule.',
  passenger:
    'Passenger and driver code don’t know each other: move what both need to core/, or to domain/ when it is a pure rule.',
  'driver/dispatch':
    'What a stop, a passenger and the cash mean doesn’t know who offers them: move it to driver/journey/.',
  core: 'Rooms below core/ don’t know it: hand the value in, or move the rule down to domain/.',
  device: 'domain/ holds pure rules: hand in what the phone knows as a value.',
  domain: '',
  backend:
    'The app meets the service through its calls only. Shared records and rules live in domain/.',
};

// Packages that talk to the phone itself.
const NATIVE = [
  '@googlemaps/react-native-navigation-sdk',
  '@react-native-async-storage/async-storage',
  '@react-native-community/netinfo',
  'expo-application',
  'expo-clipboard',
  'expo-constants',
  'expo-device',
  'expo-haptics',
  'expo-image-manipulator',
  'expo-image-picker',
  'expo-linking',
  'expo-local-authentication',
  'expo-location',
  'expo-notifications',
  'expo-secure-store',
  'expo-splash-screen',
  'expo-task-manager',
  'react-native-maps',
];
const NATIVE_NAMES = [
  'Alert',
  'Appearance',
  'AppState',
  'BackHandler',
  'Keyboard',
  'Linking',
  'NativeModules',
  'Platform',
  'Vibration',
  'useColorScheme',
];

const NOT_ON_PHONES = ['toReversed', 'toSorted', 'toSpliced'].map((property) => ({
  property,
  message: 'The phone’s engine may not have it: copy first, then change the copy.',
}));

function wall(forbiddenRooms, { allowTypes = false, mayTouchPhone = false } = {}) {
  const patterns = forbiddenRooms.map((room) => ({
    group: [`@/${room}/**`],
    message: ADVICE[room],
    allowTypeImports: allowTypes,
  }));
  patterns.push({
    regex: `^(\\.\\./)+(${EVERY_ROOM.join('|')})/`,
    message: 'Call another room by its full name: "@/core/api/client".',
  });
  patterns.push({
    group: ['@expo/vector-icons', '@expo/vector-icons/**'],
    message: 'Use "@/core/ui/Icon": it keeps the icon font to one family and from screen readers.',
  });
  if (mayTouchPhone) return ['error', { patterns }];
  const useDevice = 'Only device/ talks to the phone: use its capability, or add one there.';
  patterns.push({ group: NATIVE, message: useDevice });
  const paths = [{ name: 'react-native', importNames: NATIVE_NAMES, message: useDevice }];
  return ['error', { patterns, paths }];
}

const leftOf = (room) => {
  const rooms = ROOMS.slice(0, ROOMS.indexOf(room));
  return room === 'passenger' ? rooms : room === 'driver' ? [...rooms, 'passenger'] : rooms;
};

const wallOf = (room) => ({
  files: [`${room}/**/*.ts`, `${room}/**/*.tsx`],
  rules: {
    'no-restricted-imports': wall([...leftOf(room), 'backend'], {
      mayTouchPhone: room === 'device',
    }),
  },
});

export default {
  plugins: ['typescript', 'react', 'import', 'promise', 'jsx-a11y', 'oxc', 'unicorn'],
  categories: { correctness: 'error', suspicious: 'error' },
  env: { es2024: true },
  rules: {
    'import/no-cycle': ['error', { ignoreTypes: false }],
    'react/exhaustive-deps': 'error',
    'react/rules-of-hooks': 'error',
    'typescript/consistent-type-imports': 'error',
    'typescript/no-explicit-any': 'error',
    'eslint/eqeqeq': ['error', 'always', { null: 'ignore' }],
    'eslint/no-console': ['error', { allow: ['warn', 'error', 'info'] }],

    // Not faults here: side-effect imports define background tasks, JSX needs no React in scope,
    // a small function may stand where it is used, an effect may run on a value it doesn't read,
    // gestures and timers keep their latest values in refs, a browser's twin may have nothing to do,
    // and React Native has roles but no tags.
    'eslint/no-shadow': 'off',
    'import/no-unassigned-import': 'off',
    'jsx-a11y/prefer-tag-over-role': 'off',
    'react/exhaustive-effect-dependencies': 'off',
    'react/no-unstable-nested-components': ['error', { allowAsProps: true }],
    'promise/always-return': 'off',
    'react/immutability': 'off',
    'react/react-in-jsx-scope': 'off',
    'react/refs': 'off',
    'react/style-prop-object': 'off',
    'unicorn/consistent-function-scoping': 'off',
    'unicorn/no-empty-file': 'off',
    // The phone's engine may have no copying variants.
    'unicorn/no-array-reverse': 'off',
    'unicorn/no-array-sort': 'off',
  },
  overrides: [
    ...ROOMS.map(wallOf),
    {
      files: ['driver/journey/**/*.ts', 'driver/journey/**/*.tsx'],
      rules: { 'no-restricted-imports': wall([...leftOf('driver'), 'backend', 'driver/dispatch']) },
    },
    {
      files: ROOMS.flatMap((room) => [`${room}/**/*.ts`, `${room}/**/*.tsx`]),
      rules: { 'eslint/no-restricted-properties': ['error', ...NOT_ON_PHONES] },
    },
    {
      files: ['backend/**/*.ts'],
      rules: {
        // The world knows records alone: were it to know their functions, none could be read by itself.
        'import/no-cycle': ['error', { ignoreTypes: false }],
        'no-restricted-imports': wall(
          ROOMS.filter((room) => room !== 'domain'),
          { allowTypes: true, mayTouchPhone: true },
        ),
      },
    },
    {
      files: ['core/ui/Icon.tsx', 'core/ui/ServiceIcon.tsx'],
      rules: { 'no-restricted-imports': 'off' },
    },
    {
      // Tests run the real service and move the simulated phone.
      files: ['**/*.test.ts', '**/*.test.tsx', 'e2e/**'],
      rules: { 'no-restricted-imports': 'off' },
    },
    { files: ['scripts/**', 'backend/**', 'e2e/**'], rules: { 'eslint/no-console': 'off' } },
    {
      // The map library and the page know the loader by these names.
      files: ['device/map/loadMaps.ts', 'backend/maps/script/main.ts'],
      rules: { 'eslint/no-underscore-dangle': 'off' },
    },
    // React Native's own names.
    { files: ['scripts/phone/inside/**'], rules: { 'eslint/no-underscore-dangle': 'off' } },
  ],
  ignorePatterns: ['node_modules', 'dist', '/android', '.kelto', '.expo', 'assets'],
};
