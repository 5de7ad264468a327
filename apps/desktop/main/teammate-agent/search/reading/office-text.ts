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
  const text = names.map((name) => partText(new TextDecoder().decode(parts[name]))).join('\n');
  const slides = names.filter((name) => name.startsWith('ppt/slides/')).length;
  return { text, whole: isAll, ...(slides > 0 && { pages: slides }) };
}

/** What the file begins with comes first; slides come by their number. */
function orderOf(name: string): number {
  if (/^(?:word\/document\d*|content)\.xml$/.test(name)) return 0;
  return Number(/slides\/slide(\d+)/.exec(name)?.[1] ?? 100_000);
}

function partText(xml: string): string {
  const out: string[] = [];
  const parser = new Parser(
    {
      ontext: (text) => void out.push(text),
      onclosetag(name) {
        const local = name.slice(name.indexOf(':') + 1);
        if (local === 'p' || local === 'h' || local === 'br') out.push('\n');
        else if (local === 'tab' || local === 'tc') out.push('\t');
      },
    },
    { xmlMode: true },
  );
  parser.end(xml);
  return out
    .join('')
    .replace(/\n\s*\n/g, '\n')
    .trim();
}
