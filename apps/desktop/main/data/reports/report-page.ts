// Report sheets as a page to be printed.
import { escapeHtml } from '#shared/text/escape-html.ts';
import type { ReportSheet } from './section-sheets.ts';

/** A table with more columns is printed on a page that lies on its side. */
const WIDE = 8;

/**
 * The styles stand in the page itself, and the title, subtitle, names and cells are escaped, since
 * they may hold what people have typed.
 */
export function sheetsToHtml(title: string, subtitle: string, sheets: readonly ReportSheet[]): string {
  // Without sheets the title names a table whose single heading says "No data", so that the print
  // is never blank.
  const shown = sheets.length > 0 ? sheets : [{ name: title, header: ['No data'], rows: [] }];
  // It stands in the first section, which may have a page that lies on its side.
  const heading = `<h1>${escapeHtml(title)}</h1><p class="subtitle">${escapeHtml(subtitle)}</p>`;
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${escapeHtml(title)}</title><style>${CSS}</style></head>
<body>
${shown.map((sheet, at) => sectionOf(sheet, at === 0 ? heading : '')).join('\n')}
</body></html>`;
}

function sectionOf({ name, header, rows }: ReportSheet, heading: string): string {
  // Marks the columns with a number in at least one row. With the rows ["Ada", 90] and ["Ben", ""]
  // this gives [false, true]: 90 gets "n", while the heading "Score" and the empty cell get "end"
  // and line up with it.
  const hasNumbers = header.map((_, at) => rows.some((row) => typeof row[at] === 'number'));
  const rowOf = (tag: string, cells: readonly (number | string)[]) => {
    const written = cells.map((cell, at) => {
      const look = typeof cell === 'number' ? ' class="n"' : hasNumbers[at] ? ' class="end"' : '';
      return `<${tag}${look}>${escapeHtml(cell)}</${tag}>`;
    });
    return `<tr>${written.join('')}</tr>`;
  };
  // Eight columns still stand upright, nine are turned. The class picks the named page in the
  // styles, so that one report can mix both.
  return `<section${header.length > WIDE ? ' class="wide"' : ''}>${heading}<h2>${escapeHtml(name)}</h2>
<table><thead>${rowOf('th', header)}</thead><tbody>${rows.map((cells) => rowOf('td', cells)).join('\n')}</tbody></table></section>`;
}

/**
 * A table's head is repeated on each page that it runs over, and a row isn't split between two
 * pages where that can be avoided.
 */
const CSS = `
@page{size:A4;margin:12mm}
@page wide{size:A4 landscape;margin:12mm}
body{margin:0;font:10pt/1.4 "Inter","Helvetica Neue",Arial,"Liberation Sans",sans-serif;color:#1b1d21}
h1{margin:0;font-size:19pt;line-height:1.2;letter-spacing:-.01em}
.subtitle{margin:1mm 0 7mm;color:#5f6570}
h2{margin:0 0 2mm;font-size:12pt;break-after:avoid}
section{margin-bottom:8mm}
.wide{page:wide;font-size:8pt}
table{width:100%;border-collapse:collapse}
thead{display:table-header-group}
tr{break-inside:avoid}
th,td{padding:1.4mm 2mm;border-bottom:.2mm solid #d9dce1;text-align:start;vertical-align:top;overflow-wrap:anywhere}
.wide :is(th,td){padding:1mm}
th{border-bottom:.4mm solid #1b1d21;font-size:.9em;font-weight:600;overflow-wrap:normal}
.n,.end{text-align:end}
.n{font-variant-numeric:tabular-nums}
tbody tr:nth-child(even){background:#f5f6f8}`;
