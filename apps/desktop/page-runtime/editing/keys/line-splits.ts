/**
 * Enter. In a caret text host the browser splits the block; what it copied too much is put right afterwards: ids, the
 * tick of a checklist row, the hint of an empty line, and formats that the person had just switched off.
 */
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { isOverlayElement } from '../../core/frame/runtime-chrome.ts';
import { convertBlockTag } from '../blocks/block-type.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { browserState, hasFormat, type InlineFormat } from '../blocks/inline-format.ts';
import { caretAtBlockEnd } from '../caret/block-edges.ts';
import { isRow, keepingCaret, liftListItem, outdentListItem } from '../lists/list-rows.ts';
import { setSavedCaretRange, setSavedRange } from '../session/editing-state.ts';
import { typing } from '../session/live-typing.ts';
import { isBlank } from '../session/text-hosts.ts';
import { typedByRuntime } from '../session/text-session.ts';
import { healSplitBlockIds } from '../session/typed-ids.ts';
import { bareCaretIn, holdFirstSpace, nextAuthored, splitOff } from './block-joins.ts';

/** Without an `input` event by then, the browser did not split anything. */
const SPLIT_WAIT_MS = 50;

const FORMATS: Record<InlineFormat, { tags: string; command: string }> = {
  bold: { tags: 'b, strong', command: 'bold' },
  italic: { tags: 'i, em', command: 'italic' },
  underline: { tags: 'u', command: 'underline' },
  strikethrough: { tags: 's, strike', command: 'strikeThrough' },
};
const FORMAT_TAGS = Object.values(FORMATS)
  .map(({ tags }) => tags)
  .join(', ');

/** Enter on an empty line that is more than a line: a row leaves its list, a quote ends. */
export function enterOnEmptyLine(host: HTMLElement): boolean {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!block || block === host || !host.contains(block) || !isBlank(block) || block.querySelector('img, svg')) {
    return false;
  }
  if (isRow(block)) {
    if (outdentListItem(block) || liftListItem(block)) typedByRuntime(host, 'insertParagraph');
    return true;
  }
  const quote = block.parentElement;
  if (quote?.localName === 'blockquote' && quote !== host && !nextAuthored(block)) {
    leaveQuote(block, quote, 'after');
  } else if (block.localName === 'blockquote') asParagraph(block);
  else return false;
  typedByRuntime(host, 'insertParagraph');
  return true;
}

/** Takes a line out of a quote of several, at its start or its end. */
export function leaveQuote(line: HTMLElement, quote: HTMLElement, side: 'before' | 'after'): void {
  keepingCaret(document, () => {
    quote[side](line);
    if (!quote.firstElementChild && isBlank(quote)) quote.remove();
  });
}

/** The caret stays where it is in the text, also in an empty one. */
export function asParagraph(block: HTMLElement): void {
  let line: Element | undefined;
  keepingCaret(
    document,
    () => {
      line = convertBlockTag(block, 'p')?.el;
    },
    () => line ?? null,
  );
}

/** A heading with an empty line waiting under it: Enter goes there instead of making another. */
export function enterIntoWaitingLine(host: HTMLElement): boolean {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || !isHeading(block) || isBlank(block) || !caretAtBlockEnd(caret, block)) return false;
  const next = nextAuthored(block);
  if (next?.localName !== 'p' || !next.hasAttribute('data-lx-placeholder') || !isBlank(next)) return false;
  getSelection()?.collapse(next, 0);
  return true;
}

/** Enter, for code that writes in the person's place. */
export function insertParagraph(host: HTMLElement): void {
  if (splitAroundIslands(host)) return;
  repairAfterSplit(host);
  document.execCommand('insertParagraph');
}

/**
 * Splits a line that holds something which can't be written in, such as an equation. The browser would put the new line
 * into the old one, or leave a break before the equation.
 */
export function splitAroundIslands(host: HTMLElement): boolean {
  const selection = getSelection();
  const caret = selection?.rangeCount ? selection.getRangeAt(0) : null;
  const block = caret && nearestListBlock(caret.startContainer);
  if (!caret || !block || block === host || !host.contains(block) || !SPLIT_BLOCKS.test(block.localName))
    return false;
  if (!block.contains(caret.endContainer) || !block.querySelector('[contenteditable="false"]')) return false;
  caret.deleteContents();
  const next = splitOff(block, caret);
  dropHints([next]);
  getSelection()?.collapse(next, 0);
  typedByRuntime(host, 'insertParagraph');
  return true;
}

const SPLIT_BLOCKS = /^(p|h[1-6]|li|blockquote)$/;

