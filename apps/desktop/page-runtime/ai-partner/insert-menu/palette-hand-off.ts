/**
 * The shell's insert palette as the menu of a document: the page keeps the keyboard and the caret, and hands on what is typed
 * while the palette is open. On touch screens "/" on an empty line opens it; elsewhere the insert menu leads there.
 */
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost, postToHostOr } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { playOwns } from '../../core/locks/play-objects.ts';
import { textEditing } from '../../core/neighbours/text-editing.ts';

export interface PaletteHandOff {
  /** Answers whether it took the key. */
  onKey(event: KeyboardEvent): boolean;
  openDocInsertPalette(query: string): void;
}

/** `menuOwnsSlash` while the insert menu takes "/" itself. */
export function installPaletteHandOff(menuOwnsSlash: () => boolean, dismissGhost: () => void): PaletteHandOff {
  /** Keys go to the palette. */
  let insertMenuTypeahead = false;
  let caretBeforeInsertMenu: Range | null = null;

  const open = (caret: Range, query = '') => {
    caretBeforeInsertMenu = caret.cloneRange();
    const failed = (error: unknown) =>
      console.warn('[doc-insert-menu] send failed', String(error).slice(0, 120));
    postToHostOr(failed, 'doc:insert-menu');
    for (const key of query) postToHostOr(failed, 'doc:insert-menu-type', { key });
    insertMenuTypeahead = true;
    dismissGhost();
  };

  onHostMessage('doc:insert-menu-closed', () => {
    insertMenuTypeahead = false;
  });
  // Heard before the caret itself comes back, which goes by the selection that is there.
  onHostMessage('doc:caret-return', () => {
    const kept = caretBeforeInsertMenu;
    caretBeforeInsertMenu = null;
    if (kept?.startContainer.isConnected && !isInText(getSelection()?.anchorNode)) select(kept);
  });

  return {
    onKey(event) {
      if (insertMenuTypeahead && isForwarded(event)) {
        if (event.key === 'Enter' || event.key === 'Escape') insertMenuTypeahead = false;
        postToHost('doc:insert-menu-type', { key: event.key });
        return true;
      }
      const line = !menuOwnsSlash() && isSlash(event) ? caretOnEmptyLine() : null;
      if (line) open(line);
      return line !== null;
    },
    openDocInsertPalette(query) {
      const selection = getSelection();
      if (docShellOn && selection?.rangeCount) open(selection.getRangeAt(0), query);
    },
  };
}

const FORWARDED: ReadonlySet<string> = new Set(['Backspace', 'Enter', 'Escape', 'ArrowDown', 'ArrowUp']);
const LINES = 'p, li, h1, h2, h3, h4, h5, h6, blockquote';

function isForwarded(event: KeyboardEvent): boolean {
  return isPlainKey(event) && ([...event.key].length === 1 || FORWARDED.has(event.key));
}

function isPlainKey({ metaKey, ctrlKey, altKey, isComposing }: KeyboardEvent): boolean {
  return !metaKey && !ctrlKey && !altKey && !isComposing;
}

function isSlash(event: KeyboardEvent): boolean {
  if (event.key !== '/' || !isPlainKey(event) || playOwns(event)) return false;
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || __EDITOR_READONLY) return false;
  const target = elementOf(event.composedPath()[0] ?? event.target);
  return !target?.matches('input, textarea, select') && !isOverlayElement(target);
}

function caretOnEmptyLine(): Range | null {
  const selection = getSelection();
  if (!selection?.isCollapsed || !selection.rangeCount || !isInText(selection.anchorNode)) return null;
  const line = elementOf(selection.anchorNode)?.closest(LINES);
  if (!line || line.closest('pre, code, td, th') || (line.textContent ?? '').replace(/\u200B/g, '').trim())
    return null;
  return selection.getRangeAt(0);
}

function isInText(node: Node | null | undefined): boolean {
  const el = elementOf(node);
  return el !== null && textEditing.caretContextFor(el) !== null;
}

function select({ startContainer, startOffset, endContainer, endOffset }: Range): void {
  getSelection()?.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
}
