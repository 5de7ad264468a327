// The requests about analyses of a scope's answers. `base` is the address below which the scope's responses are asked for.
import type { AnalysisRun, ReportFile } from '#shared/responses/analysis-runs.ts';
import { saveDownload } from '../../core/host/save-download.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { credentialHeaders } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';
import { askAnswers } from '../screen/ask-answers.ts';

/**
 * Shared by the two reads, which are repeated while a run is at work.
 */
const QUIETLY = { credentials: 'include', silent: true } as const;

export type ReportFormat = 'pdf' | 'docx';

export async function listRuns(base: string): Promise<AnalysisRun[]> {
  const { runs } = await askAnswers(base, 'GET /analysis/runs', {}, QUIETLY);
  // Runs are matched by `runId` everywhere else, so an entry without one is dropped. An answer
  // without a list counts as an empty list.
  return Array.isArray(runs) ? runs.filter((run) => typeof run?.runId === 'string') : [];
}

/**
 * Fields of the wrong type become undefined here, so that whoever shows the run can rely on text
 * and on whole reports.
 */
export async function readRun(base: string, runId: string): Promise<AnalysisRun> {
  const run = await askAnswers(base, 'GET /analysis/runs/:run', { run: runId }, QUIETLY);
  const { markdown, files } = run;
  return {
    ...run,
    markdown: typeof markdown === 'string' ? markdown : undefined,
    files: Array.isArray(files) ? files.filter(isReport) : undefined,
  };
}

/** One broken report doesn't take the others along. */
function isReport(file: Partial<ReportFile> | null): boolean {
  return typeof file?.name === 'string' && typeof file.markdown === 'string';
}

/** Fails when there is no file. */
export async function downloadReport(
  base: string,
  { runId, createdAt }: AnalysisRun,
  t: Translate,
  format: ReportFormat = 'pdf',
): Promise<void> {
  // An unreadable date gives an empty text further down, not "Invalid Date" in the exported file.
  const time = new Date(createdAt);
  const about = {
    reportId: runId.slice(0, 8).toUpperCase(),
    date: Number.isNaN(time.getTime()) ? '' : time.toLocaleString(),
    badge: t('publish.madeWithLumivex', { brand: 'Lumivex' }),
    ...(format === 'docx' && { format }),
  };
  // Values are encoded because a local date holds spaces, commas or slashes. `format` is only
  // among them for 'docx'; a PDF is asked for by leaving it out.
  const query = Object.entries(about).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const address = `${base}/analysis/runs/${encodeURIComponent(runId)}/export?${query.join('&')}`;
  const response = await fetch(apiUrl(address), { credentials: 'include', headers: credentialHeaders() });
  // `fetch` doesn't reject on a status such as 404, so without this the error's body would be
  // saved as the report.
  if (!response.ok) throw new Error(`download:${response.status}`);
  saveDownload(await response.blob(), fileNameIn(response.headers.get('content-disposition'), format));
}

/**
 * Takes both forms of the header: `filename="a%20b.pdf"` gives "a b.pdf", and
 * `filename*=UTF-8''a%20b.pdf` gives the same. Without a name it is "analysis.pdf" or
 * "analysis.docx".
 */
export function fileNameIn(header: string | null, format: ReportFormat): string {
  const [, name] = /filename\*?=(?:UTF-8''|")?([^";]+)/i.exec(header ?? '') ?? [];
  if (!name) return `analysis.${format}`;
  try {
    // Throws on a stray percent sign, as in "50%.pdf"; the name is then taken as it came.
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
