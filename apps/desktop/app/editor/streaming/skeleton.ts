// The shape of a page without its content: grey bars for its text, grey boxes for its pictures.

const MARK = 'data-lx-skeleton';
const GREY = '#e6eaee';
const MEDIA = new Set(['img', 'svg', 'video', 'canvas']);
const SKIPPED = new Set(['script', 'style', 'link', 'noscript', 'template', 'br', 'title', 'desc', 'option']);
const CHANGED = [
  'color',
  'background-color',
  'border-radius',
  'visibility',
  'box-decoration-break',
  '-webkit-box-decoration-break',
];

export function applySkeleton(doc: Document): void {
  for (const el of doc.body?.querySelectorAll<HTMLElement>('*') ?? []) {
    if (SKIPPED.has(el.localName)) continue;
    if (MEDIA.has(el.localName)) {
      mark(el, 'media', { visibility: 'hidden' });
      const box = el.parentElement;
      // A picture right in the body would turn the whole page grey.
      if (box && box !== doc.body && !box.hasAttribute(MARK)) {
        mark(box, 'media-box', { 'background-color': GREY, 'border-radius': '6px' });
      }
    } else if (hasOwnText(el)) {
      mark(el, 'text', {
        color: 'transparent',
        'background-color': GREY,
        'border-radius': '4px',
        '-webkit-box-decoration-break': 'clone',
        'box-decoration-break': 'clone',
      });
    }
  }
}

export function clearSkeleton(doc: Document): void {
  for (const el of doc.body?.querySelectorAll<HTMLElement>(`[${MARK}]`) ?? []) {
    el.removeAttribute(MARK);
    for (const property of CHANGED) el.style.removeProperty(property);
    if (!el.getAttribute('style')) el.removeAttribute('style');
  }
}

/** The elements of the body, level by level: the order in which a page takes shape. */
export function revealUnits(doc: Document): Element[] {
  const units: Element[] = [];
  let level: Element[] = doc.body ? [doc.body] : [];
  while (level.length) {
    level = level
      .flatMap((el) => [...el.children])
      .filter((el) => !/^(?:script|style|link)$/.test(el.localName));
    units.push(...level);
  }
  return units;
}

function mark(el: HTMLElement, kind: string, styles: Record<string, string>): void {
  el.setAttribute(MARK, kind);
  for (const [name, value] of Object.entries(styles)) el.style.setProperty(name, value, 'important');
}

function hasOwnText(el: Element): boolean {
  return [...el.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && node.nodeValue?.trim());
}
