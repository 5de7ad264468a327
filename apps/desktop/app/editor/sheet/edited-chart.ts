// The sheet's chart whose editor is open. The frame tells what the chart shows when the person asks for the editor, and again
// after each change.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { SheetChartEdit } from '#shared/charts/sheet/sheet-chart-spec.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

export function useEditedChart(): { edit: SheetChartEdit | null; close(): void } {
  const [edit, setEdit] = useState<SheetChartEdit | null>(null);
  const closedAt = useRef(Number.NEGATIVE_INFINITY);
  useEffect(
    () =>
      onFrameReport('sheet-chart:edit', (next) => {
        // The answer to the last change opens nothing.
        if (performance.now() - closedAt.current > ANSWERS_WITHIN_MS) setEdit(next);
      }),
    [],
  );
  useEffect(() => {
    let shown: number | null = null;
    // The chart stays behind in its own tab.
    return onFrameReport('deck:state', (state) => {
      if (state?.navigator !== 'tabs') return;
      if (shown !== null && shown !== state.active) setEdit(null);
      shown = state.active;
    });
  }, []);
  const close = useCallback(() => {
    closedAt.current = performance.now();
    setEdit(null);
  }, []);
  return { edit, close };
}

const ANSWERS_WITHIN_MS = 400;
