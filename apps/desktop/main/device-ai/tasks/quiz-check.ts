// A model writes questions with two right answers. Another pass says of each choice whether it is right, and what is
// ambiguous goes, as long as enough is left.

export interface WrittenQuiz {
  /**
   * Only these three fields are checked by readQuiz; the entries of `choices` stay unknown.
   */
  questions: { prompt: string; choices: unknown[]; answer: string }[];
  [field: string]: unknown;
}

/**
 * Not a floor for the quiz as written: a quiz of two questions is still read, but none can be
 * dropped from it.
 */
const LEAST_QUESTIONS = 3;

/** Null when it isn't one. */
export function readQuiz(reply: string): WrittenQuiz | null {
  const quiz = between(reply, '{', '}') as WrittenQuiz | null;
  if (!Array.isArray(quiz?.questions) || quiz.questions.length === 0) return null;
  const isWhole = quiz.questions.every(
    (one) => typeof one?.prompt === 'string' && Array.isArray(one.choices) && typeof one.answer === 'string',
  );
  return isWhole ? quiz : null;
}

export function applyQuizCheck(quiz: WrittenQuiz, reply: string): { quiz: WrittenQuiz; dropped: number } {
  const verdicts = between(reply, '[', ']');
  if (!Array.isArray(verdicts)) return { quiz, dropped: 0 };
  const { questions } = quiz;
  // Verdicts count questions from 1, so a `q` of 0, one past the end or one that is no number
  // finds no question and is passed over. The set holds the question objects themselves, so two
  // verdicts on one question count once.
  const ambiguous = new Set(
    verdicts.flatMap((verdict: { q?: unknown; right?: unknown } | null) => {
      const question = questions[Number(verdict?.q) - 1];
      const right = verdict?.right;
      // A list of another length can't be matched to the choices.
      const isMeant = question && Array.isArray(right) && right.length === question.choices.length;
      return isMeant && right.filter((one) => one === true).length >= 2 ? question : [];
    }),
  );
  const dropped = ambiguous.size;
  // A quarter at most, but at least one: 7 questions allow 1, 8 allow 2. Beyond that the whole
  // check is ignored, not applied in part.
  const most = Math.max(1, Math.floor(questions.length / 4));
  if (dropped === 0 || dropped > most || questions.length - dropped < LEAST_QUESTIONS)
    return { quiz, dropped: 0 };
  return { quiz: { ...quiz, questions: questions.filter((one) => !ambiguous.has(one)) }, dropped };
}

function between(reply: string, open: string, close: string): unknown {
  try {
    // Words around the JSON are cut off. Without either bracket the slice is empty, JSON.parse
    // throws and the answer is null.
    return JSON.parse(reply.slice(reply.indexOf(open), reply.lastIndexOf(close) + 1));
  } catch {
    return null;
  }
}
