/*
 * Writes small hand-made models to Word files and checks the XML inside, mostly with patterns on
 * single parts. Most tests go through `written`, which runs writeDocx without fonts or badge and
 * unzips the result; `bodyOf` narrows that to the document itself. Two tests read the file back as
 * HTML, and others call the colour, column and formula functions directly. No state is shared
 * between the tests, so they can run in any order.
 */
import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { convertDocxToDoc } from '#shared/documents/docx/docx-to-page.ts';
import type { DocxBlock, DocxParagraph, DocxRun, DocxTable } from '#shared/exports/docx-model.ts';
import { exportLog } from '../window/export-log.ts';
import { cssColorToHex } from './colors.ts';
import { writeMath } from './formulas.ts';
import { DOCX_TEXT_WIDTH_TWIPS } from './measures.ts';
import { qrPicture } from './qr-picture.ts';
import { tableGrid } from './tables.ts';
import { writeDocx } from './write-docx.ts';

/**
 * Its near black is the default colour of text, and its 24 half points are 12 points; several
 * expectations below count on both.
 */
const RUN: DocxRun = { text: 'words', sizeHalfPt: 24, color: 'rgb(26, 26, 26)', fontStack: 'Arial' };
/**
 * A paragraph of one run: the first argument changes the run, the second the paragraph.
 */
const p = (run: Partial<DocxRun> = {}, more: Partial<DocxParagraph> = {}): DocxParagraph => ({
  kind: 'paragraph',
  runs: [{ ...RUN, ...run }],
  ...more,
});

/** The parts of the written file, by their names in the folder "word". */
async function written(
  blocks: DocxBlock[],
  {
    rasters = new Map<string, Uint8Array>(),
    title = '',
    qrImage,
  }: Partial<{ rasters: Map<string, Uint8Array>; title: string; qrImage: Uint8Array }> = {},
): Promise<Record<string, string>> {
  // No fonts are loaded, so nothing is embedded and only names of typefaces are written.
  const docx = await writeDocx(
    { title, lang: 'en', blocks, rasters },
    { fonts: { files: [], urls: [] }, badge: false, log: exportLog(() => {}), ...(qrImage && { qrImage }) },
  );
  // Parts outside the folder "word" keep their full path, such as docProps/core.xml.
  const parts = Object.entries(unzipSync(docx)).map(([name, bytes]) => [
    name.replace('word/', ''),
    strFromU8(bytes),
  ]);
  return Object.fromEntries(parts);
}

/**
 * Takes the same arguments as `written`, so that pictures can be passed along.
 */
const bodyOf = async (...args: Parameters<typeof written>) => (await written(...args))['document.xml']!;

// Zero alpha means no colour, while a plain number such as 0.5 is dropped and the colour kept
// whole. Channels are capped and rounded: 300 becomes FF and 12.6 becomes 0D. A percentage as
// alpha, five digits and oklch give nothing.
test.each([
  ['rgba(0, 0, 0, 0)', undefined],
  ['#FFFFFF00', undefined],
  ['rgb(255 128 0 / 50%)', undefined],
  ['rgb(255 128 0 / 0.5)', 'FF8000'],
  ['rgb(300, 12.6, 0)', 'FF0D00'],
  [' #abc ', 'AABBCC'],
  ['#12345', undefined],
  ['#fff0', undefined],
  ['oklch(0.5 0.2 30)', undefined],
  ['transparent', undefined],
])('the colour %s is %s', (css, hex) => expect(cssColorToHex(css)).toBe(hex));

