/**
 * The marks that "find in page" puts around matches. They never leave the frame.
 *
 * Putting words into another element takes the caret out of them, so whoever moves words here puts it back.
 */

import { FIND_MARK_ATTR, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { PLACEHOLDER_TEXT_ATTR } from '../../core/operations/fit-wrappers.ts';
import type { Span } from './find-lines.ts';

export const FIND_MARKS = `mark[${FIND_MARK_ATTR}]`;

/** On a mark around computed text: it is found and shown, and never replaced. */
export const DYNAMIC_MARK_ATTR = 'data-veskarune-find-dynamic';

const HIGHLIGHT_COLOR = '#fde68a';
const ACTIVE_COLOR = '#fb923c';

/** Puts the text of every mark below the root back in place. */
export function unwrapFindMarks(root: ParentNode): void {
  unwrap([...root.querySelectorAll(FIND_MARKS)], root.isConnected);
}

/** Puts the text of these marks back in place, and answers where it stands now. */
export function placesUnwrapped(marks: readonly Element[]): Words[] {
  const places: Words[] = [];
  const ours = new Set<Node>(marks);
  for (const parent of new Set(marks.map((mark) => mark.parentNode!))) {
    // Texts that stand side by side will be one, the first of them.
    let text: Text | null = null;
    let spans: Span[] = [];
    let length = 0;
    for (const node of parent.childNodes) {
      const isOurs = ours.has(node);
      if (!isOurs && !(node instanceof Text)) {
        text = null;
        continue;
      }
      const words = isOurs ? node.firstChild : node;
      const size = node.textContent!.length;
      if (!(words instanceof Text) || !size) continue;
      if (!text) {
        text = words;
        spans = [];
        length = 0;
      }
      if (isOurs && !spans.length) places.push({ text, spans });
      if (isOurs) spans.push([length, length + size]);
      length += size;
    }
  }
  unwrap(marks, true);
  return places;
}

function unwrap(marks: readonly Element[], keepsSelection: boolean): void {
  if (!marks.length) return;
  const parents = new Set<Node>();
  const putBack = () => {
    for (const mark of marks) {
      if (mark.parentNode) parents.add(mark.parentNode);
      mark.replaceWith(...mark.childNodes);
    }
  };
  const isMarked = (node: Node) => node.parentElement?.closest(FIND_MARKS) != null;
  if (keepsSelection) keepingSelection(selectedRange(), isMarked, putBack);
  else putBack();
  for (const parent of parents) {
    try {
      parent.normalize();
    } catch {
      // The words are all there, in more texts than are needed.
    }
  }
}

/** Words of one text, in order and without overlaps. */
export interface Words {
  text: Text;
  spans: readonly Span[];
}

export interface Matches extends Words {
  /** The text is computed. */
  dynamic: boolean;
}

/** Wraps each match in a mark of its own, and answers the marks of each text. */
export function wrapMatches(texts: readonly Matches[]): HTMLElement[][] {
  // Cutting a text keeps the caret on its letter; moving a part of it does not.
  const selected = selectedRange();
  const parts = texts.map(({ text, spans }) =>
    spans
      .toReversed()
      .map(([from, to]) => {
        if (to < text.length) text.splitText(to);
        return from > 0 ? text.splitText(from) : text;
      })
      .reverse(),
  );
  const moved = new Set<Node>(parts.flat());
  return keepingSelection(
    selected,
    (node) => moved.has(node),
    () => parts.map((words, i) => words.map((match) => wrap(match, texts[i]!.dynamic))),
  );
}

export function paintMark(mark: HTMLElement, active: boolean): void {
  mark.style.backgroundColor = active ? ACTIVE_COLOR : HIGHLIGHT_COLOR;
}

const MARK_STYLE = `background-color: ${HIGHLIGHT_COLOR}; color: #000; padding: 0; border-radius: 2px;`;

/**
 * Code, chrome, fields with a text of their own, and drawings, which can't hold a mark. A prompt on an empty slide is no text of the
 * page, either, and nobody sees the rows that a filter leaves out.
 */
export const NOT_SEARCHED = `script, style, noscript, template, textarea, select, svg, annotation, tr[hidden], [${OVERLAY_ATTR}], [${PLACEHOLDER_TEXT_ATTR}], ${FIND_MARKS}`;

function wrap(match: Text, dynamic: boolean): HTMLElement {
  const mark = document.createElement('mark');
  mark.setAttribute(FIND_MARK_ATTR, 'true');
  mark.setAttribute('style', MARK_STYLE);
  if (dynamic) mark.setAttribute(DYNAMIC_MARK_ATTR, '');
  match.replaceWith(mark);
  mark.append(match);
  return mark;
}

/** It follows the text from here on. Asked for after a change, it would have the page laid out. */
function selectedRange(): Range | null {
  const selection = getSelection();
  return selection?.rangeCount ? selection.getRangeAt(0) : null;
}

/** Puts the selection back where the change takes the words away from under one of its ends. */
function keepingSelection<T>(range: Range | null, moves: (node: Node) => boolean, change: () => T): T {
  const kept =
    range && ([range.startContainer, range.startOffset, range.endContainer, range.endOffset] as const);
  const isLost = kept && (moves(kept[0]) || moves(kept[2]));
  const result = change();
  if (isLost) getSelection()?.setBaseAndExtent(...kept);
  return result;
}
