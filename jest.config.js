/**
 * Three environments for the tests. Those in a real browser have their own configuration in e2e/.
 *  - service: rules and the local service, plain Node.js
 *  - phone:   the app on the simulated phone (`index.simulated.ts` wins over `index.ts`)
 *  - browser: `*.web.test.ts(x)`, the app as in the browser build (`index.web.ts` wins)
 */
const { availableParallelism } = require('node:os');

const workers = require('./testing/workers');

require('./testing/quickEnd');

process.env.EXPO_PUBLIC_USE_RN_FETCH = '1';
process.env.TZ = 'UTC';

const paths = { '^@/(.*)$': '<rootDir>/$1' };
const outside = ['/node_modules/', '/dist/', '/android/', '/.kelto/', '/e2e/'];
const secondGo = '<rootDir>/testing/secondGo.js';
const serviceRooms = ['domain', 'backend', 'scripts'];

module.exports = {
  maxWorkers: workers(availableParallelism() - 1),
  projects: [
    {
      displayName: 'service',
      testEnvironment: 'node',
      setupFilesAfterEnv: [secondGo, '<rootDir>/testing/servicePatience.js'],
      testMatch: serviceRooms.map((room) => `<rootDir>/${room}/**/*.test.ts`),
      moduleNameMapper: paths,
      transform: { '\\.[jt]sx?$': ['babel-jest', { caller: { name: 'metro', platform: 'node' } }] },
      modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/android/', '<rootDir>/.kelto/'],
    },
    {
      displayName: 'phone',
      preset: 'jest-expo/android',
      setupFiles: ['<rootDir>/testing/serviceAddress.js', '<rootDir>/testing/phoneSetup.js'],
      setupFilesAfterEnv: [secondGo, '<rootDir>/testing/patience.js'],
      testMatch: ['<rootDir>/**/*.test.ts?(x)'],
      testPathIgnorePatterns: [
        ...outside,
        '\\.web\\.test\\.',
        ...serviceRooms.map((room) => `<rootDir>/${room}/`),
      ],
      moduleFileExtensions: [
        'simulated.ts',
        'simulated.tsx',
        'ts',
        'tsx',
        'js',
        'jsx',
        'json',
        'node',
      ],
      moduleNameMapper: paths,
      modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/android/', '<rootDir>/.kelto/'],
    },
    {
      displayName: 'browser',
      preset: 'jest-expo/web',
      setupFiles: ['<rootDir>/testing/serviceAddress.js'],
      setupFilesAfterEnv: [secondGo],
      testMatch: ['<rootDir>/**/*.web.test.ts?(x)'],
      testPathIgnorePatterns: outside,
      moduleNameMapper: paths,
      modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/android/', '<rootDir>/.kelto/'],
    },
  ],
};
