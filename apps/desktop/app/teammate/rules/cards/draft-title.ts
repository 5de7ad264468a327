// The sentence of a card: who gets what, from where.
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { rulesNames } from '../client/rules-names.ts';
import type { StandingRule } from '../client/types.ts';
import type { GrantNames } from '../lines/groups.ts';
import type { RuleDraft } from '../reading/rule-draft.ts';
import { recipientWords, whatWords } from '../remember/families.ts';
import { saidGrantTitle, wantsFromRow } from '../remember/said-grants.ts';
import { ruleTitle, whoPhrase } from '../words/rule-words.ts';
import { capFirst } from '../words/word-pieces.ts';

export function draftTitle(t: Translate, locale: string, draft: RuleDraft): string {
  return wantsFromRow(draft) && draft.what.folders.length > 0
    ? saidGrantTitle(t, locale, draft, (words) => wordList(words, locale))
    : ruleTitle(t, locale, draft, rulesNames().teams);
}

/** While it is open which files a rule sends, it promises none of them. */
export function someTitle(t: Translate, locale: string, { who }: RuleDraft): string {
  const phrase = whoPhrase(t, locale, who, rulesNames().teams);
  return capFirst(t('teammate.w3.ruleux.title.some', { who: phrase }), locale);
}

/** The same of one that is kept. */
export function keptTitle(t: Translate, locale: string, rule: StandingRule, names: GrantNames): string {
  const { grant } = rule;
  if (!grant) return ruleTitle(t, locale, rule, rulesNames().teams);
  const said = { who: recipientWords(t, grant, names), what: whatWords(t, grant.family) };
  return capFirst(t('teammate.remember.canGet', { ...said, folder: grant.folderName }), locale);
}
