// The slide of the open deck that is on stage.
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

let shown: number | null = null;

/** Counted from 1. */
export function shownSlide(): number | null {
  return shown;
}

/** Until the function that it answers is called. */
export function followShownSlide(): () => void {
  const end = onFrameReport('deck:state', (state) => {
    shown = state ? state.active + 1 : null;
  });
  return () => {
    end();
    shown = null;
  };
}
