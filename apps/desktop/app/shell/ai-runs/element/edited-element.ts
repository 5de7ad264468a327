// An element of the open page as an AI run needs it: whole, and found again wherever people's writing pushes it.
import { DESCRIBED_HTML_MAX } from '#shared/frame/element-selection.ts';
import { selectorForElementId } from '#shared/page/element-id.ts';
import { type StopWatch, watchStop } from '../../../ai-partner/element-edit/watch-stop.ts';
import { writtenIn } from '../../../ai-partner/element-edit/written-in.ts';
import { translateStandalone as t } from '../../../core/words/translate.ts';
import type { HtmlViewerHandle } from '../../../editor/frame/html-viewer-handle.ts';
import type { PageOpening } from '../../../editor/frame/page-opening.ts';
import { flushEditorWriting } from '../../../editor/reports/writing-flush.ts';
import { displayNameOf } from '../../files/item-name.ts';
import { authoredOuterHTML } from '../../open-page/changes/authored-markup.ts';
import { livePageCopy } from '../../open-page/changes/page-copy.ts';
import { openFile } from '../../open-page/open-file.ts';
import { place } from '../../place/place.ts';
import { closedAtEnd } from '../closed-at-end.ts';
import { showFailure } from '../run-steps.ts';
import { holdWindow, type TypedRequest } from '../window-leaves.ts';

export interface EditedElement {
  /** By its id, when it has one. */
  cssSelector: string;
  tagName: string;
  outerHTML: string;
  /** Its words and how they are set: the same for as long as nobody has changed them. */
  words: string;
}

export function tellOfLeftPage(page: PageOpening): void {
  const message = t('aiStatus.leftBefore', { name: displayNameOf(page.filePath) });
  showFailure({ kind: 'unknown', message }, { cssSelector: '' });
}

/** Null when the frame doesn't find it, or when not all of it can be had. */
export async function readElement(viewer: HtmlViewerHandle, selector: string): Promise<EditedElement | null> {
  await flushEditorWriting();
  const told = await viewer.requestFreshContext(selector).catch(() => null);
  if (!told) return null;
  const { veskaruneId: id, tagName } = told;
  const outerHTML = authoredOuterHTML(told.outerHTML, livePageCopy()?.copy.source.current ?? null);
  // The frame tells only the beginning of a long element.
  if (outerHTML === told.outerHTML && outerHTML.length >= DESCRIBED_HTML_MAX) return null;
  return {
    cssSelector: id ? selectorForElementId(id) : selector,
    tagName,
    outerHTML,
    words: writtenIn(outerHTML),
  };
}

/**
 * Runs `work` with a watch that also stops it when the frame that it edits goes away. A request is about the words of one
 * page: another one has nothing to do with it, not even on another try.
 */
export async function whileInFrame(
  page: PageOpening,
  typed: TypedRequest,
  work: (stop: StopWatch) => Promise<void>,
): Promise<void> {
  if (!page.isOpen()) return tellOfLeftPage(page);
  const frameNow = () => `${openFile.get()?.opening} ${place.get().previewMode}`;
  const frame = frameNow();
  await closedAtEnd(async (atEnd) => {
    const stop = watchStop();
    atEnd(stop.dispose);
    atEnd(holdWindow(typed));
    for (const store of [openFile, place])
      atEnd(store.subscribe(() => void (frameNow() === frame || stop.request())));
    await work(stop);
  });
}
