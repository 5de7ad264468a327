// A document page as the writers of other formats read it.
import { DOC_PAGE_INCHES, readDocPageSetup } from '#shared/documents/page-setup.ts';
import type { DocBlock, DocModel, DocModelPaper } from '#shared/exports/model/doc-model.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { usableLocale } from '#shared/text/usable-locale.ts';
import { blocksOf } from './blocks.ts';
import { SKIP } from './inlines.ts';
import { plainPage } from './plain-page.ts';

/** A chapter for each tab of the document, or one for the whole page. */
export function docModel(html: string, fallbackTitle = 'Document'): DocModel {
  const paper = paperOf(html);
  return readParsedHtml(html, (doc) => {
    const tabs = [...doc.querySelectorAll('[data-lx-doc-tab]')];
    const root = doc.querySelector('[data-lx-doc]');
    const scopes = tabs.length ? tabs : [root ?? doc.body];
    const title = doc.querySelector('title')?.textContent?.trim() || fallbackTitle;
    const lang = doc.documentElement.getAttribute('lang') || root?.getAttribute('lang') || 'en';
    plainPage(doc, scopes, SKIP, paper && (paper.width - 2 * paper.margin) * 96);
    return {
      title,
      lang: usableLocale(lang.trim() || 'en'),
      ...(paper && { paper }),
      chapters: scopes.map((scope, at) => ({
        title:
          scope.getAttribute('data-lx-doc-tab-title')?.trim() ||
          (scopes.length > 1 ? `${title} ${at + 1}` : title),
        blocks: withoutBlankEnds(blocksOf(scope)),
      })),
    };
  });
}

function paperOf(html: string): DocModelPaper | undefined {
  const setup = readDocPageSetup(html);
  if (!setup) return undefined;
  const { w, h } = DOC_PAGE_INCHES[setup.size];
  const [width, height] = setup.orientation === 'landscape' ? [h, w] : [w, h];
  // An inch of text remains between the margins.
  const margin = Math.min(Math.max(0, setup.marginIn), (Math.min(width, height) - 1) / 2);
  return { width, height, margin };
}

/** Above the first words and below the last, empty lines are only room to write in. */
function withoutBlankEnds(blocks: DocBlock[]): DocBlock[] {
  const isWritten = (block: DocBlock) =>
    block.kind !== 'page' && (block.kind !== 'para' || block.inlines.length > 0);
  return blocks.slice(Math.max(0, blocks.findIndex(isWritten)), blocks.findLastIndex(isWritten) + 1);
}
