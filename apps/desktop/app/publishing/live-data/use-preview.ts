// What a source of live data answers to the values of the form. It follows the form after a pause, and a question that a
// newer one replaces is never heard.
import { useEffect, useState } from 'react';
import { type LiveDataValues, liveDataPath } from '#shared/page/live-data.ts';
import type { LiveDataAnswer } from '#shared/service/live-data.ts';
import { apiBase } from '../../core/service/api-address.ts';

export const PREVIEW_WAIT_MS = 350;

export interface LiveDataPreview {
  preview: { data: Record<string, unknown> } | null;
  previewError: string | null;
  previewing: boolean;
}

const NOTHING: LiveDataPreview = { preview: null, previewError: null, previewing: false };

/** `values` must stay the same object for as long as nothing in it changes. */
export function usePreview(
  sourceId: string | undefined,
  values: LiveDataValues,
  canInsert: boolean,
): LiveDataPreview {
  const [state, setState] = useState(NOTHING);
  useEffect(() => {
    if (!sourceId || !canInsert) {
      setState(NOTHING);
      return;
    }
    setState((now) => ({ ...now, previewing: true }));
    const abort = new AbortController();
    const timer = setTimeout(async () => {
      const next = await ask(liveDataPath(sourceId, values), abort.signal);
      if (!abort.signal.aborted) setState(next);
    }, PREVIEW_WAIT_MS);
    return () => {
      clearTimeout(timer);
      abort.abort();
    };
  }, [sourceId, values, canInsert]);
  return state;
}

async function ask(path: string, signal: AbortSignal): Promise<LiveDataPreview> {
  const failed = (previewError: string) => ({ ...NOTHING, previewError });
  try {
    // Whoever looks at the page asks the same, without an account.
    const answer = await fetch(apiBase() + path, { signal, credentials: 'omit' });
    if (answer.ok) {
      const { data } = (await answer.json()) as LiveDataAnswer;
      return { ...NOTHING, preview: { data: data ?? {} } };
    }
    const { error } = (await answer.json().catch(() => null)) ?? {};
    return failed(typeof error === 'string' && error ? error : `Preview unavailable (HTTP ${answer.status})`);
  } catch (error) {
    return failed((error as Error | undefined)?.message || 'Preview unavailable');
  }
}
