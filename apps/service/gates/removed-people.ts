// Who was removed from a workspace. The links and codes that they may still have let them in no more, until somebody there
// invites them or shares something with them anew.
import { addressOf, type Person } from '../accounts/people.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** What they are told. */
export const REMOVED = 'You were removed from this workspace. Ask somebody there to invite you anew.';

/** Their ids, each with the address that was theirs: whoever signs up anew with it is the same person. */
const removed = keptRecord<string[]>('removed-people.json', () => []);

type Known = Pick<Person, 'id'> & Partial<Pick<Person, 'email' | 'emailVerified'>>;

export function wasRemoved(workspace: Workspace, person: Known): boolean {
  return removed.of(workspace).some(isAbout(person));
}

export function noteRemoved(workspace: Workspace, person: Known): void {
  if (wasRemoved(workspace, person)) return;
  removed.of(workspace).push([person.id, shownAddress(person)].filter(Boolean).join(' '));
  removed.keep(workspace);
}

export function noteWelcome(workspace: Workspace, person: Known): void {
  const all = removed.of(workspace);
  const left = all.filter((one) => !isAbout(person)(one));
  if (left.length === all.length) return;
  all.splice(0, Infinity, ...left);
  removed.keep(workspace);
}

function isAbout(person: Known): (entry: string) => boolean {
  const address = shownAddress(person);
  return (entry) => {
    const [id, known] = entry.split(' ');
    return id === person.id || (address !== null && known === address);
  };
}

function shownAddress({ email, ...person }: Known): string | null {
  return email ? addressOf({ ...person, email, displayName: '' }) : null;
}
