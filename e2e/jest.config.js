/**
 * Whole journeys through the app, in a real browser against the real service. `npm run journeys`
 * builds the app first.
 */
const { availableParallelism } = require('node:os');

const workers = require('../testing/workers');

require('../testing/quickEnd');

module.exports = {
  rootDir: '..',
  testEnvironment: 'node',
  setupFilesAfterEnv: ['<rootDir>/testing/secondGo.js'],
  testMatch: ['<rootDir>/e2e/**/*.test.ts'],
  // Each wait in a journey has its own limit. A busy machine is slow, which is no failure.
  testTimeout: 240_000,
  // Each test file has its own browser, and each journey its own service.
  maxWorkers: workers(Math.min(4, availableParallelism())),
  moduleNameMapper: { '^@/(.*)$': '<rootDir>/$1' },
  modulePathIgnorePatterns: ['<rootDir>/dist/', '<rootDir>/android/', '<rootDir>/.kelto/'],
  // Compile for Node.js itself: a page can't run functions that need a compiler's helpers.
  transform: { '\\.[jt]sx?$': ['babel-jest', { caller: { name: 'metro', isServer: true } }] },
};
