/** The Android script on a phone without Android. `npm run phone` builds it first. */
const journeys = require('../../e2e/jest.config');

module.exports = {
  ...journeys,
  rootDir: '../..',
  testMatch: ['<rootDir>/scripts/phone/flows/*.flow.ts'],
  // A test in which a driver is on the way for an hour takes half a minute.
  testTimeout: 120_000,
};
