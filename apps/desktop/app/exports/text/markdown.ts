// A document as Markdown.
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { plainPage } from '../reading/plain-page.ts';
import { EMPTY_LINE, type MathForm, SKIP, writeMarkdown } from './markdown-blocks.ts';

export interface MarkdownOptions {
  /** Equations as TeX between dollar signs, or on one line as they are read. */
  math?: MathForm;
}

/** Ends with one line break. */
export function docToMarkdown(html: string, { math = 'tex' }: MarkdownOptions = {}): string {
  return markdownOf(html, math, (text) => text).replaceAll(EMPTY_LINE, '');
}

/** `asText` writes what the page itself says, wherever that stands; `prepare` may change the page before it is read. */
export function markdownOf(
  html: string,
  math: MathForm,
  asText: (text: string) => string,
  prepare?: (doc: Document) => void,
): string {
  return readParsedHtml(html, (doc) => {
    prepare?.(doc);
    const tabs = tabsOf(doc);
    for (const head of doc.querySelectorAll('[data-lx-doc-header], [data-lx-doc-footer]')) {
      // Where nothing has pages, nothing is said about them.
      if (head.querySelector('[data-lx-field="page"], [data-lx-field="pages"]')) head.remove();
    }
    plainPage(doc, tabs, SKIP);
    joinMarks(doc);
    const texts = tabs.map((tab) => {
      const title = tabs.length > 1 && tab.getAttribute('data-lx-doc-tab-title');
      return (title ? `# ${asText(title)}\n\n` : '') + writeMarkdown(tab, math, asText);
    });
    return `${texts
      .join('\n')
      .replace(/\n{3,}/g, '\n\n')
      .trim()}\n`;
  });
}

/** Words that were made bold one after the other are bold together: the signs of two marks side by side would say something else. */
function joinMarks(doc: Document): void {
  for (const mark of MARKS) {
    for (const el of doc.querySelectorAll(mark)) {
      for (let next = markBehind(el, mark); next; next = markBehind(el, mark)) {
        el.append(...next.childNodes);
        next.remove();
      }
    }
  }
}

function markBehind(el: Element, mark: string): Element | null {
  const next = el.nextElementSibling;
  return next === el.nextSibling && next?.matches(mark) ? next : null;
}

const MARKS = ['strong, b', 'em, i', 's, strike, del'];

function tabsOf(doc: Document): Element[] {
  const tabs = [...doc.querySelectorAll('[data-lx-doc-tab]')];
  return tabs.length ? tabs : [doc.body];
}
