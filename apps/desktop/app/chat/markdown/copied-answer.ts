// An answer as other programs and pages take it in: its headings, lists and tables in plain markup.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type Block, type Inline, parseMarkdown } from './parse-markdown.ts';

/** Writes a formula as MathML; nothing when it can't. */
export type DrawFormula = (tex: string, display: boolean) => string | undefined;

/** A formula that isn't drawn stands there as it was written. */
export function answerHtml(source: string, draw: DrawFormula = () => undefined): string {
  return blocksHtml(parseMarkdown(source, { keepLines: true }), draw);
}

type List = Extract<Block, { items: unknown }>;

function blocksHtml(blocks: readonly Block[], draw: DrawFormula): string {
  const html: string[] = [];
  // The step is left out of the loop head because a list can take in several blocks: listHtml
  // answers with the index behind the last one it used, and other blocks move on by one.
  for (let at = 0; at < blocks.length; ) {
    const block = blocks[at]!;
    if ('items' in block) {
      const { markup, end } = listHtml(blocks, at, block, draw);
      html.push(markup);
      at = end;
    } else {
      html.push(blockHtml(block, draw));
      at++;
    }
  }
  return html.join('\n');
}

/** What stands deeper belongs to the item before it, and the list goes on behind that. */
function listHtml(
  blocks: readonly Block[],
  from: number,
  first: List,
  draw: DrawFormula,
): { markup: string; end: number } {
  const depthOf = (block: Block) => block.depth ?? 0;
  // Only a list of the same kind and at the same depth can carry on the first one.
  const goesOnAt = (at: number): List | undefined => {
    const next = blocks[at];
    return next && 'items' in next && next.t === first.t && depthOf(next) === depthOf(first) ? next : undefined;
  };
  let items = '';
  let end = from;
  // For "2. Pack" with two deeper bullets, then "3. Leave" and a paragraph, the blocks are ol, ul,
  // ol, p. The first round finds the next shallow block at 2 and puts block 1 inside the item
  // Pack. The ol at 2 goes on with the list; the second round ends at 3 with nothing inside, and
  // the paragraph is left to the caller.
  for (let list: List | undefined = first; list; ) {
    const start = end + 1;
    const next = blocks.findIndex((block, at) => at >= start && depthOf(block) <= depthOf(first));
    end = next < 0 ? blocks.length : next;
    const inner = blocks.slice(start, end);
    // The last item is written apart, since its li must stay open for the deeper blocks. They go
    // through blocksHtml again, which nests further lists in the same way; the slice is shorter
    // than the whole, so this comes to an end.
    items += `${itemsHtml(list.items.slice(0, -1), draw)}<li>${inlineHtml(list.items.at(-1) ?? [], draw)}${blocksHtml(inner, draw)}</li>`;
    // Two lists with nothing deeper between them stay two lists, even if they are of the same
    // kind.
    list = inner.length > 0 ? goesOnAt(end) : undefined;
  }
  // Only the first part's start is written; the items that follow are counted on from there.
  const start = first.t === 'ol' && first.start !== 1 ? ` start="${first.start}"` : '';
  return { markup: `<${first.t}${start}>${items}</${first.t}>`, end };
}

function blockHtml(block: Exclude<Block, List>, draw: DrawFormula): string {
  switch (block.t) {
    case 'p':
      return `<p>${inlineHtml(block.c, draw)}</p>`;
    case 'h':
      // The level is kept as written here, while the screen moves it down by one: level 2 stays
      // h2.
      return `<h${block.level}>${inlineHtml(block.c, draw)}</h${block.level}>`;
    case 'quote':
      return `<blockquote><p>${inlineHtml(block.c, draw)}</p></blockquote>`;
    case 'code':
      return `<pre><code>${escapeHtml(block.v)}</code></pre>`;
    case 'math':
      // Only undefined or null leads to the source, which then has to be escaped, as in "y<2".
      // What draw returns goes in as markup, unescaped.
      return `<p>${draw(block.tex, true) ?? escapeHtml(block.tex)}</p>`;
    case 'table':
      return `<table>${block.rows.map((row, place) => rowHtml(row, place, draw)).join('')}</table>`;
    default:
      return '<hr>';
  }
}

function rowHtml(row: readonly Inline[][], place: number, draw: DrawFormula): string {
  const tag = place === 0 ? 'th' : 'td';
  return `<tr>${row.map((cell) => `<${tag}>${inlineHtml(cell, draw)}</${tag}>`).join('')}</tr>`;
}

function itemsHtml(items: readonly Inline[][], draw: DrawFormula): string {
  return items.map((item) => `<li>${inlineHtml(item, draw)}</li>`).join('');
}

function inlineHtml(runs: readonly Inline[], draw: DrawFormula): string {
  return runs.map((run) => runHtml(run, draw)).join('');
}

function runHtml(run: Inline, draw: DrawFormula): string {
  switch (run.t) {
    case 'text':
      return escapeHtml(run.v);
    case 'code':
      return `<code>${escapeHtml(run.v)}</code>`;
    case 'br':
      return '<br>';
    case 'link':
      return `<a href="${escapeHtml(run.href)}">${inlineHtml(run.c, draw)}</a>`;
    case 'math':
      return draw(run.tex, run.display) ?? escapeHtml(run.tex);
    default:
      // What is left is strong and em, whose names in the parsed runs are the tag names as well.
      return `<${run.t}>${inlineHtml(run.c, draw)}</${run.t}>`;
  }
}
