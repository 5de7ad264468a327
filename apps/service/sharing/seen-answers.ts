// Which answers somebody who works in a workspace reads: those to the forms that they see. In somebody else's private folder they
// were given these with it, or they don't.
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isKeptFrom } from './private-folders.ts';
import { isSeen, whoLooks } from './seen-store.ts';
import { isGivenAnswers } from './stored-shares.ts';

/** `rel` is a page that collects answers, or a folder with such pages. */
export function readsAnswersAt(person: string, workspace: Workspace, rel: string): boolean {
  return !isKeptFrom(person, workspace, rel) || isGivenAnswers(workspace, rel, person);
}

/** The same for whoever has asked. The service's own work reads all. */
export function areAnswersSeen(workspace: Workspace, rel: string): boolean {
  const person = whoLooks();
  return isSeen(workspace.store, rel) && (person === null || readsAnswersAt(person, workspace, rel));
}