// The text is 9360 wide, so a quarter is 2340. In the last case 1% would be 94 and is raised to
// 120, while 99% stays 9266; the sum of 9386 is more than the text, as the other columns don't
// give way.
test.each<[what: string, widths: (number | undefined)[][], grid: number[] | undefined]>([
  ['a quarter and three quarters', [[25, 75]], [2340, 7020]],
  [
    'the first row that tells all',
    [
      [undefined, 50],
      [50, 50],
    ],
    [4680, 4680],
  ],
  ['no row that tells all', [[undefined, 50]], undefined],
  ['one column', [[100]], undefined],
  ['a hair’s breadth', [[1, 99]], [120, 9266]],
])('column widths: %s', (_, rows, grid) => {
  // An undefined width leaves the key out, as for a cell whose width the page didn't tell.
  const cell = (widthPct?: number) => ({ runs: [], colSpan: 1, ...(widthPct && { widthPct }) });
  expect(
    tableGrid(
      rows.map((cells) => ({ cells: cells.map(cell) })),
      DOCX_TEXT_WIDTH_TWIPS,
    ),
  ).toEqual(grid);
});

// Each row gives a block, a pattern that the document must have and, if need be, one that it must
// not have. The colour cases depend on what lies behind the text: the same white is dropped on
// paper and kept on a dark card, and the default black is written out only in cards.
test.each<[what: string, block: DocxBlock, has: RegExp, hasNot?: RegExp]>([
  ['near black is the default', p(), /<w:t [^>]*>words/, /<w:color/],
  ['but not inside cards', cards(p()), /<w:color w:val="1A1A1A"\/>/],
  ['white on white is dropped, also in headings', p({ color: '#fff' }, { heading: 1 }), /Heading1/, /FFFFFF/],
  ['white on white is dropped', p({ color: 'rgb(250, 250, 250)' }), /words/, /<w:color/],
  ['white on a dark card stays', cards(p({ color: '#fff' }), '#123'), /<w:color w:val="FFFFFF"\/>/],
  ['black on a dark card turns white', cards(p(), '#111'), /<w:color w:val="FFFFFF"\/>/],
  [
    'a link',
    p({ link: 'https://example.org/' }),
    /<w:hyperlink [^>]*r:id.*<w:color w:val="0563C1"\/>.*<w:u w:val="single"\/>/,
  ],
  ['a telephone number', p({ link: 'tel:+49301234' }), /<w:hyperlink [^>]*r:id/],
  ['a link to a file beside it', p({ link: 'Price%20list.docx' }), /<w:hyperlink [^>]*r:id/],
  ['a link that runs a script', p({ link: 'javascript:x' }), /words/, /hyperlink/],
  ['code', p({ code: true }), /Consolas/],
  ['two lines', p({ text: 'one\ntwo' }), /one<\/w:t><\/w:r><w:r>.*<w:br\/><w:t [^>]*>two/],
  ['a missing picture', p({ text: '', imageRef: 'x' }), /<w:body><w:p>(?:(?!<w:r>).)*<w:sectPr>/],
  ['characters that files can’t hold', p({ text: 'a\0b\x0bc\ud800d' }), /abcd/],
])('%s', async (_, block, has, hasNot) => {
  const body = await bodyOf([block]);
  expect(body).toMatch(has);
  if (hasNot) expect(body).not.toMatch(hasNot);
});

/**
 * Two equal cells side by side. The paragraph goes in as a block, because `blocks` win over the
 * empty runs.
 */
function cards(paragraph: DocxParagraph, fill = '#eee'): DocxTable {
  const cell = { runs: [], colSpan: 1, widthPct: 50, blocks: [paragraph], fill };
  return { kind: 'table', layout: 'cards', rows: [{ cells: [cell, cell] }] };
}

// The text is 9360 twentieths of a point wide, which is 6.5 inches or 624 pixels at 96 to the
// inch. A picture of 1248 by 624 is therefore halved to 624 by 312.
test('a wide picture is as wide as the text, and its height follows', async () => {
  const rasters = new Map([['x', qrPicture('x')]]);
  const body = await bodyOf([p({ text: '', imageRef: 'x', imageW: 1248, imageH: 624 })], { rasters });
  // Sizes of drawings are in EMU, of which 914400 make an inch and thus 9525 a pixel.
  expect(body).toContain(`<wp:extent cx="${624 * 9525}" cy="${312 * 9525}"/>`);
});

