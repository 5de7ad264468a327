/**
 * The browser types a space at the edge of a text as a no-break space, so that it is seen. Once a letter follows, the
 * words must be able to part at the end of a line again.
 */

import { INNER_BLOCKS } from './text-hosts.ts';

const NO_BREAK = '\u00A0';

/** Looks at one input event. A no-break space that the person typed as such stays. Answers whether one was changed. */
export function easeTypedSpace({ inputType, data }: Pick<InputEvent, 'inputType' | 'data'>): boolean {
  const selection = getSelection();
  const text = selection?.anchorNode;
  const behindSpace = spaceTypedUpTo;
  spaceTypedUpTo = data === ' ' ? (selection?.anchorOffset ?? null) : null;
  if (behindSpace === null) return false;
  if (inputType === 'insertParagraph') return easeEndOfLineAbove();
  if (!(text instanceof Text) || !selection?.isCollapsed) return false;
  // A paste does not say how long it is.
  const at = (data ? selection.anchorOffset - data.length : behindSpace) - 1;
  if (at < 0) return easeEndOfTextBefore(text);
  return text.data[at] === NO_BREAK && /\S/.test(text.data[at + 1] ?? '') && ease(text, at);
}

/**
 * Before an input: at the end of a line, the browser doesn't count a plain space. It would drop the one that Enter has left there with the
 * next letter, and take the word's last letter with it. In code each space counts.
 */
export function holdSpaceAtEnd(): void {
  const end = textThatEndsAtCaret();
  if (end?.data.at(-1) !== ' ' || !isBehindLetter(end, end.length - 1)) return;
  if (/^(?:pre|break)/.test(getComputedStyle(end.parentElement!).whiteSpace)) return;
  end.replaceData(end.length - 1, 1, NO_BREAK);
  if (getSelection()!.isCollapsed) getSelection()!.collapse(end, end.length);
  spaceTypedUpTo = end.length;
}

/** Before an input: whether the author has written a plain space right behind the caret. */
export function noteSpaceAhead(): void {
  const ahead = letterAhead();
  const isPlain = ahead?.letter === ' ' || (ahead?.letter === NO_BREAK && spaceAhead !== null);
  spaceAhead = isPlain ? ahead.text : null;
}

/**
 * The browser makes a no-break space of it when it is the last letter of its text, and drops it at the end of a line. There it still parts
 * two words once the next line is joined to this one. Answers whether it was put right.
 */
export function keepSpaceAhead({ data }: Pick<InputEvent, 'data'>): boolean {
  const ahead = letterAhead();
  if (!spaceAhead || (ahead && ahead.letter !== NO_BREAK)) return false;
  const { anchorNode, anchorOffset } = getSelection()!;
  if (!ahead) {
    const isDropped = data && anchorNode === spaceAhead && (spaceAhead.nextSibling?.nodeName ?? 'BR') === 'BR';
    if (isDropped) spaceAhead.appendData(' ');
    return Boolean(isDropped);
  }
  // At the start of a line nobody would see a plain one.
  if (!/\S/.test((anchorNode as Text).data[anchorOffset - 1] ?? '')) return false;
  ahead.text.replaceData(ahead.at, 1, ' ');
  return true;
}

/** Something that nobody types stands behind the space now, which no longer ends the line. */
export function easeSpaceBefore(node: Node): void {
  const before = nodeBefore(node);
  if (before instanceof Text && before.data.endsWith(NO_BREAK)) ease(before, before.length - 1);
}

let spaceAhead: Text | null = null;

/**
 * Null where more of the line follows. Where two lines were joined, the caret can stand behind a bold word instead of in it. A chip or
 * picture that is selected gives way to what is typed, so the line ends in front of it.
 */
