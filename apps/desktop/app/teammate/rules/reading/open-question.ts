// What must be settled before a draft can be kept. A rule that sends files by itself says which files, and to whom.
import { readsLimited, saysLimit } from './limits.ts';
import { normaliseDraft } from './normalise.ts';
import type { OpenQuestion, RuleDraft, RuleWhat } from './rule-draft.ts';

const WORDS_MAX = 500;

/** Null when the draft can be kept as it stands. Looks at its lists and words, not at `unsure`. */
export function openQuestion(given: RuleDraft): OpenQuestion | null {
  const draft = normaliseDraft(given);
  const question = quickQuestion(draft);
  return question ?? (draft.effect === 'auto' && readsLimited(draft) ? 'limit' : null);
}

/** The same of a normalised draft, but for limits that only the reader of asks knows. */
export function quickQuestion(draft: RuleDraft): OpenQuestion | null {
  const { effect, who, what, dropped = [], words } = draft;
  const isAuto = effect === 'auto';
  if (isAuto && (namesNothing(what) || (what.topics.length === 0 && dropped.length > 0))) return 'what';
  if (who.kind === 'people' && (who.ids.length === 0 || who.ids.includes(''))) return 'who';
  if (who.kind === 'firm' && (isAuto || who.ids.includes(''))) return 'who';
  return isAuto && (words.length > WORDS_MAX || saysLimit(draft)) ? 'limit' : null;
}

export function namesNothing({ topics, folders, kinds, keywords }: RuleWhat): boolean {
  return [topics, folders, kinds, keywords].every((list) => list.length === 0);
}