// Here the height sets the limit: 1632 is halved to 816, and the width of 600 follows to 300
// although it would have fitted.
test('a long picture ends on its page, above its caption', async () => {
  const rasters = new Map([['x', qrPicture('x')]]);
  const body = await bodyOf([p({ text: '', imageRef: 'x', imageW: 600, imageH: 1632 })], { rasters });
  expect(body).toContain(`<wp:extent cx="${300 * 9525}" cy="${816 * 9525}"/>`);
});

// `written` passes an empty title and no fallback, so the last choice in writeDocx is taken.
test('a document without a name has one', async () => {
  expect((await written([p()]))['docProps/core.xml']).toContain('<dc:title>Document</dc:title>');
});

const MATHML = '<math><mi>x</mi></math>';

// Formulas travel as numbered tokens in the text until they are replaced, so a page that happens
// to contain such a token must not receive somebody else's formula. The first paragraph holds one
// for number 0, while real formulas follow.
test('formulas become equations, also in cells and notes, and a page’s own token stays a text', async () => {
  const formula = { text: '', math: { mathml: MATHML } };
  const parts = await written([
    p({ text: '⟦LXMATH:0⟧' }),
    { kind: 'paragraph', runs: [formula] },
    {
      kind: 'table',
      rows: [
        {
          cells: [
            { runs: [formula], colSpan: 1 },
            { runs: [RUN], colSpan: 1 },
          ],
        },
      ],
    },
    { kind: 'paragraph', runs: [{ ...RUN, note: [{ kind: 'paragraph', runs: [formula] }] }] },
    { kind: 'paragraph', runs: [], equation: { mathml: MATHML, number: '7' } },
  ]);
  // Three in the document: the paragraph, the cell and the equation on a line of its own. The one
  // in the note is written to another part and counted there.
  expect(parts['document.xml']!.match(/<m:oMath>/g)).toHaveLength(3);
  expect(parts['footnotes.xml']!.match(/<m:oMath>/g)).toHaveLength(1);
  // The pattern begins after the opening bracket, so it holds whether or not that bracket is kept.
  expect(parts['document.xml']).toMatch(/LXMATH:0⟧/);
  // The number of an equation stands in parentheses at the right edge.
  expect(parts['document.xml']).toMatch(/<m:oMathPara>.*<w:jc w:val="right"\/>.*\(7\)/);
});

// The paragraph has no runs, so the list number must come from the paragraph's properties, ahead
// of the equation.
test('an item of a list that begins with an equation has its mark', async () => {
  const list = { ordered: true, level: 0, id: 1, start: 1, format: 'decimal' };
  const body = await bodyOf([{ kind: 'paragraph', runs: [], list, equation: { mathml: MATHML } }]);
  expect(body).toMatch(/<w:numId w:val="\d+"\/>.*<m:oMathPara>/);
});

// The file is zipped by hand with token 5 while only one formula is given, so the token has
// nothing to be replaced by. The whole export is to fail rather than show the token to a reader.
test('a formula that got lost fails the export', async () => {
  const { zipSync, strToU8 } = await import('fflate');
  const docx = zipSync({
    'word/document.xml': strToU8('<w:document><w:r><w:t>⟦LXMATH:5⟧ more</w:t></w:r></w:document>'),
  });
  await expect(writeMath(docx, ['<m:oMath/>'])).rejects.toThrow('[docx-math] a placeholder was not replaced');
});

