// The answers to plain forms: a table, or cards where it is narrow, with its pages and groups.
import { Table } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { toText } from '#shared/responses/answer-values.ts';
import { SUBMITTED_BY_COL_ID } from '#shared/responses/routes.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyState } from '../../core/kit/figures/figures.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../core/kit/table/pager.tsx';
import { STACK_BELOW_PX } from '../../core/kit/table/table-scroll.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { AnswerCards } from './cards.tsx';
import { columnFacts } from './column-facts.ts';
import { useFreshRows } from './fresh-rows.ts';
import { ResponsesTable, type ShownColumn } from './responses-table.tsx';
import { PAGE_SIZES, useTableView } from './table-view.ts';
import { useNarrowerThan } from './use-narrower-than.ts';
import { useRows } from './use-rows.ts';
import { nameIn } from './who.tsx';

export function AnswersTab({ reading }: { reading: ResponsesReading }): ReactNode {
  const { t, locale } = useTranslation();
  const { view, changeView, filterBy } = useTableView();
  const { ref, isNarrow } = useNarrowerThan<HTMLDivElement>(STACK_BELOW_PX);
  const question = JSON.stringify(reading.filters);
  const page = view.pageOf === question ? view.page : 0;
  const { rows, total, groups, isBusy, hasFailed } = useRows(reading, { ...view, page });
  const { fresh, arm } = useFreshRows(rows);
  const version = useRef(reading.version);
  useEffect(() => {
    if (version.current !== reading.version) arm();
    version.current = reading.version;
  }, [reading.version, arm]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the texts change with the language only.
  const columns = useMemo((): ShownColumn[] => {
    const shown = reading.columns.filter(({ hidden, name }) => !hidden && name !== SUBMITTED_BY_COL_ID);
    return shown.map((field) => ({ field, meta: columnFacts(field, rows, t) }));
  }, [reading.columns, rows, locale]);
  const hasNames = rows.some(nameIn) || reading.columns.some(({ name }) => name === SUBMITTED_BY_COL_ID);

  const { groupBy } = view;
  const valueAt = (at: number): string | null => {
    const data = groupBy === null ? null : rows[at]?.data;
    return data ? toText(Object.hasOwn(data, groupBy!) ? data[groupBy!] : undefined) : null;
  };
  const groupAbove = (at: number): ReactNode => {
    const value = valueAt(at);
    if (value === null || (at > 0 && value === valueAt(at - 1))) return null;
    const count = groups && Object.hasOwn(groups, value) ? groups[value]! : 0;
    return (
      <>
        {value || t('publish.filterBlank')} <span>{formatNumber(count, locale)}</span>
      </>
    );
  };
  const pages = Math.ceil(total / view.pageSize);
  const isLoading = isBusy && rows.length === 0 && !hasFailed;

  return (
    <div ref={ref} className="at-tab" aria-busy={isBusy}>
      {hasFailed && (
        <EmptyState
          art="inbox"
          title={t('answers.failed')}
          action={
            <Button look="outline" onClick={reading.reload}>
              {t('common.retry')}
            </Button>
          }
        >
          {t('answers.failedNote')}
        </EmptyState>
      )}
      {isLoading && <TableSkeleton />}
      {!isLoading && !hasFailed && rows.length === 0 && (
        <EmptyState art="search" title={t('answers.noneMatch')}>
          {t('answers.noneMatchNote')}
        </EmptyState>
      )}
      {rows.length > 0 &&
        (isNarrow ? (
          <AnswerCards
            rows={rows}
            columns={columns.map(({ field, meta }) => ({ ...field, own: field.label, label: meta.label }))}
            hasNames={hasNames}
            fresh={fresh}
            groupAbove={groupAbove}
          />
        ) : (
          <ResponsesTable
            rows={rows}
            columns={columns}
            hasNames={hasNames}
            view={view}
            changeView={changeView}
            filterBy={filterBy}
            fresh={fresh}
            groupAbove={groupAbove}
            names={reading.columns.find(({ name }) => name === SUBMITTED_BY_COL_ID)}
          />
        ))}
      {rows.length > 0 && (
        <footer className="at-foot">
          <label className="ds-choice">
            <Table size={15} aria-hidden="true" />
            <select
              aria-label={t('answers.groupBy')}
              value={groupBy ?? ''}
              onChange={({ target }) => changeView({ groupBy: target.value || null, page: 0 })}
            >
              <option value="">{t('answers.noGroups')}</option>
              {columns.map(({ field, meta }) => (
                <option key={field.name} value={field.name}>
                  {t('answers.groupedBy', { column: meta.label.slice(0, 60) })}
                </option>
              ))}
            </select>
          </label>
          <label className="ds-choice">
            <select
              aria-label={t('answers.pageSize')}
              value={view.pageSize}
              onChange={({ target }) => changeView({ pageSize: Number(target.value), page: 0 })}
            >
              {PAGE_SIZES.map((size) => (
                <option key={size} value={size}>
                  {t('answers.perPage', { count: size })}
                </option>
              ))}
            </select>
          </label>
          <Pager
            page={page}
            pages={pages}
            t={t}
            onPage={(next) => {
              changeView({ page: next, pageOf: question });
              // Reading goes on at the top of the next page.
              if (ref.current && ref.current.getBoundingClientRect().top < 0) ref.current.scrollIntoView();
            }}
            prevTestId="responses-prev"
            nextTestId="responses-next"
          />
        </footer>
      )}
    </div>
  );
}

function TableSkeleton(): ReactNode {
  return (
    <div className="at-waits" aria-hidden="true">
      {['62%', '48%', '70%', '55%', '64%', '40%'].map((width, at) => (
        <Skeleton key={at} w={width} h={14} />
      ))}
    </div>
  );
}
