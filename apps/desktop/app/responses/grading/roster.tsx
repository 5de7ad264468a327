// The list of all attempts at the quizzes, as a teacher goes through it. The columns of single questions stay on the screen:
// a printed report leaves them out.
import { Check, X } from 'lucide-react';
import { Fragment, type ReactNode, useState } from 'react';
import {
  isOpinion,
  type QuestionSummary,
  type Roster as RosterAnswers,
  type RosterRow,
} from '#shared/responses/reports.ts';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { Pager } from '../../core/kit/table/pager.tsx';
import { TableScroll } from '../../core/kit/table/table-scroll.tsx';
import { formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pointsOf } from '../reports/kpis.ts';
import { ResultChip } from '../reports/report-kit.tsx';
import type { ResponsesReading } from '../screen/reading.ts';
import { fmtDuration } from './duration.ts';
import { PAGE_SIZE, useListPlace } from './list-place.ts';
import { NeedsReviewToggle } from './needs-review-toggle.tsx';
import type { OpenStudent } from './open-student.ts';
import { ReadFailed } from './read-failed.tsx';
import { ScoreText } from './score-text.tsx';
import { SearchField } from './search-field.tsx';
import { SortHead } from './sort-head.tsx';
import { listIn, useStudentList, wholeCount } from './use-student-list.ts';
import './grading.css';

export interface RosterProps {
  reading: ResponsesReading;
  /**
   * Each becomes a column, headed Q1, Q2 and so on in the order given here.
   */
  questions: readonly QuestionSummary[];
  /** Nothing is read meanwhile. */
  isPaused: boolean;
  /**
   * Gets the person's key and not the row's, because one person can have several attempts in the
   * list.
   */
  onOpenStudent(student: OpenStudent): void;
}

type Grouping = (typeof GROUPINGS)[number];
/**
 * These words serve three ends: they are sent to the service as the grouping, they name the field
 * of a row, and they end the key of the translated label. A new one needs all three.
 */
const GROUPINGS = ['assessmentName', 'passed', 'folderName'] as const;

/**
 * Everything that narrows, sorts or turns the list goes into the place, the place becomes a
 * request, and the answer is drawn as it comes: no row is sorted or filtered here. That leaves
 * grouping, sorting and paging across all attempts to the service, since only one page of them is
 * at hand.
 */
export function Roster({ reading, questions, isPaused, onOpenStudent }: RosterProps): ReactNode {
  const { t, locale } = useTranslation();
  // A change that names no page leads back to the first one, so search, sorting and grouping
  // needn't reset it themselves. Only the pager names a page.
  const [place, setPlace] = useListPlace(reading);
  // Kept apart from the answer, so the toggle still has its number while there is no answer to
  // show.
  const [waiting, setWaiting] = useState(0);
  const { page, sort, dir, search, needsReview, group } = place;
  // Pages count from 0 and hold 50 rows: page 2 asks for offset 100, and a total of 120 makes
  // three pages. The student column is called "name" in the request, which is also the order when
  // no column was chosen. An empty search, no grouping and a filter that is off go out as
  // undefined and not as empty values.
  const { answer, failure, isBusy, again } = useStudentList(reading, {
    tag: 'roster',
    route: 'GET /assessment/roster',
    own: isPaused
      ? null
      : {
          includeTest: reading.filters.includeTest,
          limit: PAGE_SIZE,
          offset: page * PAGE_SIZE,
          sort: sort === null || sort === 'student' ? 'name' : sort,
          dir,
          group: group || undefined,
          q: search || undefined,
          needsReview: needsReview || undefined,
        },
    // The raw answer is brought into shape first, so the count and the rows below can rely on
    // their types.
    read(given) {
      const roster = rosterIn(given);
      setWaiting(roster.needsReviewTotal);
      return roster;
    },
    // Looks only at the rows of the current page; a pending grading on another page doesn't count.
    isWaiting: ({ rows }) => rows.some(({ gradingPending }) => gradingPending),
  });
  // After a failure no rows are drawn even if an earlier answer is still there, so old rows can't
  // pass for the current ones. The line that says nobody is there also requires that nothing
  // failed.
  const rows = failure ? [] : (answer?.rows ?? []);
  // False only for a single page with at most one form. There the quiz column and the groupings by
  // quiz and folder are left out, as there is just one quiz to name.
  const hasQuizzes = reading.facts.forms.length > 1 || reading.scope.type !== 'page';
  const groupings = GROUPINGS.filter((one) => one === 'passed' || hasQuizzes);
  // Spread into each heading, so they all show and change the same sort order.
  const heads = { place, onSort: setPlace };
  // The name decides where a heading row is put: before the first row of the page, and wherever it
  // differs from the row above. The rows must therefore arrive already grouped, or a name would
  // appear more than once. A group that goes on from the previous page gets its heading again.
  const groupName = (row: RosterRow): string => {
    // The cast holds because the select offers just the three groupings and the function is called
    // only while one is chosen. An empty name falls into the group for none.
    if (group !== 'passed') return row[group as 'assessmentName' | 'folderName'] || t('grading.group.none');
    // Null comes first, since it would otherwise count as failed: an attempt without a result
    // forms a third group.
    if (row.passed === null) return t('publish.gradebookNeedsReview');
    return row.passed ? t('publish.assessPassed') : t('publish.assessFailed');
  };
  return (
    <div className="gr-list" aria-busy={isBusy}>
      <div className="gr-bar">
        <SearchField onSearch={(words) => setPlace({ search: words })} />
        <label className="ds-choice">
          {t('grading.groupBy')}
          <select value={group} onChange={({ target }) => setPlace({ group: target.value })}>
            <option value="">{t('grading.group.off')}</option>
            {groupings.map((one: Grouping) => (
              <option key={one} value={one}>
                {t(`grading.group.${one}`)}
              </option>
            ))}
          </select>
        </label>
        <NeedsReviewToggle count={waiting} on={needsReview} onToggle={(on) => setPlace({ needsReview: on })} />
      </div>
      {failure && <ReadFailed onRetry={again} />}
      {!answer && !failure && <Skeleton h={280} r={10} />}
      {rows.length > 0 && (
        <TableScroll>
          <table className="ds-table gr-table">
            <thead>
              <tr>
                <SortHead id="student" label={t('grading.student')} isStudent {...heads} />
                <SortHead id="scorePct" label={t('grading.score')} isNumeric {...heads} />
                <SortHead id="passed" label={t('grading.result')} {...heads} />
                {hasQuizzes && <SortHead id="assessmentName" label={t('grading.quiz')} {...heads} />}
                <SortHead id="durationMs" label={t('grading.time')} isNumeric {...heads} />
                <SortHead id="submittedAt" label={t('grading.submitted')} {...heads} />
                {questions.map((question, at) => (
                  <SortHead
                    key={questionKey(question)}
                    id={`question:${question.datasetId ?? ''}:${question.questionId}`}
                    label={`Q${at + 1}`}
                    tip={question.question}
                    isQuestion
                    {...heads}
                  />
                ))}
              </tr>
            </thead>
            <tbody>
              {rows.map((row, at) => (
                <Fragment key={`${row.datasetId}/${row.rowId}`}>
                  {group && (at === 0 || groupName(rows[at - 1]!) !== groupName(row)) && (
                    <tr className="gr-group">
                      <th scope="rowgroup" colSpan={6 + questions.length}>
                        <span dir="auto">{groupName(row)}</span>
                      </th>
                    </tr>
                  )}
                  <tr>
                    <th scope="row" data-student="">
                      <button
                        type="button"
                        dir="auto"
                        onClick={() => onOpenStudent({ key: row.personKey, name: row.name })}
                      >
                        {row.name}
                      </button>
                    </th>
                    <td data-numeric="" data-strong="">
                      <ScoreText pct={row.scorePct} pending={row.needsReview} waiting={row.gradingPending} />
                      {row.scorePct !== null && row.score !== null && (
                        <small>{pointsOf(row.score, row.maxScore)}</small>
                      )}
                    </td>
                    <td>
                      <ResultChip passed={row.passed} />
                    </td>
                    {hasQuizzes && <td dir="auto">{row.assessmentName}</td>}
                    <td data-numeric="">{fmtDuration(row.durationMs)}</td>
                    <td>{formatDateTime(row.submittedAt, locale)}</td>
                    {questions.map((question) => (
                      <td key={questionKey(question)} data-lx-qcol="">
                        <AnswerMark row={row} question={question} />
                      </td>
                    ))}
                  </tr>
                </Fragment>
              ))}
            </tbody>
          </table>
        </TableScroll>
      )}
      {answer && !failure && rows.length === 0 && <p className="gr-nobody">{t('grading.nobody')}</p>}
      {answer && answer.total > PAGE_SIZE && (
        <Pager
          t={t}
          page={page}
          pages={Math.ceil(answer.total / PAGE_SIZE)}
          onPage={(next) => setPlace({ page: next })}
        />
      )}
    </div>
  );
}

