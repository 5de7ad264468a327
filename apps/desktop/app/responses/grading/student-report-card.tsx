// One student's attempts, the newest first, with every answer. What was written in own words is marked right here.

import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import {
  isOpinion,
  type QuestionSummary,
  type RosterAnswer,
  type RosterRow,
} from '#shared/responses/reports.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { StatusPill } from '../../core/kit/figures/status-pill.tsx';
import { formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { pointsOf } from '../reports/kpis.ts';
import { ResultChip } from '../reports/report-kit.tsx';
import { fmtDuration } from './duration.ts';
import { shownAnswer } from './marks.ts';
import { QuestionJudgement } from './question-judgement.tsx';
import { ScoreText } from './score-text.tsx';
import './grading.css';

export interface StudentReportCardProps {
  person: { name: string; attempts: readonly RosterRow[] };
  questionsById: ReadonlyMap<string, QuestionSummary>;
  onBack(): void;
  /**
   * Without it the card is for reading only: canGrade becomes false, there is no actionsBase, and
   * onSaved does nothing.
   */
  grading?: GradingAccess;
}

export interface GradingAccess {
  actionsBase: string;
  canGrade(row: RosterRow): boolean;
  onSaved(): void;
}

/**
 * What is left in `more`, questionsById and grading, goes on to each attempt as it came.
 */
export function StudentReportCard({ person, onBack, ...more }: StudentReportCardProps): ReactNode {
  const { t } = useTranslation();
  const back = useRef<HTMLButtonElement>(null);
  // Opening the card puts the focus on the way back, so that keyboard users start inside it. The
  // empty dependency list matters: a list read anew while the teacher types a note must not pull
  // the focus away.
  useEffect(() => back.current?.focus(), []);
  const count = person.attempts.length;
  // Sorts a copy, since the attempts are the caller's and readonly. Those without a readable date
  // count as 0 and end up last; equal times keep the order they came in.
  const attempts = person.attempts.toSorted((a, b) => timeOf(b) - timeOf(a));
  return (
    <section className="gr-card" aria-label={person.name}>
      <header>
        <Button ref={back} onClick={onBack}>
          <ArrowLeft size={16} aria-hidden="true" />
          {t('publish.allStudents')}
        </Button>
        <h2 dir="auto">{person.name}</h2>
        {count > 0 && (
          <span>{count === 1 ? t('publish.assessmentsN_one') : t('publish.assessmentsN', { count })}</span>
        )}
      </header>
      <div className="gr-attempts">
        {attempts.map((row) => (
          <Attempt key={`${row.datasetId}/${row.rowId}`} row={row} {...more} />
        ))}
      </div>
    </section>
  );
}

type AttemptProps = Pick<StudentReportCardProps, 'grading' | 'questionsById'> & { row: RosterRow };

function Attempt({ row, grading, questionsById }: AttemptProps): ReactNode {
  const { t, locale } = useTranslation();
  // The small line joins only the parts that are there. The score is compared with null, so 0
  // points still count as a score, whereas a duration of 0 is dropped like a missing one.
  const { score, maxScore, scorePct } = row;
  return (
    <article className="gr-attempt">
      <header>
        <h3 dir="auto">{row.assessmentName || t('grading.quiz')}</h3>
        {row.passed !== null && <ResultChip passed={row.passed} />}
        <strong>
          <ScoreText pct={scorePct} pending={row.needsReview} waiting={row.gradingPending} />
        </strong>
        <small>
          {[
            score !== null && scorePct !== null && pointsOf(score, maxScore),
            row.submittedAt && formatDateTime(row.submittedAt, locale),
            row.durationMs && fmtDuration(row.durationMs),
          ]
            .filter(Boolean)
            .join(' · ')}
        </small>
      </header>
      <ol>
        {row.perQuestion.map((answer) => (
          <li key={answer.questionId}>
            <Answered answer={answer} row={row} grading={grading} questionsById={questionsById} />
          </li>
        ))}
      </ol>
    </article>
  );
}

function Answered({ answer, row, grading, questionsById }: AttemptProps & { answer: RosterAnswer }): ReactNode {
  const { t } = useTranslation();
  // Missing seats, failures and the partial flag get empty defaults, but criteria doesn't: whether
  // it is there decides below between the judgement with its marks and the plain text of the
  // answer.
  const { questionId, correct, criteria, seats = [], failedSeats = [], partial = false } = answer;
  // Must be built just as questionKey builds the keys of the map. The dataset is part of it, so
  // that equal question ids in two datasets stay apart. A miss is no failure: the text then comes
  // from the answer, or is the bare id.
  const known = questionsById.get(JSON.stringify([row.datasetId, questionId]));
  const isPending = answer.gradingStatus === 'pending';
  // Without a verdict the tone tells who is awaited: none while the AI is still grading, 'warn'
  // once it is up to the teacher. So correct null with 'pending' gives a plain pill, and null with
  // any other status a warning.
  const tone = correct === null ? (isPending ? undefined : 'warn') : correct ? 'good' : 'danger';
  // Null, not an empty text, so that the ?? in the pill goes on to the words for an undecided
  // answer. Opinions get no pill at all.
  const verdict = correct === null ? null : correct ? t('grading.right') : t('grading.wrong');
  return (
    <>
      <p className="gr-question">
        <span dir="auto">{answer.question || known?.question || questionId}</span>
        {!isOpinion(answer) && (
          <StatusPill tone={tone}>
            {verdict ?? (isPending ? t('publish.gradebookGrading') : t('publish.gradebookNeedsReview'))}
          </StatusPill>
        )}
      </p>
      {criteria ? (
        <QuestionJudgement
          key={`${row.rowId} ${questionId}`}
          question={answer}
          criteria={criteria}
          seats={seats}
          failedSeats={failedSeats}
          partial={partial}
          given={answer.teacher}
          attemptId={row.attemptId}
          rowId={row.rowId}
          submitter={row.submitter}
          actionsBase={grading?.actionsBase}
          canGrade={grading?.canGrade(row) ?? false}
          onSaved={() => grading?.onSaved()}
        />
      ) : (
        <p className="gr-answer" dir="auto">
          {shownAnswer(answer.answer, answer.answerOptions) || t('grading.noAnswer')}
        </p>
      )}
    </>
  );
}

/** Without a date it counts as the oldest. */
function timeOf({ submittedAt }: RosterRow): number {
  // Date.parse gives NaN for a missing or unreadable date, and NaN in the comparison would leave
  // the sort without a dependable order.
  return Date.parse(submittedAt) || 0;
}
