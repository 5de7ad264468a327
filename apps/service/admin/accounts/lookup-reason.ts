import type { Person } from '../../accounts/people.ts';
import type { Audit } from '../audit.ts';

/** Why somebody of the staff has last looked up one of these people; null when they haven't. */
export function lookupReason(audit: Audit, by: Person, people: readonly string[]): string | null {
  const lookups = people.flatMap(
    (id) => audit.of(id).find((entry) => entry.did === 'lookup' && entry.by === by.id) ?? [],
  );
  return lookups.sort((a, b) => b.at.localeCompare(a.at))[0]?.why ?? null;
}
