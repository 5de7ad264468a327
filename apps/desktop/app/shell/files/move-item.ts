// Moves items to other folders of the workspace.
import { isHtmlName, isInside, outermost, parentOf, tidyPath } from '#shared/files/drive-path.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { moveTargetFor } from '../../drive/files/move/move-target.ts';
import { tellOfChange } from './file-news.ts';
import { relocating } from './follow-item.ts';
import { displayNameOf, placeLabel } from './item-name.ts';
import { tellOffWeb } from './off-web.ts';
import { guardOfflineMutation } from './offline-guard.ts';
import { refusalOf } from './refusal.ts';
import { folderTree, refreshTreeForPath } from './tree/folder-tree.ts';
import { guardWrittenItem } from './writing-guard.ts';

interface MoveOptions {
  /** The person is told where the item is now. */
  confirm?: boolean;
}

/** Answers the new path, or null. */
export async function handleMoveItem(
  sourcePath: string,
  folderPath: string,
  options: MoveOptions = {},
): Promise<string | null> {
  if (!(await mayOpenThere([sourcePath], folderPath))) return null;
  const offWeb: string[] = [];
  const newPath = await move(sourcePath, folderPath, offWeb, options);
  if (newPath) readAgain([sourcePath], newPath);
  tellOffWeb(offWeb);
  return newPath;
}

/** What only some people see doesn't open to everybody without a question, and nothing disappears for the others without one. */
export async function mayOpenThere(
  paths: readonly string[],
  folderPath: string,
  act: 'move' | 'copy' = 'move',
): Promise<boolean> {
  const isShared = activeWorkspace.get()?.kind === 'STANDARD';
  const own = folderTree.get().folders.filter(({ name }) => !name.startsWith('.'));
  const scopes = new Set(own.map(({ accessScope }) => accessScope));
  if (!isShared || (scopes.size < 2 && !scopes.has('PRIVATE'))) return true;
  if (guardOfflineMutation()) return false;
  return (await import('./who-sees-it.ts')).mayBeSeenThere(paths, folderPath, act);
}

/** `offWeb` takes the new path of an item that people could see on the web until now. */
async function move(
  sourcePath: string,
  folderPath: string,
  offWeb: string[],
  { confirm = false }: MoveOptions = {},
): Promise<string | null> {
  if (guardOfflineMutation() || guardWrittenItem(sourcePath)) return null;
  let staysOpen = false;
  let isOffWeb = false;
  try {
    const newPath = await relocating(sourcePath, async () => {
      // Before anything has moved: without this, a page would leave its pictures behind. What can't be had may come as undefined.
      const take = isHtmlName(sourcePath) && (await import('./page-companions.ts')).takeCompanions;
      const answer = await window.veskarune.moveItem(sourcePath, folderPath);
      if (!answer.success) throw answer;
      staysOpen = answer.staysOpen === true;
      isOffWeb = answer.offWeb === true;
      if (take && answer.newPath) await take(sourcePath, answer.newPath);
      return answer.newPath ?? null;
    });
    if (!newPath) return null;
    tellOfChange({ type: 'rename', filePath: sourcePath, newPath });
    if (confirm) showToast(t('drive.movedToast', { folder: placeLabel(folderPath) }), { kind: 'success' });
    if (staysOpen) tellItIsOpen(newPath);
    if (isOffWeb) offWeb.push(newPath);
    return newPath;
  } catch (failure) {
    showToast(refusalOf(failure, 'fileOps.moveFailed'), { kind: 'error', code: 'move_failed' });
    return null;
  }
}

/** Each folder once, however many items have left it: a large one takes a while. */
function readAgain(moved: readonly string[], newPath: string): void {
  for (const path of new Map(moved.map((path) => [parentOf(path), path])).values())
    void refreshTreeForPath(path);
  // Beside the other folders, a moved one has more to tell than what lies in it.
  void refreshTreeForPath(parentOf(newPath));
}

const STAYS_MS = 10_000;

/** Others may work in it by now: it doesn't close to them by itself, and nobody should take it for private again. */
function tellItIsOpen(folderPath: string): void {
  const workspace = shownWorkspaceName(activeWorkspace.get()?.name ?? '', t);
  const text = t('scopeChoice.staysOpen', { name: displayNameOf(folderPath), workspace });
  showToast(text, { kind: 'warning', durationMs: STAYS_MS });
}

/** Moves whatever was dragged or picked. What is there already, and what would go into itself, stays without a word. */
export async function moveItems(paths: readonly string[], folderPath: string): Promise<void> {
  const folder = tidyPath(folderPath);
  const targets = paths.flatMap((path) => moveTargetFor(path)?.path ?? []);
  const moving = outermost(targets.filter((path) => parentOf(path) !== folder && !isInside(folder, path)));
  if (moving.length === 0 || !(await mayOpenThere(moving, folder))) return;
  const offWeb: string[] = [];
  const confirm = moving.length === 1;
  const moved: string[] = [];
  let newPath: string | null = null;
  // A page brings copies of what it shows. Whatever moves with it has to be there before, or finds its own copy in its place.
  const [pages, others] = [moving.filter(isHtmlName), moving.filter((path) => !isHtmlName(path))];
  for (const path of [...others, ...pages]) {
    const place = await move(path, folder, offWeb, { confirm });
    if (!place) continue;
    moved.push(path);
    newPath = place;
  }
  if (newPath) readAgain(moved, newPath);
  if (newPath && !confirm) {
    showToast(t('drive.movedManyToast', { count: moved.length, folder: placeLabel(folder) }), {
      kind: 'success',
    });
  }
  tellOffWeb(offWeb);
}

let waiting: { folder: string; paths: string[] } | null = null;

/** For a drop or a pick of several items, which asks for each by itself: they move together. */
export function moveSoon(sourcePath: string, folderPath: string): void {
  if (waiting?.folder === folderPath) {
    waiting.paths.push(sourcePath);
    return;
  }
  const batch = { folder: folderPath, paths: [sourcePath] };
  waiting = batch;
  queueMicrotask(() => {
    if (waiting === batch) waiting = null;
    void moveItems(batch.paths, batch.folder);
  });
}
