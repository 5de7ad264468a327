// Phrases are looked for in one text; what is found there belongs to tokens.

import type { AskToken } from '../records/ask-token.ts';

export interface JoinedTokens {
  /** The folded tokens with one space between them. */
  text: string;
  /** The tokens that a stretch touches: the first, and the one after the last. */
  tokensOf: (start: number, end: number) => [from: number, to: number];
  /** Whether a stretch begins and ends with tokens. */
  isWhole: (start: number, end: number) => boolean;
}

export function joinTokens(tokens: readonly AskToken[]): JoinedTokens {
  const starts: number[] = [];
  let text = '';
  for (const { f } of tokens) {
    if (starts.length > 0) text += ' ';
    starts.push(text.length);
    text += f;
  }
  const tokensOf = (start: number, end: number): [number, number] => [
    starts.findLastIndex((offset) => offset <= start),
    starts.findLastIndex((offset) => offset < end) + 1,
  ];
  const isWhole = (start: number, end: number): boolean => {
    const [from, to] = tokensOf(start, end);
    return starts[from] === start && starts[to - 1]! + tokens[to - 1]!.f.length === end;
  };
  return { text, tokensOf, isWhole };
}
