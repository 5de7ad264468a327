/**
 * The messages by which the shell sets up the frame as a whole: which kind of page it edits, its design, its texts,
 * what the shell covers of it, and what it should point at.
 */
import { DOC_LOOK_ATTR, wornDocDesign } from '#shared/documents/dom/apply-design.ts';
import type { DocDesign } from '#shared/frame/content-report.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { rangeFromTextOffsets, textOffsetsOf } from '../ai-edits/text-offsets.ts';
import { undoManager } from '../history/undo-history.ts';
import { __lxEditLabelFor, EDIT_LABEL_ATTR } from '../hover/edit-pencil.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { __viewZoom } from '../input/view-zoom.ts';
import { flashElements } from '../multi-selection/flash-rings.ts';
import { setMultiSelectedElements } from '../multi-selection/multi-selection.ts';
import { canvas, type DeckShell } from '../neighbours/canvas.ts';
import { documents } from '../neighbours/documents.ts';
import { sheets } from '../neighbours/sheets.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { setToolStrings } from '../tool-kit/tool-strings.ts';
import { sendContentChanged } from './content-report.ts';
import { frameLog } from './frame-log.ts';
import {
  __EDITOR_MODE_DETECT__,
  __EDITOR_READONLY,
  __IS_TOUCH,
  deckShellOn,
  docShellOn,
  setDeckShellOn,
  setDocShellOn,
} from './frame-state.ts';
import { i18n, mergeFrameStrings } from './frame-strings.ts';
import { onHostMessage, postToHost } from './host-link.ts';
import { __asInternal, chromeStyle } from './runtime-chrome.ts';

/** Pixels at the foot of the frame that the shell covers. */
export function hostReserve(): number {
  return reserve;
}

/** Tells the shell which slides or tabs the page has and which one is on stage; null when it is edited as neither. */
export function sendDeckState(shell: DeckShell | null): void {
  if (!shell) {
    postToHost('deck:state', null);
    return;
  }
  const containers = [...shell.root.querySelectorAll(shell.profile.container)];
  const onStage = containers.findIndex((el) => el.hasAttribute('data-lxp-on-stage'));
  const { unit, navigator, paging } = shell.shell;
  postToHost('deck:state', { unit, navigator, paging, count: containers.length, active: Math.max(0, onStage) });
}

/** What the shell was told last. */
export let docWriting: boolean | 'page' = false;

/** True while the person writes in the paper, "page" after a press on the desk around it. */
export function sendDocWriting(state: boolean | 'page'): void {
  docWriting = state;
  postToHost('doc:writing', state);
}

/** Answers a toolbar command that put a generated block into the page, when its sender waits for that. */
export function answerInsertBlock(action: ToolbarAction, ok: boolean, reason = 'error'): void {
  const { command, requestId } = action;
  if (command !== 'insertGeneratedBlock' || typeof requestId !== 'string') return;
  postToHost('insert-block:result', ok ? { requestId, ok } : { requestId, ok, reason });
}

/** Shows the words that invite to write in an empty document; they are drawn by a stylesheet and are never content. */
export function paintDocHintCss(css: string): void {
  if (!document.head) return;
  try {
    chromeStyle('lx-doc-body-hint', 'doc-body-hint', css);
  } catch (error) {
    frameLog.warn('[doc-hints] paint failed', String(error).slice(0, 120));
  }
}

export function installShellSettings(): void {
  onHostMessage('doc:design', ({ design }) => applyDesign(design));
  // What the page names by a relative address is found at its new place, without a reload.
  onHostMessage('page:moved', ({ path }) =>
    history.replaceState(history.state, '', path + location.search + location.hash),
  );
  onHostMessage('doc:configure', ({ enabled }) => configureDocument(Boolean(enabled)));
  onHostMessage('deck:configure', ({ enabled }) => configureDeck(Boolean(enabled)));
  onHostMessage('stage:reserve', ({ bottom }) => {
    reserve = reservedPixels(bottom);
    // The last lines of a page can be scrolled clear of what the shell has over its foot.
    const room = deckShellOn ? '' : `:root::after { content: ""; display: block; height: ${reserve}px }`;
    const css = `:root { --lx-stage-reserve-b: ${reserve}px } ${room}`;
    chromeStyle(STAGE_RESERVE_STYLE_ID, 'stage-reserve', css);
    __viewZoom?.report();
  });
  onHostMessage('set-i18n', takeStrings);
  onHostMessage('issues:show', ({ urls }) => showIssues(urls));
  onHostMessage('multi-select:set', ({ selectors }) => selectSeveral(selectors));
}

/** A whole number of pixels from 0 to 400; anything that is no number reserves nothing. */
export function reservedPixels(bottom: unknown): number {
  const pixels = Math.round(Number(bottom));
  return Number.isFinite(pixels) ? Math.min(400, Math.max(0, pixels)) : 0;
}

const STAGE_RESERVE_STYLE_ID = 'lx-stage-reserve';

let reserve = 0;

function applyDesign(wanted: unknown): void {
  if (__EDITOR_READONLY) return;
  const design = readDesign(wanted);
  const before = wornDocDesign(document);
  const look = document.querySelector('[data-lx-doc]')?.getAttribute(DOC_LOOK_ATTR) ?? null;
  if (!documents.applyDocDesign(document, design)) return;
  undoManager.push({ type: 'docDesign', timestamp: Date.now(), before, after: design, look });
  documents.schedulePagination();
  sendContentChanged('body', { machine: true, docDesign: design });
  sendDeckState(canvas.resolveDeckShell());
}

