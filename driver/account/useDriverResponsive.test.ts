import { windowClass } from './useDriverResponsive';

test.each([
  // A phone in portrait and landscape. In landscape it may be as wide as a tablet.
  [390, 844, false, false, 620, 14],
  [740, 360, false, false, 620, 14],
  [844, 390, true, true, 1160, 24],
  [599, 767, false, false, 620, 14],
  [600, 960, true, false, 840, 20],
  // A square window counts as portrait.
  [1024, 1024, true, false, 840, 20],
  [1280, 720, true, true, 1160, 24],
])(
  'a window of %i by %i (tablet: %s, landscape tablet: %s)',
  (width, height, isTablet, isTabletLandscape, contentMaxWidth, horizontalPadding) => {
    expect(windowClass({ width, height })).toMatchObject({
      isTablet,
      isTabletLandscape,
      contentMaxWidth,
      horizontalPadding,
    });
  },
);
