// The saved file has changed beside the editor, and the open page follows it.
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { pause } from '../../../core/pause.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { clearDraft } from '../../../drive/files/drafts/page-draft.ts';
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { refreshWorkspaceTree } from '../../files/tree/folder-tree.ts';
import { isUnsaved, type LivePage, livePage, type SavedText } from '../live-page.ts';
import { remoteContentVersion, showSavedState } from '../open-file.ts';
import { keptByRoom, NO_REVISION } from '../together/kept-by-room.ts';

const log = createLogger('open-page');

/** The page shows these bytes from now on and is as clean as they are. */
export function adoptOpenFileBytes(page: LivePage, saved: SavedText, why: string): void {
  page.saved = saved;
  page.take(saved.text, why);
  page.savedEdition = page.edition;
  showSavedState(page);
  remoteContentVersion.update((version) => version + 1);
}

/**
 * A job has changed the page in its file. The open page shows it, with all that the person has typed meanwhile; where
 * both changed the same words, the person's page stands, and the file as the job left it becomes a version.
 */
export async function showEditedFile(filePath: string): Promise<'shown' | 'merged' | 'outvoted' | 'elsewhere'> {
  const typing = editorFrame()?.isReady ? flushEditorWriting(toEditorFrame) : null;
  const [saved] = await Promise.all([readSaved(filePath).catch(() => null), typing]);
  const page = livePage();
  if (!saved || page?.filePath !== filePath) return 'elsewhere';
  const [isBrought, mergedWith] = await Promise.all([
    isBroughtByRoom(page, saved.text),
    page.merging().catch(() => null),
  ]);
  if (isBrought) return livePage() === page ? 'shown' : 'elsewhere';
  if (!isUnsaved(page)) {
    adoptOpenFileBytes(page, saved, 'page-edit-inline');
    clearDraft(filePath);
    return 'shown';
  }
  const merged = mergedWith?.(page.saved.text, saved.text) ?? null;
  page.saved = saved;
  if (merged === null) {
    page.keepsReplaced = true;
    return 'outvoted';
  }
  page.take(merged, 'merge');
  remoteContentVersion.update((version) => version + 1);
  return 'merged';
}

/** The version history gave a folder back as it was: the open page may lie in it, and may have been written in meanwhile. */
export async function onRestoreComplete(folderPath: string): Promise<void> {
  refreshWorkspaceTree();
  const filePath = livePage()?.filePath;
  if (!filePath?.startsWith(`${folderPath.replace(/\/+$/, '')}/`)) return;
  try {
    if ((await showEditedFile(filePath)) === 'outvoted')
      showToast(translateStandalone('versionHistory.outvoted'), { kind: 'info' });
  } catch (error) {
    log.warn('[restore] editor reload failed', String(error).slice(0, 120));
  }
}

/** When the person comes back to the window: another program may have changed the file meanwhile. */
export async function followChangedFile(): Promise<void> {
  const page = livePage();
  // An unsaved page meets the other change when it is saved.
  if (!page || isUnsaved(page) || page.saved.revision === null || page.saved.revision === NO_REVISION) return;
  const { revision } = page.saved;
  const isAsBefore = () => livePage() === page && !isUnsaved(page) && page.saved.revision === revision;
  const saved = await readSaved(page.filePath).catch(() => null);
  if (!saved) return;
  if (isAsBefore() && saved.revision !== revision) {
    if (saved.text === page.saved.text) page.saved = saved;
    else if (!(await isBroughtByRoom(page, saved.text)) && isAsBefore())
      adoptOpenFileBytes(page, saved, 'changed-elsewhere');
  }
  // Another look has taken in what may be older.
  const { revision: now } = page.saved;
  if (livePage() === page && now !== revision && now !== saved.revision) await followChangedFile();
}

/**
 * What happens to the file of a shared page comes by its room. The file itself is a moment behind what others are typing:
 * taken from there, it would take their last letters away. While the line is cut, all that they have written would count as this
 * person's own, and stand there twice once the room brings it.
 */
async function isBroughtByRoom(page: LivePage, text: string): Promise<boolean> {
  const kept = await keptByRoom(page);
  if (kept !== 'stored') return kept === 'unreachable';
  const until = Date.now() + BROUGHT_WITHIN_MS;
  while (page.text() !== text && Date.now() < until) await pause(50);
  return true;
}

const BROUGHT_WITHIN_MS = 500;

async function readSaved(filePath: string): Promise<SavedText | null> {
  const answer = await window.veskarune.readFile(filePath);
  if (!answer.success || typeof answer.content !== 'string') return null;
  return { text: answer.content, revision: answer.revision ?? null };
}
