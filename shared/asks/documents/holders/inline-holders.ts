// Names that stand behind a label in running text, without a colon: "This certifies that Anna Lee Smith has …".

import { fold } from '#shared/text/fold.ts';
import { HONORIFIC } from './person-tokens.ts';

/** Folded labels, the longer ones first, so that a short one inside them isn't read instead. */
export const INLINE_HOLDER: readonly (readonly string[])[] = (
  'this is to certify that|this certifies that|is hereby granted to|is hereby awarded to|be it known that|presented to|' +
  'awarded to|granted to|conferred upon|certify that|issued to|cardholder name|account holder|policy holder|policyholder|' +
  'insured person|name of insured|name of holder|named insured|patient name|student name|employee name|cardholder|' +
  'card holder|full name|chung nhan ong|chung nhan ba|cap cho ong|cap cho ba|cap cho|ho va ten|ho ten|' +
  'chu tai khoan|chu the|nguoi duoc bao hiem|otorgado a|expedido a|titular|decerne a|titulaire|verliehen an|inhaber|' +
  'patient|student|employee|holder|insured'
)
  .split('|')
  .map((label) => label.split(' '));

const MOST_AHEAD = 6;
const MOST_WORDS = 4;
export const NAME_WORD = /^\p{Lu}[\p{L}\p{M}.'’-]*,?$/u;
/** Words in capitals or at the beginning of a sentence that end a name. */
export const NAME_STOP: ReadonlySet<string> = new Set(
  'has is was was born the of at in on and or for with who having date dob id no number address sex gender member account policy sinh ngay cccd cmnd da la'.split(
    ' ',
  ),
);

export function inlineHolders(line: string): string[] {
  const words = line.slice(0, 2000).normalize('NFC').split(/\s+/).filter(Boolean);
  const plain = words.map(plainWord);
  return words.flatMap((_, at) => {
    const label = INLINE_HOLDER.find(
      (phrase) =>
        phrase.every((word, place) => plain[at + place] === word) && !isPassedOver(words, at, phrase.length),
    );
    const name = label && nameAfter(words, at + label.length);
    return name ? [name] : [];
  });
}

/** With a colon it is a field, which others read; a single word behind another is part of a sentence. */
function isPassedOver(words: readonly string[], at: number, length: number): boolean {
  return /[:：]$/.test(words[at + length - 1]!) || (length === 1 && at > 0 && /^\p{L}+$/u.test(words[at - 1]!));
}

function nameAfter(words: readonly string[], from: number): string | undefined {
  const taken: string[] = [];
  let counted = 0;
  for (const word of words.slice(from, from + MOST_AHEAD)) {
    const plain = plainWord(word);
    if (!NAME_WORD.test(word) || /\d/.test(word)) break;
    if (!HONORIFIC.has(plain)) {
      if (NAME_STOP.has(plain) || counted === MOST_WORDS) break;
      counted++;
    }
    taken.push(word.replace(/,$/, ''));
    if (word.endsWith(',')) break;
  }
  return counted >= 2 ? taken.join(' ') : undefined;
}

/** A word folded, without the signs around it. */
export function plainWord(word: string): string {
  return fold(word).replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');
}
