/**
 * Formats for the selected text: the way of every command that has no handler of its own. It acts on the selection,
 * else on the one that the person had before the keyboard went to the shell, else on all of the open element.
 */

import { BOOKMARK_ATTR, FOOTNOTE_ATTR } from '#shared/documents/document-markup.ts';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { ENTERING_ATTR, RUNTIME_ATTR_PREFIX } from '#shared/page/editor-marks.ts';
import { caretTextOffset, placeCaretAtTextOffset } from '../../core/collaboration/caret-places.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { elementOf, isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { EDITABLE_TAGS } from '../../core/hover/text-block.ts';
import { dedupeElementIds } from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { writeAt } from '../../core/input/write-at.ts';
import { blockedByReadOnly } from '../../core/locks/read-only.ts';
import { canvas } from '../../core/neighbours/canvas.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { pushElementReplace, pushFormatChange } from '../../core/operations/record-edit.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { describeSelected } from '../../core/selection/selection-description.ts';
import { blocksForBlockCommand, blocksInRange, nearestListBlock } from '../blocks/chosen-blocks.ts';
import { isInlineFormat, toggleInlineFormat, withSelectionPreserved } from '../blocks/inline-format.ts';
import { normalizeDocInlineTags, normalizeFormattingCruft, renamed } from '../blocks/inline-tags.ts';
import { moveMargins } from '../blocks/margin-indent.ts';
import { textsIn } from '../blocks/range-nodes.ts';
import { SPAN_FORMATS, type SpanFormat, styleRange } from '../blocks/range-styling.ts';
import { selectedBlocks, selectedLines } from '../blocks/selected-blocks.ts';
import { noteSelected } from '../blocks/selected-ends.ts';
import { formatsWide, formatWide, WIDE_SELECTION } from '../blocks/wide-format.ts';
import { openAtInsertCaret } from '../caret/insert-caret.ts';
import { lineBehind } from '../caret/landing-caret.ts';
import { placeInText } from '../caret/place-in-text.ts';
import { chosenRows, moveRows, normalizeListNesting } from '../lists/list-rows.ts';
import { manualListToggleRun } from '../lists/list-toggle.ts';
import { changeListedLines } from '../lists/listed-line.ts';
import { editingElement, setSavedRange } from '../session/editing-state.ts';
import { holdsOnlyFormat } from '../session/format-holder.ts';
import { typing } from '../session/live-typing.ts';
import { restoreSelectedWords, restoreSelection } from '../session/selection-memory.ts';
import { caretContextFor, isBlank, isCaretTextHost } from '../session/text-hosts.ts';
import { changeAsStep } from '../session/text-session.ts';
import { grids } from '../tables/grid-neighbour.ts';
import { isFormattingEach } from './format-each.ts';
import { queryFormattingState, reportFormatsSoon } from './formatting-report.ts';
import { styleNextLetters } from './next-letters.ts';

/** The target takes the keyboard before these run. */
export const NEEDS_IFRAME_FOCUS: ReadonlySet<string> = new Set([
  'bold',
  'italic',
  'underline',
  'strikethrough',
  'foreColor',
  'backColor',
  'fontName',
  'subscript',
  'superscript',
  'removeFormat',
  'unlink',
  'insertUnorderedList',
  'insertOrderedList',
  'indent',
  'outdent',
  'insertHorizontalRule',
]);

/** The target's inline markup is tidied after these. */
export const INLINE_FMT_CRUFT_CMDS: ReadonlySet<string> = new Set([
  'bold',
  'italic',
  'underline',
  'strikethrough',
  'foreColor',
  'backColor',
  'fontName',
  'fontSize',
  'subscript',
  'superscript',
  'removeFormat',
  'unlink',
]);

/** While it answers true, a loop runs one command over many places and records the changes itself. */
export let recordsElsewhere = (): boolean => false;

export function recordFormatsElsewhere(when: () => boolean): void {
  recordsElsewhere = when;
}

