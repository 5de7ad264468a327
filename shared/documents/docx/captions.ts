// The captions of a Word file that count themselves become such captions here, and what refers to them follows their numbers.
// Only where all of a kind can, and are called and numbered as a document would: otherwise the text would name other ones.
import { Element, Text } from 'domhandler';
import { captionWords } from '../caption-words.ts';
import { CAPTION_ATTR, FIELD_ATTR, FIELD_REF_ATTR } from '../document-markup.ts';
import { attr, childrenOf, nameOf, textOf, unwrapped, within } from './archive.ts';

/**
 * Notes in front of the words of each such caption what it is, which `withCountedCaptions` reads. Answers the bookmarks at them
 * that the text refers to.
 */
export function markCaptions(body: Element, lang: string): Set<string> {
  const [figure, table] = captionWords(lang);
  const kinds = new Map([
    [figure.toLowerCase(), 'figure'],
    [table.toLowerCase(), 'table'],
  ]);
  const referred = new Set(fieldsIn(body).flatMap((field) => placeReferredTo(field) || []));
  const known = new Set<string>();
  const found = [...unwrapped(body)].flatMap((line) => (nameOf(line) === 'p' ? (captionIn(line) ?? []) : []));
  const all = fieldsIn(body).flatMap((field) => SEQUENCE.exec(field)?.[1] ?? []);
  for (const name of new Set(all)) {
    const own = found.filter((one) => one.sequence === name);
    const kind = kinds.get(own[0]?.word.trim().toLowerCase() ?? '');
    const isAsHere = own.every(
      ({ word, number }, at) => kinds.get(word.trim().toLowerCase()) === kind && number === String(at + 1),
    );
    if (!kind || !isAsHere || own.length !== all.filter((one) => one === name).length) continue;
    for (const { head, word, number, places } of own) {
      const place = places.find((one) => referred.has(one)) ?? '';
      if (place) known.add(place);
      const [start] = head;
      const mark = `${BEGIN}${kind} ${place}${BEGIN}${word}${number}${END}`;
      const run = new Element('w:r', {}, [
        ...childrenOf(start, 'rPr'),
        new Element('w:t', {}, [new Text(mark)]),
      ]);
      const line = start!.parent!;
      line.children.splice(line.children.indexOf(start!), 1, run);
      run.parent = line;
      line.children = line.children.filter((el) => !head.includes(el as Element));
    }
  }
  return known;
}

/** Puts the captions that were marked to the table below them, or the picture above. Elsewhere they stay lines of their own. */
export function withCountedCaptions(blocks: readonly string[]): string[] {
  const done = [...blocks];
  for (const [kind, side] of [['figure', -1] as const, ['table', 1] as const]) {
    const marked = done.flatMap((block, at) => (block.includes(`${BEGIN}${kind} `) ? [at] : []));
    const canAll = marked.every((at) => ONE_LINE.test(done[at]!) && OBJECTS[kind].test(done[at + side] ?? ''));
    if (!canAll) continue;
    for (const at of marked) {
      done[at + side] = captioned(done[at + side]!, captionOf(ONE_LINE.exec(done[at]!)![1]!, kind));
      done[at] = '';
    }
  }
  return done.filter(Boolean).map((block) => block.replace(MARK, '$2'));
}

/** For a reference in the text: "Table 2" with its number. `withKnownCaptions` makes words of it again where its caption has none. */
export function captionReference(place: string, shown: string): string {
  const [, word, number] = /^(\D*)(\d+)$/.exec(shown) ?? [];
  return number === undefined ? shown : `${word}${numberOf(place, number)}`;
}

export function withKnownCaptions(html: string): string {
  const places = new Set(Array.from(html.matchAll(/<figcaption [^>]*id="([^"]*)"/g), ([, place]) => place));
  return html.replace(NUMBER_OF, (field, place: string, shown: string) => (places.has(place) ? field : shown));
}

/** The bookmark whose words a field repeats. */
export function placeReferredTo(instruction: string): string {
  return /^\s*REF\s+"?([^\s"\\]+)/i.exec(instruction)?.[1] ?? '';
}

interface Caption {
  sequence: string;
  word: string;
  number: string;
  /** The runs up to its number. */
  head: Element[];
  /** The bookmarks of its word and number. Others hold its words, too, and what refers to them repeats these. */
  places: string[];
}

