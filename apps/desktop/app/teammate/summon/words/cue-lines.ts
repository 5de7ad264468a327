// What the ask named that the best files do or don't show.

import type { CueQuestion } from '#shared/teammate/records/mine.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';

/**
 * `whoVia` alters the kind "who" and no other: "path" gives the words for a folder, any other
 * value those for something said, and without it the plain words stay.
 */
export function cueList(t: Translate, locale: string, kinds: readonly string[], whoVia?: string): string {
  const words = kinds.map((kind) => {
    const via = kind === 'who' && whoVia ? (whoVia === 'path' ? 'whoFolder' : 'whoSaid') : kind;
    return t(`teammate.av.cue.${via}`);
  });
  return wordList(words, locale);
}

export function cueQuestionLines(
  t: Translate,
  locale: string,
  question: CueQuestion,
): { missing: string; met: string | null } {
  if (question.kind === 'which')
    return { missing: t('teammate.av.q.which', { count: String(question.n) }), met: null };
  const { missing, met, said, whoVia } = question;
  // `whoVia` isn't passed here, since it tells how a person was matched, and these kinds weren't.
  const lacking = (kinds: readonly string[]) =>
    t('teammate.av.q.notMatch', { missing: cueList(t, locale, kinds) });
  // Words that weren't said get a sentence of their own, which quotes them. With `missing` as
  // "said" and "who", that sentence comes first and a second one names "who". Without the quote,
  // "said" stays in the common list.
  const isUnsaid = said !== undefined && missing.includes('said');
  const others = missing.filter((kind) => kind !== 'said');
  const unsaid = isUnsaid ? t('teammate.av.q.notSaid', { said }) : '';
  return {
    missing: isUnsaid ? [unsaid, ...(others.length > 0 ? [lacking(others)] : [])].join(' ') : lacking(missing),
    met: met.length > 0 ? t('teammate.av.q.match', { met: cueList(t, locale, met, whoVia) }) : null,
  };
}
