// Which file or folder gets a fitting name once its page holds something: an untitled page, or the untitled folder around
// an `index.html`.
import { isUntitledName } from '#shared/documents/naming.ts';

export interface AutoNameTarget {
  target: 'file' | 'folder';
  /** What is renamed. */
  path: string;
  /** Its untitled name. */
  leaf: string;
}

/** `labels` are the words for what has no name yet, in the person's language. */
export function autoNameTarget(filePath: string, labels: readonly string[]): AutoNameTarget | null {
  const segments = filePath.split('/').filter(Boolean);
  const file = segments.at(-1) ?? '';
  if (segments.length < 2 || !/\.html?$/i.test(file)) return null;
  if (file.toLowerCase() !== 'index.html') {
    return isUntitledName(file, labels) ? { target: 'file', path: filePath, leaf: file } : null;
  }
  const folder = segments.at(-2)!;
  if (segments.length < 3 || !isUntitledName(folder, labels)) return null;
  return { target: 'folder', path: segments.slice(0, -1).join('/'), leaf: folder };
}

/** The title that the person has written: the page's own, or its first large heading. */
export function writtenTitle(pageTitle: string, pageText: string, labels: readonly string[]): string {
  const title = pageTitle.trim();
  if (title && !isUntitledName(title, labels)) return title;
  for (const line of pageText.split('\n')) {
    const heading = /^#{1,3}\s+(\S.*)$/.exec(line.trim())?.[1];
    if (heading) return heading.trim();
  }
  return '';
}
