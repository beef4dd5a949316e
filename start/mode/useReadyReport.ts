import { useContext, useEffect } from 'react';

import { ModeEntryContext } from './modeEntry';

const LONGEST_WAIT_MS = 1200;

/**
 * Lets the start picture lift over a finished carousel. A picture that never loads holds it only for
 * a moment: `artworksReady` counts those that are settled, of two.
 */
export function useReadyReport(isStaged: boolean, artworksReady: number): void {
  const { reportReady } = useContext(ModeEntryContext);

  useEffect(() => {
    if (!isStaged) return;
    let frame: number;
    // Two frames: the first one draws what has just been laid out.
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