function textThatEndsAtCaret(): Text | null {
  const selection = getSelection();
  if (!selection?.rangeCount) return null;
  const { startContainer, startOffset, endContainer, endOffset, collapsed } = selection.getRangeAt(0);
  const isInText = startContainer instanceof Text;
  if (!collapsed && (isInText || endContainer !== startContainer)) return null;
  let end: Node | null = isInText
    ? startContainer
    : lettered(startContainer.childNodes[startOffset - 1], 'previousSibling');
  while (end instanceof Element && end.matches(IN_LINE)) end = end.lastChild;
  if (!(end instanceof Text) || (isInText && startOffset < end.length)) return null;
  let last: Node = end;
  while (!last.nextSibling && last.parentElement?.matches(IN_LINE)) last = last.parentElement;
  const next = lettered(collapsed ? last.nextSibling : endContainer.childNodes[endOffset], 'nextSibling');
  return !next || (next instanceof Element && next.matches(`br, ${INNER_BLOCKS}`)) ? end : null;
}

/** The letter behind the caret; at the end of a word in bold or the like, the first one behind that. */
function letterAhead(): { text: Text; at: number; letter: string } | null {
  const selection = getSelection();
  let text = selection?.isCollapsed ? selection.anchorNode : null;
  if (!(text instanceof Text)) return null;
  let at = selection!.anchorOffset;
  if (at === text.length) {
    let last: Node = text;
    while (!last.nextSibling && last.parentElement?.matches(IN_LINE)) last = last.parentElement;
    text = last.nextSibling;
    at = 0;
  }
  const letter = text instanceof Text ? text.data[at] : undefined;
  return letter === undefined ? null : { text: text as Text, at, letter };
}

const IN_LINE = 'span, strong, em, b, i, u, s, a, mark, code, sub, sup, small';

/** Where the caret stood in its text, when the last input was a space. */
let spaceTypedUpTo: number | null = null;

/** Two in a row stay, or the first of them would not be seen. */
function ease(text: Text, at: number): boolean {
  if (!isBehindLetter(text, at)) return false;
  text.replaceData(at, 1, ' ');
  return true;
}

function isBehindLetter(text: Text, at: number): boolean {
  const before = at > 0 ? text.data[at - 1] : lastLetterBefore(text);
  return before !== undefined && /\S/.test(before);
}

function lastLetterBefore(text: Text): string | undefined {
  const before = nodeBefore(text);
  // A picture or a note's mark stands in the line like a letter.
  return before?.textContent?.at(-1) ?? (before && before.nodeName !== 'BR' ? '\uFFFC' : undefined);
}

/** The letter went into an element of its own: a bold word, or a suggestion. */
function easeEndOfTextBefore(text: Text): boolean {
  const before = /^\S/.test(text.data) ? nodeBefore(text) : null;
  return before instanceof Text && before.data.endsWith(NO_BREAK) && ease(before, before.length - 1);
}

/** What stands before it in its line. */
function nodeBefore(inLine: Node): Node | null {
  let node = inLine;
  let before = lettered(node.previousSibling, 'previousSibling');
  while (!before && node.parentNode) {
    node = node.parentNode;
    if (node instanceof Element && getComputedStyle(node).display !== 'inline') return null;
    before = lettered(node.previousSibling, 'previousSibling');
  }
  return before;
}

/** The nearest one from it on that is no empty text. */
function lettered(node: Node | null | undefined, onwards: 'previousSibling' | 'nextSibling'): Node | null {
  let found = node ?? null;
  while (found instanceof Text && !found.length) found = found[onwards];
  return found;
}

function easeEndOfLineAbove(): boolean {
  const node = getSelection()?.anchorNode;
  const el = node instanceof Element ? node : node?.parentElement;
  const above = el?.closest('p, h1, h2, h3, h4, h5, h6, li, blockquote')?.previousElementSibling;
  if (!above) return false;
  const texts = document.createTreeWalker(above, NodeFilter.SHOW_TEXT);
  let last = new Text();
  while (texts.nextNode()) if ((texts.currentNode as Text).length) last = texts.currentNode as Text;
  return last.data.endsWith(NO_BREAK) && ease(last, last.length - 1);
}
