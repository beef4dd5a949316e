/** The app on the simulated phone, as its tests have it. */
const phone = require('../../jest.config').projects.find(
  ({ displayName }) => displayName === 'phone',
);

module.exports = {
  ...phone,
  rootDir: '../..',
  testMatch: ['<rootDir>/scripts/measure/*.measure.ts'],
  testPathIgnorePatterns: [],
};