export function formatSelection(action: ToolbarAction): void {
  if (blockedByReadOnly()) return;
  const selection = getSelection();
  const { command } = action;
  if (command === 'insertUnorderedList' || command === 'insertOrderedList') openAtInsertCaret();
  const isForCells = INLINE_FMT_CRUFT_CMDS.has(command) && grids.gridSelectionCells().length > 1;
  if (isForCells && !recordsElsewhere() && grids.applyToGridBlock(command, action.value)) {
    queryFormattingState();
    return;
  }
  const line = recordsElsewhere() ? null : lineWithNeighbours(command);
  if (line) {
    changeListedLines(command, [line], () => applyFormat(action, line));
    queryFormattingState();
    return;
  }
  const putCaretBack = caretAlone(selection);
  const inText = editingElement !== null && isCaretTextHost(editingElement);
  const restore = inText ? restoreSelection : restoreSelectedWords;
  const whole = editingElement ?? selectedElement;
  // A press on a picture can leave words chosen elsewhere.
  const isInIt = () => !whole || whole.contains(selection!.getRangeAt(0).commonAncestorContainer);
  const hasWords = selection?.rangeCount && !selection.isCollapsed && isInIt();
  if (!isForNextLetter(selection) && !hasWords && !(restore() && isInIt())) {
    if (!whole) return;
    selection?.selectAllChildren(whole);
  }
  const target = targetOf(selection);
  if (!target) return;
  // An element that is only selected has no words of its own that stay chosen.
  const leavesWords = target !== editingElement && !recordsElsewhere();

  if (NEEDS_IFRAME_FOCUS.has(command)) takeFocus(target);
  let isWide = false;
  const run = () => {
    const selectAgain = selection?.isCollapsed || command === 'insertHorizontalRule' ? null : noteSelected();
    isWide = formatManyBlocks(action, target);
    if (!isWide) {
      applyFormat(action, target);
      tidy(command, target);
    }
    selectAgain?.();
  };
  if (recordsElsewhere()) asEditable(target, run);
  else if (target === editingElement && isCaretTextHost(target)) changeAsStep(command, run);
  else formatWhole(target, command, run);
  if (leavesWords) {
    selection?.removeAllRanges();
    setSavedRange(null);
    // The bars show the element's look.
    if (selectedElement === target && !isFormattingEach)
      postToHost('element-selected', describeSelected(target));
  }
  putCaretBack();
  if (isWide && editingElement) reportFormatsSoon();
  else queryFormattingState();
}

/**
 * On a free page a format at a bare caret is for all words of the element. None of them stay chosen: the next letter would take
 * their place. Answers how to put the caret back.
 */
function caretAlone(selection: Selection | null): () => void {
  const text = editingElement;
  const offset = text && !isCaretTextHost(text) && selection?.isCollapsed ? caretTextOffset(text) : null;
  return () => {
    if (text && offset !== null && text === editingElement && !selection!.isCollapsed)
      placeCaretAtTextOffset(text, offset);
  };
}

/**
 * The line of a free page or a slide that the command takes into a list, out of one, or to another level of it, or that gets a
 * rule behind it.
 */
function lineWithNeighbours(command: string): HTMLElement | null {
  const open = editingElement ?? selectedElement;
  const isMove = command === 'indent' || command === 'outdent';
  const isList = command === 'insertUnorderedList' || command === 'insertOrderedList';
  const isRule = command === 'insertHorizontalRule' && caretContextFor(open) !== null;
  if (!open || isCaretTextHost(open) || !(isList || isRule || (isMove && chosenRows().length))) return null;
  const line = selectedLines()[0];
  // A list that goes into the element changes only its inside.
  const isInside = line === open && line.matches('td, th, caption, dt, dd, figcaption');
  return line?.contains(open) && !isInside ? line : null;
}

/** Answers whether the selection was so wide that it was formatted block by block. */
function formatManyBlocks(action: ToolbarAction, target: HTMLElement): boolean {
  const { command, value = '' } = action;
  const selection = getSelection();
  const isSpanFormat = Object.hasOwn(SPAN_FORMATS, command);
  if (!selection?.rangeCount || selection.isCollapsed || !(isSpanFormat || formatsWide(command))) return false;
  const range = selection.getRangeAt(0).cloneRange();
  const blocks = blocksInRange(range, target);
  if (blocks.length < WIDE_SELECTION) return false;
  if (isSpanFormat) styleSelection(command as SpanFormat, value);
  else formatWide(command, blocks, range, () => applyFormat(action, target));
  return true;
}

/** How often a format was chosen at a bare caret. Until a letter has it, only the browser knows of it. */
export let formatsAtCaret = 0;

/** Cells of sheets whose look was changed while somebody typed in them. */
export const formattedEntries = new WeakSet<Element>();

