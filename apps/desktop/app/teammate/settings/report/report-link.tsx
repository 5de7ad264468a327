// Leads from a problem on the screen to the sheet in which it is reported.
import type { ReactNode } from 'react';
import { isLocalContext } from '../../../core/host/host.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { openReport } from './report-requests.ts';

/** Nothing is drawn on a computer alone: nobody would get the report. */
export function ReportLink({ from, onOpen }: { from: string; onOpen?(from: string): void }): ReactNode {
  const { t } = useTranslation();
  if (isLocalContext()) return null;
  return (
    <p className="tt-report">
      <Button testId="report-link" onClick={() => (onOpen ? onOpen(from) : openReport({ from }))}>
        {t('teammate.w3.report.tellUs')}
      </Button>
    </p>
  );
}
