// Once everything is kept for a page, another verification of it shows every prompt and reply.
import { useState } from 'react';
import { errText } from '../../core/service/network-error.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { adminFetch } from '../requests/admin-fetch.ts';

/**
 * This is 86,400 seconds, the 24 hours that the sentence in captureAndRerun promises as "24h", so
 * the two have to change together.
 */
const KEPT_SEC = 86_400;
const MOST_OF_ID = 8;

/**
 * The sentence in note is both progress and outcome, and onQueued runs only after both requests
 * were accepted.
 */
export function useCaptureAndRerun(pagePath: string, onQueued: () => void) {
  const [note, setNote] = useState('');
  const [isBusy, setBusy] = useState(false);
  const isShown = useIsShown();

  async function rerun(): Promise<void> {
    if (isBusy) return;
    setBusy(true);
    setNote('Turning on capture for this page and re-running…');
    // The catch makes a failure an ordinary value, so one variable holds either the closing
    // sentence or an Error, told apart below.
    const said = await captureAndRerun(pagePath).catch((failure) => failure as Error);
    // Once isShown says no, neither the state is set nor onQueued called.
    if (!isShown()) return;
    setNote(said instanceof Error ? `Could not do that: ${errText(said, 'No answer')}` : said);
    setBusy(false);
    if (typeof said === 'string') onQueued();
  }
  return { note, isBusy, rerun };
}

/**
 * Capture has to be accepted first: a refusal throws before the enqueue, so no verification is
 * queued that would run without it.
 */
async function captureAndRerun(pagePath: string): Promise<string> {
  const capture = await post('agentic-test/capture', { pagePath, ttlSeconds: KEPT_SEC });
  if (!capture.ok) throw new Error(`capture HTTP ${capture.status}`);
  const queued = await post('page-verify/enqueue', { fileKey: pagePath });
  if (!queued.ok) throw new Error(`re-run HTTP ${queued.status}`);
  // Object(null) is an empty object, so a reply that isn't JSON still counts as queued and merely
  // leaves out the job's id.
  const { jobId } = Object(await queued.json().catch(() => null)) as { jobId?: unknown };
  const job = typeof jobId === 'string' && jobId ? ` (job ${jobId.slice(0, MOST_OF_ID)})` : '';
  return `Capture is on for this page for 24h, and a new verification is queued${job}. Its log will carry every prompt and reply.`;
}

const post = (path: string, body: object): Promise<Response> =>
  adminFetch(`/api/v1/sys-admin/${path}`, { method: 'POST', body: JSON.stringify(body) });
