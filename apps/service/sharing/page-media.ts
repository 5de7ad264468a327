// A page that was shared alone shows its pictures, sounds and files, which lie in the folder "media" beside it. There lie those
// of its neighbours, too: only what the page names was shared with it.
import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { childRel, parentRel } from '#shared/files/local-key.ts';
import { namedFiles } from '../publishing/used-files.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';

/** Both are paths below the workspace. It goes by the page's file. */
export function isMediaOf(workspace: Workspace, page: string, rel: string): boolean {
  const folder = childRel(parentRel(page), 'media');
  if (!isHtmlName(page) || isHtmlName(rel) || !isInside(rel, folder)) return false;
  if (!mediaIn(join(workspace.store.root, page), page).has(rel)) return false;
  // Not a folder with all that is in there.
  return statSync(join(workspace.store.root, rel), { throwIfNoEntry: false })?.isFile() === true;
}

const read = new Map<string, { state: string; named: ReadonlySet<string> }>();
const MOST_READ = 200;

function mediaIn(file: string, page: string): ReadonlySet<string> {
  const facts = statSync(file, { throwIfNoEntry: false });
  if (!facts?.isFile()) return new Set();
  const state = `${facts.mtimeMs} ${facts.ctimeMs} ${facts.size}`;
  const known = read.get(file);
  if (known?.state === state) return known.named;
  const { beside, named: byRoute } = namedFiles(readFileSync(file, 'utf8'), page);
  const named = new Set([...beside, ...byRoute]);
  if (read.size >= MOST_READ) read.clear();
  read.set(file, { state, named });
  return named;
}
