// The header and the footer of a Word file. A page has one of each: those of the last section in whose own something stands. What only the
// first sheet has above its text, as letters do, becomes the beginning of the text, and what it has below it the end. So does
// what is higher than the margin of a page: there it would be cut.
import type { Element } from 'domhandler';
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FIRST_PAGE_DIFFERENT_ATTR } from '../document-markup.ts';
import { attr, childrenOf, type DocxArchive, type DocxPart, first, isOn, within } from './archive.ts';
import { type WalkContext, walk } from './walk.ts';

export interface DocxHeads {
  header: string;
  footer: string;
  /** The first sheet's own. */
  above: string[];
  below: string[];
  /** For the tab: whether its first page goes without the footer. */
  tabAttrs: string;
}

type Which = 'header' | 'footer';

/** `contextFor` tells what the links and pictures of a part are. */
export function runningHeads(
  archive: DocxArchive,
  body: Element,
  contextFor: (part: DocxPart) => WalkContext,
): DocxHeads {
  // What a section was before somebody changed it counts no more.
  const sections = [...within(body, 'sectPr', ['sectPrChange'])];
  /** Undefined where a section has none of its own. */
  const blocksOf = (section: Element | undefined, which: Which, kind: string) => {
    const all = childrenOf(section, `${which}Reference`);
    const id = attr(
      all.find((one) => (attr(one, 'type') ?? 'default') === kind),
      'id',
    );
    const link = archive.main().links.get(id ?? '');
    const part = link && !link.isOutside ? archive.part(link.target) : undefined;
    const root = first(part?.xml);
    if (!part || !root) return undefined;
    return walk(root, { ...contextFor(part), hasPageNumbers: true }).blocks.filter(
      (block) => !/^<p[^>]*><br><\/p>$/.test(block),
    );
  };
  const usual = (which: Which) =>
    sections.reduceRight<string[] | undefined>(
      // An annex may go without.
      (found, section) => (found?.length ? found : blocksOf(section, which, 'default')),
      undefined,
    ) ?? [];
  const [header, footer] = [usual('header'), usual('footer')];
  const room = marginOf(sections.at(-1));
  if (!isOn(first(sections[0], 'titlePg'))) return headsOf({ header, footer, room });

  const [head = [], foot = []] = [
    blocksOf(sections[0], 'header', 'first'),
    blocksOf(sections[0], 'footer', 'first'),
  ];
  const above = sayTheSame(head, header) ? [] : head;
  const below = sayTheSame(foot, footer) ? [] : foot;
  if (footer.length === 0) return headsOf({ header, footer: below, above, room });
  return headsOf({ header, footer, above, below, room, isFirstBare: foot.length === 0 });
}

interface Found extends Record<Which, string[]> {
  above?: string[];
  below?: string[];
  isFirstBare?: boolean;
  /** In pixels. */
  room: number;
}

function headsOf({ header, footer, above = [], below = [], isFirstBare = false, room }: Found): DocxHeads {
  const [isHigh, isDeep] = [heightOf(header) > room, heightOf(footer) > room];
  const isRunning = footer.length > 0 && !isDeep;
  return {
    header: header.length && !isHigh ? `<header ${DOC_HEADER_ATTR}>${header.join('')}</header>` : '',
    footer: isRunning ? `<footer ${DOC_FOOTER_ATTR}>${footer.join('')}</footer>` : '',
    above: isHigh ? [...above, ...header] : above,
    below: isDeep ? [...below, ...footer] : below,
    tabAttrs: isFirstBare && isRunning ? ` ${FIRST_PAGE_DIFFERENT_ATTR}` : '',
  };
}

/** A page has one margin for all of its sides. */
function marginOf(section: Element | undefined): number {
  return (Number(attr(first(section, 'pgMar'), 'left')) || 1440) / 15;
}

const LINE_PX = 17;
/** In a cell, paragraphs stand apart. */
const CELL_LINE_PX = 25;

/** About as high as these blocks stand in a margin. Cells stand beside each other. */
function heightOf(blocks: readonly string[], linePx = LINE_PX): number {
  const rows = blocks.join('').split('</tr>');
  const heights =
    rows.length > 1
      ? rows.map((row) => Math.max(...row.split(/<\/t[dh]>/).map((cell) => heightOf([cell], CELL_LINE_PX))))
      : rows[0]!.split(/<\/(?:p|li|h\d)>|<br>/).map((line) => {
          const pictures = [...line.matchAll(/<img[^>]* height="(\d+)"/g)].map(([, height]) => Number(height));
          return line.replace(/<(?!img)[^>]*>/g, '') ? Math.max(linePx, ...pictures) : 0;
        });
  return heights.reduce((sum, height) => sum + height, 0);
}

function sayTheSame(one: readonly string[], other: readonly string[]): boolean {
  return wordsOf(one) === wordsOf(other);
}

/** Without numbers. A picture counts, whatever its size. */
function wordsOf(blocks: readonly string[]): string {
  return blocks
    .join('')
    .replace(/<img[^>]*>/g, '▢')
    .replace(/<[^>]*>|[\d\s]+/g, '');
}
