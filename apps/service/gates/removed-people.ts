// Who was removed from a workspace. The links and codes that they may still have let them in no more, until somebody there
// invites them or shares something with them anew.
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** What they are told. */
export const REMOVED = 'You were removed from this workspace. Ask somebody there to invite you anew.';

/** Their ids. */
const removed = keptRecord<string[]>('removed-people.json', () => []);

export function wasRemoved(workspace: Workspace, person: string): boolean {
  return removed.of(workspace).includes(person);
}

export function noteRemoved(workspace: Workspace, person: string): void {
  if (wasRemoved(workspace, person)) return;
  removed.of(workspace).push(person);
  removed.keep(workspace);
}

export function noteWelcome(workspace: Workspace, person: string): void {
  const at = removed.of(workspace).indexOf(person);
  if (at === -1) return;
  removed.of(workspace).splice(at, 1);
  removed.keep(workspace);
}
