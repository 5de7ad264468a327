/*
 * Checks two ways of telling what a page is, by exact contract and by looser kind, against short
 * pieces of markup. Blank documents and sheets are then built as text and read back through these
 * same functions, so builders and readers have to agree. The remaining tables cover paper size and
 * language, and a drawing point is written and read again.
 */
import { describe, expect, it } from 'vitest';
import { blankDocumentHtml, blankDocumentLang, onUsualPaper } from './blank-document.ts';
import { readPoint, writePoint } from './drawing-values.ts';
import { PAGE_KIND_READ_LENGTH, pageKindOfHtml } from './page-kind.ts';
import { escapeSheetText, sheetDocumentHtml, sheetTabHtml } from './sheet-markup.ts';
import { contractFromHtml, getVisualContract, VISUAL_CONTRACTS } from './visual-contracts.ts';

describe('what a page declares', () => {
  it.each([
    ['<article data-lx-visual="doc@v1">', 'doc@v1', 'doc'],
    ["<article data-lx-visual = ' sheet@v1'>", null, 'sheet'],
    ['<div data-lumivex-presentation><section data-lumivex-slide>', 'presentation@v1', 'slides'],
    ['<div data-lx-visual="fluid@v1">', 'fluid@v1', 'page'],
    ['<!-- data-lx-visual="doc@v1" -->', 'doc@v1', 'doc'],
    ['<section data-lx-sheet-tab>', null, 'page'],
    ['<section data-lx-doc>', null, 'doc'],
    ['', null, 'page'],
    [`${' '.repeat(PAGE_KIND_READ_LENGTH)}<article data-lx-sheet>`, null, 'page'],
  ])('%s: %s, %s', (html, contract, kind) => {
    // The two readers may disagree. The contract needs the marker written exactly, so spaces
    // around "=" give null, while the kind's pattern allows them. A tab's `data-lx-sheet-tab` is
    // no sheet root, because a hyphen follows the name where a space, "=" or ">" must.
    expect(contractFromHtml(html)?.id ?? null).toBe(contract);
    expect(pageKindOfHtml(html)).toBe(kind);
  });

  it('is one of the known contracts, in the order in which they are tried', () => {
    expect(Object.keys(VISUAL_CONTRACTS)).toEqual([
      'presentation@v1',
      'fluid@v1',
      'doc@v1',
      'sheet@v1',
      'draw@v1',
    ]);
    // Every plain object inherits `toString`, so a lookup without the own-property check would
    // return a function here.
    expect(getVisualContract('toString')).toBe(null);
  });
});

describe('new pages', () => {
  it('say what they are', () => {
    const document = blankDocumentHtml(' <Plan> ', {
      cover: 'dawn"',
      sections: [{ title: 'Why', holds: 'A & B' }, { title: ' ' }],
    });
    expect(contractFromHtml(document)?.id).toBe('doc@v1');
    expect(document).toContain('<title>&lt;Plan&gt;</title>');
    // The stray quote makes the cover unknown, and it must be left out altogether, not escaped.
    expect(document).not.toContain('dawn');
    expect(document).toContain(
      '<h2>Why</h2>\n<p data-lx-placeholder="A &amp; B" data-lx-slot><br></p>\n</section>',
    );
    const tab = sheetTabHtml(`Ann's "A&B"`, '<tr><td>1</td></tr>');
    expect(tab).toBe(
      `<section data-lx-sheet-tab data-lx-sheet-tab-title="Ann's &quot;A&amp;B&quot;"><table data-lx-grid=""><tbody><tr><td>1</td></tr></tbody></table></section>`,
    );
    const sheet = sheetDocumentHtml('S', [tab]);
    expect(pageKindOfHtml(sheet)).toBe('sheet');
    // Else a phone shows it as small as it takes to see all columns.
    expect(sheet).toContain('width=device-width');
    expect(escapeSheetText(undefined)).toBe('');
  });

  it.each([
    ['<article class="a" data-lx-doc data-lx-doc-look="docs">', 'de', true],
    ['<article data-lx-doc>', 'en-GB', true],
    ['<article data-lx-doc>', 'en', false],
    ['<article data-lx-doc data-lx-page-size="a5">', 'de', false],
    ['<article data-lx-doc-look="docs">', 'de', false],
  ])('%s for people who write %s is on A4: %s', (tag, lang, isChanged) => {
    const page = `<body>${tag}<p>A`;
    // The size goes in as the last attribute of the tag. A size already there wins, and
    // `data-lx-doc-look` without `data-lx-doc` does not make a document.
    expect(onUsualPaper(page, lang)).toBe(
      isChanged ? page.replace('><p>', ' data-lx-page-size="a4"><p>') : page,
    );
  });

  it.each([
    ['he', { lang: 'he', dir: 'rtl' }],
    ['pt-br', { lang: 'pt-BR' }],
    ['no such thing', { lang: 'en' }],
    [null, { lang: 'en' }],
  ])('are written in %s', (tag, lang) => {
    expect(blankDocumentLang(tag)).toEqual(lang);
  });
});

it('reads the points of a drawing as it wrote them', () => {
  expect(readPoint(writePoint({ x: 12.34567, y: 50 }))).toEqual({ x: 12.346, y: 50 });
  // Null becomes an empty text, which splits into one part that counts as 0, so it fails for want
  // of a second number, as "1" does.
  expect([null, '1', '1 2 3', 'a b'].map(readPoint)).toEqual([null, null, null, null]);
});
