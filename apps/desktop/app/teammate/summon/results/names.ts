/*
 * Puts a list of first names into one phrase. `namesKey` chooses the case by the list, and the
 * switch fills the matching sentence with its names; a single name comes back as it is, without
 * the translator.
 */
import type { Translate } from '../../../core/words/translate.ts';
import { namesKey } from '../people/names-key.ts';

/** A list of first names in words. */
export function names(t: Translate, list: readonly string[]): string {
  const named = namesKey(list);
  switch (named.key) {
    case 'one':
      return named.a;
    case 'two':
      return t('teammate.w3.summon.names.two', { a: named.a, b: named.b });
    case 'three':
      return t('teammate.w3.summon.names.three', { a: named.a, b: named.b, c: named.c });
    case 'more':
      return t('teammate.w3.summon.names.more', { a: named.a, b: named.b, n: String(named.n) });
  }
}
