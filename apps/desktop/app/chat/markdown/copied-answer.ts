// An answer as other programs and pages take it in: its headings, lists and tables in plain markup.
import { escapeHtml } from '#shared/text/escape-html.ts';
import { type Block, type Inline, parseMarkdown } from './parse-markdown.ts';

export function answerHtml(source: string): string {
  return parseMarkdown(source, { keepLines: true }).map(blockHtml).join('\n');
}

function blockHtml(block: Block): string {
  switch (block.t) {
    case 'p':
      return `<p>${inlineHtml(block.c)}</p>`;
    case 'h':
      return `<h${block.level}>${inlineHtml(block.c)}</h${block.level}>`;
    case 'quote':
      return `<blockquote><p>${inlineHtml(block.c)}</p></blockquote>`;
    case 'ul':
      return `<ul>${itemsHtml(block.items)}</ul>`;
    case 'ol':
      return `<ol${block.start === 1 ? '' : ` start="${block.start}"`}>${itemsHtml(block.items)}</ol>`;
    case 'code':
      return `<pre><code>${escapeHtml(block.v)}</code></pre>`;
    case 'math':
      return `<p>${escapeHtml(block.tex)}</p>`;
    case 'table':
      return `<table>${block.rows.map(rowHtml).join('')}</table>`;
    default:
      return '<hr>';
  }
}

function rowHtml(row: readonly Inline[][], place: number): string {
  const tag = place === 0 ? 'th' : 'td';
  return `<tr>${row.map((cell) => `<${tag}>${inlineHtml(cell)}</${tag}>`).join('')}</tr>`;
}

function itemsHtml(items: readonly Inline[][]): string {
  return items.map((item) => `<li>${inlineHtml(item)}</li>`).join('');
}

function inlineHtml(runs: readonly Inline[]): string {
  return runs.map(runHtml).join('');
}

function runHtml(run: Inline): string {
  switch (run.t) {
    case 'text':
      return escapeHtml(run.v);
    case 'code':
      return `<code>${escapeHtml(run.v)}</code>`;
    case 'br':
      return '<br>';
    case 'link':
      return `<a href="${escapeHtml(run.href)}">${inlineHtml(run.c)}</a>`;
    case 'math':
      return escapeHtml(run.tex);
    default:
      return `<${run.t}>${inlineHtml(run.c)}</${run.t}>`;
  }
}
