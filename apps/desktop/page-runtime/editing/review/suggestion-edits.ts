/**
 * Typing and deleting as suggestions: new words go into insertion marks, and words to go stay, in deletion marks. Keys
 * pressed one after the other make one mark grow.
 *
 *   on^e     "x"          on<ins>x^</ins>e
 *   ^one^    "x"          <del>one</del><ins>x^</ins>       both with one id
 *   one^     Backspace    on^<del>e</del>
 */
import { FIELD_ATTR, FIELD_REF_ATTR } from '#shared/documents/document-markup.ts';
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { elementOf } from '../../core/frame/runtime-chrome.ts';
import { generateVeskaruneId } from '../../core/identity/element-ids.ts';
import { nearestListBlock } from '../blocks/chosen-blocks.ts';
import { textsIn } from '../blocks/range-nodes.ts';
import { INNER_BLOCKS, isCaretTextHost } from '../session/text-hosts.ts';

export interface Place {
  node: Node;
  offset: number;
}

/** What a selection or a key press strikes. */
export interface Struck {
  /** Null when there was no text. */
  caret: Place | null;
  /** The suggestion that the words belong to now; null when they were the person's own new ones, or struck before. */
  id: string | null;
}

/** The texts of a stretch, cut so that each lies wholly inside it. What stands between blocks is no text. */
export function textNodesIn(stretch: Range): Text[] {
  return textsIn(stretch)
    .filter(({ text }) => /\S/.test(text.data) || !holdsBlocks(text.parentElement!))
    .toReversed()
    .map(({ text, from, to }) => {
      if (to < text.length) text.splitText(to);
      return from > 0 ? text.splitText(from) : text;
    })
    .reverse();
}

/** A reference means nothing without the words around it, and goes along whole. */
function wordsToStrike(stretch: Range): ChildNode[] {
  const pieces = textNodesIn(stretch).map((text) => text.parentElement!.closest(REFERENCE) ?? text);
  return [...new Set(pieces)];
}

const REFERENCE = `[${FIELD_ATTR}][${FIELD_REF_ATTR}]`;

/**
 * Marks the words of a stretch as to go. The person's own new words go at once. With `grows`, the words join a mark that
 * lies right beside them, as those of the last key press do.
 */
export function strike(stretch: Range, by: string, backwards: boolean, grows = false): Struck {
  const pieces = wordsToStrike(stretch);
  const [first, last] = [pieces[0], pieces.at(-1)];
  if (!first || !last) return { caret: null, id: null };
  // The words may all go, so the ends of the stretch are held by anchors.
  const head = new Comment();
  const tail = new Comment();
  first.before(head);
  last.after(tail);
  const markBeside = (piece: Node, side: 'previousSibling' | 'nextSibling') => {
    let next = piece[side];
    while (grows && (next === head || next === tail)) next = next![side];
    return isOwnMark(next, 'del', by) ? next : null;
  };
  let id: string | null = null;
  for (const piece of pieces) {
    const around = piece.parentElement!;
    if (around.closest('[contenteditable="false"]')) continue;
    const own = ownInsertionAround(piece, by);
    if (own) {
      piece.remove();
      dropEmptied(around, own, [head, tail]);
      continue;
    }
    if (around.closest(DELETION)) continue;
    const before = markBeside(piece, 'previousSibling');
    const mark = before ?? markBeside(piece, 'nextSibling');
    if (mark) {
      if (before) mark.append(piece);
      else mark.prepend(piece);
      if (piece === first) piece.before(head);
      if (piece === last) piece.after(tail);
      id = mark.getAttribute(SUGGESTION_ATTRS.id);
    } else {
      id ??= generateVeskaruneId();
      const added = markOf('del', id, by);
      piece.replaceWith(added);
      added.append(piece);
    }
  }
  const anchor = backwards ? head : tail;
  const edge: ChildNode = anchor.parentElement?.closest(DELETION) ?? anchor;
  if (backwards) edge.before(head);
  else edge.after(head);
  tail.remove();
  const caret = { node: head.parentNode!, offset: indexOf(head) };
  head.remove();
  return { caret, id };
}

/** Strikes a stretch and puts words in its place, as one suggestion. Answers where the caret stands behind them. */
export function suggestWords(stretch: Range, text: string, by: string): Place {
  const { startContainer, startOffset } = stretch;
  const { caret, id } = strike(stretch, by, false);
  const place = caret ?? { node: startContainer, offset: startOffset };
  return text ? insertAt(place, text, by, id) : place;
}

/** Puts new words at a place, and answers where the caret stands behind them. */
export function insertAt(place: Place, text: string, by: string, id?: string | null): Place {
  const struck = elementOf(place.node)?.closest(DELETION);
  const outside = struck ? { node: struck.parentNode!, offset: indexOf(struck) + 1 } : place;
  const { node, offset } = id ? outside : besideOthers(outside, by);
  if (node instanceof Text && ownInsertionAround(node, by)) {
    node.insertData(offset, text);
    return { node, offset: offset + text.length };
  }
  const before = node instanceof Text ? (offset ? null : node.previousSibling) : node.childNodes[offset - 1];
  const last = isOwnMark(before, 'ins', by) ? before.lastChild : null;
  if (last instanceof Text) {
    last.appendData(text);
    return { node: last, offset: last.length };
  }
  const mark = markOf('ins', id ?? generateVeskaruneId(), by);
  const words = new Text(text);
  mark.append(words);
  if (!(node instanceof Text)) node.insertBefore(mark, node.childNodes[offset] ?? null);
  else if (offset && offset === node.length) node.after(mark);
  else (offset ? node.splitText(offset) : node).before(mark);
  return { node: words, offset: words.length };
}

