// Writes rules as the computer keeps them: by ids and paths, within its limits.
import type { EngineScope, NewEngineRule, RuleSource } from '#shared/teammate/standing/engine-records.ts';
import { expandTopics } from '#shared/teammate/standing/topics.ts';
import { normaliseDraft } from '../reading/normalise.ts';
import type { RuleDraft, RuleWho } from '../reading/rule-draft.ts';
import { KIND_TO_ENGINE } from './kinds.ts';
import type { NameBook } from './name-book.ts';

/**
 * Topics are widened by `expandTopics` and folder names become paths through the book, while a
 * file kind without an entry in `KIND_TO_ENGINE` passes unchanged.
 */
export function ruleToEngine(given: RuleDraft, source: RuleSource, book: NameBook): NewEngineRule {
  // Everything below is taken from the normalised draft; reading `given` again would bring back
  // what normalising has changed.
  const { effect, words, who, what, dailyCap } = normaliseDraft(given);
  // A daily cap is written only with 'auto'; for another effect the key is absent, not undefined.
  return {
    effect,
    words,
    topics: expandTopics(what.topics),
    families: [],
    folders: what.folders.map(book.folderPath),
    fileTypes: what.kinds.map((kind) => KIND_TO_ENGINE[kind] ?? kind),
    keywords: [...what.keywords],
    ...whoToEngine(who),
    source,
    ...(effect === 'auto' && dailyCap !== undefined && { dailyCap }),
  };
}

/**
 * The ids of people stand both in the scope and in `people`, those of firms in the scope alone.
 */
export function whoToEngine(who: RuleWho): { scope: EngineScope; people: string[] } {
  switch (who.kind) {
    case 'anyone':
    case 'team':
      return { scope: { kind: who.kind }, people: [] };
    case 'people':
      return { scope: { kind: 'people', ids: [...who.ids] }, people: [...who.ids] };
    case 'firm':
      return { scope: { kind: 'firms', ids: [...who.ids] }, people: [] };
  }
}
