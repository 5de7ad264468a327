/** Finds the "/" or "@" that opens the insert menu, and what was typed behind it, in the text before the caret. */

export interface TriggerText {
  /** Offset of the trigger's character in the text. */
  at: number;
  char: '/' | '@';
  /** From behind the character to the caret. */
  query: string;
  isLineStart: boolean;
}

/** `before` is what stands in the same line before the text: "/" right behind a bold word opens nothing. */
export function triggerIn(text: string, before = ''): TriggerText | null {
  const at = Math.max(text.lastIndexOf('/'), text.lastIndexOf('@'));
  const query = text.slice(at + 1);
  if (at < 0 || query.length > MOST_LETTERS || /^\s|[\n\r]/.test(query)) return null;
  const ahead = before + text.slice(0, at);
  if (ahead && !ENDS_IN_SPACE.test(ahead)) return null;
  const char = text[at] as '/' | '@';
  const isLineStart = ONLY_SPACE_IN_LINE.test(ahead);
  return char === '@' || isLineStart || /^\p{L}/u.test(query) ? { at, char, query, isLineStart } : null;
}

/** What stands before a text node in its line; a line break counts as one. */
export function textAhead(node: Text, block: Element): string {
  const walker = document.createTreeWalker(block, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  walker.currentNode = node;
  for (let at = walker.previousNode(); at; at = walker.previousNode()) {
    if (at.nodeName === 'BR') return '\n';
    if (at instanceof Text && at.data.replace(/[\u200B\uFEFF]/g, '')) return at.data;
  }
  return '';
}

const MOST_LETTERS = 300;
/** Zero width spaces hold a format or a caret: nobody sees them. */
const ENDS_IN_SPACE = /[\s\u200B\uFEFF]$/;
const ONLY_SPACE_IN_LINE = /(?:^|[\n\r])[\s\u200B\uFEFF]*$/;
