/** Puts pasted content where the person is writing, as one undo step, and shows them where they are then. */
import { elementIdOf, removeElementIds } from '#shared/page/dom/id-marks.ts';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { __asInternal, elementOf } from '../../core/frame/runtime-chrome.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { caretRect } from '../caret/caret-clearance.ts';
import { isEmptyLine } from '../caret/landing-caret.ts';
import { blockSplitAllowed } from '../keys/block-joins.ts';
import { settleMarks } from '../review/copied-suggestions.ts';
import { suggestAll } from '../review/suggestion-edits.ts';
import { suggestingAs } from '../review/suggestions.ts';
import { hooksOf, setEditingOriginalHTML } from '../session/editing-state.ts';
import { DOC_TAB, isCaretTextHost } from '../session/text-hosts.ts';
import { changeAsStep, startTextEditing, stopTextEditing, writesAsOneStep } from '../session/text-session.ts';
import { changeInside } from '../tables/inside-change.ts';
import { dropMarksFor } from './copied-notes.ts';
import { asLinesThatWereCut, notePasted } from './cut-lines.ts';
import { isLedTo, normalizePastedForDocument } from './document-paste.ts';
import { wrapLooseLines } from './foreign-markup.ts';
import {
  blocksOf,
  type CaretPlace,
  clearSelected,
  insertInline,
  insertInside,
  type PastedKind,
  pasteBlocksAtSelection,
} from './pasted-blocks.ts';
import { fillEmptyCells } from './pasted-cells.ts';

/** `keepsStyle` for what comes from a page of ours or was made here. */
export function placePasted(
  content: DocumentFragment,
  host: HTMLElement,
  keepsStyle: boolean,
  kind: PastedKind = 'other',
): void {
  const selection = getSelection();
  if (!selection?.rangeCount) return;
  const destination = blockIn(host, selection.getRangeAt(0).startContainer);
  dropMarksFor(destination, content);
  // On a free page each block is written in by itself.
  const isAlone = !isCaretTextHost(host) && blockSplitAllowed(host);
  const mayKeep = keepsStyle && suggestingAs === null && !isAlone;
  const keepLines = mayKeep ? asLinesThatWereCut(content, host) : null;
  normalizePastedForDocument(content, destination, keepsStyle);
  if (!host.closest(DOC_TAB)) settleMarks(content);
  else if (suggestingAs !== null && host.matches(DOC_TAB)) suggestAll(content, suggestingAs);
  const blocks = blocksOf(content);
  if (blocks && isAlone) {
    pasteAroundBlock(host, blocks);
  } else {
    // What was cut may stand in another text again, which it leaves in the same step.
    writesAsOneStep('Paste', () =>
      changeAsStep('Paste', () => {
        keepLines?.();
        const range = clearSelected(selection, host);
        const caret = isCaretTextHost(host)
          ? pasteIntoHost(selection, range, host, content, blocks, kind)
          : blocks
            ? insertInside(range, blocks, host)
            : insertInline(range, content);
        if (caret) selection.collapse(caret.node, caret.offset);
      }),
    );
  }
  notePasted();
  showPasted();
}

/** Pages are laid out before the next picture, and may push what was pasted out of the window. */
export function showPasted(): void {
  showCaret();
  requestAnimationFrame(() => requestAnimationFrame(showCaret));
}

/** The block of the host that a place lies in; the host itself for a place between blocks. */
export function blockIn(host: HTMLElement, node: Node): HTMLElement {
  const block = elementOf(node)?.closest<HTMLElement>('pre') ?? nearestListBlock(node);
  return block && host.contains(block) ? block : host;
}

/** Scrolls no further than it takes to see the caret. */
export function showCaret(): void {
  const caret = caretRect(getSelection());
  if (!caret) return;
  const past =
    caret.bottom > innerHeight - MARGIN_PX
      ? caret.bottom - innerHeight / 2
      : Math.min(0, caret.top - MARGIN_PX);
  if (past) __asInternal(() => scrollBy({ top: past }));
}

const MARGIN_PX = 24;

function pasteIntoHost(
  selection: Selection,
  range: Range,
  host: HTMLElement,
  content: DocumentFragment,
  given: HTMLElement[] | null,
  kind: PastedKind,
): CaretPlace | null {
  const destination = blockIn(host, range.startContainer);
  let blocks = given;
  if (!blocks && destination === host) {
    wrapLooseLines(content);
    blocks = [...content.children] as HTMLElement[];
  }
  blocks ??= wholeLineFor(destination, content);
  if (!blocks) return insertInline(range, content);
  const filled = fillEmptyCells(range.startContainer, blocks);
  if (filled) return filled;
  if (destination.localName === 'pre') return insertInside(range, blocks, destination);
  return pasteBlocksAtSelection(selection, range, blocks, destination, kind);
}

/**
 * All words of a line that come into an empty one are that line still: it takes the place of the empty one, and has its look. Null for other
 * words, and where something leads to the empty one.
 */
function wholeLineFor(empty: HTMLElement, content: DocumentFragment): HTMLElement[] | null {
  const [words, ...others] = content.children;
  const id = words?.localName === 'span' && words.attributes.length === 1 ? elementIdOf(words) : null;
  const isWhole =
    id !== null && others.length === 0 && words!.textContent.trim() === content.textContent.trim();
  if (!isWhole || !empty.matches(LINE) || !isEmptyLine(empty) || isLedTo(empty)) return null;
  const line = empty.cloneNode(false) as HTMLElement;
  removeElementIds(line);
  line.setAttribute(ELEMENT_ID_ATTR, id);
  line.append(...words!.childNodes);
  return [line];
}

const LINE = 'p, h1, h2, h3, h4, h5, h6, li';

/** Those that follow the first stand beside the block. */
function pasteAroundBlock(block: HTMLElement, blocks: readonly HTMLElement[]): void {
  const parent = block.parentElement!;
  const selection = getSelection()!;
  hooksOf(block).__veskaruneCheckpointFlush?.();
  const caret = changeInside(parent, () => {
    const range = clearSelected(selection, block).cloneRange();
    setEditingOriginalHTML(block.outerHTML);
    stopTextEditing();
    return pasteBlocksAtSelection(selection, range, blocks, block);
  });
  let open = caret && elementOf(caret.node);
  while (open && open.parentElement !== parent) open = open.parentElement;
  if (!caret || !open) return;
  startTextEditing(open as HTMLElement);
  selection.collapse(caret.node, caret.offset);
}
