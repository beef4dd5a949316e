/** Runs the app's Android script on a phone without Android. `npm run phone` builds it first. */
const journeys = require('../../e2e/jest.config');

module.exports = {
  ...journeys,
  rootDir: '../..',
  testMatch: ['<rootDir>/scripts/phone/flows/*.flow.ts'],
  // The test that plays an hour of driving takes half a minute.
  testTimeout: 120_000,
};
