/**
 * The paper of a document. The tab on stage is one text host with a free caret, open for as long as the document can be
 * edited; nobody has to pick a paragraph first.
 */
import { isElementLockedByAI } from '../core/ai-edits/ai-locks.ts';
import { __EDITOR_MODE_DETECT__, __EDITOR_READONLY, docShellOn } from '../core/frame/frame-state.ts';
import { canvas } from '../core/neighbours/canvas.ts';
import { textEditing } from '../core/neighbours/text-editing.ts';
import { selectedElement } from '../core/selection/selected-element.ts';
import { showPlaceholderHints } from './placeholder-hints.ts';
import { fillEmptyContents, watchTocHeadings } from './references/contents.ts';
import { watchCaptions } from './references/fields.ts';

const TAB = '[data-lx-doc-tab]';
const HINTED = '[data-lx-placeholder]';
const ENTRANCE_MS = 760;

/**
 * Opens the tab on stage for typing, with the caret where it is. Does nothing when it can't be or already is. `isFollowing`: the
 * page has changed, and the person may be writing elsewhere.
 */
export function armDocumentWritingSurface(isFollowing = false): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn || __EDITOR_READONLY) return;
  try {
    const shell = canvas.resolveDeckShell();
    if (shell?.shell.navigator !== 'tabs') return;
    const tab =
      shell.root.querySelector<HTMLElement>(`${TAB}[data-lxp-on-stage]`) ??
      shell.root.querySelector<HTMLElement>(TAB);
    if (!tab) return;
    for (const contents of document.querySelectorAll('nav[data-lx-toc]:not([contenteditable="false"])')) {
      contents.setAttribute('contenteditable', 'false');
    }
    watchTocHeadings();
    watchCaptions();
    fillEmptyContents();
    showPlaceholderHints(shell.root);
    const editing = textEditing.editingElement();
    if (editing === tab && tab.getAttribute('contenteditable') === 'true') return;
    if (editing && editing !== tab && tab.contains(editing)) return;
    // Words can also stand beside the tabs. Whoever writes there, or draws, goes on when others change the page.
    if (isFollowing && (canvas.drawCanvas() || (editing?.isConnected && !editing.closest(TAB)))) return;
    if (selectedElement && isObjectOfDocument(selectedElement)) return;
    if (isElementLockedByAI(tab)) return;
    textEditing.startTextEditing(tab, { quiet: true, keepCaret: true });
  } catch {
    // The next press in the text tries again.
  }
}

/** Closes every tab. */
export function disarmDocumentWritingSurface(): void {
  try {
    for (const tab of document.querySelectorAll<HTMLElement>(`${TAB}[contenteditable="true"]`)) {
      if (textEditing.editingElement() === tab) textEditing.stopTextEditing();
      if (document.activeElement === tab) tab.blur();
      tab.removeAttribute('contenteditable');
    }
  } catch {
    // Nothing more can be typed: the frame is read-only by now.
  }
}

/** Once a tab holds words, its empty lines no longer say what could be written there. Those of an object in it still do, as a slide's. */
export function pruneDocPlaceholders(): void {
  if (!__EDITOR_MODE_DETECT__ || !docShellOn) return;
  for (const tab of document.querySelectorAll(TAB)) {
    const text = (tab.textContent ?? '').trim();
    if (!text) continue;
    const heading = [...tab.children].find((child) => child.localName === 'h1');
    const holdsOnlyHeading = heading !== undefined && (heading.textContent ?? '').trim() === text;
    for (const hinted of tab.querySelectorAll(HINTED)) {
      if (hinted.closest('[data-lx-object]')) continue;
      const isEmpty = !(hinted.textContent ?? '').trim();
      if (isEmpty && ((holdsOnlyHeading && hinted.localName === 'p') || hinted.hasAttribute('data-lx-slot')))
        continue;
      hinted.removeAttribute('data-lx-placeholder');
    }
  }
}

/** Says from which side a tab comes on stage, for as long as its entrance takes. */
export function markDocPaperEntry(el: Element, from: number, to: number): void {
  if (!el.matches(TAB) || from === to) return;
  const direction = from < 0 ? (docPaperLanded ? null : 'land') : to > from ? 'next' : 'prev';
  docPaperLanded = true;
  if (!direction) return;
  el.setAttribute('data-lxp-enter', direction);
  setTimeout(() => el.removeAttribute('data-lxp-enter'), ENTRANCE_MS);
}

let docPaperLanded = false;

function isObjectOfDocument(el: Element): boolean {
  if (canvas.caretObjectClickTarget(el)) return true;
  const context = canvas.docContextFor(el);
  return context !== null && canvas.elementRootOf(el, context) === el;
}
