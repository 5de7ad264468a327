// A rule that was said for one person and one folder is kept as a grant: it then stands among what that person gets.

import { TOPIC_KIND } from '#shared/teammate/standing/topics.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { GrantInput } from '../client/types.ts';
import { openQuestion } from '../reading/open-question.ts';
import type { FolderPath, RuleDraft } from '../reading/rule-draft.ts';
import { capFirst } from '../words/word-pieces.ts';
import { kindWord } from './families.ts';

/** The draft reads as one: a single person, nothing but kinds of paper and folders. */
export function wantsFromRow({ effect, who, what }: RuleDraft): boolean {
  const isForOne = who.kind === 'people' && who.ids.length === 1 && who.ids[0] !== '';
  const isPlain = what.kinds.length === 0 && what.keywords.length === 0;
  return effect === 'auto' && isForOne && isPlain && what.topics.every((topic) => TOPIC_KIND.has(topic));
}

/** One for each folder and kind; none when the draft can't be kept so. */
export function grantsFromSaid(draft: RuleDraft, folderPaths: readonly FolderPath[]): GrantInput[] {
  const { who, what, words, dailyCap } = draft;
  if (!wantsFromRow(draft) || who.kind !== 'people' || openQuestion(draft)) return [];
  const folders = what.folders.flatMap((name) => folderPaths.find((folder) => folder.name === name) ?? []);
  const families = what.topics.length > 0 ? what.topics.map((topic) => TOPIC_KIND.get(topic)!) : [null];
  const [userId] = who.ids as [string];
  const [toName] = who.names;
  return folders.flatMap(({ path, name }) =>
    families.map((family) => ({
      folder: path,
      folderName: name,
      to: { kind: 'person', userId } as const,
      ...(toName && { toName }),
      family,
      madeFrom: 'said' as const,
      words,
      ...(dailyCap !== undefined && { dailyCap }),
    })),
  );
}

/** "Ben can get invoices from Taxes without asking". */
export function saidGrantTitle(
  t: Translate,
  locale: string,
  { who, what }: RuleDraft,
  join: (words: string[]) => string,
): string {
  const [name = ''] = 'names' in who ? who.names : [];
  const kinds = what.topics.map((topic) => kindWord(t, TOPIC_KIND.get(topic) ?? '')).filter(Boolean);
  const said = {
    who: firstOf(name) || t('teammate.remember.someone'),
    what: kinds.length > 0 ? join(kinds) : t('teammate.remember.anything'),
  };
  const sentence =
    what.folders.length > 0
      ? t('teammate.remember.canGet', { ...said, folder: join(what.folders) })
      : t('teammate.remember.said.titleNoFolder', said);
  return capFirst(sentence, locale);
}
