// Every reader of an ask works on the same tokens: the word as typed, its folded form, and the signs around it.

import { foldText } from '#shared/text/fold.ts';
import type { AskToken } from '../records/ask-token.ts';
import { normalizeAsk } from './normalize.ts';

const WORD_OR_SEPARATOR = /[\p{L}\p{N}][\p{L}\p{N}\p{M}'’.\-/]*|[,;:()]/gu;
/** 5.3., 15. */
const DAY_WITH_DOTS = /^\d{1,2}\.(?:\d{1,2}\.)?$/;
const MARKS = '$€£¥#';
const ROUGH = '~≈';

/** The words of an ask, once its dates are written in one way. */
export function askTokens(text: string | null | undefined): AskToken[] {
  const ask = normalizeAsk((text ?? '').normalize('NFC')).replace(/[\u200c\u200d]/g, '');
  const tokens: AskToken[] = [];
  for (const match of ask.matchAll(WORD_OR_SEPARATOR)) {
    const [word] = match;
    if (/^[,;:()]/.test(word)) {
      const last = tokens.at(-1);
      if (last) last.sep = true;
      continue;
    }
    const raw = word.replace(/[.'’-]+$/, '');
    const token: AskToken = { raw, f: tokenFold(raw) };
    if (DAY_WITH_DOTS.test(word)) token.dot = true;
    const before = ask[match.index - 1] ?? ' ';
    if (MARKS.includes(before)) token.mark = true;
    else if (ROUGH.includes(before)) token.rough = true;
    tokens.push(token);
  }
  return tokens;
}

/** The form of a word that readers of tokens compare. */
export function tokenFold(word: string): string {
  return foldText(word).replace(/[.'’]/g, '');
}
