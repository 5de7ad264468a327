// Who has answered a quiz. Most people only type a name, so the name is who they are.

import type { AssessmentPerson } from '#shared/responses/reports.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { searchedName } from '#shared/text/searched-name.ts';

export interface AttemptRow {
  name: string;
  submitter: string;
  attemptId: string;
  rowId: string;
}

const clean = (text: unknown) => oneLine(String(text ?? ''));

/**
 * A typed name comes before the account, so "Ada" and "ada" share the key name:ada whatever
 * accounts they used. The prefixes keep a name from meeting an equal account or attempt id.
 */
export function assessmentPersonKey({ name, submitter, attemptId, rowId }: Partial<AttemptRow>): string {
  const own = clean(name).toLowerCase();
  if (own && own !== 'anonymous') return `name:${own}`;
  if (submitter?.trim()) return `acct:${submitter.trim()}`;
  // The attempt's id is preferred to the row's; with neither, all such nameless rows fall together
  // under "anon".
  const id = (attemptId || rowId || '').trim();
  return id ? `anon:${id}` : 'anon';
}

export function peopleFromRead(
  attempts: readonly Partial<AttemptRow>[],
  { q = '', limit }: { q?: string; limit?: number } = {},
): { people: AssessmentPerson[]; total: number } {
  const people = new Map<string, AssessmentPerson>();
  for (const attempt of attempts) {
    const key = assessmentPersonKey(attempt);
    const known = people.get(key);
    // The entry keeps the name as first spelled; later spellings with the same key just add to its
    // count.
    if (known) known.attempts++;
    else people.set(key, { key, name: clean(attempt.name) || 'Anonymous', attempts: 1 });
  }
  const wanted = searchedName(clean(q));
  const found = [...people.values()]
    .sort((a, b) => a.name.localeCompare(b.name, undefined, { sensitivity: 'base' }))
    .filter(({ name }) => searchedName(name).includes(wanted));
  // Missing or 0 becomes 50, -3 becomes 1 and 1000 becomes 500, while total still counts everybody
  // found.
  const most = Math.min(500, Math.max(1, Number(limit) || 50));
  return { people: found.slice(0, most), total: found.length };
}
