// One answer with its marks side by side: what each seat of the panel gave, what they agreed on, and what the teacher gives.
import type { AnswerOption } from '#shared/page/capture/assessment-entry.ts';
import type { GradingCriterion, PanelSeat } from '#shared/responses/grading.ts';

/** By the criteria's names. */
export type Marks = ReadonlyMap<string, number>;

export interface JudgementRow {
  criterion: GradingCriterion;
  /** One for each seat; a seat may have none. */
  votes: (number | undefined)[];
  isSplit: boolean;
}

/** The answer "A, c" with what those choices say; other answers as they are. */
export function shownAnswer(answer: string, options: readonly AnswerOption[] = []): string {
  if (!answer || options.length === 0) return answer;
  const labels = new Map(options.map(({ key, label }) => [key.trim().toLowerCase(), label]));
  const parts = answer.split(',').map((part) => part.trim());
  return parts
    .filter(Boolean)
    .map((part) => [part, labels.get(part.toLowerCase())].filter(Boolean).join(' — '))
    .join(' · ');
}

export function judgementRows(
  criteria: readonly GradingCriterion[],
  seats: readonly PanelSeat[],
): JudgementRow[] {
  return criteria.map((criterion) => {
    const votes = seats.map(
      ({ dims }) => dims.find(({ name }) => name === criterion.name)?.earned ?? undefined,
    );
    const given = votes.filter((vote) => vote !== undefined);
    return { criterion, votes, isSplit: given.some((vote) => vote !== given[0]) };
  });
}

/** Takes over what the panel agreed on wherever there is no mark yet and those points may be given. */
export function filledFromPanel(marks: Marks, criteria: readonly GradingCriterion[]): Marks {
  const filled = new Map(marks);
  for (const criterion of criteria) {
    const { name, earned } = criterion;
    const levels = levelsOf(criterion);
    if (filled.has(name) || earned === null || (levels && !levels.includes(earned))) continue;
    filled.set(name, earned);
  }
  return filled;
}

export function isFullyMarked(marks: Marks, criteria: readonly GradingCriterion[]): boolean {
  return criteria.length > 0 && criteria.every(({ name }) => marks.has(name));
}

const MOST_BUTTONS = 10;

/** What may be picked for a criterion, the least first; null when there are too many points to show each. */
export function scoreChoices(criterion: GradingCriterion): number[] | null {
  const levels = levelsOf(criterion);
  if (levels) return [...new Set(levels)].sort((a, b) => a - b);
  const { of } = criterion;
  if (!Number.isInteger(of) || of < 1 || of > MOST_BUTTONS) return null;
  return Array.from({ length: of + 1 }, (_, points) => points);
}

function levelsOf({ levels = [] }: GradingCriterion): number[] | null {
  const given = levels.filter((level) => Number.isFinite(level));
  return given.length > 0 ? given : null;
}
