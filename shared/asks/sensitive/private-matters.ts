// What people keep to themselves: an illness, a dismissal, debts, a divorce, a benefit, a trial. Any paper may speak of these; beside somebody's
// name, it is about them. Such a hint is far too weak for a label: it only keeps a file from going before anybody has looked at it.

import type { Column } from './columns.ts';
import type { PaperText } from './kinds/paper-text.ts';
import { everydayShare } from './matters/everyday-words.ts';
import { isForAnybody } from './matters/for-anybody.ts';
import { hasBareName, PATIENT, PERSON, SOMEBODY, speaksOfSomebody } from './matters/named-people.ts';
import { personalShare } from './matters/personal-words.ts';
import { JOB_OFFER, MATTERS, MATTERS_ELSEWHERE, MEDICINE, SENDERS, SILENCE } from './matters/private-words.ts';
import { termFinder } from './matters/terms-at.ts';

const { work, ...others } = MATTERS;
const isOfWork = termFinder(work);
const isPrivate = termFinder(Object.values(others).join('|'));

export interface LookedAt {
  columns?: readonly Column[];
  /** It is surely an invoice, a lease or another paper that speaks of things, whoever else is named in it. */
  isOfThings?: boolean;
  /** The file's name. */
  name?: string;
}

const LETTERHEAD = 200;
const LONGEST_LETTER = 6000;
const SENTENCE = /\p{L}{2}[.!?…](?:\s|$)|[。！？।؟]/u;
/** As far as a name may stand before the matter, and behind it. */
const BEFORE = 300;
const BEHIND = 200;
/** Of a long text, the first ones say enough. */
const MOST_LOOKED_AT = 40;

/** Words for each letter. Two sentences about work have one everyday word, */
const LEAST_EVERYDAY = 0.007;
/** and those about somebody one more small word that means a person than everyday ones. */
const MOST_PERSONAL = 0.01;
/** Over some pages, chance counts for less: manuals and contracts stay below a tenth of this. */
const MOST_PERSONAL_IN_PAGES = 0.003;

/** Whether it speaks of such a matter near somebody's name, asks for silence, or speaks more of somebody than of everyday work. */
export function tellsPrivateMatter(paper: PaperText, lookedAt: LookedAt): boolean {
  if (SILENCE.test(paper.folded) || PATIENT.test(paper.text)) return true;
  // A list of what somebody takes has no prices.
  if (paper.amounts.length === 0 && [...paper.folded.matchAll(MEDICINE)].length > 1) return true;
  const isLetter = paper.text.length <= LONGEST_LETTER;
  for (const at of mattersIn(paper).take(MOST_LOOKED_AT)) {
    const around = paper.text.slice(Math.max(0, at - BEFORE), at + BEHIND);
    if (PERSON.test(around) || (isLetter && hasBareName(around))) return true;
  }
  if (isJobOffer(paper)) return false;
  return (isLetter && isFromOffice(paper)) || isAboutSomebody(paper, lookedAt);
}

function isJobOffer({ folded }: PaperText): boolean {
  return JOB_OFFER.test(folded.slice(0, LONGEST_LETTER));
}

/** What a clinic or a court writes to somebody. */
function isFromOffice({ text, folded }: PaperText): boolean {
  return SENDERS.test(folded.slice(0, LETTERHEAD)) && SOMEBODY.test(text);
}

/**
 * There is no end to what befalls people, and no list of it. What they send each other at work is about fewer things: a paper that speaks of somebody goes
 * by itself only if it is written for many, or says enough of these. One such word says little: doctors write of football, too.
 */
function isAboutSomebody(paper: PaperText, { columns = [], isOfThings, name = '' }: LookedAt): boolean {
  const { text } = paper;
  // A table says it at the head of its columns.
  const isTable = columns.length > 0 && !SENTENCE.test(text);
  if (isTable || isForAnybody(name, text)) return false;
  const everyday = everydayShare(paper);
  const personal = personalShare(paper);
  if (text.length > LONGEST_LETTER) return personal - everyday >= MOST_PERSONAL_IN_PAGES;
  if (personal - everyday >= MOST_PERSONAL) return true;
  return !isOfThings && everyday < LEAST_EVERYDAY && speaksOfSomebody(paper, personal > 0);
}

function* mattersIn(paper: PaperText): Generator<number> {
  const { folded, words } = paper;
  const isOffer = isJobOffer(paper);
  for (const at of words.starts) if (isPrivate(folded, at) || (!isOffer && isOfWork(folded, at))) yield at;
  if (!isOffer) for (const { index } of folded.matchAll(MATTERS_ELSEWHERE)) yield index;
}
