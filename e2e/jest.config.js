/** Whole journeys, in a real browser against the real service. `npm run journeys` builds first. */
const { availableParallelism } = require('node:os');

require('../testing/quickEnd');

module.exports = {
  rootDir: '..',
  testEnvironment: 'node',
  setupFilesAfterEnv: ['<rootDir>/testing/secondGo.js'],
  testMatch: ['<rootDir>/e2e/**/*.test.ts'],
  // Each wait in a journey has a limit of its own: a busy machine is slow, not wrong.
  testTimeout: 240_000,
  // Each journey runs a browser and a service of its own.
  maxWorkers: Math.min(4, availableParallelism()),
  moduleNameMapper: { '^@/(.*)$': '<rootDir>/$1' },
  modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/android/', '<rootDir>/.kelto/'],
  // Compiled for Node.js itself: functions that a journey hands to the page can't use a compiler's helpers.
  transform: { '\\.[jt]sx?$': ['babel-jest', { caller: { name: 'metro', isServer: true } }] },
};