function captionIn(line: Element): Caption | null {
  const head = headIn(line);
  const sequence = SEQUENCE.exec(head?.instruction ?? '')?.[1];
  if (!head || !sequence) return null;
  const { word, number, runs, marks } = head;
  const all = childrenOf(line);
  const holdsNoOther = (mark: Element) => {
    const id = attr(mark, 'id');
    const end = all.findIndex((el) => nameOf(el) === 'bookmarkEnd' && attr(el, 'id') === id);
    const held = all.slice(all.indexOf(mark), end < 0 ? undefined : end);
    return held.every((el) => runs.includes(el) || textOf(el).trim() === '');
  };
  const places = marks.filter(holdsNoOther).flatMap((mark) => attr(mark, 'name') ?? []);
  return { sequence, word, number, head: runs, places };
}

/** The beginning of a line up to the end of its first field; null where anything else stands in it. */
function headIn(line: Element) {
  const runs: Element[] = [];
  const marks: Element[] = [];
  const said = { word: '', instruction: '', number: '' };
  let part: keyof typeof said = 'word';
  for (const el of childrenOf(line)) {
    const name = nameOf(el);
    if (name === 'bookmarkStart') marks.push(el);
    if (name !== 'r' && name !== 'fldSimple') continue;
    runs.push(el);
    if (name === 'fldSimple')
      return { ...said, instruction: attr(el, 'instr') ?? '', number: textOf(el), runs, marks };
    const pieces = childrenOf(el);
    for (const [at, piece] of pieces.entries()) {
      const kind = attr(piece, 'fldCharType');
      if (kind === 'begin') part = 'instruction';
      else if (kind === 'separate') part = 'number';
      else if (kind === 'end') return at === pieces.length - 1 ? { ...said, runs, marks } : null;
      else if (nameOf(piece) === 'instrText') said.instruction += textOf(piece);
      else if (nameOf(piece) === 't') said[part === 'number' ? 'number' : 'word'] += textOf(piece);
      // A picture that stands in the same line would go with its number.
      else if (!UNSEEN.has(nameOf(piece))) return null;
    }
  }
  return null;
}

/** Beside the words of a run. */
const UNSEEN: ReadonlySet<string> = new Set(['rPr', 'lastRenderedPageBreak']);

function fieldsIn(body: Element): string[] {
  return [
    ...[...within(body, 'instrText')].map(textOf),
    ...[...within(body, 'fldSimple')].map((field) => attr(field, 'instr') ?? ''),
  ];
}

/** The document gives it its look, its name and its number. */
function captionOf(words: string, kind: string): string {
  const [, place = ''] = new RegExp(`${BEGIN}\\w+ ([^${BEGIN}]*)`).exec(words) ?? [];
  let own = words.replace(MARK, '').replace(`<a id="${place}"></a>`, '');
  for (
    let around = AROUND.exec(own);
    around && !around[2]!.includes(`<${around[1]}`);
    around = AROUND.exec(own)
  )
    own = around[2]!;
  own = own
    .replace(/^((?:<[^>]*>)*)[\s.:–—-]+/, '$1')
    .replace(EMPTY, '')
    .replace(EMPTY, '');
  return `<figcaption ${CAPTION_ATTR}="${kind}"${place && ` id="${place}"`}>${own || '<br>'}</figcaption>`;
}

function captioned(object: string, caption: string): string {
  if (object.startsWith('<table'))
    return object.replace(/^<table[^>]*>/, (tag) => `${tag}<caption>${caption}</caption>`);
  const [, attrs = '', picture = ''] = /^<p([^>]*)>(.*)<\/p>$/s.exec(object) ?? [];
  const [align] = /text-align:\w+/.exec(attrs) ?? [];
  return `<figure${align ? ` style="${align}"` : ''}>${picture}${caption}</figure>`;
}

function numberOf(place: string, shown: string): string {
  return `<span ${FIELD_ATTR}="number-of" ${FIELD_REF_ATTR}="${place}" contenteditable="false">${shown}</span>`;
}

const NUMBER_OF = new RegExp(numberOf('([^"]*)', '([^<]*)'), 'g');
const SEQUENCE = /^\s*SEQ\s+"?([^\s"\\]+)/i;
/** Nobody writes these. */
const [BEGIN, END] = ['\uE0F0', '\uE0F1'];
const MARK = new RegExp(`${BEGIN}([^${BEGIN}]*)${BEGIN}([^${END}]*)${END}`, 'g');
const ONE_LINE = /^<p[^>]*>((?:(?!<\/?p\b).)*)<\/p>$/s;
const AROUND = /^<(span|em|strong|u)\b[^>]*>(.*)<\/\1>$/s;
/** What is left of letters that had a look of their own. */
const EMPTY = /<(span|em|strong|u)\b[^>]*><\/\1>/g;
const OBJECTS = {
  table: /^<table/,
  figure: /^<p[^>]*>(?:<(?!img|\/?p\b)[^>]*>)*<img[^>]*>(?:<(?!img|\/?p\b)[^>]*>)*<\/p>$/,
};
