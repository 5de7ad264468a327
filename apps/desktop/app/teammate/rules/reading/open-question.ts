// What must be settled before a draft can be kept. A rule that sends files by itself says which files, and to whom.
import type { OpenQuestion, RuleDraft, RuleWhat } from './rule-draft.ts';

/** Null when the draft can be kept as it stands. Looks at its lists and words, not at `unsure`. */
export function openQuestion(draft: RuleDraft): OpenQuestion | null {
  const { effect, who, what, dropped = [] } = draft;
  const isAuto = effect === 'auto';
  if (isAuto && (namesNothing(what) || (what.topics.length === 0 && dropped.length > 0))) return 'what';
  if (who.kind === 'people' && (who.ids.length === 0 || who.ids.includes(''))) return 'who';
  if (who.kind === 'firm' && (isAuto || who.ids.includes(''))) return 'who';
  return null;
}

function namesNothing({ topics, folders, kinds, keywords }: RuleWhat): boolean {
  return [topics, folders, kinds, keywords].every((list) => list.length === 0);
}
