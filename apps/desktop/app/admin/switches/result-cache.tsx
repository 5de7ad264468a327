// How often kept answers of the AI are given again. Here they are wiped.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import type { ResultCache, WipeAnswer } from '#shared/service/admin/switches.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { pct } from '../charts/numbers.ts';
import '../generation/generation.css';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Panel } from '../kit/pieces.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import { api } from '../requests/api.ts';

/**
 * Read with GET for the table; wiping posts to /wipe below it.
 */
const CACHE = '/api/v1/sys-admin/platform-flags/ai-result-cache';
const CALL_LABEL: Readonly<Record<string, string>> = {
  'page.plan': 'Plans of pages',
  'page.title': 'Titles of pages',
  'chat.element-edit': 'Changes to an element',
  'audio.speech': 'Texts read aloud',
};
/**
 * A call without a label here is shown by its id, so a new one from the service still gets a
 * readable row.
 */
const labelOf = (callId: string): string => CALL_LABEL[callId] ?? callId;
const log = createLogger('sys-admin-ai-result-cache');

/**
 * Shows the counts for each call and offers to wipe one or all. The table needs a reading that has
 * succeeded, and so does the button that wipes all.
 */
export function SysAdminAiResultCacheCard(): ReactNode {
  const [cache, setCache] = useState<ResultCache | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  // Catches its own failures and never rejects. useWipe depends on that: if a failed re-read
  // rejected after a successful wipe, the wipe itself would be reported as failed.
  const load = useCallback(async () => {
    try {
      setCache(await api<ResultCache>('GET', CACHE));
      setFailure(null);
    } catch (error) {
      // The cache read before is left in place, so an older table can stand below this notice.
      setFailure(`The cache can’t be read: ${apiErr(error)}`);
    }
  }, []);
  useEffect(() => void load(), [load]);
  const { isBusy, error, notice, wipe } = useWipe(load);
  // Undefined before the first reading, and for a call of which the service gives no size. The row
  // then shows a dash and its button is disabled.
  const sizeOf = (callId: string) => cache?.sizes.find((size) => size.callId === callId);
  // A call may lack counts altogether or have only one kind; either way the missing number is 0.
  const total = (callId: string, kind: 'hit' | 'miss'): number => cache?.counts[callId]?.[kind] ?? 0;
  return (
    <Panel
      title="AI result cache"
      subtitle="Answers that were given again to whoever asked the same, in the last 7 days"
      actions={
        <Button look="danger" disabled={isBusy || !cache} onClick={() => void wipe()}>
          Wipe all
        </Button>
      }
    >
      <Unread failure={failure} again={load} />
      {error && (
        <p className="sas-error" role="alert">
          {error}
        </p>
      )}
      <p role="status" hidden={!notice}>
        {notice}
      </p>
      {cache && (
        <TableScroll>
          <table className="ds-table sag-table" aria-label="AI result cache">
            <thead>
              <tr>
                <th scope="col">Call</th>
                {['Given again', 'Asked anew', 'Kept'].map((head) => (
                  <th key={head} scope="col" data-numeric="">
                    {head}
                  </th>
                ))}
                <th scope="col">
                  <span className="ds-hidden-text">Wipe</span>
                </th>
              </tr>
            </thead>
            <tbody>
              {cache.callIds.map((callId) => {
                // The share is that of repeated answers among all requests: 3 hits and 1 miss give
                // 3 of 4, so 75%.
                const [hit, miss, size] = [total(callId, 'hit'), total(callId, 'miss'), sizeOf(callId)];
                return (
                  <tr key={callId}>
                    <td>{labelOf(callId)}</td>
                    <td data-numeric="">
                      <b>{hit.toLocaleString()}</b> · {pct(hit, hit + miss)}
                    </td>
                    <td data-numeric="">{miss.toLocaleString()}</td>
                    <td data-numeric="">
                      {size ? `${size.entries.toLocaleString()} / ${size.budget.toLocaleString()}` : '—'}
                    </td>
                    <td>
                      <Button
                        aria-label={`Wipe ${labelOf(callId)}`}
                        disabled={isBusy || !size?.entries}
                        onClick={() => void wipe(callId)}
                      >
                        Wipe
                      </Button>
                    </td>
                  </tr>
                );
              })}
            </tbody>
          </table>
        </TableScroll>
      )}
    </Panel>
  );
}

/**
 * Holds the state of a wipe for the whole card. One isBusy serves every button, so no second wipe
 * can be started from the table while one runs.
 */
function useWipe(load: () => Promise<void>) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const [notice, setNotice] = useState('');

  // Without a callId everything is wiped. Asks first, then posts, tells the count and reads the
  // table again.
  async function wipe(callId?: string): Promise<void> {
    const what = callId === undefined ? 'every call' : `“${labelOf(callId)}”`;
    const body = `Every answer kept for ${what} is dropped, so the next request asks the model again. How often each request is asked is kept, so popular ones are cached again from their next fresh answer. Nothing else changes.`;
    const title = callId === undefined ? 'Wipe the whole AI result cache?' : 'Wipe this part of the cache?';
    // Declining leaves before any state is touched, so the words about an earlier wipe stay.
    if (!(await showConfirmOverlay(body, { title, confirmLabel: 'Wipe', danger: true }))) return;
    // Called before setBusy disables the button that was pressed. What it gives back is called at
    // the end, whether the wipe worked or not.
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    // Both texts are emptied first, so a failure never stands beside the count of an earlier wipe.
    setError('');
    setNotice('');
    try {
      // JSON leaves out an undefined callId, so wiping all sends {} and wiping one sends its id.
      const answer = await adminFetch(`${CACHE}/wipe`, { method: 'POST', body: JSON.stringify({ callId }) });
      // A refusal by status is thrown, so that it ends in the same catch as a request that broke
      // off.
      if (!answer.ok) throw new Error(`wipe ai-result-cache ${answer.status}`);
      const { wiped = [] } = (await answer.json()) as WipeAnswer;
      // An entry without a number adds 0: deleted 1 and an empty entry make 1, which is then told
      // as "answer" in the singular.
      const count = wiped.reduce((sum, { deleted = 0 }) => sum + deleted, 0);
      setNotice(`Wiped ${count.toLocaleString()} kept ${count === 1 ? 'answer' : 'answers'}.`);
      // Still busy during this re-read, so the buttons come back only once the new sizes are in or
      // the reading has failed.
      await load();
    } catch (failure) {
      log.warn('wipe ai-result-cache failed', failure);
      setError('Could not wipe the cache. Nothing was changed.');
    }
    setBusy(false);
    returnKeyboard();
  }
  return { isBusy, error, notice, wipe };
}
