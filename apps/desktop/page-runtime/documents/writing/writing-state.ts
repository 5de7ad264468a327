/** Tells the shell whether somebody is writing in the paper, so that what stands around it can step back. */
import { DOC_ATTR } from '#shared/documents/document-markup.ts';
import { __EDITOR_MODE_DETECT__, docShellOn } from '../../core/frame/frame-state.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { sendDocWriting } from '../../core/frame/shell-settings.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { DOC_TAB } from '../../editing/session/text-hosts.ts';

/**
 * Called for key events. Escape ends the writing state and a key that writes begins it, while
 * arrows and shortcuts leave it as it is.
 */
export function writingStateKey(event: KeyboardEvent): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || !document.querySelector(`[${DOC_ATTR}]`) || playOwns(event))
    return;
  if (event.key === 'Escape') {
    // In the formula bar Escape doesn't end the writing.
    if (!elementOf(event.target)?.closest(FORMULA_BAR)) sendDocWriting(false);
    return;
  }
  if (event.metaKey || event.ctrlKey || event.altKey) return;
  // Printable keys have a name of one letter; of the longer names just these four count as
  // writing.
  const writes = event.key.length === 1 || /^(?:Enter|Backspace|Delete|Tab)$/.test(event.key);
  // Either the focus or the caret may show that the person is in the paper.
  const isInPaper = [document.activeElement, elementOf(getSelection()?.anchorNode)].some((el) =>
    el?.closest(DOC_TAB),
  );
  if (writes && isInPaper) sendDocWriting(true);
}

const FORMULA_BAR = '.lxk-gridbar';
