// The question what a new page is called, where it comes among others. In a folder to itself it is that folder's main page.
import { titleFor } from '../ai-runs/build-place.ts';
import { pagesUnder } from '../ai-runs/folder-pages.ts';
import { askOnScreen } from './ask-on-screen.ts';

export interface FileNameQuestion {
  /** What the page is for, in a few words. */
  request: string;
  /** The pages of the folder, by their names. */
  taken: ReadonlySet<string>;
  onConfirm(fileName: string): void;
}

/** Undefined where there is nothing to ask; null when the person has left the question. */
export async function askFileName(folderPath: string, request: string): Promise<string | null | undefined> {
  const pages = folderPath.includes('/') ? await pagesUnder(folderPath) : null;
  if (!Array.isArray(pages) || pages.length === 0) return undefined;
  return askOnScreen<string, Omit<FileNameQuestion, 'onConfirm'>>('fileNameQuestion', {
    request: titleFor(request),
    taken: new Set(pages),
  });
}
