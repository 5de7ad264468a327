// Writes what is unsaved of the open page now, for whoever is about to leave it or to read the saved file.
import { editorFrame, toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { isUnsaved, type LivePage, livePage } from '../live-page.ts';
import { cancelAutosave } from './autosave.ts';
import { noteResult } from './run-save.ts';
import { writePage } from './write-page.ts';

export interface FlushOptions {
  /** Don't ask the frame for the typing that it still holds. */
  readNow?: boolean;
  /** How long the frame may take to hand over its typing, when that is longer than usual. */
  typingTakesMs?: number;
  /** Called once, as soon as the page may be left: all that it holds is in hand. */
  afterRead?: () => void;
}

/** True when nothing of the open page is left unsaved. What could not be written is a draft. */
export async function flushPendingSave(options: FlushOptions = {}): Promise<boolean> {
  const { readNow, typingTakesMs, afterRead } = options;
  const page = livePage();
  try {
    if (page && !readNow && editorFrame()?.isReady) await flushEditorWriting(toEditorFrame, typingTakesMs);
  } finally {
    cancelAutosave();
    afterRead?.();
  }
  if (!page || !isUnsaved(page)) return true;
  return noteResult(page, await writePage(page));
}

/** What is unsaved of the open page, for someone who is about to replace it; null when all of it is saved. */
export function flushBaseline(
  page: LivePage | null = livePage(),
): { filePath: string; content: string } | null {
  return page && isUnsaved(page) ? { filePath: page.filePath, content: page.text() } : null;
}
