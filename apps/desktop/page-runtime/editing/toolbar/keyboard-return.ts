/** After a command from a menu of the shell, the person goes on typing without a click. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { editingElement } from '../session/editing-state.ts';
import { isCaretTextHost } from '../session/text-hosts.ts';

/** Commands that open something which takes the keys itself, that only look at the page, or that a panel sends. */
const KEEPS_ITS_OWN_FOCUS = new Set([
  'cropImage',
  'gridInsertFunction',
  'addLink',
  'editLink',
  'previewFont',
  'revertFontPreview',
  'docProofread',
  'docProofMark',
  'docProofApply',
  'docProofEnd',
  'docDefine',
  'docSuggesting',
  'docSuggestions',
  'docResolveSuggestions',
  'docRevealSuggestion',
  'docTasks',
  'docCitations',
  'docSetCitations',
  'docTheme',
  'docCover',
]);

export function giveTheKeyboardBackToTheDocument(command: string): void {
  if (KEEPS_ITS_OWN_FOCUS.has(command)) return;
  requestAnimationFrame(() => {
    try {
      handBack();
    } catch (error) {
      console.warn(
        '[menu-focus] could not hand the keyboard back',
        String((error as Error)?.message ?? error).slice(0, 120),
      );
    }
  });
}

function handBack(): void {
  const host = editingElement;
  if (!host?.isConnected || !isCaretTextHost(host) || document.hasFocus()) return;
  const active = document.activeElement;
  if (active && active !== document.body && active !== host && isOverlayElement(active)) return;
  const selection = getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const kept = range && host.contains(range.startContainer) ? range.cloneRange() : null;
  window.focus();
  host.focus({ preventScroll: true });
  if (!kept || !selection || isAt(selection, kept)) return;
  selection.removeAllRanges();
  selection.addRange(kept);
}

/** Setting a selection again, even to the same place, forgets a format that was just chosen at a bare caret. */
function isAt(selection: Selection, kept: Range): boolean {
  if (!selection.rangeCount) return false;
  const now = selection.getRangeAt(0);
  return (
    now.startContainer === kept.startContainer &&
    now.startOffset === kept.startOffset &&
    now.endContainer === kept.endContainer &&
    now.endOffset === kept.endOffset
  );
}
