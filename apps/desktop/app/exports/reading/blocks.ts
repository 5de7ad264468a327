// The blocks of a document, as the writers of other formats read them.
import { BREAK_ATTR } from '#shared/documents/document-markup.ts';
import type { DocAlign, DocBlock, DocInline } from '#shared/exports/model/doc-model.ts';
import { codeOf } from './code-text.ts';
import { EQUATION_NUMBER_ATTR } from './counted-words.ts';
import { equationOf, inlinesOf, listOf, pictureOf, trimRuns } from './inlines.ts';
import { gridOf } from './table-grid.ts';

type TableBlock = Extract<DocBlock, { kind: 'table' }>;

/** Adds the blocks of a part of a plain page to `out`. */
export function blocksOf(scope: Element, out: DocBlock[] = []): DocBlock[] {
  // Walks elements only; text that lies directly in the scope belongs to no block and is not read.
  for (const el of scope.children) {
    if (el.matches('blockquote')) quote(el, out);
    else out.push(...blockOf(el));
  }
  return out;
}

/**
 * Returns a list because an element may give no block, one or several: a figure with two pictures
 * gives two. Headings and titles are tested first, then equations, and only then does the tag
 * decide.
 */
function blockOf(el: Element): DocBlock[] {
  const heading = /^h([1-6])$/.exec(el.localName);
  const style = el.getAttribute('data-lx-style');
  // A title that is no heading element gets level 1, while an h2 styled as title keeps level 2 and
  // is marked as title too.
  if (heading || style === 'title')
    return [
      { kind: 'heading', level: Number(heading?.[1] ?? 1), title: style === 'title', inlines: wordsOf(el) },
    ];
  if (el.hasAttribute('data-lx-equation')) return equationBlock(el);
  switch (el.localName) {
    case 'ul':
    case 'ol':
      return [listOf(el)];
    case 'pre':
      return [{ kind: 'code', text: codeOf(el) }];
    case 'hr':
      // Of the marked breaks only a page break gives a block; other kinds vanish, and an unmarked
      // hr is a rule.
      if (el.getAttribute(BREAK_ATTR) === 'page') return [{ kind: 'page' }];
      return el.hasAttribute(BREAK_ATTR) ? [] : [{ kind: 'rule' }];
    case 'table':
      return [tableOf(el as HTMLTableElement)];
    case 'figure':
      return picturesOf(el);
    default: {
      const align = alignOf(el as HTMLElement);
      return [{ kind: 'para', inlines: wordsOf(el), ...(align && { align }), subtitle: style === 'subtitle' }];
    }
  }
}

/** Each paragraph is a quote of its own. */
function quote(el: Element, out: DocBlock[]): void {
  // Nested quotes are flattened into the same list, in reading order. Lists, tables and the like
  // inside a quote come out as ordinary blocks.
  for (const child of el.children) {
    if (child.localName === 'blockquote') quote(child, out);
    else if (child.localName === 'p') out.push({ kind: 'quote', inlines: wordsOf(child) });
    else out.push(...blockOf(child));
  }
}

/** A numbered equation stands in a line with its number. */
function equationBlock(el: Element): DocBlock[] {
  const number = el.getAttribute(EQUATION_NUMBER_ATTR);
  const math = equationOf(el, !number);
  if (!math) return [];
  if (!number) return [{ kind: 'math', math }];
  // The formula now shares a line with its number, so a style starting with display:block has to
  // go, together with the rest of that attribute. displaystyle keeps the large form of sums and
  // fractions that inline math would otherwise lose.
  math.mathml = math.mathml
    .replace(/ style="display:\s*block[^"]*"/, '')
    .replace('<math', '<math displaystyle="true"');
  return [
    { kind: 'para', align: 'center', subtitle: false, inlines: [{ math }, { text: `\u2003(${number})` }] },
  ];
}

function picturesOf(figure: Element): DocBlock[] {
  const pictures = [...figure.querySelectorAll('img')].flatMap((img) => pictureOf(img) ?? []);
  const caption = [...figure.querySelectorAll('figcaption')].flatMap(wordsOf);
  // A caption outlives its pictures: when none can be read, it becomes a plain paragraph.
  if (!pictures.length) return caption.length ? [{ kind: 'para', inlines: caption, subtitle: false }] : [];
  // Only the last picture carries the caption, so with three pictures the first two get an empty
  // one and the words appear once.
  return pictures.map((picture, at) => ({
    kind: 'picture',
    picture,
    caption: at === pictures.length - 1 ? caption : [],
  }));
}

function tableOf(table: HTMLTableElement): TableBlock {
  // A place in the grid without a cell becomes an empty list, not a gap, so later cells keep their
  // columns.
  const rows = gridOf(table).map(({ header, cells }) => ({
    header,
    cells: cells.map((cell) => (cell ? wordsOf(cell) : [])),
  }));
  return { kind: 'table', rows, ...(table.dir === 'rtl' && { rtl: true }) };
}

/**
 * The runs of all child nodes, bare text included, are joined before they are trimmed as one line.
 */
function wordsOf(el: Element): DocInline[] {
  return trimRuns([...el.childNodes].flatMap((node) => inlinesOf(node)));
}

function alignOf({ style, dir }: HTMLElement): DocAlign | undefined {
  const written = style.textAlign;
  // "start" and "end" follow the element's own dir attribute: in an rtl paragraph, "start" becomes
  // right.
  const [start, end] = dir === 'rtl' ? (['right', 'left'] as const) : (['left', 'right'] as const);
  if (written === 'start') return start;
  if (written === 'end') return end;
  // An empty or unlisted value gives undefined, and blockOf then leaves align out of the
  // paragraph.
  return ALIGNMENTS.find((align) => align === written);
}

const ALIGNMENTS: readonly DocAlign[] = ['left', 'center', 'right', 'justify'];
