// The panel that marks answers in own words: three seats that go by an answer's length, and don't always agree. Now and then one
// of them fails, until the panel is asked again.
import { type RubricCriterion, rubricCriterionSchema } from '#shared/page/capture/assessment-entry.ts';
import type { AnswerGrading, FailedSeat, GradingCriterion } from '#shared/responses/grading.ts';

/** So long does the panel take. */
export const PANEL_MS = 4000;

export interface OpenAnswer {
  rowId: string;
  text: string;
  criteria: readonly GradingCriterion[];
  /** Whether the panel was asked once more. */
  isAgain: boolean;
}

/** By how many steps each seat is off, or why it gives nothing. */
const SEATS: readonly (readonly (number | string)[])[] = [
  [0, 0, 0],
  [0, -1, 0],
  [0, 0, 0],
  [0, 'error', 0],
  [0, 0, 0],
  [1, 0, 0],
  [0, 'cancelled', 'cancelled'],
];
/** From so many letters on an answer gets that share of the points. */
const SHARES = [
  [70, 1],
  [30, 0.67],
  [10, 0.34],
  [0, 0],
] as const;

export function panelMarks({ rowId, text, criteria, isAgain }: OpenAnswer): AnswerGrading {
  const sum = [...rowId].reduce((all, letter) => all + letter.charCodeAt(0), 0);
  const seated = SEATS[isAgain ? 0 : sum % SEATS.length]!;
  const share = SHARES.find(([letters]) => text.trim().length >= letters)![1];
  const steps = seated.filter((seat) => typeof seat === 'number');
  const failedSeats: FailedSeat[] = seated.flatMap((seat) => (typeof seat === 'string' ? { kind: seat } : []));
  const partial = failedSeats.length > 0;
  const pointsOf = ({ levels, of }: GradingCriterion, step: number): number => {
    // Without levels each whole point is one. Whoever answers says how many there are: they are never listed.
    const top = levels ? levels.length - 1 : of >= 2 ? Math.floor(of) : 1;
    const at = Math.min(top, Math.max(0, Math.round(share * top) + (text.trim() ? step : 0)));
    return levels ? levels[at]! : of >= 2 ? at : at * of;
  };
  const seats = steps.map((step) => ({
    dims: criteria.map((criterion) => ({ name: criterion.name, earned: pointsOf(criterion, step) })),
  }));
  return {
    gradingStatus: 'done',
    seats,
    failedSeats,
    partial,
    criteria: criteria.map((criterion, at) => {
      const votes = seats.map(({ dims }) => dims[at]!.earned).sort((a, b) => a - b);
      return { ...criterion, earned: partial ? null : votes[1]! };
    }),
  };
}

/** Without a rubric there is one criterion, worth the question's points. */
export function criteriaOf(rubric: unknown, question: string, maxScore: number): GradingCriterion[] {
  const read = rubricCriterionSchema.array().min(1).safeParse(rubric);
  if (!read.success) return [{ name: 'answer', criterion: question, of: maxScore, earned: null }];
  return read.data.map(({ name, criterion, scoreLevels }: RubricCriterion) => {
    const levels = scoreLevels.map(({ score }) => score).sort((a, b) => a - b);
    return { name, criterion, of: levels.at(-1)!, earned: null, levels };
  });
}
