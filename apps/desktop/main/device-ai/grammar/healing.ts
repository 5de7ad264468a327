// A model reads whole words as one token each. Handed half a word, it would go on as if that were one: so the half word
// is taken back, and its letters become the beginning that the model has to write.

export interface HealingPlan {
  prefill: string;
  /** What the model's own text begins with. */
  literal: string;
}

export function planHealing(prefill: string, partialWord: string): HealingPlan | undefined {
  if (!partialWord) return undefined;
  const whole = prefill.endsWith(partialWord) ? prefill : prefill + partialWord;
  const head = whole.slice(0, -partialWord.length);
  const space = /[ \t\u00a0]*$/.exec(head)![0];
  return { prefill: head.slice(0, head.length - space.length), literal: space + partialWord };
}
