// A quiz that the model wrote is looked at by the model once more, and loses the questions with two right answers.
import { askModel } from '../jobs/ask-model.ts';
import { applyQuizCheck, readQuiz } from '../tasks/quiz-check.ts';
import type { DeviceTaskTools } from './task-tools.ts';

export const QUIZ_PROMPT = 'element/quiz';

const VERDICTS = {
  type: 'array',
  maxItems: 20,
  items: {
    type: 'object',
    properties: { q: { type: 'integer' }, right: { type: 'array', items: { type: 'boolean' }, maxItems: 6 } },
    required: ['q', 'right'],
  },
};

/** Gives the reply as it was when it can't be checked. */
export async function checkedQuiz(
  tools: Pick<DeviceTaskTools, 'manager' | 'pool' | 'prompts'>,
  reply: string,
  { owner, signal }: { owner: number; signal: AbortSignal },
): Promise<string> {
  const quiz = readQuiz(reply);
  if (!quiz) return reply;
  const task = quiz.questions
    .map(({ prompt, choices }, at) => [`${at + 1}. ${prompt}`, ...choices.map((one) => `- ${one}`)].join('\n'))
    .join('\n');
  const system = tools.prompts.build(`${QUIZ_PROMPT}-check`);
  const question = { role: 'edit', key: 'quiz-check', owner, system, task, schema: VERDICTS, signal } as const;
  try {
    const verdicts = await askModel(tools, { ...question, maxTokens: 900, temperature: 0 });
    const checked = applyQuizCheck(quiz, verdicts);
    return checked.dropped > 0 ? JSON.stringify(checked.quiz) : reply;
  } catch (error) {
    if (signal.aborted) throw error;
    return reply;
  }
}
