// The requests about analyses of a scope's answers. `base` is the address below which the scope's responses are asked for.
import type { AnalysisRequest, AnalysisRun, ReportFile } from '#shared/responses/analysis-runs.ts';
import { saveDownload } from '../../core/host/save-download.ts';
import { apiUrl } from '../../core/service/api-address.ts';
import { apiFetch, credentialHeaders } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';

export type ReportFormat = 'pdf' | 'docx';

export async function listRuns(base: string): Promise<AnalysisRun[]> {
  const { runs } = await ask<{ runs?: unknown }>('GET', `${base}/analysis/runs`);
  return Array.isArray(runs) ? runs.filter((run) => typeof run?.runId === 'string') : [];
}

export async function readRun(base: string, runId: string): Promise<AnalysisRun> {
  const run = await ask<AnalysisRun>('GET', `${base}/analysis/runs/${encodeURIComponent(runId)}`);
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

/** The query of `address` says which of the answers are meant. */
export function startRun(address: string, request: AnalysisRequest): Promise<AnalysisRun> {
  return ask('POST', address, request);
}

/** Fails when there is no file. */
export async function downloadReport(
  base: string,
  { runId, createdAt }: AnalysisRun,
  t: Translate,
  format: ReportFormat = 'pdf',
): Promise<void> {
  const time = new Date(createdAt);
  const about = {
    reportId: runId.slice(0, 8).toUpperCase(),
    date: Number.isNaN(time.getTime()) ? '' : time.toLocaleString(),
    badge: t('publish.madeWithLumivex', { brand: 'Lumivex' }),
    ...(format === 'docx' && { format }),
  };
  const query = Object.entries(about).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const address = `${base}/analysis/runs/${encodeURIComponent(runId)}/export?${query.join('&')}`;
  const response = await fetch(apiUrl(address), { credentials: 'include', headers: credentialHeaders() });
  if (!response.ok) throw new Error(`download:${response.status}`);
  saveDownload(await response.blob(), fileNameIn(response.headers.get('content-disposition'), format));
}

export function fileNameIn(header: string | null, format: ReportFormat): string {
  const [, name] = /filename\*?=(?:UTF-8''|")?([^";]+)/i.exec(header ?? '') ?? [];
  if (!name) return `analysis.${format}`;
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

function ask<Answer>(method: string, address: string, body?: unknown): Promise<Answer> {
  return apiFetch(method, address, body, {
    credentials: 'include',
    silent: true,
    noRetry: method !== 'GET',
  });
}
