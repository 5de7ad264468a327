// A page that was found by its words opens with these marked, in the bar that finds words.
import { requestFind } from '../../editor/find/find-request.ts';
import { place } from '../place/place.ts';
import { openFile, openFileText } from './open-file.ts';
import { handleOpenFilePath } from './open-file-path.ts';
import { isWritingAhead } from './written-ahead.ts';

const textReader = () => import('../../publishing/publish/leftover-text.ts');

export async function openFoundPage(path: string, words?: string): Promise<void> {
  // It comes beside the page: later, the person may be writing there.
  if (words) void textReader();
  await handleOpenFilePath(path, { explicit: true });
  await showFoundWords(path, words);
}

/** Whoever writes in the page already isn't taken out of it. */
export async function showFoundWords(path: string, words: string | undefined): Promise<void> {
  if (!words) return;
  const { visibleText } = await textReader();
  const isShown = openFile.get()?.filePath === path && !place.get().previewMode;
  if (isShown && !isWritingAhead()) requestFind(inOneLine(words, visibleText(apart(openFileText()))));
}

/** The bar reads each piece of a text by itself: formatting ends one, and no space of a query is a hard one. */
export function apart(html: string): string {
  return html.replace(/<|\u00a0|&nbsp;/g, '\n$&');
}

/**
 * The search reads on from cell to cell and from line to line, the bar doesn't: "stall fee" of two cells beside each other is
 * looked for as "stall".
 */
export function inOneLine(found: string, text: string): string {
  const words = found.split(/\s+/);
  const lines = text.toLowerCase();
  for (let length = words.length; length > 0; length--) {
    const parts = words
      .slice(length - 1)
      .map((_, from) => words.slice(from, from + length).join(' '))
      .filter((part) => lines.includes(part.toLowerCase()));
    // An "a" stands everywhere.
    if (parts.length > 0) return parts.reduce((one, other) => (other.length > one.length ? other : one));
  }
  return found;
}
