// Reads the page of answers that the table shows. The old one stays until the next is here.
import { useEffect, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { isWithoutQuizzes, type ResponsesReading } from '../screen/reading.ts';
import type { TableView } from './table-view.ts';
import type { ShownSubmission } from './who.tsx';

export interface RowsRead {
  rows: readonly ShownSubmission[];
  total: number;
  groups: Record<string, number> | null;
  isBusy: boolean;
  hasFailed: boolean;
}

const log = createLogger('analytics');
/**
 * One shared list, so that repeated empty results keep the same identity and don't set off effects
 * that depend on `rows`.
 */
const NO_ROWS: readonly ShownSubmission[] = [];

export function useRows({ ask, filters, facts, version }: ResponsesReading, view: TableView): RowsRead {
  // Pages count from 0: page 2 with 50 rows each asks from offset 100.
  const { page, pageSize, sortBy, sortDir, groupBy } = view;
  const { includeTest } = filters;
  const genericOnly = isWithoutQuizzes(facts, filters.formId) || undefined;
  const [read, setRead] = useState<RowsRead>({
    rows: NO_ROWS,
    total: 0,
    groups: null,
    isBusy: true,
    hasFailed: false,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new version is read anew.
  useEffect(() => {
    const stop = new AbortController();
    const question = {
      includeTest,
      limit: pageSize,
      offset: page * pageSize,
      sortDir,
      sortBy: sortBy ?? undefined,
      groupBy: groupBy ?? undefined,
      genericOnly,
    };
    // Only the busy mark changes, so the rows, total and groups of the last answer stay while the
    // next is read.
    setRead((last) => ({ ...last, isBusy: true }));
    ask('GET /', question, { signal: stop.signal, silent: true })
      .then((answer) => {
        // A reading that was stopped may still come to an end; without this check a slow old page
        // could replace a newer one.
        if (stop.signal.aborted) return;
        const rows = Array.isArray(answer?.submissions) ? answer.submissions : NO_ROWS;
        const total = typeof answer?.total === 'number' ? answer.total : rows.length;
        setRead({ rows, total, groups: answer?.groups ?? null, isBusy: false, hasFailed: false });
      })
      .catch((failure) => {
        if (stop.signal.aborted) return;
        log.warn('[analytics] row page fetch failed', statusOf(failure));
        // The rows are emptied, but `total` and `groups` keep their last values.
        setRead((last) => ({ ...last, rows: NO_ROWS, isBusy: false, hasFailed: true }));
      });
    // Runs before the next question and when the component goes away, so at most one reading may
    // still set the state.
    return () => stop.abort();
  }, [ask, includeTest, genericOnly, page, pageSize, sortBy, sortDir, groupBy, version]);
  return read;
}
