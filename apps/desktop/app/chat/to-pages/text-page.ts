// A text as a document page. Of markdown only headings and lists are read; all else stays as it is written. Where it has TeX, the page
// shows the equation: a text has no other way to write one.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { DOC_FOOT, DOC_HEAD } from './page-frames.ts';

/** Fails for a text without words. */
export function textToDocHtml(text: string, title: string): string {
  const blocks = text
    .replace(/\r\n?/g, '\n')
    .split(/\n{2,}/)
    .map((block) => block.trim())
    .filter(Boolean);
  if (blocks.length === 0) throw new Error('empty text');
  return DOC_HEAD(title) + blocks.map(blockHtml).join('\n') + DOC_FOOT;
}

function blockHtml(block: string): string {
  const [, signs, heading] = /^(#{1,3})\s+(.+)$/.exec(block) ?? [];
  if (signs && !block.includes('\n')) return `<h${signs.length}>${escapeHtml(heading)}</h${signs.length}>`;
  const lines = block.split('\n');
  if (lines.every((line) => ITEM.test(line)))
    return `<ul>${lines.map((line) => `<li>${escapeHtml(line.replace(ITEM, ''))}</li>`).join('')}</ul>`;
  return `<p>${lines.map(escapeHtml).join('<br>')}</p>`;
}

const ITEM = /^\s*[-*+]\s+/;
