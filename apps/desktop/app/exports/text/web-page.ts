// A document as a web page of its own.
import { EQUATION_PAGE_CSS } from '#shared/math/equation-css.ts';
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { tellOfUnsent } from './unsent-forms.ts';

/** Without the editor's marks; its scripts and styles stay. */
export function docToWebPage(html: string): string {
  return readParsedHtml(html, (doc) => {
    // Where a page works by scripts, they show its hidden parts later: the answers of a quiz, or a word of thanks.
    const isPlayed =
      doc.querySelector('script:not([data-lx-unsent-note])') !== null &&
      !doc.querySelector('[data-lx-doc], [data-lx-doc-tab]');
    for (const el of doc.querySelectorAll(isPlayed ? NOT_ITS_OWN : `${NOT_ITS_OWN}, template, [hidden]`))
      el.remove();
    for (const el of doc.querySelectorAll('[data-lumivex-ele-id], [contenteditable]')) {
      el.removeAttribute('data-lumivex-ele-id');
      el.removeAttribute('contenteditable');
    }
    if (doc.querySelector('[data-lx-equation], math')) {
      const style = doc.createElement('style');
      style.setAttribute('data-lx-math-css', '');
      style.textContent = EQUATION_PAGE_CSS;
      doc.head.append(style);
    }
    tellOfUnsent(doc);
    return `<!doctype html>\n${doc.documentElement.outerHTML}\n`;
  });
}

const NOT_ITS_OWN =
  '[data-veskarune-overlay], [data-lxp-page-gap], [data-lxp-page-fill], [data-lxp-running], [data-lumivex-notes], nav[data-lx-doc-nav], [data-lx-grid] tr[hidden], [data-lx-unsent-note]';
