// The header and the footer of a Word file. A page has one of each: those of the last section that has its own.
import type { Element } from 'domhandler';
import { DOC_FOOTER_ATTR, DOC_HEADER_ATTR, FIRST_PAGE_DIFFERENT_ATTR } from '../document-markup.ts';
import { attr, childrenOf, type DocxArchive, first, isOn, within } from './archive.ts';
import { type WalkContext, walk } from './walk.ts';

export interface DocxHeads {
  header: string;
  footer: string;
  /** For the tab: whether its first page goes without them. */
  tabAttrs: string;
}

export function runningHeads(archive: DocxArchive, body: Element, context: WalkContext): DocxHeads {
  const sections = [...within(body, 'sectPr')].reverse();
  const head = (which: 'header' | 'footer') => {
    for (const section of sections) {
      const usual = childrenOf(section, `${which}Reference`).find((one) => attr(one, 'type') !== 'first');
      const part = usual && archive.links.get(attr(usual, 'id') ?? '');
      const root = part && !part.isOutside && first(archive.xml(part.target));
      if (!root) continue;
      // It names its pictures and links by a list of its own.
      const own = { ...context, links: new Map(), pictureAt: () => null, hasPageNumbers: true };
      const blocks = walk(root, own).blocks.filter((block) => block !== '<p><br></p>');
      const mark = which === 'header' ? DOC_HEADER_ATTR : DOC_FOOTER_ATTR;
      return blocks.length ? `<${which} ${mark}>${blocks.join('')}</${which}>` : '';
    }
    return '';
  };
  const [header, footer] = [head('header'), head('footer')];
  const isFirstBare = isOn(first(sections.at(-1), 'titlePg')) && (header || footer);
  return { header, footer, tabAttrs: isFirstBare ? ` ${FIRST_PAGE_DIFFERENT_ATTR}` : '' };
}
