// What came of adding a folder to those that others can ask for.
import type { FolderRule } from '../records/folder-rule.ts';
import { admitsTeam, isShared } from './rule-tests.ts';

export type AddOutcome = 'not-shared' | 'added' | 'already' | 'widened';

/** For a team, where one is given. */
export function addOutcome(
  before: FolderRule | null | undefined,
  after: FolderRule | null | undefined,
  teamId?: string | null,
): AddOutcome {
  const reaches = (rule: FolderRule | null | undefined): boolean =>
    Boolean(rule) && (teamId ? admitsTeam(rule!, teamId) : isShared(rule!));
  if (!reaches(after)) return 'not-shared';
  if (after!.addResult) return after!.addResult as AddOutcome;
  if (!before) return 'added';
  return reaches(before) ? 'already' : 'widened';
}
