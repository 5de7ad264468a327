// What would happen to a found file if somebody asked for it.
import type { TryHit } from '#shared/teammate/records/tried-search.ts';

export interface VerdictLine {
  key: string;
  params?: Record<string, string>;
}

/** `person` is null where anybody of the team is meant. */
export function verdictLine(
  { verdict, skipWhy, audience }: Pick<TryHit, 'verdict' | 'skipWhy' | 'audience'>,
  person: string | null,
  team: string,
): VerdictLine {
  const say = (key: string, params?: Record<string, string>) => ({
    key: `teammate.try.verdict.${key}`,
    ...(params && { params }),
  });
  const name = person ?? team;
  const kind = person === null ? 'Team' : 'Person';
  if (verdict === 'send' || verdict === 'offer') return say(`${verdict}${kind}`, { name });
  if (skipWhy === 'other-team') return say('otherTeam', { team });
  if (person === null && typeof audience === 'number') {
    return audience === 1 ? say('onlyOne') : say('onlySome', { count: String(audience) });
  }
  return say('notPerson', { name });
}
