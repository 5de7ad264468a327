import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { openReport } from '../report/report-requests.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow } from '../you/setting-row.tsx';

/** The settings go first: a picture of the screen then shows what it is about. */
export function ReportRow({ ctx: { t, close } }: { ctx: StepContext }): ReactNode {
  return (
    <SettingRow
      title={t('teammate.w3.report.row.t')}
      sub={t('teammate.w3.report.row.s')}
      control={
        <Button testId="report-open" onClick={() => close(openReport)}>
          {t('teammate.w3.report.row.go')}
        </Button>
      }
    />
  );
}
