// The words of documents and decks of the usual office programs: an archive of XML parts.
import { Parser } from 'htmlparser2';
import { openParts } from './archive-parts.ts';
import type { FileText } from './file-text.ts';

/** Notes and comments travel with the file, too. */
const WORDED =
  /^(?:word\/(?:document\d*|header\d*|footer\d*|footnotes|endnotes|comments)|ppt\/(?:slides|notesSlides|comments)\/[^/]+|customXml\/item\d*|content|styles)\.xml$/;

export function officeText(bytes: Uint8Array): FileText {
  const { parts, isAll } = openParts(bytes, WORDED);
  const names = Object.keys(parts).toSorted((a, b) => orderOf(a) - orderOf(b) || a.localeCompare(b));
  const written = names.map((name) => partText(new TextDecoder().decode(parts[name])));
  const text = written.map(linesOf).join('\n');
  const laidOut = written.some((part) => part.includes(ROW_END)) ? written.map(rowsOf).join('\n') : undefined;
  const slides = names.filter((name) => name.startsWith('ppt/slides/')).length;
  return { text, whole: isAll, ...(laidOut && { laidOut }), ...(slides > 0 && { pages: slides }) };
}

/** What the file begins with comes first; slides come by their number. */
function orderOf(name: string): number {
  if (/^(?:word\/document\d*|content)\.xml$/.test(name)) return 0;
  return Number(/slides\/slide(\d+)/.exec(name)?.[1] ?? 100_000);
}

/** In a table; no document can have these signs in its words. */
const PARAGRAPH_END = '\v';
const CELL_END = '\x1f';
const ROW_END = '\x1e';

function partText(xml: string): string {
  const out: string[] = [];
  let cells = 0;
  const localName = (name: string) => name.slice(name.indexOf(':') + 1);
  const isCell = (local: string) => local === 'tc' || local === 'table-cell';
  const parser = new Parser(
    {
      onopentag(name) {
        if (isCell(localName(name))) cells++;
      },
      ontext: (text) => void out.push(text),
      onclosetag(name) {
        const local = localName(name);
        if (local === 'p' || local === 'h' || local === 'br') out.push(cells > 0 ? PARAGRAPH_END : '\n');
        else if (local === 'tab') out.push('\t');
        else if (local === 'tr' || local === 'table-row') out.push(ROW_END);
        else if (isCell(local)) {
          cells--;
          out.push(local === 'tc' ? '\t' : CELL_END);
        }
      },
    },
    { xmlMode: true },
  );
  parser.end(xml);
  return out.join('');
}

/** Each paragraph on a line of its own, also those in tables. */
function linesOf(written: string): string {
  return written
    .replaceAll(PARAGRAPH_END, '\n')
    .replace(/[\x1e\x1f]/g, '')
    .replace(/\n\s*\n/g, '\n')
    .trim();
}

function rowsOf(written: string): string {
  return written
    .replaceAll(PARAGRAPH_END, ' ')
    .replaceAll(CELL_END, '\t')
    .replace(/\t?\x1e/g, '\n');
}
