// A page that was found by its words opens with these marked, in the bar that finds words.
import { requestFind } from '../../editor/find/find-request.ts';
import { place } from '../place/place.ts';
import { openFile, openFileText } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { isWritingAhead } from './written-ahead.ts';

export async function openFoundPage(path: string, words?: string): Promise<void> {
  await handleOpenFilePath(path, { explicit: true });
  await showFoundWords(path, words);
}

/** Whoever writes in the page already isn't taken out of it. */
export async function showFoundWords(path: string, words: string | undefined): Promise<void> {
  if (!words) return;
  const { visibleText } = await import('../../publishing/publish/leftover-text.ts');
  const isShown = openFile.get()?.filePath === path && !place.get().previewMode;
  if (isShown && !isWritingAhead()) requestFind(inOneLine(words, visibleText(openFileText())));
}

/**
 * The search reads on from cell to cell and from line to line, the bar doesn't: "stall fee" of two cells beside each other is
 * looked for as "stall".
 */
export function inOneLine(found: string, text: string): string {
  const words = found.split(/\s+/);
  const lines = text.toLowerCase();
  for (let length = words.length; length > 0; length--) {
    for (let from = 0; from + length <= words.length; from++) {
      const part = words.slice(from, from + length).join(' ');
      if (lines.includes(part.toLowerCase())) return part;
    }
  }
  return found;
}
