// The answers to a question whose options have changed since. They are kept as the keys that the options had then, "B" or
// "A, C", and each key may stand for other words by now.
import type { AnswerOption } from '../page/capture/assessment-entry.ts';

/** The same answers by the keys of `present`. What isn't offered any more goes by its words. */
export function presentAnswers(
  answers: readonly string[],
  own: readonly AnswerOption[] | undefined,
  present: readonly AnswerOption[] | undefined,
): readonly string[] {
  if (!own?.length || !present?.length || own === present) return answers;
  const labelOf = (options: readonly AnswerOption[], key: string) =>
    options.find((option) => option.key === key)?.label;
  const isSame = (key: string) => {
    const label = labelOf(own, key);
    return label === undefined || label === labelOf(present, key);
  };
  if (answers.every(isSame)) return answers;
  return answers
    .map((key) => {
      if (isSame(key)) return key;
      const label = labelOf(own, key)!;
      return present.find((option) => option.label === label)?.key ?? label;
    })
    .sort();
}
