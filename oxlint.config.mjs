/**
 * Lint checks which layer may import which. A layer may import every layer to its right, but `driver`
 * and `passenger` can't import each other.
 *
 *   screens -> start -> web -> driver | passenger -> core -> device -> domain
 *   backend -> domain, and the types of any layer
 */
const LAYERS = ['screens', 'start', 'web', 'driver', 'passenger', 'core', 'device', 'domain'];
const EVERY_LAYER = [...LAYERS, 'backend'];

const ADVICE = {
  screens:
    'A file in screens/ only names its screen. Move what you need into the layer of that screen.',
  start: 'Move what both layers need down to core/.',
  web: 'Move what the phone’s screens also need down to driver/ or core/.',
  driver:
    'passenger/ and driver/ can’t import each other. Move what both need to core/, or to domain/ if it is a pure rule.',
  passenger:
    'passenger/ and driver/ can’t import each other. Move what both need to core/, or to domain/ if it is a pure rule.',
  'driver/dispatch':
    'The rules about journeys, stops and cash don’t depend on offers. Move what both need to driver/journey/.',
  core: 'device/ and domain/ can’t import core/. Pass the value in, or move the rule down to domain/.',
  device: 'domain/ has only pure rules. Pass in what the phone knows as a value.',
  domain: '',
  backend:
    'The app uses the service only through its calls. Shared records and rules are in domain/.',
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
  'expo-keep-awake',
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
  message:
    'The phone’s JavaScript engine may not have it. Copy the array first, then change the copy.',
}));

function importRule(forbiddenLayers, { allowTypes = false, mayTouchPhone = false } = {}) {
  const patterns = forbiddenLayers.map((layer) => ({
    group: [`@/${layer}/**`],
    message: ADVICE[layer],
    allowTypeImports: allowTypes,
  }));
  patterns.push({
    regex: `^(\\.\\./)+(${EVERY_LAYER.join('|')})/`,
    message: 'Import from another layer by its full path: "@/core/api/client".',
  });
  patterns.push({
    group: ['@expo/vector-icons', '@expo/vector-icons/**'],
    message:
      'Use "@/core/ui/Icon". It keeps the app to one icon font, and hides icons from screen readers.',
  });
  if (mayTouchPhone) return ['error', { patterns }];
  const useDevice =
    'Only device/ may use the phone’s own modules. Use one of its capabilities, or add one there.';
  patterns.push({ group: NATIVE, message: useDevice });
  const paths = [{ name: 'react-native', importNames: NATIVE_NAMES, message: useDevice }];
  return ['error', { patterns, paths }];
}

const leftOf = (layer) => {
  const layers = LAYERS.slice(0, LAYERS.indexOf(layer));
  return layer === 'driver' ? [...layers, 'passenger'] : layers;
};

const rulesOf = (layer) => ({
  files: [`${layer}/**/*.ts`, `${layer}/**/*.tsx`],
  rules: {
    'no-restricted-imports': importRule([...leftOf(layer), 'backend'], {
      mayTouchPhone: layer === 'device',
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

    // These aren't mistakes here. Side-effect imports define background tasks, JSX needs no React
    // in scope, a small function may be defined where it is used, an effect may depend on a value
    // that it doesn't read, gestures and timers keep their latest values in refs, the browser's
    // version of a file may be empty, and React Native has roles but no tags.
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
    // The phone's JavaScript engine may not have the copying variants.
    'unicorn/no-array-reverse': 'off',
    'unicorn/no-array-sort': 'off',
  },
  overrides: [
    ...LAYERS.map(rulesOf),
    {
      files: ['driver/journey/**/*.ts', 'driver/journey/**/*.tsx'],
      rules: {
        'no-restricted-imports': importRule([...leftOf('driver'), 'backend', 'driver/dispatch']),
      },
    },
    {
      files: LAYERS.flatMap((layer) => [`${layer}/**/*.ts`, `${layer}/**/*.tsx`]),
      rules: { 'eslint/no-restricted-properties': ['error', ...NOT_ON_PHONES] },
    },
    {
      files: ['backend/**/*.ts'],
      rules: {
        // `world.ts` and `events.ts` import only records, never the functions that change them.
        // Types count too, so that each topic can be read on its own.
        'import/no-cycle': ['error', { ignoreTypes: false }],
        'no-restricted-imports': importRule(
          LAYERS.filter((layer) => layer !== 'domain'),
          { allowTypes: true, mayTouchPhone: true },
        ),
      },
    },
    {
      files: ['core/ui/Icon.tsx', 'core/ui/ServiceIcon.tsx'],
      rules: { 'no-restricted-imports': 'off' },
    },
    {
      // Tests run the real service and control the simulated phone.
      files: ['**/*.test.ts', '**/*.test.tsx', 'e2e/**'],
      rules: { 'no-restricted-imports': 'off' },
    },
    { files: ['scripts/**', 'backend/**', 'e2e/**'], rules: { 'eslint/no-console': 'off' } },
    {
      // The map library and the page expect these names.
      files: ['device/map/loadMaps.ts', 'backend/maps/script/main.ts'],
      rules: { 'eslint/no-underscore-dangle': 'off' },
    },
    // React Native's own names.
    { files: ['scripts/phone/inside/**'], rules: { 'eslint/no-underscore-dangle': 'off' } },
  ],
  ignorePatterns: ['node_modules', 'dist', '/android', '.kelto', '.expo', 'assets'],
};
