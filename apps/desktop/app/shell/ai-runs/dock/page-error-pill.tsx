// Says that something in the open page doesn't work, and offers the fix where there is one.
import { TriangleAlert, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { openFile } from '../../open-page/open-file.ts';
import { place } from '../../place/place.ts';
import { summarizePageIssues } from '../page-errors/page-issues.ts';
import { dismissPageErrors, pageErrorReport } from '../page-errors/reported-errors.ts';
import { aiRunning } from '../run-status.ts';

/**
 * Four conditions must hold together, each read from its own store: a report exists, its path is
 * that of the open file, no AI run is active, and the page isn't being presented. When one of them
 * changes, the pill renders again, so a report can be hidden during a run and come back afterwards
 * if it is still in the store.
 */
export function PageErrorPill(): ReactNode {
  const { t } = useTranslation();
  const report = useStore(pageErrorReport);
  const openPath = useStore(openFile, (file) => file?.filePath);
  const isBusy = useStore(aiRunning, ({ active }) => active);
  // An audience is not told.
  const isPresented = useStore(place, (now) => now.fullscreenPreview);
  // Comparing the paths keeps the errors of one page from standing over another. The check sits
  // below the hooks because React needs them called in the same order on each render.
  if (!report || report.filePath !== openPath || isBusy || isPresented) return null;
  // Each entry of `lines` is both the end of a translation key and the React key of its span, so
  // entries must differ from one another.
  const { lines, canFixWithAi } = summarizePageIssues(report.errors);
  const fix = async () => (await import('../page-errors/fix-with-ai.ts')).fixPageErrorsWithAi();
  return (
    <div className="ai-pill" data-tone="warn" data-toast-avoid="" data-testid="page-error-pill">
      <TriangleAlert size={18} aria-hidden="true" />
      <p role="status" title={report.errors[0]?.message}>
        {lines.map((line) => (
          <span key={line}>{t(`pageError.line.${line}`)}</span>
        ))}
      </p>
      {report.healable && canFixWithAi && (
        <Button onClick={() => void fix()}>{t('pageError.fixWithAi')}</Button>
      )}
      <IconButton label={t('common.dismiss')} onClick={dismissPageErrors}>
        <X size={16} aria-hidden="true" />
      </IconButton>
    </div>
  );
}
