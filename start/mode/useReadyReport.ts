import { useContext, useEffect } from 'react';

import { ModeEntryContext } from './modeEntry';

const LONGEST_WAIT_MS = 1200;

/**
 * Reports that the splash may lift: once both pictures have loaded or failed (`artworksReady` is
 * 2), or after a short wait.
 */
export function useReadyReport(isStaged: boolean, artworksReady: number): void {
  const { reportReady } = useContext(ModeEntryContext);

  useEffect(() => {
    if (!isStaged) return;
    let frame: number;
    // Wait two frames, until the new layout has been drawn.
    const report = () => {
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(() => reportReady(true));
      });
    };
    const wait = setTimeout(report, artworksReady === 2 ? 0 : LONGEST_WAIT_MS);
    return () => {
      clearTimeout(wait);
      cancelAnimationFrame(frame);
    };
  }, [isStaged, artworksReady, reportReady]);

  useEffect(() => () => reportReady(false), [reportReady]);
}
