// The reports of an analysis as markup. They are made of strangers' words: whatever stands in one becomes text, headings,
// tables and lists, and only addresses of the web become links.
import { escapeHtml } from '../text/escape-html.ts';
import type { ReportFile } from './analysis-runs.ts';

/** A fenced block of this kind is for programs: people don't see it. */
export const FINDINGS_FENCE = '```findings';

const HEADING = /^(#{1,6})\s+(.*)/;
const RULE = /^\s*-{3,}\s*$/;
const FENCE = /^\s*```/;
const ITEM = /^\s*(?:[-*]|(\d+)\.)\s+/;
const AFTER_PARAGRAPH = /^\s*(?:#{1,6}\s|[-*]\s|\d+\.\s|\||```|---)/;

export function mdToHtml(markdown: string): string {
  const lines = markdown.replaceAll('\r', '').split('\n');
  const html: string[] = [];
  let at = 0;
  const takeWhile = (fits: (line: string) => boolean): string[] => {
    const from = at;
    while (at < lines.length && fits(lines[at]!)) at++;
    return lines.slice(from, at);
  };
  while (at < lines.length) {
    const line = lines[at]!;
    const [, marks, heading] = HEADING.exec(line) ?? [];
    if (marks) {
      html.push(`<h${marks.length}>${inlineHtml(heading!)}</h${marks.length}>`);
      at++;
    } else if (RULE.test(line)) {
      html.push('<hr>');
      at++;
    } else if (FENCE.test(line)) {
      at++;
      html.push(`<pre>${escapeHtml(takeWhile((one) => !FENCE.test(one)).join('\n'))}</pre>`);
      at++;
    } else if (isRow(line) && isSeparator(lines[at + 1] ?? '')) {
      at += 2;
      html.push(table(line, takeWhile(isRow)));
    } else if (ITEM.test(line)) {
      const tag = ITEM.exec(line)![1] ? 'ol' : 'ul';
      const items = takeWhile((one) => ITEM.test(one));
      html.push(
        `<${tag}>${items.map((item) => `<li>${inlineHtml(item.replace(ITEM, ''))}</li>`).join('')}</${tag}>`,
      );
    } else if (line.trim() === '') {
      at++;
    } else {
      at++;
      const more = takeWhile((one) => one.trim() !== '' && !AFTER_PARAGRAPH.test(one));
      html.push(`<p>${inlineHtml([line, ...more].join(' '))}</p>`);
    }
  }
  return html.join('\n');
}

/** A link's text holds no bracket, and an address ends somewhere: a long row of either is read once. */
const LINK = /\[([^[\]]*)\]\(([^\s)]{0,2000})\)/g;

export function inlineHtml(line: string): string {
  return escapeHtml(line)
    .replace(LINK, (_, text: string, address: string) =>
      /^https?:\/\//i.test(address)
        ? `<a href="${unmarked(address)}" target="_blank" rel="noopener noreferrer">${text}</a>`
        : text,
    )
    .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
    .replace(/`([^`]+)`/g, '<code>$1</code>');
}

/** The same address, without what the next steps would read as marks. */
function unmarked(address: string): string {
  return address.replaceAll('*', '&#42;').replaceAll('`', '&#96;');
}

export function withoutFindings(markdown: string): string {
  if (!markdown.includes(FINDINGS_FENCE)) return markdown;
  let isInside = false;
  return markdown
    .split('\n')
    .filter((line) => {
      const isFence = line.trimStart().startsWith(isInside ? '```' : FINDINGS_FENCE);
      const isHidden = isInside || isFence;
      if (isFence) isInside = !isInside;
      return !isHidden;
    })
    .join('\n');
}

/** An index of the reports, and a section for each. */
export function reportSections(files: readonly ReportFile[]): string {
  const anchorOf = ({ name }: ReportFile, index: number) =>
    `${name
      .toLowerCase()
      .replace(/[^a-z0-9]+/g, '-')
      .slice(0, 40)}-${index}`;
  const links = files.map(
    (file, index) =>
      `<li><a href="#${anchorOf(file, index)}">${escapeHtml(file.name.replace(/\.md$/i, ''))}</a></li>`,
  );
  const sections = files.map(
    (file, index) =>
      `<section class="lx-rep" id="${anchorOf(file, index)}"><p class="lx-name">${escapeHtml(file.name)}</p>` +
      `${mdToHtml(withoutFindings(file.markdown))}</section>`,
  );
  return `<nav class="lx-idx"><h2>${files.length} reports</h2><ol>${links.join('')}</ol></nav>\n${sections.join('\n')}`;
}

function isRow(line: string): boolean {
  const row = line.trim();
  return row.length > 1 && row.startsWith('|') && row.endsWith('|');
}

function isSeparator(line: string): boolean {
  return /^[\s:|-]+$/.test(line) && line.indexOf('|', 1) > 0;
}

function cellsOf(row: string): string[] {
  return row
    .trim()
    .slice(1, -1)
    .split('|')
    .map((cell) => cell.trim());
}

function table(header: string, rows: readonly string[]): string {
  const head = cellsOf(header).map((cell) => `<th>${inlineHtml(cell)}</th>`);
  const body = rows.map(
    (row) =>
      `<tr>${cellsOf(row)
        .map((cell) => `<td class="${lookOf(cell)}">${inlineHtml(cell)}</td>`)
        .join('')}</tr>`,
  );
  return `<div class="tw"><table><thead><tr>${head.join('')}</tr></thead><tbody>${body.join('')}</tbody></table></div>`;
}

/** Numbers stand under each other, and what went well or badly can be told at a glance. */
function lookOf(cell: string): 'n' | 'good' | 'weak' | 't' {
  if (/^[-+]?[\d.,]+ ?%?$/.test(cell)) return 'n';
  if (/^(?:✓|✔|yes|mastered)$/i.test(cell)) return 'good';
  return /^(?:✗|✘|no|needs work)$/i.test(cell) ? 'weak' : 't';
}
