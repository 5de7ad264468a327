// A document as plain text: its Markdown without the marks. What the page itself says keeps every sign.
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { markdownOf } from './markdown.ts';

export function docToPlainText(html: string): string {
  const markdown = markdownOf(html, 'linear', shielded, leaveOutSuggestions);
  return unshielded(
    withoutMarks(markdown.replace(/^(?:> )+/gm, '').replace(/^#{1,6} /gm, ''))
      .replace(/^```+.*\n?/gm, '')
      .replace(/!\[([^\]]*)\]\([^)]*\)/g, '$1')
      .replace(/\[([^\]]*)\]\(([^)]*)\)/g, '$1 ($2)')
      .replace(/^\| ---.*\|\n?/gm, '')
      .replace(/^\| (.*) \|$/gm, (_, cells: string) => cells.replaceAll(' | ', '\t'))
      .replace(/^---$/gm, '')
      .replace(/\n{3,}/g, '\n\n'),
  );
}

/** Without marks, old and new words would run together. Until a suggestion is accepted, the old ones hold. */
function leaveOutSuggestions(doc: Document): void {
  for (const words of doc.querySelectorAll(`ins[${SUGGESTION_ATTRS.id}]`)) words.remove();
}

/** Marks may hold other marks, so what is inside goes first. */
function withoutMarks(markdown: string): string {
  for (let text = markdown; ; ) {
    const next = text
      .replace(/\*\*([^*]+)\*\*/g, '$1')
      .replace(/(^|[^*])\*([^*\n]+)\*/g, '$1$2')
      .replace(/~~([^~]+)~~/g, '$1')
      .replace(/`([^`\n]+)`/g, '$1');
    if (next === text) return text;
    text = next;
  }
}

/** While the marks go, codes that no text may hold stand for the signs that marks are made of. */
const SIGNS = '\\`*_~#>|-[]()!';
const FIRST_CODE = 0xfdd0;

function shielded(text: string): string {
  return text.replace(/[\\`*_~#>|\-[\]()!]/g, (sign) => String.fromCharCode(FIRST_CODE + SIGNS.indexOf(sign)));
}

function unshielded(text: string): string {
  return text.replace(/[\ufdd0-\ufddf]/g, (code) => SIGNS[code.charCodeAt(0) - FIRST_CODE] ?? '');
}
