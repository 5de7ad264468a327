// "Invoices from Taxes", where no shared folder is called so, or "this invoice": what is meant once the person has picked a folder.
// They have chosen a place, and nothing beyond what they named before.
import { fold } from '#shared/text/fold.ts';
import { kindsIn } from './kinds-in.ts';
import { parseRule } from './parse-rule.ts';
import type { RuleContext, RuleDraft, RuleWhat } from './rule-draft.ts';
import { topicsIn } from './topics-in.ts';
import { languageOf } from './words/languages.ts';

const MOST_WORDS = 3;
const DETERMINER = /^(?:my|our|the)$/i;

/** Of the files in that folder, those that the words are about. */
export function whatIn(folder: string, { words, what }: RuleDraft, context: RuleContext): RuleWhat {
  const said = whatFrom(folder, words, context);
  if (said) return said;
  const text = fold(words);
  return { ...what, topics: topicsIn(text, 'auto'), kinds: kindsIn(text), folders: [...what.folders, folder] };
}

/** What the words say of the files if `folder` is the one that they name; null when they name none, or more than that. */
export function whatFrom(folder: string, words: string, context: RuleContext): RuleWhat | null {
  const said = words.trim().split(/\s+/);
  const { sources } = languageOf(fold(words));
  const from = said.findLastIndex((word) => sources.has(fold(word))) + 1;
  if (from === 0) return null;
  const name = DETERMINER.test(said[from] ?? '') ? from + 1 : from;
  for (let length = 1; length <= MOST_WORDS; length++) {
    const instead = said.toSpliced(name, length, folder).join(' ');
    const [draft, ...others] = parseRule(instead, context).drafts;
    if (!draft || others.length > 0 || draft.effect !== 'auto' || draft.unsure) continue;
    const { folders } = draft.what;
    if (folders.length === 1 && folders[0] === folder) return draft.what;
  }
  return null;
}
