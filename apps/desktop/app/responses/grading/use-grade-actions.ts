// Saves a teacher's grade, and asks the panel for a new one. Each happens once at a time.
import { useEffect, useRef, useState } from 'react';
import type {
  GradedMeanwhile,
  GradeRequest,
  RegradeAnswer,
  RegradeRequest,
  TeacherGrade,
} from '#shared/responses/grading.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { askAnswers } from '../screen/ask-answers.ts';
import type { Marks } from './marks.ts';
import type { QuestionJudgementProps } from './question-judgement.tsx';

export interface GradeActions {
  /** Answers the grade that the service has now, the teacher's or another one; null when that isn't known. */
  save(marks: Marks, note: string, was: TeacherGrade | null): Promise<SavedGrade | null>;
  regrade(): Promise<void>;
  /** What was saved is no longer what stands there. */
  changed(): void;
  isSaving: boolean;
  isRegrading: boolean;
  /** With the note of a grade that somebody has saved meanwhile. */
  saveMessage: { text: string; isError: boolean; note?: string } | null;
  regradeMessage: string | null;
}

export interface SavedGrade {
  grade: TeacherGrade | null;
  /**
   * False when the grade is one that somebody else saved meanwhile and the service sent back in
   * place of this one.
   */
  isOwn: boolean;
}

/**
 * A POST that is sent again could act twice, so neither request is retried. Failures are told by
 * the messages of this hook.
 */
const SENT_ONCE = { noRetry: true, silent: true };

export function useGradeActions(props: QuestionJudgementProps): GradeActions {
  const { question, criteria, attemptId, rowId, submitter, actionsBase, canGrade, onSaved } = props;
  const { t } = useTranslation();
  const isShown = useIsShown();
  // Kept in a ref besides the state because it changes at once: two clicks before the next render
  // would both still see isSaving as false.
  const running = useRef({ save: false, regrade: false });
  const [isSaving, setSaving] = useState(false);
  const [isRegrading, setRegrading] = useState(false);
  const [saveMessage, setSaveMessage] = useState<GradeActions['saveMessage']>(null);
  const [regradeMessage, setRegradeMessage] = useState<string | null>(null);
  const hasVotes = props.seats.length > 0;
  // The panel has answered.
  useEffect(() => {
    if (hasVotes) setRegradeMessage(null);
  }, [hasVotes]);
  const about: RegradeRequest = { attemptId, rowId, questionId: question.questionId };

  return {
    isSaving,
    isRegrading,
    saveMessage,
    regradeMessage,
    async save(marks, note, was) {
      // Answers null without a message or a request unless grading is allowed, no other save is
      // running and each criterion has a mark. It asks has(), not the value, so a mark of 0 counts
      // as given.
      if (!canGrade || !actionsBase || running.current.save || !criteria.every(({ name }) => marks.has(name)))
        return null;
      running.current.save = true;
      const fail = (text: string, note?: string): void => {
        setSaveMessage({ text, isError: true, ...(note !== undefined && { note }) });
        // The teacher has gone on in the belief that it is saved.
        if (!isShown()) showToast([submitter, text].filter(Boolean).join(': '), { kind: 'error' });
      };
      setSaving(true);
      setSaveMessage(null);
      // The check above has found a mark for every name, so the 0 merely satisfies the type.
      const dims = criteria.map(({ name }) => ({ name, earned: marks.get(name) ?? 0 }));
      // `was` tells the service which grade the teacher had before them; the one that stands there
      // instead may come back with a 409.
      const grade: GradeRequest = { ...about, submitter, dims, note, was };
      try {
        await accepted(askAnswers(actionsBase, 'POST /grade', {}, { body: grade, ...SENT_ONCE }));
        setSaveMessage({ text: t('grading.saved'), isError: false });
        onSaved();
        return { grade: { dims, note }, isOwn: true };
      } catch (error) {
        // Only a conflict that brings the other grade along is told as such. Any other failure
        // leaves open what the service has now, hence the null.
        const other = gradedMeanwhile(error);
        if (!other) {
          fail(t('publish.gradeSaveFailed'));
          return null;
        }
        // Adds up the other grade for the message: 2 and 3 points on criteria worth 4 and 5 read
        // "5/9".
        const points = other.dims.reduce((sum, { earned }) => sum + earned, 0);
        const most = criteria.reduce((sum, { of }) => sum + of, 0);
        const text = t('grading.gradedMeanwhile', { points: `${points}/${most}` });
        fail(text, other.note);
        return { grade: other, isOwn: false };
      } finally {
        // Released after failures too, or every later save would return at the first check.
        running.current.save = false;
        setSaving(false);
      }
    },
    changed: () => setSaveMessage(null),
    async regrade() {
      // Unlike a save, this can't go without an attemptId. It has its own flag, so a running save
      // doesn't hold it up.
      if (!actionsBase || !attemptId || running.current.regrade) return;
      running.current.regrade = true;
      setRegrading(true);
      setRegradeMessage(null);
      try {
        const answer = await accepted(
          askAnswers(actionsBase, 'POST /assessment/regrade', {}, { body: about, ...SENT_ONCE }),
        );
        // An answer that wasn't JSON arrives as null, has no outcome and is told as queued. The
        // list is read anew whatever the outcome.
        setRegradeMessage(t(outcomeText(answer?.outcome)));
        onSaved();
      } catch {
        setRegradeMessage(t('publish.regradeFailed'));
      } finally {
        running.current.regrade = false;
        setRegrading(false);
      }
    },
  };
}

function gradedMeanwhile(error: unknown): TeacherGrade | null {
  // A 409 without a teacher's grade in its data also ends as null, and so as a plain failed save.
  if (!(error instanceof ApiError) || error.status !== 409) return null;
  return (error.data as GradedMeanwhile | null)?.teacher ?? null;
}

/** The service has done it, whatever it says about that. */
async function accepted<Answer>(request: Promise<Answer>): Promise<Answer | null> {
  try {
    return await request;
  } catch (error) {
    // Only an unreadable body counts as done; every other error goes on to the catch of the
    // caller.
    if (error instanceof ApiError && error.code === 'NOT_JSON') return null;
    throw error;
  }
}

function outcomeText(outcome: RegradeAnswer['outcome']): string {
  if (outcome === 'already-queued') return 'publish.regradeAlready';
  if (outcome === 'nothing-to-do' || outcome === 'no-row') return 'publish.regradeNothing';
  // Anything not named here, undefined included, reads as queued.
  return outcome === 'unavailable' ? 'publish.regradeUnavailable' : 'publish.regradeQueued';
}
