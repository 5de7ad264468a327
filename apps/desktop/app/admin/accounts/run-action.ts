import { useState } from 'react';
import { showToast } from '../../core/kit/notices/notices.ts';
import { apiErr } from '../../core/service/api-err.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';

export type RunAction = <Answer>(
  success: string,
  request: () => Promise<Answer>,
  then?: (answer: Answer) => unknown,
) => Promise<boolean>;

/** Runs one change at a time, and says how it went. `then` runs only after a success. Answers whether that was one. */
export function useRunAction(): { run: RunAction; busy: boolean } {
  const [busy, setBusy] = useState(false);
  const run: RunAction = async (success, request, then) => {
    if (busy) return false;
    const returnKeyboard = keepKeyboard();
    setBusy(true);
    try {
      const answer = await request();
      showToast(success, { kind: 'success' });
      await then?.(answer);
      return true;
    } catch (failure) {
      showToast(apiErr(failure), { kind: 'error' });
      return false;
    } finally {
      setBusy(false);
      returnKeyboard();
    }
  };
  return { run, busy };
}
