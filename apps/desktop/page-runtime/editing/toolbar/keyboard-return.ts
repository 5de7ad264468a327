/** After a command from a menu of the shell, the person goes on typing without a click. */
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { takeKeyboard } from '../caret/caret-return.ts';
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
  'docWordCount',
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
  takeKeyboard(host);
}