// Items with the same `id` belong to one list, even when an item of a deeper list stands between
// them.
test('every list counts from its own start, and what was written comes back', async () => {
  const item = (text: string, id: number, start: number, level = 0): DocxParagraph =>
    p({ text }, { list: { ordered: true, level, id, start, format: 'decimal' } });
  const blocks: DocxBlock[] = [
    ...[item('four', 1, 4), item('deeper', 2, 1, 1), item('five', 1, 4)],
    ...[p({ text: 'between' }), item('one', 3, 1)],
  ];
  const parts = await written(blocks);
  // Each match holds the level and the number of the list in the file, in the order of the items.
  const used = [...parts['document.xml']!.matchAll(/<w:ilvl w:val="(\d)"\/><w:numId w:val="(\d+)"\/>/g)];
  expect(used.map(([, level]) => level)).toEqual(['0', '1', '0', '0']);
  // "four" and "five" share list 1 and so count on from 4 to 5, though both carry the start 4.
  expect(used[0]![2]).toBe(used[2]![2]);
  // Three ids in the model must be three lists in the file; otherwise "one" would go on counting
  // from the first list.
  expect(new Set(used.map(([, , id]) => id)).size).toBe(3);
  expect(parts['numbering.xml']).toContain('<w:start w:val="4"/>');
});

// A line aligned to the left gets "right" here, one aligned to the right gets nothing because that
// is its natural side, and centred stays centred.
test('text from right to left stands on its side of the page', async () => {
  const sides = (['left', 'right', 'center'] as const).map(
    (align): DocxBlock => ({ kind: 'paragraph', runs: [{ text: 'שלום' }], rtl: true, align }),
  );
  // Word calls the side "right" on which such lines end.
  const written = [...(await bodyOf(sides)).matchAll(/<w:bidi\/>(?:<w:jc w:val="(\w+)"\/>)?/g)];
  expect(written.map(([, side]) => side)).toEqual(['right', undefined, 'center']);
});

// Three of the four paragraphs have 160 below them, so this goes into the style, and only the odd
// one with 0 is written in the document.
test('the lines of an address stand as close as on the page, and those that are alike say nothing', async () => {
  const line = (after: number) => p({}, { space: { before: 0, after } });
  const body = await bodyOf([line(160), line(160), line(0), line(160)]);
  expect([...body.matchAll(/<w:spacing [^>]*>/g)].map(([spacing]) => spacing)).toEqual([
    '<w:spacing w:after="0"/>',
  ]);
});

// Heights that differ as little as 1.56 and 1.57 are treated as one; only 2.72 is written, as 544,
// which is 200 for each unit of line height.
test('a paragraph whose lines stand further apart than the others’ keeps them so', async () => {
  const body = await bodyOf([1.56, 1.56, 2.72, 1.57].map((line) => p({}, { line })));
  expect([...body.matchAll(/<w:spacing [^>]*>/g)].map(([spacing]) => spacing)).toEqual([
    '<w:spacing w:line="544" w:lineRule="auto"/>',
  ]);
});

test('headings, contents and tables stand as on the page, where the larger space of two neighbours is between them', async () => {
  const heading = p({}, { heading: 2, space: { before: 440, after: 120 } });
  const cell = { runs: [RUN], colSpan: 1, lineHeight: 1.8 };
  const { 'styles.xml': styles } = await written([
    ...[p({}, { space: { before: 0, after: 160 } }), heading, p({}, { contents: 1, line: 1.5 })],
    { kind: 'table', rows: [{ cells: [cell, cell] }] },
  ]);
  // Reads the attributes of the first spacing that follows the id of the style.
  const spacingOf = (id: string) => new RegExp(`styleId="${id}".*?<w:spacing ([^>]*)/>`).exec(styles!)?.[1];
  expect(spacingOf('Heading2')).toContain('w:before="440"');
  expect(spacingOf('TOC1')).toContain('w:line="300"');
  expect(spacingOf('TableText')).toContain('w:line="360"');
});

// The entries must lie inside one field, begun before the first and ended after the last, with the
// ordinary paragraphs outside.
test('an office program can list the headings of the contents anew', async () => {
  const entries = ['One', 'Two'].map((text, at) => p({ text }, { contents: at + 1 }));
  // The field ends also where the last heading is a picture that there isn't.
  const body = await bodyOf([p(), ...entries, p({ text: '', imageRef: 'gone' }, { contents: 1 }), p()]);
  // Each match fills just one of the three groups: a mark of the field, its instruction or a word
  // of text. Read in order, they show what lies within the field.
  const signs = /fldCharType="(\w+)"|<w:instrText[^>]*>(TOC [^<]*)|<w:t [^>]*>(\w+)/g;
  expect(
    Array.from(body.matchAll(signs), ([, sign, instruction, words]) => sign ?? instruction ?? words),
  ).toEqual(['words', ...['begin', 'TOC \\o &quot;1-6&quot; \\h', 'separate', 'One', 'Two', 'end'], 'words']);
});

