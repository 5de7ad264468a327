// One of the sheet's answers. Each is asked for by itself, and all have the same time for it.
import { errText } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { readFigures } from '../sheet/read-figures.ts';

const DEADLINE_MS = 15_000;

export interface Endpoint<Data> {
  url: string;
  /** The last good answer. It stays while another one is asked for, and when that fails. */
  data: Data | undefined;
  state: 'loading' | 'ready' | 'timeout' | 'error';
  /** What is wrong, if anything. */
  detail: string;
  retry(): void;
}

export function useEndpoint<Data>(url: string, deadlineMs = DEADLINE_MS): Endpoint<Data> {
  const detailOf = (reason: unknown): string =>
    isTimeout(reason) ? `no response within ${deadlineMs / 1000}s` : errText(reason, String(reason));
  const { answer, failure, reason, isBusy, again } = useAnswer(
    'retention',
    url,
    (signal) => readFigures<Data>(url, signal, deadlineMs),
    detailOf,
    { keepsLast: true },
  );
  const failed = isTimeout(reason) ? 'timeout' : 'error';
  return {
    url,
    data: answer,
    state: isBusy ? 'loading' : failure === null ? 'ready' : failed,
    detail: isBusy ? '' : (failure ?? ''),
    retry: () => void again(),
  };
}

const isTimeout = (reason: unknown): boolean =>
  (reason as { name?: unknown } | undefined)?.name === 'TimeoutError';