/** A target that is posted whole: an element of a free page, open for typing or not. */
export function formatWhole(target: HTMLElement, command: string, run: () => void): void {
  const selector = buildCssSelector(target);
  if (target === editingElement) typing?.commit();
  const isOfBlock = command in ALIGNMENTS || command === 'indent' || command === 'outdent';
  const aligned = isOfBlock ? selectedBlocks().find((block) => block.contains(target)) : null;
  // An alignment or a margin is an attribute of the block itself.
  const changed = aligned ?? target;
  const outerBefore = changed.outerHTML;
  const innerBefore = changed.innerHTML;
  asEditable(target, run);
  if (changed.outerHTML === outerBefore || holdsOnlyFormat(target)) return;
  // What is being typed into a sheet's cell is recorded and told at its end, as it looks then.
  if (!aligned && target.hasAttribute(ENTERING_ATTR)) {
    formattedEntries.add(target);
    return;
  }
  if (aligned) pushElementReplace(aligned, outerBefore, undefined, command);
  else pushFormatChange(target, stripTransientEditorChrome(innerBefore), undefined, command);
  if (target === editingElement) typing?.takeBaseline();
  sendContentChanged(selector);
}

/** A bare caret in a text host, or in a line without words, is a choice of format for the next letter, not a missing selection. */
function isForNextLetter(selection: Selection | null): boolean {
  return Boolean(
    selection?.rangeCount &&
      selection.isCollapsed &&
      editingElement &&
      (isCaretTextHost(editingElement) || isBlank(editingElement)) &&
      editingElement.contains(selection.anchorNode),
  );
}

function targetOf(selection: Selection | null): HTMLElement | null {
  if (editingElement) return editingElement;
  if (selectedElement) return selectedElement as HTMLElement;
  if (!selection?.rangeCount || selection.isCollapsed) return null;
  let at = elementOf(selection.getRangeAt(0).commonAncestorContainer);
  while (at && at !== document.body && !EDITABLE_TAGS.has(at.localName)) at = at.parentElement;
  return at && at !== document.body && !isOverlayElement(at) ? (at as HTMLElement) : null;
}

/** Focusing moves the selection when it stands elsewhere, so it is put back. */
function takeFocus(target: HTMLElement): void {
  if (document.activeElement === target) return;
  withSelectionPreserved(() => writeAt(target));
}

function asEditable(target: HTMLElement, run: () => void): void {
  if (target.isContentEditable) {
    run();
    return;
  }
  const before = target.getAttribute('contenteditable');
  target.setAttribute('contenteditable', 'true');
  try {
    run();
  } finally {
    if (before === null) target.removeAttribute('contenteditable');
    else target.setAttribute('contenteditable', before);
  }
}

const ALIGNMENTS: Readonly<Record<string, string>> = {
  justifyLeft: 'left',
  justifyCenter: 'center',
  justifyRight: 'right',
  justifyFull: 'justify',
};

function applyFormat({ command, value = '' }: ToolbarAction, target: HTMLElement): void {
  if (isInlineFormat(command) && toggleInlineFormat(document, command, target)) return;
  if (command in ALIGNMENTS) {
    for (const block of selectedBlocks()) align(block, ALIGNMENTS[command]!);
    return;
  }
  if (command === 'insertUnorderedList' || command === 'insertOrderedList') {
    const tag = command === 'insertOrderedList' ? 'ol' : 'ul';
    withSelectionPreserved(() => manualListToggleRun(selectedLines(), tag));
    return;
  }
  if ((command === 'indent' || command === 'outdent') && chosenRows().length) {
    moveRows(chosenRows(command), command);
    return;
  }
  if (command === 'insertHorizontalRule' && insertRule()) return;
  if (command === 'fontSize' || (command === 'fontName' && !value) || value === 'transparent') {
    styleSelection(command as SpanFormat, value);
    return;
  }
  if (command === 'indent' || command === 'outdent') {
    // A text host has nothing that could be indented here.
    if (isCaretTextHost(target)) return;
    // The browser puts a quote into the element, which only a cell can hold.
    const blocks = selectedBlocks();
    const movable = blocks.filter((block) => !block.matches('td, th'));
    moveMargins(movable, command);
    if (movable.length || !blocks.length) return;
  }
  const isAtCaret = getSelection()?.isCollapsed === true;
  if (isAtCaret) formatsAtCaret++;
  document.execCommand('styleWithCSS', false, String(command in CSS_VALUES));
  const run = () => void document.execCommand(BROWSER_NAMES[command] ?? command, false, value);
  // The next letter is raised or lowered: the browser would forget that if the selection were set anew.
  const isForNext = isAtCaret && (command === 'superscript' || command === 'subscript');
  if (command in TAKES_ELEMENTS && !isForNext) keepingMarks(target, run);
  else run();
  for (const el of typing?.take() ?? []) if (el.isConnected) dedupeElementIds(el);
}

