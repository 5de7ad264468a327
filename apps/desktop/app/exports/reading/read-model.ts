// A document page as the writers of other formats read it.
import type { DocModel } from '#shared/exports/model/doc-model.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { blocksOf } from './blocks.ts';

/** A chapter for each tab of the document, or one for the whole page. */
export function docModel(html: string, fallbackTitle = 'Document'): DocModel {
  return readParsedHtml(html, (doc) => {
    const tabs = [...doc.querySelectorAll('[data-lx-doc-tab]')];
    const root = doc.querySelector('[data-lx-doc]');
    const scopes = tabs.length ? tabs : [root ?? doc.body];
    const title = doc.querySelector('title')?.textContent?.trim() || fallbackTitle;
    const lang = doc.documentElement.getAttribute('lang') || root?.getAttribute('lang') || 'en';
    return {
      title,
      lang: lang.trim() || 'en',
      chapters: scopes.map((scope, at) => ({
        title:
          scope.getAttribute('data-lx-doc-tab-title')?.trim() ||
          (scopes.length > 1 ? `${title} ${at + 1}` : title),
        blocks: blocksOf(scope),
      })),
    };
  });
}
