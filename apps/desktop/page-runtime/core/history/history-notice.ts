/** Shows the person what an undo or redo has changed, and tells the shell. */

import type { UndoEntry } from '#shared/page/edit-operation.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { i18n } from '../frame/frame-strings.ts';
import { postToHost } from '../frame/host-link.ts';
import { __asInternal } from '../frame/runtime-chrome.ts';
import { flashElements } from '../multi-selection/flash-rings.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { showToast } from '../tool-kit/toast.ts';
import { isTyping } from './cut-typing.ts';
import { historyKind, historyTarget } from './history-target.ts';

export function showHistoryChange(entry: UndoEntry, dir: 'undo' | 'redo'): void {
  try {
    postToHost('history:applied', { dir, kind: historyKind(entry) });
    const el = historyTarget(entry);
    if (!el || textEditing.isCaretTextHost(el) || isTypingAtCaret(entry, el)) return;
    flashElements([el], {
      overlayAttr: OVERLAY_ATTR,
      overlayKind: 'history-flash',
      testId: 'history-flash',
      color: '#0f172a',
      ms: 600,
      scroll: true,
      asInternal: __asInternal,
    });
  } catch (error) {
    console.warn('[history-flash] failed', String(error).slice(0, 80));
  }
}

/** Others have taken away or rewritten what the step was about, and the page has stayed as it is. */
export function showOvertakenStep(): void {
  showToast(i18n('historyOvertaken'));
}

/** Words typed in a document come and go at the caret, which shows them well enough. */
function isTypingAtCaret(entry: UndoEntry, el: Element): boolean {
  const host = textEditing.caretContextFor(el)?.container;
  return Boolean(host) && isTyping(entry);
}
