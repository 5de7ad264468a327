// The level at which the page fits its frame: a slide whole, a document's paper from edge to edge.
import { type RefObject, useEffect, useState } from 'react';
import type { ViewZoomState } from '#shared/frame/frame-channels.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

/** In percent; null for a page that fits at every level. */
export function useZoomFit(holder: RefObject<HTMLElement | null>, mode: ViewZoomState['mode']): number | null {
  const [slideFit, setSlideFit] = useState(guessedSlideFit);
  const [paperWidth, setPaperWidth] = useState<number | null>(null);
  const [frameWidth, setFrameWidth] = useState(0);
  useEffect(() => {
    const watch = new ResizeObserver(([entry]) => setFrameWidth(entry!.contentRect.width));
    watch.observe(holder.current!);
    const end = onFrameReport('view-zoom:metrics', (metrics) => {
      if ('fit' in metrics) setSlideFit(metrics.fit * 100);
      // A paper that has no room to lie in is narrower than it is: that says nothing of its own width.
      else if (metrics.docW && metrics.docW < metrics.viewW - 1) setPaperWidth(metrics.docW);
    });
    return () => {
      watch.disconnect();
      end();
    };
  }, [holder]);
  if (mode === 'stage') return slideFit;
  return mode === 'frame' && paperWidth && frameWidth ? (frameWidth / paperWidth) * 100 : null;
}

/** Until the deck's frame has measured itself; near enough that nobody sees the slide jump. */
function guessedSlideFit(): number {
  return Math.min(innerWidth - 40, ((innerHeight - 84) * 16) / 9) / 12.8;
}
