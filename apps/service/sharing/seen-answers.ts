// The one answer to "may this person read these answers?". What a form has collected, and who has booked, is for those who read
// answers where it lies, unless it is for some of them alone. Whatever reads, shows, moves, deletes or hands it out asks here.
import { lastingId, runs, sharingOf } from '../datasets/dataset-people.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isKeptFrom } from './private-folders.ts';
import { isSeen, whoLooks } from './seen-store.ts';
import { isGivenAnswers } from './stored-shares.ts';

/** What a form has collected, with the form's page, or a booking with its folder: each as its workspace knows it. */
export type Collected = { id: string; page: string } | { id: string; folder?: string };

export function readsAnswers(person: string, workspace: Workspace, collected: Collected): boolean {
  const place = placeOf(collected);
  if (!readsAnswersAt(person, workspace, place)) return false;
  const id = 'page' in collected ? lastingId(workspace, collected.id) : collected.id;
  const { accessScope, roles } = sharingOf(workspace, id);
  if (Object.hasOwn(roles, person)) return true;
  return accessScope === 'WORKSPACE'
    ? worksIn(workspace, person) || isGivenAnswers(workspace, place, person)
    : runs(workspace, person);
}

/** The same for whoever has asked. The service's own work reads all. */
export function areAnswersOpen(workspace: Workspace, collected: Collected): boolean {
  const person = whoLooks();
  return (
    person === null ||
    (isSeen(workspace.store, placeOf(collected)) && readsAnswers(person, workspace, collected))
  );
}

function placeOf(collected: Collected): string {
  return 'page' in collected ? collected.page : (collected.folder ?? '');
}

/**
 * Whether a place keeps its answers from somebody who reads others in its workspace: in somebody else's private folder they were
 * given these with it, or they don't. `rel` is a page that collects answers, or a folder with such pages.
 */
export function readsAnswersAt(person: string, workspace: Workspace, rel: string): boolean {
  return !isKeptFrom(person, workspace, rel) || isGivenAnswers(workspace, rel, person);
}

/** Readers of a workspace read no answers. */
export function worksIn({ roles }: Workspace, person: string): boolean {
  return (roles[person] ?? 'VIEWER') !== 'VIEWER';
}
