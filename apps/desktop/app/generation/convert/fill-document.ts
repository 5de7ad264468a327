// Puts blocks into a blank document page, below its heading.
import { escapeHtml, escapeWords } from '#shared/text/escape-html.ts';
import type { PdfBlock, PdfListItem } from './pdf-structure.ts';

/**
 * Quoted values are matched whole, so a ">" within an attribute doesn't end the tag.
 */
const HEADING = /<h1\b((?:[^>"']|"[^"]*"|'[^']*')*)>([\s\S]*?)<\/h1\s*>/i;
/**
 * The lookahead asks for a space or the end after the mark, so a longer attribute name that begins
 * alike is left whole.
 */
const START_MARK = /\s+data-lxp-start(?:\s*=\s*(?:"[^"]*"|'[^']*'|[^\s"'>]+))?(?=\s|$)/i;
/**
 * Anchored at the start: only a paragraph directly behind the heading can go, and only if it holds
 * nothing but spaces and breaks.
 */
const EMPTY_PARAGRAPH = /^\s*<p\b(?:[^>"']|"[^"]*"|'[^']*')*>(?:\s|&nbsp;|<br\s*\/?>)*<\/p\s*>/i;

/** Null when the page has no heading. What the heading says stays. */
export function fillDocWithBlocks(html: string, blocks: readonly PdfBlock[], title: string): string | null {
  const heading = HEADING.exec(html);
  if (!heading) return null;
  const [whole, attributes = '', content = ''] = heading;
  // Tags and &nbsp; don't count as text, so a heading with just a <br> takes the title.
  const hasText = content.replace(/<[^>]*>|&nbsp;/g, '').trim() !== '';
  const kept = `<h1${attributes.replace(START_MARK, '')}>${hasText ? content : escapeHtml(title)}</h1>`;
  const rest = html.slice(heading.index + whole.length).replace(EMPTY_PARAGRAPH, '');
  // Joined from slices and not by replace, so a "$" in the title or the text has no special
  // meaning.
  return `${html.slice(0, heading.index)}${kept}\n${pdfBlocksHtml(blocks)}${rest}`;
}

export function pdfBlocksHtml(blocks: readonly PdfBlock[]): string {
  return blocks.map(blockHtml).join('\n');
}

function blockHtml(block: PdfBlock): string {
  if (block.kind === 'list') return listHtml(block.items);
  const tag = block.kind === 'heading' ? `h${block.level}` : 'p';
  return `<${tag}>${escapeWords(block.text)}</${tag}>`;
}

/**
 * Items that stand further in are a list within the item above them. Where numbers don't follow each other, another list begins:
 * each item keeps its own.
 */
function listHtml(items: readonly PdfListItem[]): string {
  const level = Math.min(...items.map((item) => item.level));
  // The first item always starts a row, even if it stands further in than later ones, since there
  // is none above to hold it. Levels 1, 0, 1 give the starts 0 and 1.
  const starts = items.flatMap((item, at) => (item.level === level || at === 0 ? [at] : []));
  const lists: { from: number | undefined; isLettered: boolean; rows: string[] }[] = [];
  for (const [at, start] of starts.entries()) {
    const { text, number, isLetter: isLettered = false } = items[start]!;
    // Everything up to the next start, or to the end after the last one. It is always shorter than
    // the items given, so the recursion ends.
    const below = items.slice(start + 1, starts[at + 1]);
    const row = `<li>${escapeWords(text)}${below.length > 0 ? listHtml(below) : ''}</li>`;
    const last = lists.at(-1);
    // The number that would continue the list: from 3 with two rows, it is 5. For a list without
    // numbers it is undefined, which an item without a number matches.
    const next = last?.from === undefined ? undefined : last.from + last.rows.length;
    // With no list yet, the left side is undefined and never equals a boolean, so the first item
    // always opens one.
    if (last?.isLettered === isLettered && next === number) last.rows.push(row);
    else lists.push({ from: number, isLettered, rows: [row] });
  }
  return lists
    .map(({ from, isLettered, rows }) => {
      if (from === undefined) return `<ul>${rows.join('')}</ul>`;
      const start = from === 1 ? '' : ` start="${from}"`;
      return `<ol${start}${isLettered ? ' style="list-style-type:lower-alpha"' : ''}>${rows.join('')}</ol>`;
    })
    .join('');
}
