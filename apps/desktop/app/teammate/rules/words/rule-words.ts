// A rule as a sentence that a tired person understands: who gets what, from where.
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { RuleDraft, RuleWhat, RuleWho } from '../reading/rule-draft.ts';
import { anyOf, capFirst } from './word-pieces.ts';

type Said = Pick<RuleDraft, 'effect' | 'who' | 'what'>;

const MOST_TEAMS_NAMED = 2;

/** All that the rule names, one beside the other. */
export function whatPhrase(t: Translate, locale: string, { what }: Pick<RuleDraft, 'what'>): string {
  const { topics, folders, kinds, keywords } = what;
  const phrases = [
    ...topics.map((topic) => t(`teammate.w3.ruleux.what.${topic}`)),
    ...folders.map((folder) => t('teammate.w3.ruleux.what.folder', { folder })),
    ...kinds.map((kind) => kindWord(t, kind)),
    ...keywords.map((word) => t('teammate.w3.ruleux.what.keyword', { word })),
  ];
  return phrases.length > 0 ? wordList(phrases, locale) : t('teammate.w3.ruleux.what.anything');
}

/** What a rule covers, in a row: "invoices, only in Taxes". */
export function coveredPhrase(t: Translate, locale: string, draft: Pick<Said, 'effect' | 'what'>): string {
  const { named, narrowing } = agreed(draft);
  return narrowed(t, locale, whatPhrase(t, locale, { what: named }), narrowing);
}

const LISTS = ['topics', 'kinds', 'keywords', 'folders'] as const;
const NOTHING: RuleWhat = { topics: [], folders: [], kinds: [], keywords: [] };

/** A rule that sends covers only what all of its lists agree on: each but the first one narrows. */
function agreed({ effect, what }: Pick<Said, 'effect' | 'what'>): { named: RuleWhat; narrowing: RuleWhat } {
  const first = LISTS.find((name) => what[name].length > 0);
  if (effect !== 'auto' || !first) return { named: what, narrowing: NOTHING };
  return { named: { ...NOTHING, [first]: what[first] }, narrowing: { ...what, [first]: [] } };
}

function narrowed(
  t: Translate,
  locale: string,
  phrase: string,
  { kinds, keywords, folders }: RuleWhat,
): string {
  const only = (name: string, what: string, words: string[]): string =>
    words.length > 0 ? t(`teammate.w3.ruleux.only.${name}`, { what, words: anyOf(words, locale) }) : what;
  const titles = keywords.map((word) => t('teammate.w3.ruleux.only.word', { word }));
  const ofKind = only(
    'kinds',
    phrase,
    kinds.map((kind) => kindWord(t, kind)),
  );
  return only('folders', only('keywords', ofKind, titles), folders);
}

export function whoPhrase(t: Translate, locale: string, who: RuleWho, teams: readonly string[] = []): string {
  switch (who.kind) {
    case 'anyone':
      return t('teammate.w3.ruleux.who.anyone');
    case 'team':
      if (teams.length > MOST_TEAMS_NAMED)
        return t('teammate.w3.ruleux.who.teamsMany', { count: String(teams.length) });
      return teams.length > 0 ? wordList(teams, locale) : t('teammate.w3.ruleux.who.team');
    case 'people':
      return wordList(
        // Whoever isn't known here is someone.
        who.names.map((name) => firstOf(name) || t('teammate.remember.someone')),
        locale,
      );
    case 'firm':
      return who.names.length > 0 ? wordList(who.names, locale) : t('teammate.w3.ruleux.who.firms');
  }
}

/** Begins with a small letter where its first word does. */
export function titleRaw(t: Translate, locale: string, draft: Said, teams: readonly string[] = []): string {
  const { effect, who } = draft;
  const { named, narrowing } = agreed(draft);
  const parameters = { who: whoPhrase(t, locale, who, teams), what: whatPhrase(t, locale, { what: named }) };
  if (effect === 'auto') return narrowed(t, locale, t('teammate.w3.ruleux.title.auto', parameters), narrowing);
  return t(`teammate.w3.ruleux.title.${effect}.${who.kind === 'anyone' ? 'anyone' : 'who'}`, parameters);
}

/** The title of a rule's card. `teams`: of the person. */
export function ruleTitle(t: Translate, locale: string, draft: Said, teams: readonly string[] = []): string {
  return capFirst(titleRaw(t, locale, draft, teams), locale);
}

function kindWord(t: Translate, kind: string): string {
  return t(`teammate.w3.ruleux.what.kind.${kind}`, { defaultValue: kind });
}
