/*
 * Runs the size calculation for three screens and compares the results. Between them, the card
 * height ends at its lower limit, at its upper limit and in between.
 */
import { selectorGeometry } from './selectorGeometry';

/**
 * On the small phone, 640 - 24 leaves 616; less 266 for the row with the link, that is 350, which
 * is raised to 378.
 */
const phone = { insetTop: 24, insetBottom: 0, insetLeft: 0, insetRight: 0, hasBackLink: false };

test.each([
  [
    'a tall phone',
    { ...phone, width: 412, height: 915, insetBottom: 48 },
    {
      cardHeight: 599,
      slideWidth: 328,
      artworkHeight: 350,
      artworkWidth: 280,
      stageHeight: 629,
      slideStride: 338,
      slideLeft: 22,
    },
  ],
  [
    'a small phone, where the page scrolls',
    { ...phone, width: 360, height: 640, hasBackLink: true },
    {
      cardHeight: 378,
      slideWidth: 276,
      artworkHeight: 161,
      artworkWidth: 129,
      stageHeight: 408,
      slideStride: 286,
      slideLeft: 22,
    },
  ],
  [
    'a tablet',
    { ...phone, width: 800, height: 1280, insetBottom: 48 },
    { cardHeight: 720, slideWidth: 380, artworkHeight: 412, artworkWidth: 330, slideLeft: 190 },
  ],
])('cards fit %s', (_name, room, expected) => {
  // Keys that a row leaves out aren't compared, such as stageHeight for the tablet.
  expect(selectorGeometry(room)).toMatchObject(expected);
});
