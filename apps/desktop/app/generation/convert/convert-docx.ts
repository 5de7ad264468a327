// A DOCX file becomes a document page beside it. The service does that as a job, which is asked how far it has come.

import { showToast } from '../../core/kit/notices/notices.ts';
import { fetchRoute, type RouteResponse } from '../../core/service/ask.ts';
import { followJob } from '../../core/service/follow-job.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';

export interface ConversionPhase {
  /** The job's own word; "reading" at first. */
  phase: string;
  done: number;
  total: number;
}

/** Its message is the job's own, or empty. */
export class DocConvertError extends Error {
  override name = 'DocConvertError';
}

/** Answers the new page's path. */
export async function convertDocxToDocPage(
  path: string,
  onPhase?: (now: ConversionPhase) => void,
): Promise<string> {
  onPhase?.({ phase: 'reading', done: 0, total: 0 });
  const jobId = (await answerTo(fetchRoute('POST /files/convert-to-doc', {}, { body: { path } })))?.jobId;
  if (!jobId) throw new DocConvertError();
  const end = await followJob({
    firstMs: POLL_MS,
    everyMs: POLL_MS,
    mostLooks: MOST_POLLS,
    ask: () => answerTo(fetchRoute('GET /files/convert-to-doc/*', { rest: jobId })),
    hear(job) {
      if (!job || (job.phase === 'done' && job.path) || job.phase === 'error') return job ?? undefined;
      onPhase?.({ phase: job.phase ?? 'reading', done: job.done ?? 0, total: job.total ?? 0 });
      return undefined;
    },
  });
  if (end?.phase !== 'done' || !end.path) throw new DocConvertError(end?.error ?? '');
  // Nobody should look for them on the page.
  const leftOut = end.leftOut ?? [];
  const missing = leftOut.filter((one) => one === 'comments' || one === 'charts');
  const told = [
    ...(missing.length > 0 ? [t(`filesViewer.docLeftOut.${missing.join('-')}`)] : []),
    ...(leftOut.includes('pictures') ? [t('filesViewer.docPicturesUnshown')] : []),
    ...(leftOut.includes('watermark') ? [t('filesViewer.docWatermarkUnshown')] : []),
    ...(leftOut.includes('turned') ? [t('filesViewer.docPagesTurned')] : []),
    ...(leftOut.includes('changes') ? [t('filesViewer.docChangesAccepted')] : []),
  ];
  // It is read while the page is being opened.
  if (told.length > 0) showToast(told.join(' '), { kind: 'info', durationMs: 12_000 });
  return end.path;
}

const POLL_MS = 400;
const MOST_POLLS = 750;

/** Null for every kind of failure. */
async function answerTo<Answer>(asked: Promise<RouteResponse<Answer>>): Promise<Answer | null> {
  try {
    const response = await asked;
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}
