// A page that was found by its words opens with these marked, in the bar that finds words.
import { requestFind } from '../../editor/find/find-request.ts';
import { place } from '../place/place.ts';
import { openFile } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { isWritingAhead } from './written-ahead.ts';

export async function openFoundPage(path: string, words?: string): Promise<void> {
  await handleOpenFilePath(path, { explicit: true });
  showFoundWords(path, words);
}

/** Whoever writes in the page already isn't taken out of it. */
export function showFoundWords(path: string, words: string | undefined): void {
  const isShown = openFile.get()?.filePath === path && !place.get().previewMode;
  if (words && isShown && !isWritingAhead()) requestFind(words);
}
