// Whether a page is a document, a deck, a sheet or any other page, told from its text alone. Drive listings ask this
// of every file, so it reads no further than it must.

export const PAGE_KINDS = ['doc', 'slides', 'page', 'sheet'] as const;
export type PageKind = (typeof PAGE_KINDS)[number];

/** A page says what it is near its beginning. */
export const PAGE_KIND_READ_LENGTH = 200_000;

export function pageKindOfHtml(html: string): PageKind {
  const start = html.length > PAGE_KIND_READ_LENGTH ? html.slice(0, PAGE_KIND_READ_LENGTH) : html;
  for (const { kind, contract, root } of DECLARED_BY) {
    if (contract.test(start) || root.test(start)) return kind;
  }
  return 'page';
}

/** Whether a page holds tabs of a spreadsheet. */
export function isOfSheet(page: string): boolean {
  return page.includes(SHEET_TAB);
}

export const SHEET_TAB = ' data-lx-sheet-tab';

/** A contract's name in the marker, or the kind's own attribute standing alone. */
const DECLARED_BY: { kind: PageKind; contract: RegExp; root: RegExp }[] = [
  { kind: 'sheet', contract: declares('sheet@'), root: standsAlone('data-lx-sheet') },
  { kind: 'slides', contract: declares('presentation@'), root: standsAlone('data-lumivex-slide') },
  { kind: 'doc', contract: declares('doc@'), root: standsAlone('data-lx-doc') },
];

function declares(contract: string): RegExp {
  return new RegExp(`data-lx-visual\\s*=\\s*["']\\s*${contract}`, 'i');
}

function standsAlone(attribute: string): RegExp {
  return new RegExp(`\\s${attribute}[\\s=>]`, 'i');
}