// Both a caption's own number and a reference to it are fields. The text they show has to be in a
// run without any field mark, or a program that skips fields would skip the number too.
test('what a field shows is a run of its own, so that also a viewer that fills in no fields shows it', async () => {
  const caption = p({ text: '1', field: 'figure', link: '#number_1' }, { name: 'caption' });
  const body = await bodyOf([caption, p({ text: '1', field: 'number-of', link: '#number_1' })]);
  // Splitting at each opening tag gives one piece per run; those with field marks are left out
  // before the number is looked for.
  const shown = body.split('<w:r>').filter((run) => !run.includes('fldChar') && run.includes('>1</w:t>'));
  expect(body).toMatch(/SEQ Figure.*REF number_1/);
  expect(shown).toHaveLength(2);
});

// Cell "a" asks for nine rows where two are left, so its span must come back as 2. In the last row
// "d" has to start in the second column and cover two, which fills the three columns of the head.
test('cells that reach down keep the columns of the rows below', async () => {
  const cell = (text: string, more = {}) => ({ runs: [{ ...RUN, text }], colSpan: 1, ...more });
  const docx = await writeDocx(
    {
      title: '',
      lang: '',
      rasters: new Map(),
      blocks: [
        {
          kind: 'table',
          rows: [
            { cells: [cell('head', { header: true, colSpan: 3 })] },
            { cells: [cell('a', { rowSpan: 9 }), cell('b'), cell('c')] },
            { cells: [cell('d', { colSpan: 2 })] },
          ],
        },
      ],
    },
    { fonts: { files: [], urls: [] }, badge: false, log: exportLog(() => {}) },
  );
  const { html } = convertDocxToDoc(docx, { title: '', keepPicture: () => '' });
  // Column widths, styles and wrapping tags are stripped, so that only the structure of the table
  // is compared.
  expect(
    /<table>.*<\/table>/s
      .exec(html)![0]
      .replace(/<colgroup>.*<\/colgroup>| style="[^"]*"|<\/?(?:span|tbody|strong)>/g, ''),
  ).toBe(
    '<table><thead><tr><th colspan="3">head</th></tr></thead><tr><td rowspan="2">a</td><td>b</td><td>c</td></tr>' +
      '<tr><td colspan="2">d</td></tr></table>',
  );
});

// A size of 60 half points returns as 30pt and the usual 24 as 12pt. The second heading isn't bold
// and must come back with weight 400, since headings are otherwise often bold by default.
test('headings that come back from Word look as they did', async () => {
  const heading = (level: number, run: Partial<DocxRun>) =>
    p({ fontStack: 'Georgia', ...run }, { heading: level });
  const blocks = [
    heading(1, { bold: true, sizeHalfPt: 60 }),
    p(),
    heading(2, { color: 'rgb(31, 77, 120)' }),
    p(),
  ];
  const docx = await writeDocx(
    { title: '', lang: '', rasters: new Map(), blocks },
    { fonts: { files: [], urls: [] }, badge: false, log: exportLog(() => {}) },
  );
  const { html } = convertDocxToDoc(docx, { title: '', keepPicture: () => '' });
  // The rules of the headings are read from the style sheet of the returned page, keyed by tag
  // name.
  const looks = Object.fromEntries(
    Array.from(html.matchAll(/\] (h[12])\{(.*)\}/g), ([, tag, css]) => [tag, css]),
  );
  expect(looks).toEqual({
    h1: 'font-family:"Georgia",system-ui,sans-serif;font-size:30pt;font-weight:700',
    h2: 'font-family:"Georgia",system-ui,sans-serif;font-size:12pt;font-weight:400;color:#1f4d78',
  });
});

