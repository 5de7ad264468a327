// What a teacher wants to know of each question: how many got it right, and what the others thought.
import { NO_ANSWER, type QuestionSummary } from '#shared/responses/reports.ts';

/** Of an answer that stands in a line of the report, in letters. */
const LONGEST_TOLD = 120;

/** Of all attempts together. */
export interface QuestionCounts {
  datasetId?: string;
  questionId: string;
  question: string;
  skills: string[];
  timesAnswered: number;
  graded: number;
  correct: number;
  /** How often an answer was given, and how often it was marked as right or wrong. */
  answers: Map<string, { count: number; correct: number; wrong: number }>;
  options: Map<string, string | null>;
}

export function questionSummary(counts: QuestionCounts): QuestionSummary {
  const { datasetId, questionId, question, skills, timesAnswered, graded, correct } = counts;
  const pctCorrect = percent(correct, graded);
  const answers = [...counts.answers]
    .map(([answer, given]) => ({
      answer,
      count: given.count,
      pct: percent(given.count, timesAnswered),
      correct: given.correct > 0 && given.correct * 2 >= given.count,
    }))
    .sort((a, b) => b.count - a.count);
  // Before somebody has marked an answer, nothing is wrong with it.
  const misconception = answers.find(
    ({ answer, correct }) => !correct && answer !== NO_ANSWER && counts.answers.get(answer)!.wrong > 0,
  )?.answer;
  const options = [...counts.options].flatMap(([key, label]) => (label === null ? [] : [{ key, label }]));
  return {
    ...(datasetId !== undefined && { datasetId }),
    questionId,
    question,
    skills,
    timesAnswered,
    marked: graded,
    pctCorrect,
    difficulty: pctCorrect >= 80 ? 'easy' : pctCorrect >= 50 ? 'medium' : 'hard',
    answers,
    ...(options.length > 0 && { options }),
    topMisconception: misconception === undefined ? null : shortened(misconception),
  };
}

function shortened(answer: string): string {
  const letters = [...answer];
  return letters.length > LONGEST_TOLD ? `${letters.slice(0, LONGEST_TOLD).join('').trimEnd()}…` : answer;
}

/** With one decimal place; nothing for an answer without marks. */
export function scorePctOf({ scaledScore, score, maxScore }: Record<string, unknown>): number | undefined {
  const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
  const oneDecimal = (share: number) => Math.round(share * 1000) / 10;
  if (isNumber(scaledScore)) return oneDecimal(Math.min(1, Math.max(0, scaledScore)));
  return isNumber(score) && isNumber(maxScore) && maxScore > 0 ? oneDecimal(score / maxScore) : undefined;
}

export function percent(part: number, whole: number): number {
  return whole > 0 ? Math.round((part / whole) * 100) : 0;
}
