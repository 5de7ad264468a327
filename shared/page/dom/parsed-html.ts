// Whole pages parsed beside the one on screen. A parsed page that holds subtitles stays in memory for as long as the
// browser knows of them, so whoever parses one lets go of it here.
import { TagReader } from '../markup-tags.ts';

/**
 * Parses a page as a browser with scripts does, so that its elements stand where they stand on screen. To a parser
 * alone, what is in a `noscript` is markup, and a picture there would end the head.
 */
export function parsePage(html: string): Document {
  if (!/<noscript/i.test(html)) return parse(html);
  const { text, contents } = withoutNoscripts(html);
  const doc = parse(text);
  for (const el of doc.querySelectorAll('noscript')) {
    const content = contents[Number((el.firstChild as Comment | null)?.data)];
    if (content !== undefined) el.innerHTML = content;
  }
  return doc;
}

/** Parses the text into a document of its own and answers what `read` answers. The document ends with the call. */
export function readParsedHtml<T>(html: string, read: (doc: Document) => T): T {
  const doc = parsePage(html);
  try {
    return read(doc);
  } finally {
    releaseParsedDocument(doc);
  }
}

/** Frees a parsed document. Nothing of it can be used afterwards. */
export function releaseParsedDocument(doc: Document): void {
  for (const track of doc.querySelectorAll('track')) track.remove();
  doc.replaceChildren();
}

function parse(html: string): Document {
  return new DOMParser().parseFromString(html, 'text/html');
}

/** A comment with a number stands for the content of each `noscript`. */
function withoutNoscripts(html: string): { text: string; contents: string[] } {
  const contents: string[] = [];
  let tags = new TagReader(html);
  let text = '';
  let copied = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'noscript') continue;
    const from = tags.end;
    const length = html.slice(from).search(/<\/noscript[\s/>]/i);
    if (length === -1) break;
    text += `${html.slice(copied, from)}<!--${contents.length}-->`;
    contents.push(html.slice(from, from + length));
    copied = from + length;
    tags = new TagReader(html, copied);
  }
  return { text: text + html.slice(copied), contents };
}
