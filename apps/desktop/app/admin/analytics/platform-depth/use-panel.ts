// The figures of one panel. After a failure it is blank: the numbers of a window that nobody asks for any more would mislead.
import { errText } from '../../../core/service/network-error.ts';
import { useAnswer } from '../../../core/service/use-answer.ts';
import { HttpFailure, readFigures } from '../sheet/read-figures.ts';
import { ContractError } from './contract.ts';

export interface Panel<Payload> {
  /** While others are asked for, these stay. */
  data: Payload | undefined;
  error: string | null;
  loading: boolean;
  refresh(): void;
}

/** `parse` throws when the answer isn't what was agreed. */
export function usePanel<Payload>(
  path: string,
  query: string,
  parse: (raw: unknown) => Payload,
): Panel<Payload> {
  const url = `/api/v1/sys-admin/platform-depth/${path}?${query}`;
  const { answer, failure, isBusy, again } = useAnswer(
    `platform-depth/${path}`,
    url,
    async (signal) => parse(await readFigures(url, signal)),
    (reason) => wordsFor(path, reason),
    { keepsLast: true },
  );
  return {
    data: failure === null ? answer : undefined,
    error: failure,
    loading: isBusy,
    refresh: () => void again(),
  };
}

function wordsFor(path: string, reason: unknown): string {
  if (reason instanceof ContractError)
    return `Contract mismatch on /${path} — the payload does not match @veskarune/shared. ${reason.message}. Nothing below is trustworthy until this is fixed; the console refuses to render a guess.`;
  const message =
    reason instanceof HttpFailure
      ? `GET /sys-admin/platform-depth/${path} → ${reason.status}`
      : errText(reason, String(reason));
  return `${message} — this panel is blank rather than showing the previous window's numbers, which would be measured over a window you are no longer looking at. Retry with Refresh.`;
}