function readDesign(wanted: unknown): DocDesign | null {
  const { slug, name, css, fonts } = (wanted ?? {}) as Partial<DocDesign>;
  if (typeof slug !== 'string' || typeof css !== 'string') return null;
  return {
    slug: slug.slice(0, 120),
    name: name as string,
    css,
    fonts: Array.isArray(fonts) ? fonts.map(String) : [],
  };
}

function configureDocument(enabled: boolean): void {
  if (enabled === docShellOn) {
    if (enabled) sendDeckState(canvas.resolveDeckShell());
    return;
  }
  setDocShellOn(enabled);
  if (!enabled) {
    canvas.applyDeckPaging(null);
    sendDeckState(null);
    return;
  }
  guarded('refresh', canvas.refreshDeckShell);
  guarded('sheets', prepareSheets);
  guarded('placeholders', documents.pruneDocPlaceholders);
  guarded('writing surface', documents.armDocumentWritingSurface);
  guarded('caret', rehomeCaret);
  guarded('caret', () => {
    if (!__IS_TOUCH && !textEditing.restoreKeptCaret()) textEditing.ensureDocumentCaret();
  });
  // To ask for this has the page styled. By now it is.
  document.fonts?.ready.then(documents.schedulePagination, () => {});
}

function configureDeck(enabled: boolean): void {
  if (enabled === deckShellOn) {
    if (enabled) sendDeckState(canvas.resolveDeckShell());
    return;
  }
  setDeckShellOn(enabled);
  if (!enabled) {
    canvas.applyDeckPaging(null);
    sendDeckState(null);
    return;
  }
  canvas.refreshDeckShell();
  guarded('insert button', canvas.refreshPresentationInsertButton);
}

function prepareSheets(): void {
  sheets.padSheetRows();
  sheets.paintSheetHeads();
  const tabs = document.querySelectorAll('[data-lx-sheet-tab]');
  if (tabs.length) {
    sheets.refreshFormulaBar(null);
    const fitColumns = () => {
      try {
        sheets.autoFitSheetColumns();
      } catch (error) {
        frameLog.warn('[sheet] auto-fit skipped', String(error).slice(0, 120));
      }
    };
    if (document.fonts) document.fonts.ready.then(fitColumns, fitColumns);
    else fitColumns();
  }
  for (const tab of tabs) tab.addEventListener('scroll', sheets.growScrolledSheet, { passive: true });
  document.addEventListener('scroll', sheets.growScrolledSheet, { passive: true, capture: true });
}

/** A block that was being edited alone now lies in a document: its tab takes over, with the caret where it was. */
function rehomeCaret(): void {
  const block = textEditing.editingElement();
  const context = block && textEditing.caretContextFor(block);
  if (!block || !context || context.container === block || !context.container.contains(block)) return;
  const selection = document.getSelection();
  const offsets = selection?.rangeCount ? textOffsetsOf(selection.getRangeAt(0), block) : null;
  textEditing.stopTextEditing();
  textEditing.startTextEditing(context.container, { quiet: true });
  let range = offsets && rangeFromTextOffsets(block, offsets.start, offsets.end);
  if (!range) {
    range = document.createRange();
    range.setStart(block, 0);
  }
  selection?.removeAllRanges();
  selection?.addRange(range);
}

function takeStrings(strings: unknown): void {
  if (typeof strings !== 'object' || strings === null) return;
  mergeFrameStrings(strings);
  setToolStrings(strings as Record<string, string>);
  const label = selectedElement ? __lxEditLabelFor(selectedElement) : i18n('aiEdit');
  for (const el of document.querySelectorAll(`[${EDIT_LABEL_ATTR}]`)) el.textContent = label;
  if (document.getElementById('veskarune-placeholder-banner')) documents.refreshPlaceholderBanner();
  if (__EDITOR_MODE_DETECT__ && document.querySelector('[data-lumivex-placeholder]')) {
    documents.paintPlaceholderTabWords();
  }
}

function showIssues(urls: unknown): void {
  try {
    const addresses = Array.isArray(urls) ? urls.slice(0, 10).map(String) : [];
    flashElements(documents.elementsUsingFailedFiles(addresses), {
      overlayAttr: OVERLAY_ATTR,
      overlayKind: 'issue-flash',
      testId: 'issue-flash',
      color: '#f59e0b',
      ms: 1600,
      scroll: true,
      asInternal: __asInternal,
    });
  } catch (error) {
    frameLog.warn('[issues-show] failed', String(error).slice(0, 80));
  }
}

function selectSeveral(selectors: unknown): void {
  const found: Element[] = [];
  for (const selector of Array.isArray(selectors) ? selectors : []) {
    try {
      const el = document.querySelector(String(selector));
      if (el instanceof HTMLElement) found.push(el);
    } catch {
      // No selector: the others count.
    }
  }
  if (!found.length) return;
  for (const el of found) getOrAssignElementId(el);
  setMultiSelectedElements(found);
}

function guarded(step: string, run: () => void): void {
  try {
    run();
  } catch (error) {
    frameLog.warn(`[frame] ${step} failed:`, String(error).slice(0, 120));
  }
}
