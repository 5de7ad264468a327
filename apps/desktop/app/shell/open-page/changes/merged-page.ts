// Brings the open page together with what was made of its file elsewhere. Few pages ever need that, so the code for it comes after them.
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { loadSheetMerging, mergePages } from '#shared/page/merging/merge-pages.ts';
import type { Otherwise } from '#shared/page/merging/merge-pieces.ts';
import { startOfOthers } from '#shared/text/start-of-others.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { mergedCopy } from '../../../page-copy/merged-copy.ts';
import type { SourceDocument } from '../../../page-copy/source-document.ts';
import { pageText, writtenAnew } from '../../../page-copy/write-page.ts';
import { namedBase, namedText } from './named-base.ts';

export interface MergedPage {
  text: string;
  /** A copy of it that keeps the spelling of the file. */
  source?: SourceDocument;
}

/** With what tables need, where the page has some. */
export async function mergingOf(page: string): Promise<typeof mergedPage> {
  await loadSheetMerging(page);
  return mergedPage;
}

/** Null when both changed the same words, unless `otherwise` tells what is to stand then. */
function mergedPage(
  mine: SourceDocument,
  base: string,
  theirs: string,
  otherwise?: Otherwise,
): MergedPage | null {
  const { isFullDocument } = mine;
  const named = namedBase(base, theirs);
  const before = named ? writtenAnew({ ...named, isFullDocument }) : asWritten(base, isFullDocument);
  const text = mergePages(before, writtenAnew(mine), asWritten(theirs, isFullDocument), otherwise);
  if (text === null) return null;
  if (!text || !theirs) return { text };
  try {
    const source = mergedCopy(theirs, text);
    return { text: pageText(source), source };
  } catch (error) {
    // The words of both count more than the spelling: without them, the page couldn't be saved.
    log.error('[page-copy] could not keep the other spelling', String(error).slice(0, 120));
    return { text };
  }
}

/** Which text `inFile` was made of: the one that was there for sure, or one of those that were sent and may never have come there. */
export function startOfFile(sure: string, sent: readonly string[], inFile: string): string {
  // The ids that a page has got since are nobody's words.
  const [first, ...others] = [sure, ...sent].map((text) => namedText(text, inFile));
  return startOfOthers([first!, ...others], first, inFile, mergePages);
}

const log = createLogger('page-copy');

/** Another version in the form in which the copy is compared with it: as browsers write it, with the ids it has. */
function asWritten(text: string, isFullDocument: boolean): string {
  const doc = parsePage(text);
  return writtenAnew({ doc, healedCount: 0, isFullDocument });
}
