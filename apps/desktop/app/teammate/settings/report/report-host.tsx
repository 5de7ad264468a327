// The page's one place for reports.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { listenForReports, type ReportRequest } from './report-requests.ts';
import { reportSurface } from './report-surface.ts';

/**
 * The sheet's code is loaded when it is first drawn, not with the page.
 */
const ReportSheet = lazyNamed(() => import('./report-sheet.tsx'), 'ReportSheet');

/** `knownEmail` is where the person's answers go. */
export function ReportHost({ knownEmail }: { knownEmail: string | null }): ReactNode {
  const [shown, setShown] = useState<{ request: ReportRequest; number: number } | null>(null);
  const count = useRef(0);
  useEffect(() => {
    // Without a listener here, `openReport` does nothing on a computer alone.
    if (isLocalContext()) return;
    // The number goes up even when the same request comes twice, so the sheet gets a new key and
    // starts over.
    return listenForReports((request) => setShown({ request, number: ++count.current }));
  }, []);
  if (!shown) return null;
  // The surface is worked out here when the request doesn't name one.
  const { from = null, surface = reportSurface() } = shown.request;
  // Each request begins with an empty sheet.
  return <ReportSheet key={shown.number} {...{ from, surface, knownEmail }} onClose={() => setShown(null)} />;
}