/**
 * The browser takes `ins` and `sup` for formats, every `a` for a link, and `del` for neither: for as long as it works, suggested
 * words, blocks of code, the marks of footnotes and named places pass for struck words.
 */
function keepingMarks(target: HTMLElement, run: () => void): void {
  const selection = getSelection();
  // Those right beside the selection are in reach, too.
  const chosen = [...target.querySelectorAll(NO_FORMATS)].filter((mark) =>
    selection?.containsNode(nearestListBlock(mark) ?? mark, true),
  );
  if (chosen.length) {
    withSelectionPreserved(() => {
      for (const mark of chosen) renamed(mark, 'del').setAttribute(DISGUISED_ATTR, mark.localName);
    });
  }
  run();
  const disguised = [...target.querySelectorAll(`[${DISGUISED_ATTR}]`)];
  if (!disguised.length) return;
  withSelectionPreserved(() => {
    for (const mark of disguised)
      renamed(mark, mark.getAttribute(DISGUISED_ATTR)!).removeAttribute(DISGUISED_ATTR);
  });
}

const NO_FORMATS = `ins, pre > code, sup[${FOOTNOTE_ATTR}], a[${BOOKMARK_ATTR}]:not([href])`;
const DISGUISED_ATTR = `${RUNTIME_ATTR_PREFIX}disguised`;

/** The browser carries these out by taking elements away. */
const TAKES_ELEMENTS = { removeFormat: true, superscript: true, subscript: true, unlink: true };

/** Commands whose value is a style; the others keep their own elements. */
const CSS_VALUES = { foreColor: true, backColor: true, fontName: true };

const BROWSER_NAMES: Readonly<Record<string, string>> = {
  strikethrough: 'strikeThrough',
  backColor: 'hiliteColor',
};

/** A rule behind the caret's block, and a line behind the rule to go on writing. */
function insertRule(): boolean {
  const block = blocksForBlockCommand().at(-1);
  const start = block && (placeInText(block) as Element);
  const context = start && caretContextFor(start);
  if (!start || !context) return false;
  let at = start;
  while (at.parentElement && at.parentElement !== context.container) at = at.parentElement;
  const rule = document.createElement('hr');
  at.after(rule);
  getSelection()?.collapse(lineBehind(rule), 0);
  return true;
}

/** Where the block stands so by itself, it needs no style of its own, except in a shape: there, only words that have one run as text. */
function align(block: HTMLElement, side: string): void {
  block.style.textAlign = '';
  const { textAlign, direction } = getComputedStyle(block);
  const shown = textAlign === 'start' ? (direction === 'rtl' ? 'right' : 'left') : textAlign;
  if (shown !== side || block.matches('[data-lx-shape-text]')) block.style.textAlign = side;
  if (block.getAttribute('style') === '') block.removeAttribute('style');
}

function styleSelection(format: SpanFormat, value: string): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const range = selection.getRangeAt(0);
  if (range.collapsed) {
    styleNextLetters(selection, format, styleAt(range, format, value));
    return;
  }
  const spans = styleWords(range, format, value);
  const first = spans[0];
  const last = spans.at(-1);
  if (!first || !last) return;
  const styled = document.createRange();
  styled.setStart(first, 0);
  styled.setEnd(last, last.childNodes.length);
  // An element that only takes a style off is tidied away, and the words stay chosen.
  const words = value && value !== 'transparent' ? [] : textsIn(styled);
  if (words.length) {
    styled.setStart(words[0]!.text, words[0]!.from);
    styled.setEnd(words.at(-1)!.text, words.at(-1)!.to);
  }
  selection.removeAllRanges();
  selection.addRange(styled);
}

export function styleWords(range: Range, format: SpanFormat, value: string): HTMLElement[] {
  return styleRange(range, format, styleAt(range, format, value));
}

function styleAt(range: Range, format: SpanFormat, value: string): string {
  const around = elementOf(range.commonAncestorContainer);
  return format === 'fontSize' && around
    ? canvas.sizeForContract(around, canvas.sizeOnScreen(around, value))
    : value;
}

/** In a text host only the blocks that were formatted are looked at. */
function tidy(command: string, target: HTMLElement): void {
  if (command === 'indent' || command === 'outdent') withSelectionPreserved(() => normalizeListNesting(target));
  if (!INLINE_FMT_CRUFT_CMDS.has(command)) return;
  const selection = getSelection();
  if (!selection?.rangeCount || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const places = isCaretTextHost(target) ? blocksInRange(range, target) : [target];
  withSelectionPreserved(() => {
    for (const place of places) {
      normalizeFormattingCruft(place);
      normalizeDocInlineTags(place);
    }
  });
}
