// Anybody can send answers to questions that a quiz doesn't have. Thousands of them would fill its teacher's screen, and no file could
// hold a column for each.

/** No quiz asks more. */
export const MOST_QUESTIONS = 500;

interface Attempt {
  datasetId: string;
  responses: { questionId: string }[];
}

/**
 * Leaves out what goes beyond the most questions of a quiz. Those that its page names stay first, and then those that were answered
 * most often. `pages`: the text of each quiz's page.
 */
export function keepAskedQuestions(attempts: readonly Attempt[], pages: ReadonlyMap<string, string>): void {
  for (const [quiz, own] of Map.groupBy(attempts, ({ datasetId }) => datasetId)) {
    const times = new Map<string, number>();
    for (const { responses } of own)
      for (const { questionId } of responses) times.set(questionId, (times.get(questionId) ?? 0) + 1);
    if (times.size <= MOST_QUESTIONS) continue;
    const named = new Set(pages.get(quiz)?.match(/[\w-]+/g));
    const kept = [...times]
      .sort(([a, often], [b, seldom]) => Number(named.has(b)) - Number(named.has(a)) || seldom - often)
      .slice(0, MOST_QUESTIONS);
    const ids = new Set(kept.map(([id]) => id));
    for (const attempt of own)
      attempt.responses = attempt.responses.filter(({ questionId }) => ids.has(questionId));
  }
}
