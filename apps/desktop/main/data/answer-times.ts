// When people have answered. What somebody has sent, changed and sent again is one answer in the lists, and counts once.
import { GENERIC_ENTRY_CONTRACT } from '#shared/page/capture/entry-contracts.ts';
import type { DatasetRow } from '#shared/responses/page-forms.ts';

/** Of a dataset's rows, in the order in which they were stored. */
export interface AnswerTimes {
  times: readonly number[];
  /** Without those that were sent to try the form. */
  realTimes: readonly number[];
  /** Of each entry when it was saved last. */
  entryTimes: readonly number[];
  realEntryTimes: readonly number[];
}

export function answerTimes(rows: readonly DatasetRow[]): AnswerTimes {
  const real = rows.filter(({ from }) => !from?.isTest);
  return {
    times: rows.map(({ at }) => at),
    realTimes: real.map(({ at }) => at),
    entryTimes: lastSaves(rows),
    realEntryTimes: lastSaves(real),
  };
}

/** As the list of the answers to a page has them: only where all of it are plain forms, an entry is one row. */
export function listedTimes(
  datasets: readonly (AnswerTimes & { contract: string | null })[],
): Pick<AnswerTimes, 'times' | 'realTimes'> {
  const hasEntries = datasets.every(({ contract }) => contract === GENERIC_ENTRY_CONTRACT);
  return {
    times: datasets.flatMap(({ times, entryTimes }) => (hasEntries ? entryTimes : times)),
    realTimes: datasets.flatMap(({ realTimes, realEntryTimes }) => (hasEntries ? realEntryTimes : realTimes)),
  };
}

/** What all saves of one entry have in common; null for an answer that is saved once. Two people may have been given the same id. */
export function entryKey({ entryId }: DatasetRow['data'], who: string | null = ''): string | null {
  return typeof entryId === 'string' && entryId !== '' ? `${who ?? ''}\n${entryId}` : null;
}

function lastSaves(rows: readonly DatasetRow[]): number[] {
  const entries = new Map<string | number, number>();
  for (const [place, { at, data, from }] of rows.entries()) {
    const key = entryKey(data, from?.userId ?? from?.cookieId) ?? place;
    entries.delete(key);
    entries.set(key, at);
  }
  return [...entries.values()];
}
