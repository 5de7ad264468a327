// People keep their folders in git. What the program keeps in its hidden folder there is none of that: git would publish it, and
// going back to an earlier state would take away comments and answers that have come since. Nor is it for other users of the
// computer: it holds what closed pages said before.
import { chmodSync, chownSync, lstatSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Which folders were seen to: one that was deleted, as git can do, is another one when it is made anew. */
const told = new Map<string, string>();

/** For a hidden folder that is there. What somebody has written into its `.gitignore` stays. Never fails. */
export function keepOutsideGit(folder: string): void {
  const facts = lstatSync(folder, { throwIfNoEntry: false });
  const which = `${facts?.ino} ${facts?.birthtimeMs}`;
  if (told.get(folder) === which) return;
  try {
    writeFileSync(join(folder, '.gitignore'), '*\n', { flag: 'wx' });
  } catch {}
  closeToOthers(folder);
  told.set(folder, which);
}

/** Only those who may write in the workspace share its hidden folder. */
function closeToOthers(folder: string): void {
  try {
    const [hidden, workspace] = [lstatSync(folder), statSync(dirname(folder))];
    if (!hidden.isDirectory()) return;
    const isGroups = (workspace.mode & 0o020) !== 0;
    if (isGroups && hidden.gid !== workspace.gid) chownSync(folder, hidden.uid, workspace.gid);
    const shared = (isGroups ? 0o070 : 0) | (workspace.mode & 0o002 ? 0o007 : 0);
    chmodSync(folder, (hidden.mode & 0o7000) | 0o700 | shared);
  } catch {
    // It belongs to somebody else, or the disk keeps no rights.
  }
}
