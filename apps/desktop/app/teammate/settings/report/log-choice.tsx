import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { useReport } from './use-report.ts';

/** What the page has noted for its makers. It is shown before it goes. */
export function LogChoice({ report }: { report: ReturnType<typeof useReport> }): ReactNode {
  const { t } = useTranslation();
  const { form, attachLog } = report;
  return (
    <div>
      <label className="trp-log">
        <input
          type="checkbox"
          checked={form.log !== null}
          data-testid="report-log"
          onChange={({ target }) => attachLog(target.checked)}
        />
        {t('teammate.w3.report.log')}
      </label>
      {form.log !== null && (
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keyboard.
        <pre dir="ltr" tabIndex={0} aria-label={t('teammate.w3.report.log')}>
          {form.log || t('teammate.w3.report.logEmpty')}
        </pre>
      )}
    </div>
  );
}
