// How a quiz went: its report, or the card of one student.
import { FileText } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { runWithProcessing } from '../../core/kit/dialogs/processing.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { AssessmentReportView } from './assessment-report-view.tsx';

const log = createLogger('ReportKit');

export function ResultsTab({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t } = useTranslation();
  const report = useRef<HTMLDivElement>(null);
  const [isCard, setCard] = useState(false);
  const { filePath } = reading.host;
  const save = async (path: string): Promise<void> => {
    const title = [reading.facts.pageName, t('publish.tab.results')].filter(Boolean).join(' — ');
    const words = { title: t('export.progress.title'), message: t('export.progress.pdf') };
    try {
      const { saveAsPdf } = await import('./save-as-pdf.ts');
      await runWithProcessing(() => saveAsPdf(report.current!, { title, filePath: path }), { t, ...words });
    } catch (error) {
      log.warn('[ReportKit] saving as PDF failed', errText(error, 'no reason given').slice(0, 120));
      showToast(t('grading.downloadFailed'), { kind: 'error' });
    }
  };
  return (
    <div className="rk-tab">
      {filePath && !isCard && (
        <div className="rk-tab-bar">
          <Button look="outline" testId="results-save-pdf" onClick={() => void save(filePath)}>
            <FileText size={16} aria-hidden="true" />
            {t('grading.saveAsPdf')}
          </Button>
        </div>
      )}
      <div ref={report}>
        <AssessmentReportView reading={reading} onStudent={setCard} />
      </div>
    </div>
  );
}
