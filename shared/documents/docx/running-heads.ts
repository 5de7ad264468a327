// The header and the footer of a Word file. A page has one of each: those of the last section that has its own. What only the
// first sheet has above its text, as letters do, becomes the beginning of the text, and what it has below it the end.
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
  const sections = [...within(body, 'sectPr')];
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
      (found, section) => found ?? blocksOf(section, which, 'default'),
      undefined,
    ) ?? [];
  const [header, footer] = [usual('header'), usual('footer')];
  if (!isOn(first(sections[0], 'titlePg'))) return headsOf({ header, footer });

  const [head = [], foot = []] = [
    blocksOf(sections[0], 'header', 'first'),
    blocksOf(sections[0], 'footer', 'first'),
  ];
  const above = sayTheSame(head, header) ? [] : head;
  const below = sayTheSame(foot, footer) ? [] : foot;
  if (footer.length === 0) return headsOf({ header, footer: below, above });
  return headsOf({ header, footer, above, below, isFirstBare: foot.length === 0 });
}

function headsOf({
  header,
  footer,
  above = [],
  below = [],
  isFirstBare = false,
}: Record<Which, string[]> & { above?: string[]; below?: string[]; isFirstBare?: boolean }): DocxHeads {
  return {
    header: header.length ? `<header ${DOC_HEADER_ATTR}>${header.join('')}</header>` : '',
    footer: footer.length ? `<footer ${DOC_FOOTER_ATTR}>${footer.join('')}</footer>` : '',
    above,
    below,
    tabAttrs: isFirstBare ? ` ${FIRST_PAGE_DIFFERENT_ATTR}` : '',
  };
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
