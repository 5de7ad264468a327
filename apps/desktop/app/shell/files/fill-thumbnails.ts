// Pages of the service that have no thumbnail get one while the person looks through their files: those of the folder
// on screen first. It rests while a page, a field or a menu is in use, so as not to come between a key and its letter.
import { isInside } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { isLowEndDevice, pagesToBackfill } from '../../drive/viewer/thumbnails/backfill.ts';
import {
  captureMissingThumbnails,
  scriptTrustedWorkspaceSlugs,
} from '../../drive/viewer/thumbnails/capture-run.ts';
import { lastCapture } from '../../drive/viewer/thumbnails/capture-step.ts';
import { openFile } from '../open-page/open-file.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import { siblingsWithoutThumbnail } from '../open-page/preview/sibling-thumbnails.ts';
import { place } from '../place/place.ts';
import { folderTree, refreshTreeForPath } from './tree/folder-tree.ts';

/** After a change of place or of the tree, and between two rounds. */
const QUIET_MS = 600;
const ROUND = 6;
/** So many at most for one look at a folder: a large workspace gets its pictures where people go. */
const MOST_AT_A_PLACE = 120;
const MOST_AT_A_PLACE_LOW_END = 24;

const BUSY_HANDS = 'input, textarea, [role="menu"], [role="dialog"]';

/** Works until `ended` is aborted. */
export function fillThumbnails(ended: AbortSignal): void {
  if (ended.aborted) return;
  /** A page that gave no picture is tried again when it has been open; one that gave one, at the next place. */
  const tried = new Set<string>();
  let left = 0;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  let isRunning = false;

  const shouldStop = (): boolean =>
    ended.aborted ||
    Boolean(openFile.get() ?? openingPath.get() ?? place.get().viewedFile) ||
    Boolean(document.activeElement?.closest(BUSY_HANDS)) ||
    document.hidden ||
    !navigator.onLine;

  async function round(): Promise<void> {
    if (isRunning || isLocalContext() || shouldStop()) return;
    const paths = nextPages(tried, Math.min(ROUND, left));
    if (paths.length === 0) return;
    isRunning = true;
    for (const path of paths) tried.add(path);
    left -= paths.length;
    const { captured, skipped = [] } = await captureMissingThumbnails(paths, {
      force: true,
      idle: true,
      shouldStop,
    });
    for (const path of skipped) tried.delete(path);
    if (captured > 0 && !ended.aborted) await Promise.all(paths.map(refreshTreeForPath));
    isRunning = false;
    soon();
  }

  function soon(): void {
    clearTimeout(waiting);
    waiting = setTimeout(() => void round(), QUIET_MS);
  }

  function arrive(): void {
    left = isLowEndDevice() ? MOST_AT_A_PLACE_LOW_END : MOST_AT_A_PLACE;
    for (const path of [...lastCapture.keys(), openFile.get()?.filePath ?? '']) tried.delete(path);
    soon();
  }

  const ends = [
    place.subscribe(arrive),
    openFile.subscribe(arrive),
    folderTree.subscribe(soon),
    allWorkspaces.subscribe(trustOwnWorkspaces),
  ];
  for (const name of ['visibilitychange', 'focusout', 'online'])
    window.addEventListener(name, soon, { signal: ended });
  trustOwnWorkspaces();
  arrive();
  ended.addEventListener('abort', () => {
    for (const end of ends) end();
  });
}

function nextPages(tried: ReadonlySet<string>, most: number): string[] {
  const { folders, workspaceRootFiles } = folderTree.get();
  const siblings = new Set(siblingsWithoutThumbnail.get());
  const others = { has: (path: string) => tried.has(path) || !siblings.has(path) };
  const beside = siblings.size > 0 ? pagesToBackfill(folders, workspaceRootFiles, others, most) : [];
  if (beside.length > 0) return beside;
  const shown = place.get().folderHubPath ?? place.get().driveFolderPath;
  const elsewhere = { has: (path: string) => tried.has(path) || !isInside(path, shown ?? '') };
  const near = shown ? pagesToBackfill(folders, [], elsewhere, most) : [];
  return near.length > 0 ? near : pagesToBackfill(folders, workspaceRootFiles, tried, most);
}

function trustOwnWorkspaces(): void {
  scriptTrustedWorkspaceSlugs.clear();
  for (const { slug, kind, role } of allWorkspaces.get()) {
    if (kind === 'PERSONAL' && role === 'OWNER') scriptTrustedWorkspaceSlugs.add(slug);
  }
}
