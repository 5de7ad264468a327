import type { ReactNode } from 'react';
import type { TextParameters, Translate } from '../../../core/words/translate.ts';

export interface SaidProps {
  t: Translate;
  /** The sentence's key, and which of its gaps the words fill. */
  text: string;
  gap: string;
  words: string;
  more?: TextParameters;
}

/** No text has it. */
const MARK = '\u0001';

/** A sentence with somebody's words in it, which stand out. Each piece reads in its own direction. */
export function Said({ t, text, gap, words, more }: SaidProps): ReactNode {
  const [before = '', ...after] = t(text, { ...more, [gap]: MARK }).split(MARK);
  return (
    <>
      <span dir="auto">{before}</span>
      <b dir="auto">{words}</b>
      <span dir="auto">{after.join(words)}</span>
    </>
  );
}
