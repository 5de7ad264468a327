// What people have answered to a quiz as a table for files: a line for each attempt, a column for each question.
import type { ResponseColumn } from '#shared/responses/columns.ts';
import { type AssessmentRead, markedAttemptsOf } from './assessment-read.ts';
import type { ResponseRow } from './pipeline.ts';
import { newestFirst } from './shaped-rows.ts';

/** The questions stand behind the given columns; options are told by their words. */
export function quizTable(
  columns: readonly ResponseColumn[],
  read: AssessmentRead | null,
): { columns: ResponseColumn[]; rows: ResponseRow[] } {
  const questions = new Map<string, ResponseColumn>();
  const attempts = markedAttemptsOf(read);
  const rows = (read?.rows ?? []).map((row, at) => {
    const data = { ...row.data };
    const { maxScore, scorePct } = attempts[at] ?? {};
    if (maxScore !== undefined && maxScore !== data.maxScore)
      Object.assign(data, { maxScore, scaledScore: scorePct === undefined ? '' : scorePct / 100 });
    for (const { questionId, question, userAnswers, answerOptions = [] } of attempts[at]?.responses ?? []) {
      // Two quizzes may each have a "q1", and a question the name of a field.
      const name = JSON.stringify([row.datasetId, questionId]);
      const order = columns.length + questions.size;
      if (!questions.has(name))
        questions.set(name, {
          name,
          label: question,
          type: 'string',
          renderType: 'text',
          order,
          hidden: false,
        });
      const wordsOf = (key: string) => answerOptions.find((option) => option.key === key)?.label ?? key;
      data[name] = userAnswers.map(wordsOf).join(', ');
    }
    return { ...row, data };
  });
  return { columns: [...columns, ...questions.values()], rows: rows.sort(newestFirst) };
}
