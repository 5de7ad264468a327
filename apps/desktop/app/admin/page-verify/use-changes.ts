// What staff change here: how far verifications go, and stopping one. What stops something asks first.
import { useState } from 'react';
import { VERIFY_MODES, type VerifyJob, type VerifyMode } from '#shared/service/admin/page-verify.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { errText } from '../../core/service/network-error.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { adminFetch } from '../requests/admin-fetch.ts';

const BASE = '/api/v1/sys-admin';

/**
 * The id is encoded, so a slash in it can't lengthen the path.
 */
export const jobPath = (id: string): string => `${BASE}/page-verify/jobs/${encodeURIComponent(id)}`;

/** What is asked before it does less than now. */
const QUESTIONS: Partial<Record<VerifyMode, readonly [title: string, body: string, confirm: string]>> = {
  off: [
    'Stop checking pages?',
    'Faults in saved pages are no longer found or repaired. Verifications that have begun go on. Turn it back on here at any time.',
    'Turn it off',
  ],
  shadow: [
    'Stop writing repairs?',
    'Saved pages are still checked and repairs are tried, but faulty pages stay as they are. Turn it back on here at any time.',
    'Stop writing',
  ],
};

/** `busy` is "mode", or the id of the job that is being stopped. */
export function useChanges(load: () => Promise<void>) {
  const [busy, setBusy] = useState<string | null>(null);
  const [error, setError] = useState('');

  // Sends one change and then reloads. `what` stays in `busy` until load() has settled, so no
  // second change starts from figures that are about to be replaced.
  async function change(what: string, path: string, body?: object): Promise<void> {
    const returnKeyboard = keepKeyboard();
    setBusy(what);
    setError('');
    try {
      const answer = await adminFetch(path, { method: 'POST', ...(body && { body: JSON.stringify(body) }) });
      // Thrown so that a refusal ends in the same message as a lost connection.
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      await load();
    } catch (failure) {
      setError(`That wasn’t changed: ${errText(failure, 'No answer')}`);
    }
    // Reached after a failure too, as the catch doesn't throw on; otherwise setMode and stop would
    // stay locked.
    setBusy(null);
    returnKeyboard();
  }

  async function setMode(now: VerifyMode, mode: VerifyMode): Promise<void> {
    if (busy || mode === now) return;
    // Less or more is told by the place in VERIFY_MODES, so its order matters. If it runs off,
    // shadow, repair, going from repair to shadow compares 1 < 2 and asks, while shadow to repair
    // goes ahead at once.
    const question = VERIFY_MODES.indexOf(mode) < VERIFY_MODES.indexOf(now) && QUESTIONS[mode];
    if (question) {
      const [title, body, confirmLabel] = question;
      if (!(await showConfirmOverlay(body, { title, confirmLabel }))) return;
    }
    await change('mode', `${BASE}/platform-flags/page-verify`, { mode });
  }

  async function stop({ id, pagePath }: VerifyJob): Promise<void> {
    if (busy) return;
    const body = `“${pagePath}” is checked no further, and no repair is written into it.`;
    const question = { title: 'Stop this verification?', confirmLabel: 'Stop', danger: true };
    // The id becomes `busy`, which tells the job being stopped from a change of mode. A declined
    // question sends nothing.
    if (await showConfirmOverlay(body, question)) await change(id, `${jobPath(id)}/stop`);
  }
  return { busy, error, setMode, stop };
}