/** At the edge of what somebody else has suggested, new words are no part of that: they would go with it. */
function besideOthers(place: Place, by: string): Place {
  let beside = place;
  for (;;) {
    const mark = elementOf(beside.node)?.closest(`ins[${SUGGESTION_ATTRS.id}]`);
    if (!mark || isOwnMark(mark, 'ins', by)) return beside;
    const [before, behind] = [rangeOf(mark), rangeOf(mark)];
    before.setEnd(beside.node, beside.offset);
    behind.setStart(beside.node, beside.offset);
    if (before.toString() && behind.toString()) return beside;
    beside = { node: mark.parentNode!, offset: indexOf(mark) + (behind.toString() ? 0 : 1) };
  }
}

/** Content that comes into the page whole is suggested, too. What can't be written in carries no mark. */
export function suggestAll(content: ParentNode & Node, by: string): void {
  const id = generateVeskaruneId();
  for (const { text } of textsIn(rangeOf(content))) {
    const around = text.parentElement;
    if (around?.closest('[contenteditable="false"], svg, math')) continue;
    if (!/\S/.test(text.data) && (!around || holdsBlocks(around))) continue;
    const mark = markOf('ins', id, by);
    text.replaceWith(mark);
    mark.append(text);
  }
}

/** What a key press at a bare caret deletes; null when there is nothing in the caret's own block. */
export function extentFor(inputType: string): Range | null {
  const selection = getSelection();
  if (!selection?.rangeCount) return null;
  const { startContainer, startOffset } = selection.getRangeAt(0);
  const unit = inputType.includes('Word') ? 'word' : inputType.includes('Line') ? 'lineboundary' : 'character';
  selection.modify('extend', inputType.includes('Backward') ? 'backward' : 'forward', unit);
  const extent = selection.rangeCount ? selection.getRangeAt(0).cloneRange() : null;
  selection.collapse(startContainer, startOffset);
  if (!extent || extent.collapsed) return null;
  return nearestListBlock(extent.startContainer) === nearestListBlock(extent.endContainer) ? extent : null;
}

/** Whether somebody has suggested every word of a block. */
export function isAllSuggested(block: Element): boolean {
  return textsIn(rangeOf(block)).every(
    ({ text }) => !text.data.trim() || text.parentElement!.closest(`ins[${SUGGESTION_ATTRS.id}]`),
  );
}

function rangeOf(holder: Node): Range {
  const range = document.createRange();
  range.selectNodeContents(holder);
  return range;
}

function holdsBlocks(el: Element): boolean {
  return (
    isCaretTextHost(el) || [...el.children].some((child) => child.matches(INNER_BLOCKS) || isRowOrCell(child))
  );
}

function isRowOrCell(el: Element): boolean {
  return /^(li|dt|dd|tbody|thead|tfoot|tr|td|th|caption|colgroup)$/.test(el.localName);
}

export const DELETION = `del[${SUGGESTION_ATTRS.id}]`;

function markOf(tag: 'ins' | 'del', id: string, by: string): HTMLElement {
  const mark = document.createElement(tag);
  mark.setAttribute(SUGGESTION_ATTRS.id, id);
  mark.setAttribute(SUGGESTION_ATTRS.by, by);
  mark.setAttribute(SUGGESTION_ATTRS.at, new Date().toISOString());
  return mark;
}

function isOwnMark(node: Node | null | undefined, tag: 'ins' | 'del', by: string): node is HTMLElement {
  return (
    node instanceof HTMLElement &&
    node.localName === tag &&
    node.hasAttribute(SUGGESTION_ATTRS.id) &&
    node.getAttribute(SUGGESTION_ATTRS.by) === by
  );
}

/** Words that the person has suggested change by themselves. */
export function isOwnNew(text: Text, by: string): boolean {
  return ownInsertionAround(text, by) !== null;
}

function ownInsertionAround(node: Node, by: string): HTMLElement | null {
  const mark = node.parentElement?.closest(`ins[${SUGGESTION_ATTRS.id}]`);
  return isOwnMark(mark, 'ins', by) ? mark : null;
}

/** Elements that a deletion has left empty go, up to the mark; anchors in them stay in their place. */
function dropEmptied(from: Element, mark: Element, anchors: readonly Node[]): void {
  for (let at = from; !at.textContent && !at.querySelector('br, img'); ) {
    const above = at.parentElement!;
    at.replaceWith(...anchors.filter((anchor) => at.contains(anchor)));
    if (at === mark) return;
    at = above;
  }
}

function indexOf(node: Node): number {
  return [...node.parentNode!.childNodes].indexOf(node as ChildNode);
}
