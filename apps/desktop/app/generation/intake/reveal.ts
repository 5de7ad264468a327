// Questions come up word by word, each with its chips before the next begins.

export interface RevealedQuestion {
  label: string;
  options: number;
}

export interface RevealUnit {
  question: number;
  what: 'word' | 'chip';
}

export interface Revealed {
  visibleQuestions: number;
  /** Of each question. */
  words: number[];
  /**
   * Same order and length as `words`: index 0 is the first question.
   */
  chips: number[];
  done: boolean;
}

/**
 * One unit is one step, and the order of the list is the order of appearance.
 */
export function revealUnits(questions: readonly RevealedQuestion[]): RevealUnit[] {
  return questions.flatMap(({ label, options }, question) => [
    ...wordsOf(label).map((): RevealUnit => ({ question, what: 'word' })),
    ...Array.from({ length: options }, (): RevealUnit => ({ question, what: 'chip' })),
  ]);
}

/**
 * A negative step shows nothing, and one past the end shows everything. With labels of two and one
 * words and 2 and 1 options, step 5 gives words [2, 1] and chips [2, 0].
 */
export function revealAt(questions: readonly RevealedQuestion[], step: number): Revealed {
  const units = revealUnits(questions);
  const shown = units.slice(0, Math.max(0, step));
  const count = (what: RevealUnit['what']): number[] =>
    questions.map(
      (_, question) => shown.filter((unit) => unit.question === question && unit.what === what).length,
    );
  return {
    visibleQuestions: (shown.at(-1)?.question ?? -1) + 1,
    words: count('word'),
    chips: count('chip'),
    done: step >= units.length,
  };
}

/**
 * Dropping empty pieces keeps outer spaces from costing a step.
 */
export function wordsOf(label: string): string[] {
  return label.split(/\s+/).filter(Boolean);
}
