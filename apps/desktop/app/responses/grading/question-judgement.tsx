// One answer to one question as it is marked: what each seat of the panel gave, what they agreed on, and the teacher's own
// marks, which count once they are saved.
import { type ReactNode, useState } from 'react';
import type { AnswerOption } from '#shared/page/capture/assessment-entry.ts';
import type { FailedSeat, GradingCriterion, PanelSeat, TeacherGrade } from '#shared/responses/grading.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { session } from '../../core/session/session.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { filledFromPanel, isFullyMarked, judgementRows, type Marks, shownAnswer } from './marks.ts';
import { ScorePicker } from './score-picker.tsx';
import { seatFailureNote } from './seat-failures.ts';
import { useGradeActions } from './use-grade-actions.ts';
import './question-judgement.css';

export interface JudgedAnswer {
  questionId: string;
  answer: string;
  /**
   * Without options the answer is shown as it was written, commas included.
   */
  answerOptions?: readonly AnswerOption[];
}

/**
 * The whole set of props also goes to useGradeActions, so a change here reaches the saving and the
 * regrading as well.
 */
export interface QuestionJudgementProps {
  question: JudgedAnswer;
  criteria: readonly GradingCriterion[];
  seats: readonly PanelSeat[];
  failedSeats?: readonly FailedSeat[];
  /** A seat is missing, so the panel has given no verdict. */
  partial?: boolean;
  /** What the teacher gave before. */
  given?: TeacherGrade;
  /**
   * An empty one takes away the button that asks the panel again.
   */
  attemptId: string;
  rowId: string;
  /** The account that answered, when it is known. */
  submitter: string | null;
  /** The base of the scope's responses. Without it nothing can be asked of the service. */
  actionsBase?: string;
  /**
   * Without it the teacher's column, the note and all buttons are left out, and the answer can
   * only be read.
   */
  canGrade: boolean;
  /** The grade is saved, or the panel was asked once more. */
  onSaved(): void;
}

/**
 * Treated as unchangeable: a change makes a new object, and saving compares objects to find out
 * whether anything was altered meanwhile.
 */
interface Draft {
  marks: Marks;
  note: string;
  /** What the teacher has seen of an earlier grade. */
  was: TeacherGrade | null;
}

/** What a teacher has written or picked and not saved yet. It is still there when they come back to the answer. */
const drafts = new Map<string, Draft>();

/**
 * The draft lives twice: in the state, which is drawn, and in the map above, which outlasts this
 * component. Edits go through change(), which writes both. A save that succeeds takes the draft
 * out of the map again, unless there were edits while it ran.
 */