// The defaults of the file are to follow the words in the table, where the body text of a form
// stands, and not the single line above it, however striking it is.
test.each<[what: string, outside: DocxParagraph]>([
  ['a bold, blue line', p({ bold: true, italics: true, color: '#00f' })],
  ['a heading', p({ bold: true, color: '#00f', sizeHalfPt: 60 }, { heading: 1 })],
])('a form whose words stand in a table doesn’t look like %s above it', async (_, outside) => {
  const cell = { runs: [RUN], colSpan: 1 };
  const parts = await written([outside, { kind: 'table', rows: [{ cells: [cell, cell] }] }]);
  const defaults = /<w:docDefaults>.*<\/w:docDefaults>/s.exec(parts['styles.xml']!)![0];
  expect(defaults).toContain('<w:sz w:val="24"/>');
  // The word boundary keeps names that merely begin with b or i from matching.
  expect(defaults).not.toMatch(/<w:(?:b|i|color)\b/);
  // A heading carries its look in its style and a plain line in the document, so both are joined
  // before the search. Cutting at the table leaves out the looks of its cells.
  const looks = outside.heading ? /styleId="Heading1".*?<\/w:style>/s.exec(parts['styles.xml']!)![0] : '';
  expect(looks + parts['document.xml']!.split('<w:tbl>')[0]).toMatch(/<w:b\/>.*<w:color w:val="0000FF"\/>/s);
});

// The section that begins halfway has empty heads of its own, so its footer is a separate part and
// must hold the code as well as the first one.
test('the feet of all pages show the code', async () => {
  const parts = await written(
    [p(), { kind: 'section', newPage: true, heads: { header: [], footer: [] } }, p()],
    {
      qrImage: qrPicture('https://example.org/'),
    },
  );
  expect(
    Object.keys(parts).filter((name) => /^footer\d+\.xml$/.test(name) && parts[name]!.includes('<w:drawing>')),
  ).toHaveLength(2);
});

// Only a picture marked with `bleed` makes a cover. On it the header gets a white ground, so that
// its words can be read over the picture; with an ordinary picture it gets none.
test('a header on a cover lies on paper of its own', async () => {
  const shaded = async (cover: Partial<DocxRun>) => {
    const heads = { header: [p({ text: 'Head' })], footer: [] };
    const art = p({ text: '', imageRef: 'a', imageW: 9, imageH: 9, ...cover });
    const parts = await written([{ kind: 'section', newPage: true, heads }, art, p()], {
      rasters: new Map([['a', new Uint8Array(9)]]),
    });
    return parts['header1.xml']!.includes('<w:shd w:fill="FFFFFF"');
  };
  expect([await shaded({ bleed: true }), await shaded({})]).toEqual([true, false]);
});

// A caption above a table is bound to what follows it, and a picture is bound to the caption below
// it. The caption below needs no tie of its own.
test('a caption stays on the page of its table or picture', async () => {
  const table: DocxTable = { kind: 'table', rows: [{ cells: [{ runs: [RUN], colSpan: 1 }] }] };
  const body = await bodyOf(
    [
      ...[p({ text: 'Before' }), p({ text: 'Above' }, { name: 'caption' }), table],
      ...[p({ text: '', imageRef: 'a', imageW: 9, imageH: 9 }), p({ text: 'Below' }, { name: 'caption' }), p()],
    ],
    { rasters: new Map([['a', new Uint8Array(9)]]) },
  );
  // The six paragraphs in order are "Before", "Above", the one in the cell, the picture, "Below"
  // and the empty-handed last one; only the second and the fourth are kept with the next.
  const kept = [...body.matchAll(/<w:p>.*?<\/w:p>/g)].map(([paragraph]) => paragraph.includes('<w:keepNext/>'));
  expect(kept).toEqual([false, true, false, true, false, false]);
});
