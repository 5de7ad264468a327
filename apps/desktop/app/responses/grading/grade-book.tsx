// The grade book: a line for each student, a column for each quiz, and what they have on average.
import { type ReactNode, useEffect, useRef } from 'react';
import type { GradebookView } from '#shared/responses/reports.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../core/kit/table/pager.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { type ColumnPrefs, inPreferredOrder } from './column-prefs.ts';
import { type ListPlace, PAGE_SIZE } from './list-place.ts';
import type { OpenStudent } from './open-student.ts';
import { ReadFailed } from './read-failed.tsx';
import { ScoreText } from './score-text.tsx';
import { SortHead } from './sort-head.tsx';
import { listIn, useStudentList, wholeCount } from './use-student-list.ts';
import './grading.css';

/**
 * Place and prefs are held by the parent. Sorting, paging and choosing columns go out through
 * callbacks and come back as props.
 */
export interface GradeBookProps {
  reading: ResponsesReading;
  place: ListPlace;
  onPlace(change: Partial<ListPlace>): void;
  prefs: ColumnPrefs;
  /** Nothing is read meanwhile. */
  isPaused: boolean;
  /** How many students wait for their teacher. */
  onNeedsReviewTotal(total: number): void;
  /**
   * Gets all columns of the answer, the hidden ones too and in the answer's own order, so that a
   * chooser can offer them.
   */
  onColumns?(columns: GradebookView['columns']): void;
  onOpenStudent(student: OpenStudent): void;
}

/**
 * Reads one page of students and draws it. Search, sorting and the review filter are sent along
 * with the request, so the rows are shown in the order in which they arrive; only the order and
 * hiding of columns are settled here.
 */
export function GradeBook(props: GradeBookProps): ReactNode {
  const { reading, place, onPlace, prefs, isPaused, onOpenStudent } = props;
  const { t } = useTranslation();
  // Pages count from 0: page 2 skips twice PAGE_SIZE students. An empty search and an unset review
  // filter are passed as undefined, and without a chosen sort the list goes by name.
  const { page, sort, dir, search, needsReview } = place;
  const { answer, failure, isBusy, again } = useStudentList(reading, {
    tag: 'gradebook',
    route: 'GET /gradebook',
    own: isPaused
      ? null
      : {
          includeTest: reading.filters.includeTest,
          limit: PAGE_SIZE,
          offset: page * PAGE_SIZE,
          sort: sort ?? 'name',
          dir,
          q: search || undefined,
          needsReview: needsReview || undefined,
        },
    read: gradebookIn,
    // True as soon as a single cell on this page waits on AI, in hidden columns too, since the
    // whole answer is looked at.
    isWaiting: ({ students }) =>
      students.some(({ cells }) => Object.values(cells).some(({ waitsOnAi }) => waitsOnAi)),
  });
  // Holds the newest props for the effect below. With the callbacks as its dependencies, the
  // effect would run again each time the parent passed new functions, and could set off a circle
  // of renders.
  const told = useRef(props);
  told.current = props;
  useEffect(() => {
    // There is nothing to tell before the first answer. After that the parent hears of each new
    // answer once, with the callbacks of the latest render.
    if (!answer) return;
    told.current.onNeedsReviewTotal(answer.needsReviewTotal);
    told.current.onColumns?.(answer.columns);
  }, [answer]);

  // Only a missing answer gives way to the skeleton or the failure. When a later read fails, the
  // table stays and the notice with its retry appears above it.
  if (!answer) return failure ? <ReadFailed onRetry={again} /> : <Skeleton h={280} r={10} />;
  // Heads and cells both run over this one list, which keeps them in line. Columns that the order
  // doesn't know come after those that it does.
  const columns = inPreferredOrder(answer.columns, prefs).filter(({ id }) => !prefs.hidden.includes(id));
  // Shared by the sortable heads, so that they see the same place and report to the same callback.
  const heads = { place, onSort: onPlace };
  return (
    <div className="gr-list" aria-busy={isBusy}>
      {failure && <ReadFailed onRetry={again} />}
      <TableScroll>
        <table className="ds-table gr-table">
          <thead>
            <tr>
              <SortHead id="name" label={t('grading.student')} isStudent {...heads} />
              {columns.map(({ id, label, group }) => (
                <SortHead
                  key={id}
                  id={id}
                  isNumeric={true}
                  tip={group ? `${group} — ${label}` : label}
                  label={
                    <>
                      {group && <small>{group}</small>}
                      {label}
                    </>
                  }
                  {...heads}
                />
              ))}
              <SortHead id="average" label={t('grading.average')} isNumeric {...heads} />
              <SortHead id="missing" label={t('grading.missing')} isNumeric {...heads} />
            </tr>
          </thead>
          <tbody>
            {answer.students.map(({ key, name, cells, averagePct, missing }) => (
              <tr key={key}>
                <th scope="row" data-student="">
                  <button type="button" dir="auto" onClick={() => onOpenStudent({ key, name })}>
                    {name}
                  </button>
                </th>
                {columns.map(({ id }) => {
                  // Asks for an own property, so an id such as "constructor" can't bring up
                  // something inherited. A student without an entry for this quiz gets an empty
                  // cell.
                  const cell = Object.hasOwn(cells, id) ? cells[id] : undefined;
                  return (
                    <td key={id} data-numeric="">
                      {cell && (
                        <ScoreText pct={cell.scorePct} pending={cell.needsReview} waiting={cell.waitsOnAi} />
                      )}
                    </td>
                  );
                })}
                <td data-numeric="" data-strong="">
                  <ScoreText pct={averagePct} />
                </td>
                <td data-numeric="">{missing || ''}</td>
              </tr>
            ))}
          </tbody>
        </table>
      </TableScroll>
      {answer.students.length === 0 && <p className="gr-nobody">{t('grading.nobody')}</p>}
      {answer.total > PAGE_SIZE && (
        <Pager
          t={t}
          page={page}
          pages={Math.ceil(answer.total / PAGE_SIZE)}
          onPage={(next) => onPlace({ page: next })}
        />
      )}
    </div>
  );
}

/**
 * Makes a view out of an answer of unknown shape. Null or undefined counts as an empty object, and
 * each part goes through its own helper. The cast tells only the compiler something, and the
 * columns and students inside the lists aren't looked into here.
 */
function gradebookIn(answer: unknown): GradebookView {
  const { columns, students, total, needsReviewTotal } = (answer ?? {}) as Partial<GradebookView>;
  return {
    columns: listIn(columns),
    students: listIn(students),
    total: wholeCount(total),
    needsReviewTotal: wholeCount(needsReviewTotal),
  };
}