export function QuestionJudgement(props: QuestionJudgementProps): ReactNode {
  const { question, criteria, seats, failedSeats = [], partial = false, given, canGrade } = props;
  const { t } = useTranslation();
  const { actionsBase, rowId } = props;
  // The account is part of the key, so one teacher's draft isn't shown to another who signs in on
  // the same page. As JSON the parts can't run into each other.
  const draftKey = JSON.stringify([session.get().user?.id, actionsBase, rowId, question.questionId]);
  // An unsaved draft goes before the grade given earlier. This runs once for each mount: later
  // changes of "given" or of the key don't reset the marks, so another answer needs a mount of its
  // own.
  const [{ marks, note, was }, setDraft] = useState<Draft>(
    () =>
      drafts.get(draftKey) ?? {
        marks: new Map(given?.dims.map(({ name, earned }) => [name, earned])),
        note: given?.note ?? '',
        was: given ?? null,
      },
  );
  const { save, regrade, changed, isSaving, isRegrading, saveMessage, regradeMessage } = useGradeActions(props);
  const failure = seatFailureNote(failedSeats, partial);
  // Filling only ever adds marks, so a larger size means that the button would do something. With
  // nothing marked and panel points of 3 (not a level) and 1, the size goes from 0 to 1.
  const canFill = filledFromPanel(marks, criteria).size > marks.size;
  const mayRegrade = canGrade && Boolean(props.actionsBase && props.attemptId);
  // Writes the map and the state together, so that an unmount right after a keystroke loses
  // nothing.
  const change = (part: Partial<Draft>) => {
    const draft = { marks, note, was, ...part };
    drafts.set(draftKey, draft);
    setDraft(draft);
    changed();
  };
  const saveDraft = async () => {
    // Taken before the wait, to be compared with what the map holds after it. If the object is
    // still the same, nothing was edited in between.
    const sent = drafts.get(draftKey);
    const saved = await save(marks, note, was);
    // A failed save leaves the draft and its marks as they are for another try.
    if (!saved) return;
    // Has to be read again here, since the teacher can go on typing during the save. When the
    // grade that came back is somebody else's, the draft stays too and only learns of that grade,
    // so the next save names it as seen.
    const waiting = drafts.get(draftKey);
    // What was typed meanwhile still waits.
    if (saved.isOwn && waiting === sent) drafts.delete(draftKey);
    else if (waiting) drafts.set(draftKey, { ...waiting, was: saved.grade });
    // Changes the latest state and not the one from before the wait, which would undo what was
    // typed meanwhile.
    setDraft((draft) => ({ ...draft, was: saved.grade }));
  };
  // Null takes the mark away, which blocks saving until there is another; 0 is a mark like the
  // others. The map is copied because the draft in the store still holds the old one.
  const pick = (name: string, points: number | null) => {
    const next = new Map(marks);
    if (points === null) next.delete(name);
    else next.set(name, points);
    change({ marks: next });
  };
  // One button with two possible places: beside the note on failed seats when that note offers a
  // regrade, otherwise among the actions. It never stands in both.
  const again = (
    <Button look="outline" busy={isRegrading} onClick={() => void regrade()}>
      {t('grading.regrade')}
    </Button>
  );
  return (
    <div className="qj">
      <p className="qj-answer" dir="auto">
        {shownAnswer(question.answer, question.answerOptions) || t('grading.noAnswer')}
      </p>
      {failure && (
        <div className="qj-failure" role="note">
          <span>{t(failure.key, { count: failure.count })}</span>
          {failure.canRegrade && mayRegrade && again}
        </div>
      )}
      <table className="qj-marks">
        <thead>
          <tr>
            <th scope="col">{t('grading.criterion')}</th>
            {seats.map((_, at) => (
              <th scope="col" key={at}>
                {t('grading.seat', { n: at + 1 })}
              </th>
            ))}
            <th scope="col">{t('grading.panel')}</th>
            {canGrade && <th scope="col">{t('grading.mine')}</th>}
          </tr>
        </thead>
        <tbody>
          {judgementRows(criteria, seats).map(({ criterion, votes, isSplit }) => {
            const { name, of, earned } = criterion;
            // Only for reading. Votes and marks are matched by the name, which must therefore be
            // unique among the criteria of an answer.
            const wording = criterion.criterion || name;
            return (
              <tr key={name} data-split={isSplit || undefined}>
                <th scope="row">
                  <span dir="auto">{wording}</span>
                  <small>
                    0–{of}
                    {isSplit && ` · ${t('grading.split')}`}
                  </small>
                </th>
                {votes.map((vote, at) => (
                  <td key={at} data-label={t('grading.seat', { n: at + 1 })}>
                    {vote === undefined ? '—' : `${vote}/${of}`}
                  </td>
                ))}
                <td data-label={t('grading.panel')} className="qj-panel">
                  {earned === null ? '—' : `${earned}/${of}`}
                </td>
                {canGrade && (
                  <td className="qj-mine" data-unmarked={!marks.has(name) || undefined}>
                    <ScorePicker
                      criterion={criterion}
                      points={marks.get(name) ?? null}
                      label={t('grading.mineFor', { criterion: wording })}
                      onPick={(points) => pick(name, points)}
                    />
                  </td>
                )}
              </tr>
            );
          })}
        </tbody>
      </table>
      {canGrade && (
        <div className="qj-actions">
          <textarea
            className="ds-field"
            dir="auto"
            rows={2}
            value={note}
            aria-label={t('grading.note')}
            placeholder={t('grading.note')}
            onChange={(event) => change({ note: event.target.value })}
          />
          <Button
            look="primary"
            busy={isSaving}
            disabled={!isFullyMarked(marks, criteria)}
            onClick={() => void saveDraft()}
          >
            {t('grading.save')}
          </Button>
          {canFill && (
            <Button look="outline" onClick={() => change({ marks: filledFromPanel(marks, criteria) })}>
              {t('grading.fill')}
            </Button>
          )}
          {mayRegrade && !failure?.canRegrade && again}
          {saveMessage && <p role={saveMessage.isError ? 'alert' : 'status'}>{saveMessage.text}</p>}
          {saveMessage?.note && <blockquote dir="auto">{saveMessage.note}</blockquote>}
          {regradeMessage && <p role="status">{regradeMessage}</p>}
        </div>
      )}
    </div>
  );
}
