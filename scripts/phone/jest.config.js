/** The Android script on a phone without Android. `npm run phone` builds it first. */
const journeys = require('../../e2e/jest.config');

module.exports = {
  ...journeys,
  rootDir: '../..',
  testMatch: ['<rootDir>/scripts/phone/roads/*.road.ts'],
  // An hour on the road takes half a minute.
  testTimeout: 120_000,
};
