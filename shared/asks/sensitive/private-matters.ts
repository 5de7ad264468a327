// What people keep to themselves: an illness, a dismissal, debts, a divorce, a benefit, a trial. Any paper may speak of these; beside somebody's
// name, it is about them. Such a hint is far too weak for a label: it only keeps a file from going before anybody has looked at it.

import type { PaperText } from './kinds/paper-text.ts';
import { isEveryday } from './matters/everyday-words.ts';
import { hasBareName, PATIENT, PERSON, SOMEBODY } from './matters/named-people.ts';
import { CLOSE, OFFICIAL, OFFICIAL_ELSEWHERE, SENDERS } from './matters/official-words.ts';
import { JOB_OFFER, MATTERS, MATTERS_ELSEWHERE, MEDICINE, SILENCE } from './matters/private-words.ts';
import { termFinder } from './matters/terms-at.ts';

const isOfficial = termFinder([...OFFICIAL, ...CLOSE].join('|'));
const { work, ...others } = MATTERS;
const isOfWork = termFinder(work);
const isPrivate = termFinder(Object.values(others).join('|'));

const LETTERHEAD = 200;
const LONGEST_LETTER = 6000;
const WITH_PHONE = /^[^\n]*(?:\d[ /()-]{0,3}){7}[^\n]*$/gmu;
/** As far as a name may stand before the matter, and behind it. */
const BEFORE = 300;
const BEHIND = 200;
/** Of a long text, the first ones say enough. */
const MOST_LOOKED_AT = 40;

/** Whether it speaks of such a matter near somebody's name, or asks for silence. */
export function tellsPrivateMatter(paper: PaperText): boolean {
  if (SILENCE.test(paper.folded) || PATIENT.test(paper.text)) return true;
  // A list of what somebody takes has no prices.
  if (paper.amounts.length === 0 && [...paper.folded.matchAll(MEDICINE)].length > 1) return true;
  let left = MOST_LOOKED_AT;
  const isLetter = paper.text.length <= LONGEST_LETTER;
  for (const at of mattersIn(paper)) {
    const around = paper.text.slice(Math.max(0, at - BEFORE), at + BEHIND);
    if (PERSON.test(around) || (isLetter && hasBareName(around))) return true;
    if (--left === 0) return false;
  }
  return isLetter && !JOB_OFFER.test(paper.folded) && isOfficialLetter(paper);
}

/** What a clinic or a court writes to somebody, and what else is decided or found out of people, where nothing everyday is spoken of. */
function isOfficialLetter({ text, folded, words: { starts } }: PaperText): boolean {
  if (SENDERS.test(folded.slice(0, LETTERHEAD)) && SOMEBODY.test(text)) return true;
  return (
    (OFFICIAL_ELSEWHERE.test(folded) || starts.some((at) => isOfficial(folded, at))) &&
    // Whoever is to be called is not whom it is about.
    SOMEBODY.test(text.replace(WITH_PHONE, '')) &&
    !isEveryday(folded, starts)
  );
}

function* mattersIn({ folded, words: { starts } }: PaperText): Generator<number> {
  const isJobOffer = JOB_OFFER.test(folded.slice(0, LONGEST_LETTER));
  for (const at of starts) {
    const isOne = isPrivate(folded, at) || (!isJobOffer && isOfWork(folded, at));
    if (isOne) yield at;
  }
  if (!isJobOffer) for (const { index } of folded.matchAll(MATTERS_ELSEWHERE)) yield index;
}
