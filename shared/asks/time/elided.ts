// French, Italian and Catalan join an article to the word after it: "l'été", "d'avril", "dell'anno".

import { foldText } from '#shared/text/fold.ts';

export const ELIDED = /^(?:[dlnm]|qu|dell|nell|all|dall|sull)['’](\p{L}[\p{L}\p{M}\p{N}'’-]+)$/iu;

/** The folded word after an elided article, or nothing where there is none. */
export function elidedWord(raw: string): string | undefined {
  const word = ELIDED.exec(raw)?.[1];
  return word === undefined ? undefined : foldText(word).replace(/[.'’]/g, '');
}
