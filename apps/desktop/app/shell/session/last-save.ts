// The last chance for what a person has typed, before the device forgets them.
import { draftMeaningfullyDiffers } from '../../drive/files/drafts/draft-difference.ts';
import { type DraftEntry, listDrafts } from '../../drive/files/drafts/page-draft.ts';
import { flushPendingSave } from '../open-page/saving/flush-save.ts';
import { isAiGenPlaceholder } from '../open-page/saving/generated-content.ts';

export type LastSave = 'saved' | 'unsaved' | 'flush-failed-nonblocking';

/** "unsaved": the open page, or one that was left earlier, holds words that no file holds. */
export async function attemptFinalSaveBeforeLogout(): Promise<LastSave> {
  try {
    if (!(await flushPendingSave({ all: true }))) return 'unsaved';
    const isHeld = await Promise.all(listDrafts().map(isInItsFile));
    return isHeld.every(Boolean) ? 'saved' : 'unsaved';
  } catch {
    return 'flush-failed-nonblocking';
  }
}

async function isInItsFile({ filePath, content }: DraftEntry): Promise<boolean> {
  if (isAiGenPlaceholder(content)) return true;
  const saved = await window.veskarune.readFile(filePath).catch(() => null);
  return typeof saved?.content === 'string' && !draftMeaningfullyDiffers(content, saved.content);
}
