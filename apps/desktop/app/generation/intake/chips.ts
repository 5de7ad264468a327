// The chips of a question, and which questions still want an answer.
import type { IntakeAnswers, IntakeQuestion } from '#shared/service/intake.ts';
import { VIDEO_LENGTH_QID, VIDEO_TYPE_QID } from '#shared/service/video-questions.ts';
import { OTHER_ID } from '../../create/intake/answers.ts';
import { recordFlowAction } from '../../create/run-log/run-log.ts';

/** "Something else": the person types their own answer. */
export const OTHER_OPTION_ID = OTHER_ID;
/** All options at once, where there are enough of them. */
export const ALL_OPTION_ID = '__all__';
export const ALL_OPTION_MIN_CHOICES = 3;
/** Whether a presentation is written from the request or from what is attached. */
export const PRESENTATION_CONTENT_MODE_QID = 'content-mode';
/** Whether the page collects answers. */
export const COLLECT_RESPONSES_QID = 'collect-responses';

/** They have only the answers that are listed. */
const CLOSED: Record<string, readonly string[]> = {
  video: [VIDEO_TYPE_QID, VIDEO_LENGTH_QID],
  audio: ['voices', 'gender', 'tone'],
};

export interface ChipModel {
  chips: { id: string; label: string; isPicked: boolean }[];
  /** Answers what the person has said then. */
  toggle(chipId: string): IntakeAnswers;
}

export interface ChipLabels {
  all: string;
  other: string;
}

export const NO_ANSWERS: IntakeAnswers = {
  answers: {},
  multiAnswers: {},
  otherAnswers: {},
  freeAnswers: {},
  features: {},
  widgets: {},
};

export function picksOf({ id, multiSelect }: IntakeQuestion, given: IntakeAnswers): readonly string[] {
  const single = given.answers[id];
  return multiSelect ? (given.multiAnswers[id] ?? []) : single ? [single] : [];
}

export function chipModel(
  question: IntakeQuestion,
  given: IntakeAnswers,
  labels: ChipLabels,
  outputKind = '',
): ChipModel {
  const { id, label, multiSelect = false, options } = question;
  const picks = picksOf(question, given);
  const areAllPicked = options.every((option) => picks.includes(option.id));
  const offersAll = multiSelect && options.length >= ALL_OPTION_MIN_CHOICES;
  const isOpen =
    options.length > 0 &&
    ![PRESENTATION_CONTENT_MODE_QID, COLLECT_RESPONSES_QID, ...(CLOSED[outputKind] ?? [])].includes(id);
  const chips = [
    ...options.map((option) => ({ ...option, isPicked: picks.includes(option.id) })),
    ...(offersAll ? [{ id: ALL_OPTION_ID, label: labels.all, isPicked: areAllPicked }] : []),
    ...(isOpen
      ? [{ id: OTHER_OPTION_ID, label: labels.other, isPicked: picks.includes(OTHER_OPTION_ID) }]
      : []),
  ].map((chip) => ({ id: chip.id, label: chip.label, isPicked: chip.isPicked }));

  return {
    chips,
    toggle(chipId) {
      const isAll = chipId === ALL_OPTION_ID;
      const chip = chips.find((one) => one.id === chipId);
      const on = isAll ? !areAllPicked : !picks.includes(chipId);
      const recorded = { qid: id, question: label, option: chipId, label: chip?.label ?? chipId };
      recordFlowAction('chip_toggle', { ...recorded, on, multi: multiSelect });
      if (!multiSelect) return { ...given, answers: { ...given.answers, [id]: chipId } };
      const other = picks.filter((pick) => pick === OTHER_OPTION_ID);
      const all = areAllPicked ? other : [...options.map((option) => option.id), ...other];
      const one = on ? [...picks, chipId] : picks.filter((pick) => pick !== chipId);
      return { ...given, multiAnswers: { ...given.multiAnswers, [id]: isAll ? all : one } };
    },
  };
}

export function isAnswered(question: IntakeQuestion, given: IntakeAnswers): boolean {
  const picks = picksOf(question, given);
  const isTyped = (texts: Record<string, string>) => Boolean(texts[question.id]?.trim());
  return (
    picks.some((pick) => pick !== OTHER_OPTION_ID) ||
    (picks.includes(OTHER_OPTION_ID) && isTyped(given.otherAnswers)) ||
    isTyped(given.freeAnswers)
  );
}

/** Its id, or null when nothing is missing. */
export function firstUnansweredRequired(
  questions: readonly IntakeQuestion[],
  given: IntakeAnswers,
): string | null {
  return questions.find((question) => question.required && !isAnswered(question, given))?.id ?? null;
}
