// Of the values that documents have for a question, one is the answer. What must not travel is refused, and what
// identifies a person is masked.

import type { DocRecord, FactPick, PreparedDoc } from '../records/doc-record.ts';
import { sensitiveGate } from '../sensitive/gate.ts';
import { ID_GENRES } from './genres.ts';
import { looseId } from './picks.ts';
import type { Concept } from './value-asks.ts';

export type ValueAnswer =
  | {
      kind: 'value';
      concept: Concept;
      pick: FactPick;
      /** The value must be shown masked. */
      masked: boolean;
      /** At most two, each with another value. */
      alternatives: FactPick[];
    }
  | { kind: 'sensitive'; concept: Concept; rec: DocRecord };

export const MASKED_CONCEPTS: ReadonlySet<Concept> = new Set<Concept>(['account', 'routing', 'ein', 'mst']);
const GATE_FIELDS: Readonly<Partial<Record<Concept, string>>> = {
  routing: 'us.routing',
  account: 'bank.account',
  ein: 'us.ein',
  mst: 'vn.mst',
};
const MOST_ALTERNATIVES = 2;

/** The first value is the answer, and the next two others go with it where they may. */
export function chooseAnswer(
  concept: Concept,
  picks: readonly FactPick[],
  docs: readonly PreparedDoc[],
): ValueAnswer | undefined {
  const distinct = new Map<string, FactPick>();
  for (const pick of picks) {
    const key = pick.date ?? looseId(pick.value);
    if (!distinct.has(key)) distinct.set(key, pick);
  }
  const [pick, ...others] = distinct.values();
  if (!pick) return undefined;
  const isPassport = ({ rec }: FactPick): boolean =>
    concept === 'number' && docs.some((doc) => doc.rec === rec && doc.genres[0] === 'passport');
  const isRefused = (found: FactPick): boolean =>
    refuses(isPassport(found) ? 'passport.number' : GATE_FIELDS[concept], found);
  if (isRefused(pick)) return { kind: 'sensitive', concept, rec: pick.rec };
  const alternatives = others.slice(0, MOST_ALTERNATIVES).filter((other) => !isRefused(other));
  const isPersonal = ({ rec }: FactPick): boolean =>
    docs.some((doc) => doc.rec === rec && doc.genres.some((genre) => ID_GENRES.includes(genre)));
  const masked =
    MASKED_CONCEPTS.has(concept) || (concept === 'number' && [pick, ...alternatives].some(isPersonal));
  return { kind: 'value', concept, pick, masked, alternatives };
}

function refuses(field: string | undefined, { rec, value, line, span, above }: FactPick): boolean {
  return sensitiveGate({
    value,
    fileLabels: rec.sensitive,
    line,
    span,
    ...(field && { field }),
    ...(above !== undefined && { above }),
  });
}
