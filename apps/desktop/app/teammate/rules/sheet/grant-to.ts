import type { StandingRule } from '../client/types.ts';

/** The rule is a grant of this person's own. */
export function isGrantTo({ grant }: StandingRule, personId: string): boolean {
  return grant?.to.kind === 'person' && grant.to.userId === personId;
}
