// What an ask names, kept for the readers that all ask for it.

import { matchFamilies } from '../families/match-families.ts';
import type { FamilyHit } from '../records/family-hit.ts';
import { genericKinds } from '../request/generic-words.ts';
import type { ParserKind } from '../request/kind-tables.ts';
import { Lru } from '../text/lru.ts';
import { LOCALES } from '../words/lexicons.ts';

const FAMILIES = new Lru<string, readonly FamilyHit[]>(500);
const KINDS = new Lru<string, ReadonlySet<ParserKind>>(500);

/** The kinds of paper that an ask names. */
export function familiesOf(ask: string): readonly FamilyHit[] {
  let hits = FAMILIES.get(ask);
  if (!hits) FAMILIES.set(ask, (hits = matchFamilies(ask)));
  return hits;
}

/** The kinds of file that it names, in any language. */
export function kindsNamed(ask: string): ReadonlySet<ParserKind> {
  let kinds = KINDS.get(ask);
  if (!kinds) KINDS.set(ask, (kinds = new Set(genericKinds(ask, LOCALES).map(({ kind }) => kind))));
  return kinds;
}
