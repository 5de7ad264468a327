import type { FindRow } from '#shared/asks/records/find-row.ts';

/**
 * Files that the person chose a while ago, with all that a later answer has told of them: they may have changed since, and what
 * is private in them may have been found only then.
 */
export function asKnownNow(chosen: readonly FindRow[], latest: readonly FindRow[]): FindRow[] {
  const known = new Map(latest.map((row) => [row.ref, row]));
  return chosen.map((row) => {
    const { sensitive, partial, ...now } = known.get(row.ref) ?? row;
    return {
      ...row,
      ...now,
      ...((sensitive ?? row.sensitive) && { sensitive: sensitive ?? row.sensitive! }),
      ...((partial || row.partial) && { partial: true }),
    };
  });
}
