// What people keep to themselves: an illness, a dismissal, debts, a divorce, a benefit, a trial. Any paper may speak of these; beside somebody's
// name, it is about them. Such a hint is far too weak for a label: it only keeps a file from going before anybody has looked at it.

import type { PaperText } from './kinds/paper-text.ts';
import { isEveryday } from './matters/everyday-words.ts';
import { hasBareName, PATIENT, PERSON, SOMEBODY, speaksOfSomebody } from './matters/named-people.ts';
import { JOB_OFFER, MATTERS, MATTERS_ELSEWHERE, MEDICINE, SENDERS, SILENCE } from './matters/private-words.ts';
import { termFinder } from './matters/terms-at.ts';

const { work, ...others } = MATTERS;
const isOfWork = termFinder(work);
const isPrivate = termFinder(Object.values(others).join('|'));

const LETTERHEAD = 200;
const LONGEST_LETTER = 6000;
/** A price list, a rota and a table have none. */
const SENTENCE = /\p{L}{2}[.!?…](?:\s|$)|[。！？।؟]/u;
/** As far as a name may stand before the matter, and behind it. */
const BEFORE = 300;
const BEHIND = 200;
/** Of a long text, the first ones say enough. */
const MOST_LOOKED_AT = 40;

/**
 * Whether it speaks of such a matter near somebody's name, asks for silence, or speaks of somebody and of no everyday work. `isOfThings`: it is an invoice
 * or the like.
 */
export function tellsPrivateMatter(paper: PaperText, isOfThings: boolean): boolean {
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
  if (!isLetter || JOB_OFFER.test(paper.folded)) return false;
  return isFromOffice(paper) || (!isOfThings && isOnlyAboutSomebody(paper));
}

/** What a clinic or a court writes to somebody. */
function isFromOffice({ text, folded }: PaperText): boolean {
  return SENDERS.test(folded.slice(0, LETTERHEAD)) && SOMEBODY.test(text);
}

/**
 * There is no end to what befalls people, and no list of it. What they send each other at work is about fewer things: a letter or a note that speaks of
 * somebody goes by itself only if one of these is in it.
 */
function isOnlyAboutSomebody(paper: PaperText): boolean {
  const { text, folded, words } = paper;
  return SENTENCE.test(text) && !isEveryday(folded, words.starts) && speaksOfSomebody(paper);
}

function* mattersIn({ folded, words: { starts } }: PaperText): Generator<number> {
  const isJobOffer = JOB_OFFER.test(folded.slice(0, LONGEST_LETTER));
  for (const at of starts) {
    const isOne = isPrivate(folded, at) || (!isJobOffer && isOfWork(folded, at));
    if (isOne) yield at;
  }
  if (!isJobOffer) for (const { index } of folded.matchAll(MATTERS_ELSEWHERE)) yield index;
}
