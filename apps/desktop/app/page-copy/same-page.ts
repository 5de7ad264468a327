// Whether a text still gives the page that it was written from.
import { readParsedHtml } from '#shared/page/dom/parsed-html.ts';
import { isElementIdAttr } from '#shared/page/editor-marks.ts';
import { isBlank } from './source-spelling.ts';

/** Element ids don't count, nor does white space between the blocks of the body. */
export function readsAs(text: string, doc: Document): boolean {
  return readParsedHtml(text, (read) => areAlike(read.documentElement, doc.documentElement));
}

function areAlike(one: Element, other: Element): boolean {
  if (one.localName !== other.localName || !haveSameAttributes(one, other)) return false;
  const [children, others] = [childrenOf(one), childrenOf(other)];
  return (
    children.length === others.length &&
    children.every((child, i) => {
      const twin = others[i]!;
      return child instanceof Element && twin instanceof Element ? areAlike(child, twin) : child === twin;
    })
  );
}

/** Texts side by side are one, as when something between them is gone. */
function childrenOf(el: Element): (Element | string)[] {
  const children: (Element | string)[] = [];
  let words = '';
  const endWords = () => {
    if (words && !(el.localName === 'body' && isBlank(words))) children.push(words);
    words = '';
  };
  for (const child of (el instanceof HTMLTemplateElement ? el.content : el).childNodes) {
    if (child instanceof Text) {
      words += child.data;
      continue;
    }
    endWords();
    children.push(child instanceof Element ? child : `<!--${child.nodeValue}`);
  }
  endWords();
  return children;
}

function haveSameAttributes(one: Element, other: Element): boolean {
  return attributesOf(one) === attributesOf(other);
}

function attributesOf(el: Element): string {
  if (!el.attributes.length) return '';
  return [...el.attributes]
    .filter(({ name }) => !isElementIdAttr(name) && name !== 'contenteditable')
    .map(({ name, value }) => `${name}=${value}`)
    .sort()
    .join('\n');
}
