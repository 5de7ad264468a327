import type { AskToken } from '../../records/ask-token.ts';
import {
  MONEY_FAMILIES,
  MONEY_THINGS,
  PAGED,
  PICTURED,
  SIZED_ONLY,
  TIMED,
  type WordSet,
} from '../ask-words.ts';
import { familiesOf, kindsNamed } from '../named-things.ts';

/** What a bare number or "the biggest" can mean in an ask; each is worked out when somebody wants to know. */
export interface KindContext {
  timed: () => boolean;
  paged: () => boolean;
  pictured: () => boolean;
  sizedOnly: () => boolean;
  money: () => boolean;
}

export function kindContext(ask: string, tokens: readonly AskToken[]): KindContext {
  const says = (words: WordSet): boolean => tokens.some(({ f }) => words.has(f));
  const names = (...kinds: Parameters<ReturnType<typeof kindsNamed>['has']>[0][]): boolean =>
    kinds.some((kind) => kindsNamed(ask).has(kind));
  return {
    timed: () => says(TIMED) || names('video', 'audio'),
    // Every paper has pages, whatever its language calls it.
    paged: () => says(PAGED) || names('pdf', 'doc', 'slides') || familiesOf(ask).length > 0,
    pictured: () => says(PICTURED) || names('image'),
    sizedOnly: () => says(SIZED_ONLY),
    money: () => says(MONEY_THINGS) || familiesOf(ask).some(({ family }) => MONEY_FAMILIES.has(family)),
  };
}