/** Watches the split that the browser is about to make, and repairs what it leaves. */
export function repairAfterSplit(host: HTMLElement): void {
  const caret = bareCaretIn(host);
  const block = caret && nearestListBlock(caret.startContainer);
  const fromHeadingEnd = Boolean(caret && block && isTitle(block) && caretAtBlockEnd(caret, block));
  const switchedOff = switchedOffFormats(host);
  const spaces = caret && block ? spacesBehind(caret, block) : 0;
  typing?.emit();

  let done = false;
  const afterSplit = (fromTimer: boolean) => {
    if (done) return;
    done = true;
    clearTimeout(waiting);
    host.removeEventListener('input', onInput, true);
    const added = (typing?.take() ?? []).filter((el) => el.isConnected && !isOverlayElement(el));
    if (!added.length) return;
    try {
      healSplitBlockIds(added.flatMap((el) => [el, ...el.querySelectorAll('*')]));
    } catch (error) {
      console.debug('[deck-split] id heal failed', String(error).slice(0, 80));
    }
    dropHints(added);
    dropEmptyMarks(added);
    if (spaces) dropAddedSpace(spaces);
    if (spaces) for (const line of added) holdFirstSpace(line);
    dropSwitchedOffFormatting(switchedOff);
    if (fromHeadingEnd) continueWithParagraph(block!, fromTimer);
    typing?.take();
  };
  const onInput = () => afterSplit(false);
  const waiting = setTimeout(() => afterSplit(true), SPLIT_WAIT_MS);
  host.addEventListener('input', onInput, true);
}

/** Takes formats that were switched off at the caret out of the new, empty block. */
export function dropSwitchedOffFormatting(formats: readonly InlineFormat[]): void {
  const selection = getSelection();
  const block = nearestListBlock(selection?.anchorNode ?? null);
  if (!selection || !formats.length || !block || !isBlank(block)) return;
  const wrappers = block.querySelectorAll(formats.map((format) => FORMATS[format].tags).join(', '));
  if (!wrappers.length) return;
  for (const wrapper of wrappers) wrapper.replaceWith(...wrapper.childNodes);
  selection.collapse(block.querySelector(FORMAT_TAGS) ?? block, 0);
  setSavedCaretRange(selection.getRangeAt(0).cloneRange());
}

/** The text before the caret shows them, and the next letter would not. */
function switchedOffFormats(host: HTMLElement): InlineFormat[] {
  const node = getSelection()?.anchorNode;
  const el = node instanceof Element ? node : node?.parentElement;
  if (!el?.closest(FORMAT_TAGS)) return [];
  const formats = Object.keys(FORMATS) as InlineFormat[];
  return formats.filter(
    (format) => hasFormat(el, format, host) && !browserState(document, FORMATS[format].command),
  );
}

function continueWithParagraph(heading: HTMLElement, onlyIfEmpty: boolean): void {
  const selection = getSelection();
  const block = nearestListBlock(selection?.anchorNode ?? null);
  if (!selection || !block || block === heading || !isTitle(block) || (onlyIfEmpty && !isBlank(block))) return;
  block.removeAttribute(STYLE_ATTR);
  const line = convertBlockTag(block, 'p')?.el;
  if (!line) return;
  selection.collapse(line, 0);
  setSavedRange(selection.getRangeAt(0).cloneRange());
}

function dropHints(added: readonly Element[]): void {
  for (const el of added) {
    el.removeAttribute('data-lx-placeholder');
    el.removeAttribute('data-lx-slot');
  }
}

/** A new line behind a suggestion is no part of it. */
function dropEmptyMarks(added: readonly Element[]): void {
  for (const mark of added.flatMap((el) => [...el.querySelectorAll(`[${SUGGESTION_ATTRS.id}]`)])) {
    const around = mark.parentElement;
    if (!mark.textContent) {
      keepingCaret(
        document,
        () => mark.replaceWith(...mark.childNodes),
        () => around,
      );
    }
  }
}

function spacesBehind(caret: Range, block: Element): number {
  const rest = caret.cloneRange();
  rest.setEnd(block, block.childNodes.length);
  return /^\s*/.exec(rest.toString())![0].length;
}

/** So that a space is seen at the start of the new line the browser puts another before it, when an element follows. */
function dropAddedSpace(spaces: number): void {
  const selection = getSelection();
  const block = nearestListBlock(selection?.anchorNode ?? null);
  const text = selection?.anchorNode;
  if (!block || !(text instanceof Text) || !selection?.rangeCount) return;
  if (spacesBehind(selection.getRangeAt(0), block) > spaces && text.length > 1) text.deleteData(1, 1);
}

/** Also a paragraph in the style of a title or a subtitle. */
function isTitle(el: Element): boolean {
  return isHeading(el) || el.hasAttribute(STYLE_ATTR);
}

const STYLE_ATTR = 'data-lx-style';

function isHeading(el: Element): boolean {
  return /^h[1-6]$/.test(el.localName);
}
