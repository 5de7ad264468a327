// Leads to where a problem is reported. Nothing is drawn where there is no such place.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { hasScreen } from '../../../core/overlays/known-screens.ts';
import { openOverlay } from '../../../core/overlays/open-overlays.ts';
import { useTranslation } from '../../../core/words/provider.tsx';

/** The overlay, which is given `from`. */
const REPORT = 'reportProblem';

export function ReportLink({ from, onOpen }: { from: string; onOpen?(from: string): void }): ReactNode {
  const { t } = useTranslation();
  if (!onOpen && !hasScreen(REPORT)) return null;
  return (
    <p className="tt-report">
      <Button onClick={() => (onOpen ? onOpen(from) : openOverlay(REPORT, { from }))}>
        {t('teammate.w3.report.tellUs')}
      </Button>
    </p>
  );
}
