import { useWindowDimensions } from 'react-native';

/** A window whose shorter side is at least this long belongs to a tablet. */
export const TABLET_SHORT_SIDE = 600;
export const TABLET_WIDE_WIDTH = 900;
const TABLET_WIDTH = 768;

/** Classifies a window by its size, and says how wide its content should be. */
export function windowClass({ width, height }: { width: number; height: number }) {
  const shortSide = Math.min(width, height);
  const isTablet = shortSide >= TABLET_SHORT_SIDE || width >= TABLET_WIDTH;
  const isLandscape = width > height;
  const isTabletLandscape = isTablet && isLandscape;
  return {
    width,
    height,
    shortSide,
    isTablet,
    isLandscape,
    isTabletLandscape,
    isWide: width >= TABLET_WIDE_WIDTH,
    contentMaxWidth: isTabletLandscape ? 1160 : isTablet ? 840 : 620,
    horizontalPadding: isTabletLandscape ? 24 : isTablet ? 20 : 14,
  };
}

/** The class of the current window. */
export const useDriverResponsive = () => windowClass(useWindowDimensions());
