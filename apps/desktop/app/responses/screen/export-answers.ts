// The answers as a file, as the person has narrowed them.
import { saveDownload } from '../../core/host/save-download.ts';
import { runWithProcessing } from '../../core/kit/dialogs/processing.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import { errText } from '../../core/service/network-error.ts';
import type { Translate } from '../../core/words/translate.ts';
import { isWithoutQuizzes, type ResponsesReading } from './reading.ts';

export type ExportedTable = 'csv' | 'xlsx';

const log = createLogger('analytics');

/** Never fails: the person is told when there is no file. */
export async function handleExport(
  reading: ResponsesReading,
  format: ExportedTable,
  t: Translate,
): Promise<void> {
  const { address, filters, facts } = reading;
  const genericOnly = isWithoutQuizzes(facts, filters.formId) || undefined;
  const route = address(`export/${format}`, { includeTest: filters.includeTest, genericOnly });
  const title = t('export.progress.title', { defaultValue: 'Exporting…' });
  const message = t(format === 'xlsx' ? 'answers.exportingXlsx' : 'publish.exportingCsv');
  try {
    await runWithProcessing(
      async () => saveDownload(await fileFrom(route), format === 'xlsx' ? 'responses.xlsx' : 'responses.csv'),
      { t, title, message },
    );
  } catch (error) {
    log.error('[analytics] export failed', errText(error, 'no reason given').slice(0, 120));
    showToast(t('answers.exportFailed'), { kind: 'error' });
  }
}

async function fileFrom(route: string): Promise<Blob> {
  const response = await fetch(apiUrl(route), { headers: credentialHeaders() });
  if (!response.ok) throw new Error(`export:${response.status}`);
  return response.blob();
}
