import type { WholeSet } from '#shared/teammate/records/mine.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { type FileNoun, type MediaGroup, nounOf } from '../../words/file-noun.ts';
import { sizeWords } from '../size-words.ts';

/** What files are called together, of which so many are of each kind. */
export function setNoun(kinds: Readonly<Record<string, number>>): FileNoun {
  const groups = Object.entries(kinds).flatMap(([kind, count]): MediaGroup[] => {
    if (count <= 0) return [];
    return [kind === 'image' || kind === 'video' ? kind : 'file'];
  });
  return nounOf(groups);
}

/** "All 340 photos · 1.2 GB" */
export function setWords(t: Translate, locale: string, { sure, kinds, bytes }: WholeSet): string {
  return `${t(`teammate.w3.summon.all.${setNoun(kinds)}`, { n: sure })} · ${sizeWords(bytes, locale)}`;
}
