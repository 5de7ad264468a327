// What in a workspace isn't for everybody who may read around it: the files of somebody's chats, private folders, and the
// lists of who has booked. Whatever judges a person's right to a path asks here.
import { DATA_FOLDER, isInside, leafOf } from '#shared/files/drive-path.ts';
import { placeBeforeTrash } from '#shared/files/trash-wrapper.ts';
import { findInside } from '../../desktop/main/files/inside-folder.ts';
import { isOpenView } from '../booking/booking-view.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { isGoodLink, keeperOf, privateFolderAt } from './private-folders.ts';
import { worksIn } from './seen-answers.ts';
import { isGivenAnswers, type PersonShare, sharesIn } from './stored-shares.ts';

/** It has a folder for each person, in which their chats keep their files. */
const CHATS_FOLDER = '.chat';

/** Whether a place below the workspace is closed to a person, though their role or a share opens what is around it. */
export function isClosedTo(person: string, workspace: Workspace, rel: string): boolean {
  // What lies in such a folder can be shared on its own. Whoever was given a private one isn't given who has booked there.
  const isShared = (closed: string) =>
    sharesIn(workspace).people.some(
      (share) =>
        share.person === person &&
        isInside(rel, share.rel) &&
        isInside(share.rel, closed) &&
        opensClosed(workspace, share),
    );
  return closedFolders(person, workspace, rel).some((closed) => !isShared(closed));
}

/**
 * A folder for data is never shared as a whole: each item in it has people of its own. Who came by a page's link has it as long as that
 * counts.
 */
function opensClosed(workspace: Workspace, share: PersonShare): boolean {
  if (leafOf(share.rel) === DATA_FOLDER) return false;
  const isFile = () => findInside(workspace.store.root, share.rel).facts?.isFile() === true;
  return isGoodLink(workspace, share) || !isFile();
}

/** Those around a place that aren't for this person. */
function closedFolders(person: string, workspace: Workspace, rel: string): string[] {
  const own = privateFolderAt(workspace, rel);
  const closed = own && keeperOf(workspace, own) !== person ? [own.rel] : [];
  const place = placeBeforeTrash(rel);
  if (!place.includes('.')) return closed;
  const names = place.split('/');
  if (names[0] === CHATS_FOLDER && names.length > 1 && names[1] !== person)
    return [...closed, names.slice(0, 2).join('/')];
  const data = names.indexOf(DATA_FOLDER);
  if (data === -1) return closed;
  // What is listed of it is asked for item by item.
  const isWhole = data === names.length - 1;
  const mayLook = worksIn(workspace, person) || isGivenAnswers(workspace, rel, person);
  const isOpen = mayLook && (isWhole || isOpenView(person, workspace, rel));
  return isOpen ? closed : [...closed, names.slice(0, data + 1).join('/')];
}
