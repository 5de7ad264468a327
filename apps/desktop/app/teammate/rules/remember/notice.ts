// What is said of files that a grant has sent.

import { formatNumber } from '../../../core/words/figures.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { firstOf } from '../../thread/people/names.ts';
import type { AutoSend, RuleGrant } from '../client/types.ts';
import type { GrantNames } from '../lines/groups.ts';
import { recipientWords, whatWords } from './families.ts';

export interface NoticeSentence {
  lead: string;
  because: string;
}

/**
 * Builds the two sentences shown for one file that a grant has sent: `lead` names the file and who
 * got it, `because` names the grant behind it.
 */
export function noticeSentence(
  t: Translate,
  grant: RuleGrant,
  { title, requester }: Pick<AutoSend, 'title' | 'requester'>,
  names: GrantNames,
): NoticeSentence {
  const { to, family, folderName: folder } = grant;
  // A team grant has no single person in it, so the requester is named. The same happens when
  // `names` doesn't know the grant's person.
  const who = firstOf((to.kind === 'person' && names.person(to.userId)) || requester);
  return {
    lead: t('teammate.remember.notice.lead', { file: title, who }),
    because: t('teammate.remember.notice.because', {
      who: recipientWords(t, grant, names),
      what: whatWords(t, family),
      folder,
    }),
  };
}

/** Of one rule's files. What was taken back doesn't count. */
export function usageLine(t: Translate, locale: string, sent: readonly AutoSend[]): string {
  // `filter` returns a new array, so sorting in place leaves the caller's `sent` alone. Files at
  // 5, 9 and a withdrawn one at 12 give 9, 5.
  const gone = sent.filter(({ state }) => state !== 'withdrawn').sort((a, b) => b.at - a.at);
  const [newest] = gone;
  // Reached for an empty list and also when every file was taken back.
  if (!newest) return t('teammate.remember.notUsed');
  const said = { count: formatNumber(gone.length, locale), file: newest.title };
  // The choice needs the raw length, because `count` is already formatted text.
  return t(gone.length === 1 ? 'teammate.remember.usedOnce' : 'teammate.remember.usedMany', said);
}
