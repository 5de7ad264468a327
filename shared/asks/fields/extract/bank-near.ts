// An account number is a bank's where a bank is spoken of near it.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { firstMatch } from '../../text/all-matches.ts';
import { BANK_RE, BANK_WORDS, bankOf } from '../banks.ts';
import type { FieldLine } from './blocks.ts';

export interface BankNear {
  near: boolean;
  bank?: string;
}

export { BANK_RE as BANK_NAME_RE };
export const BANK_WORD_RE = phraseRe(BANK_WORDS, 'u');
/** A line that introduces the details of a bank. */
export const BANK_LABEL_LINE =
  /^\s{0,8}(?:bank(?: name| details| information| account)?|beneficiary bank|name of bank|payment (?:details|instructions)|wire (?:instructions|details)|ngan hang|tai ngan hang|thong tin (?:tai khoan|chuyen khoan|ngan hang)|swift|iban|routing|aba|account holder|direct deposit)(?!\p{L})/u;

const NEIGHBOURS = 2;
const REACH = 6;
/** How far into a line a bank's name may begin that stands for the line. */
const AT_START = 4;

export function bankNear(lines: readonly FieldLine[], line: number): BankNear {
  const own = fold(lines[line]!.text);
  const bank = bankOf(own, lines[line]!.text);
  if (bank) return { near: true, bank };
  let near = BANK_WORD_RE.test(own);
  for (const at of around(line, NEIGHBOURS, lines.length)) {
    const folded = fold(lines[at]!.text);
    if (!BANK_LABEL_LINE.test(folded) && !leadingBank(lines[at]!)) continue;
    near = true;
    const named = bankOf(folded, lines[at]!.text);
    if (named) return { near, bank: named };
  }
  if (!near) return { near };
  for (const at of around(line, REACH, lines.length)) {
    const leading = leadingBank(lines[at]!);
    if (leading) return { near, bank: leading };
  }
  return { near };
}

function leadingBank({ text }: FieldLine): string | undefined {
  const folded = fold(text);
  const match = firstMatch(BANK_RE, folded);
  return match && match.index <= AT_START ? bankOf(folded, text) : undefined;
}

/** The lines next to one, the nearest first. */
function around(line: number, reach: number, count: number): number[] {
  return Array.from({ length: reach }, (_, away) => [line - away - 1, line + away + 1])
    .flat()
    .filter((at) => at >= 0 && at < count);
}
