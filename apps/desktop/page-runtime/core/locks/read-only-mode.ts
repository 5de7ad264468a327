/**
 * The read-only frame: a deck that is open for viewing, or a page without a connection. The page works as it is
 * published, nothing of it can be edited, and an attempt says why.
 */
import { type ReadOnlyReason, setReadOnlyState } from '../frame/frame-state.ts';
import { onHostMessage } from '../frame/host-link.ts';
import { chromeStyle } from '../frame/runtime-chrome.ts';
import { layers } from '../history/layers.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { deselectElement } from '../selection/element-selection.ts';

export function installReadOnly(): void {
  onHostMessage('set-editor-readonly', ({ readOnly, reason }) => {
    setReadOnly(Boolean(readOnly), reason === 'deck-view' ? 'deck-view' : 'offline');
  });
}

/** On the root element while the frame is read-only. */
const READONLY_ATTR = 'data-lx-readonly';
const READONLY_STYLE_ID = 'lx-readonly-css';

function setReadOnly(on: boolean, reason: ReadOnlyReason): void {
  // As long as the page still takes it.
  if (on) endWriting();
  setReadOnlyState(on, reason);
  const steps = on
    ? [
        deselectElement,
        textEditing.clearInsertCaret,
        documents.disarmDocumentWritingSurface,
        () => chromeStyle(READONLY_STYLE_ID, 'readonly-css', READONLY_CSS),
        dropMoveCursors,
      ]
    : [documents.armDocumentWritingSurface];
  const mark = () => document.documentElement.toggleAttribute(READONLY_ATTR, on);
  // The bar over a sheet takes words only while its cells do.
  const openBar = () => sheets.refreshFormulaBar(null);
  for (const step of [documents.refreshLook, mark, ...steps, openBar]) {
    try {
      step();
    } catch (error) {
      console.warn('[read-only] a step failed:', String(error).slice(0, 120));
    }
  }
}

/** What is being typed is a part of the page, and its box or cell is closed. */
function endWriting(): void {
  try {
    sheets.takeBarText();
    layers.flushSheetEntry();
    if (textEditing.editingElement()) textEditing.stopTextEditing();
  } catch (error) {
    console.warn('[read-only] the last words stay open:', String(error).slice(0, 120));
  }
}

/** A drag may have left the move cursor on a box. */
function dropMoveCursors(): void {
  for (const el of document.querySelectorAll<HTMLElement>('[style*="cursor"]')) {
    if (el.style.cursor !== 'move') continue;
    el.style.removeProperty('cursor');
    if (!el.getAttribute('style')) el.removeAttribute('style');
  }
}

const HIDDEN_KINDS = [
  'hover-outline',
  'discover-hint',
  'drag-handle',
  'drag-ghost',
  'drag-placeholder',
  'ai-edit-icon',
];

const READONLY_CSS = `
[${READONLY_ATTR}] * { cursor: default !important; }
[${READONLY_ATTR}] :is(a[href], a[href] *, button, button *) { cursor: pointer !important; }
[${READONLY_ATTR}] [contenteditable] { caret-color: transparent !important; }
${HIDDEN_KINDS.map((kind) => `[${READONLY_ATTR}] [data-veskarune-overlay="${kind}"]`).join(',\n')} { display: none !important; }
`;
