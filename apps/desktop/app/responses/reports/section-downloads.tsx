// A section of the report as a workbook or a printed page, with everybody that the filters let through.
import { FileSpreadsheet, FileText } from 'lucide-react';
import type { ReactNode } from 'react';
import { saveDownload } from '../../core/host/save-download.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { runWithProcessing } from '../../core/kit/dialogs/processing.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { RequestParameters, ResponsesReading } from '../screen/reading.ts';

export interface SectionDownloadsProps {
  reading: ResponsesReading;
  section: 'overview' | 'gradebook' | 'question-level' | 'skills';
  /** What people call the section; the file is named after it. */
  name: string;
  own?: RequestParameters;
}

const log = createLogger('ReportKit');

export function SectionDownloads({ reading, section, name, own }: SectionDownloadsProps): ReactNode {
  const { t } = useTranslation();
  const { address, filters, facts } = reading;
  const download = async (format: 'xlsx' | 'pdf'): Promise<void> => {
    const route = address(`export-section/${section}/${format}`, { ...own, includeTest: filters.includeTest });
    const words = { title: t('export.progress.title'), message: t('publish.downloadingResults') };
    try {
      await runWithProcessing(
        async () => {
          const answer = await fetch(apiUrl(route), { credentials: 'include', headers: credentialHeaders() });
          if (!answer.ok) throw new Error(`section:${answer.status}`);
          saveDownload(await answer.blob(), `${[facts.pageName, name].filter(Boolean).join(' — ')}.${format}`);
        },
        { t, ...words },
      );
    } catch (error) {
      log.warn('[ReportKit] section export failed', errText(error, 'no reason given').slice(0, 120));
      showToast(t('grading.downloadFailed'), { kind: 'error' });
    }
  };
  return (
    <>
      <Button title={t('grading.downloadXlsx', { name })} onClick={() => void download('xlsx')}>
        <FileSpreadsheet size={16} aria-hidden="true" />
        Excel
      </Button>
      <Button title={t('grading.downloadPdf', { name })} onClick={() => void download('pdf')}>
        <FileText size={16} aria-hidden="true" />
        PDF
      </Button>
    </>
  );
}
