/** Runs the app on the simulated phone, as in its tests. */
const phone = require('../../jest.config').projects.find(
  ({ displayName }) => displayName === 'phone',
);

module.exports = {
  ...phone,
  rootDir: '../..',
  testMatch: ['<rootDir>/scripts/measure/*.measure.ts'],
  testPathIgnorePatterns: [],
};
