// What comes up by itself looks each second whether its moment has come. Nothing ticks while there is nothing to wait for, or
// nobody looks at the window.
import { useEffect, useEffectEvent, useState } from 'react';
import { usePageVisible } from './scenes/flags.ts';
import { isPreviewTab } from './session-marks.ts';

const CHECKS_MS = 1000;

export function useChecks(check: (now: number) => void, isWaiting: boolean, everyMs = CHECKS_MS): void {
  const isVisible = usePageVisible();
  const [isPreview] = useState(isPreviewTab);
  const run = useEffectEvent(() => check(Date.now()));
  useEffect(() => {
    if (!isWaiting || !isVisible || isPreview) return;
    const timer = setInterval(run, everyMs);
    return () => clearInterval(timer);
  }, [isWaiting, isVisible, isPreview, everyMs]);
}