/** Two quizzes may each have a "q1". */
export function questionKey({
  datasetId,
  questionId,
}: Pick<QuestionSummary, 'datasetId' | 'questionId'>): string {
  // As JSON the two parts stay distinct, for example ["d1","q1"] and ["d2","q1"]. A question
  // without a dataset gets an empty first part.
  return JSON.stringify([datasetId ?? '', questionId]);
}

/**
 * A cell has four looks: empty, open, right and wrong. It is empty when the attempt has no answer
 * to this question, belongs to another quiz or gave an opinion.
 */
function AnswerMark({ row, question }: { row: RosterRow; question: QuestionSummary }): ReactNode {
  const { t } = useTranslation();
  // A question that names no dataset takes the row's own, so it fits whichever row is drawn.
  const { questionId, datasetId = row.datasetId } = question;
  // The dataset is compared before the id is looked up, because a "q1" of another quiz would be
  // found just as well. The result is false or undefined when there is nothing to show, and the
  // next line catches both.
  const answer = datasetId === row.datasetId && row.perQuestion.find((one) => one.questionId === questionId);
  // Opinions have to leave here, before the check for null, or one without a verdict would be
  // marked as waiting for review.
  if (!answer || isOpinion(answer)) return null;
  // Compared with null itself: false is a verdict, while null means that there is none yet.
  if (answer.correct === null) {
    return (
      <span
        className="gr-open"
        title={t('publish.gradebookNeedsReview')}
        role="img"
        aria-label={t('publish.gradebookNeedsReview')}
      />
    );
  }
  const label = answer.correct ? t('grading.right') : t('grading.wrong');
  const Icon = answer.correct ? Check : X;
  // The label carries the meaning for those who can't see the icon or its tone.
  return <Icon size={16} role="img" aria-label={label} data-tone={answer.correct ? 'high' : 'low'} />;
}

/**
 * Takes whatever the service sent. A null or missing answer is read as an empty object, so taking
 * its fields apart can't throw, and each field then passes through its own reader, also when it is
 * absent.
 */
export function rosterIn(answer: unknown): RosterAnswers {
  const { rows, total, needsReviewTotal } = (answer ?? {}) as Partial<RosterAnswers>;
  return { rows: listIn(rows), total: wholeCount(total), needsReviewTotal: wholeCount(needsReviewTotal) };
}
