/*
 * Builds OpenDocument, EPUB and Rich Text files from small models and reads the results back, so
 * writers and helpers are tested together. The zipped formats are unpacked and searched as text;
 * Rich Text is decoded and searched directly. `MODEL` and `PICTURES` are shared by many tests,
 * which spread them into variants and never change them. Further tests call the helpers alone, for
 * escaping, picture sizes and formulas. Expected strings are exact markup, so a changed style name
 * or order of control words in a writer has to be changed here too.
 */
import { strFromU8, unzipSync } from 'fflate';
import { describe, expect, test } from 'vitest';
import { chapterHtml } from './epub/chapter.ts';
import { docToEpub } from './epub/write-epub.ts';
import type { DocBlock, DocModel } from './model/doc-model.ts';
import { imageSize, isTurned, shownSize } from './model/image-size.ts';
import { odtFormula } from './odt/odt-formula.ts';
import { odtWriter, textStyleXml } from './odt/odt-markup.ts';
import { docToOdt } from './odt/write-odt.ts';
import { rtfText } from './rtf/rtf-text.ts';
import { docToRtf } from './rtf/write-rtf.ts';

/**
 * The smallest inline run: text without marks or link.
 */
const t = (text: string) => ({ text });
const MATH = { mathml: '<math xmlns="m"><mi>x</mi></math>', tex: 'x', linear: 'x', display: true };
/**
 * Just the head of a PNG: width 3 and height 2 stand in bytes 16 to 23. That is enough for the
 * writers, which read the size but never decode the picture.
 */
const PNG = Uint8Array.from([137, 80, ...Array(14).fill(0), 0, 0, 0, 3, 0, 0, 0, 2, 0]);

/**
 * Has each kind of block but `page`, with awkward content on purpose: an ampersand, quotes in a
 * link, leading spaces, a tab, braces, a picture that isn't in `PICTURES`, and a row that is one
 * cell short.
 */
const BLOCKS: DocBlock[] = [
  { kind: 'heading', level: 1, title: true, inlines: [t('One & only')] },
  {
    kind: 'para',
    subtitle: false,
    inlines: [t(' Two '), { ...t('three'), b: true, sup: true, sub: true }, { br: true }],
  },
  { kind: 'quote', inlines: [{ ...t('four'), href: 'https://example.org/?a="b"' }] },
  { kind: 'code', text: '  five\n\tsix' },
  { kind: 'rule' },
  { kind: 'math', math: MATH },
  { kind: 'picture', picture: { src: 'a.png', alt: 'seven' }, caption: [t('eight')] },
  { kind: 'picture', picture: { src: 'lost.png', alt: '' }, caption: [] },
  {
    kind: 'list',
    ordered: true,
    check: false,
    start: 3,
    items: [
      {
        inlines: [t('nine')],
        children: [
          {
            kind: 'list',
            ordered: false,
            check: true,
            start: 1,
            items: [{ inlines: [t('ten')], checked: true, children: [] }],
          },
        ],
      },
    ],
  },
  {
    kind: 'table',
    rows: [
      { header: true, cells: [[t('eleven')], [t('twelve')]] },
      { header: false, cells: [[t('thirteen {\\}')]] },
    ],
  },
];
/**
 * The title holds a tag, so a writer that forgets to escape it fails the test for well-formed
 * files. The second chapter makes the writers begin a page.
 */
const MODEL: DocModel = {
  title: 'A <b>',
  lang: 'en-GB',
  chapters: [
    { title: 'First', blocks: BLOCKS },
    { title: 'Second', blocks: [{ kind: 'heading', level: 2, title: false, inlines: [t('fourteen')] }] },
  ],
};
const PICTURES = new Map([['a.png', { bytes: PNG, type: 'image/png' }]]);
/**
 * Number words, so that each is easy to find and stands once in the model. `seven` is missing
 * because it is a picture's description, not text of the page.
 */
const WORDS = 'One Two three four five six eight nine ten eleven twelve thirteen fourteen'.split(' ');

/** Every element is closed where it should be. */
function isWellFormed(xml: string): boolean {
  // Names of the elements still open, innermost last; a closing tag has to match the last one.
  const open: string[] = [];
  for (const [, close, name, empty] of xml.matchAll(/<(\/?)([a-z][\w:.-]*)(?:[^<>"]|"[^"<]*")*?(\/?)>/gi)) {
    if (close) {
      if (open.pop() !== name) return false;
    } else if (!empty) open.push(name!);
  }
  // Something left open fails, and so does an ampersand that doesn't begin one of the named or
  // decimal references listed. `&apos;` and hexadecimal references count as errors here.
  return open.length === 0 && !/&(?!(?:amp|lt|gt|quot|#\d+);)/.test(xml);
}

describe.each([
  ['OpenDocument', docToOdt(MODEL, PICTURES), 'application/vnd.oasis.opendocument.text'],
  ['EPUB', docToEpub(MODEL, PICTURES), 'application/epub+zip'],
])('an %s file', (_, bytes, type) => {
  // The archives are made once, while the tests are being collected, and shared by the three tests
  // below.
  const files = Object.entries(unzipSync(bytes));

  test('says first what it is, uncompressed', () => {
    // The fixed head of the first entry in a zip has 30 bytes, followed by its name, `mimetype`,
    // with 8. The type can be read from byte 38 only if it is stored uncompressed and without
    // extra fields.
    expect(strFromU8(bytes.slice(30, 38 + type.length))).toBe(`mimetype${type}`);
  });

  test('is well-formed and holds every word once', () => {
    const documents = files
      .filter(([path]) => /xml$|xhtml$|opf$/.test(path))
      .map(([path, file]) => [path, strFromU8(file)]);
    for (const [path, xml] of documents) expect(isWellFormed(xml!), path).toBe(true);
    // Words are counted in the body alone, since other parts may repeat titles. The anchor in the
    // pattern leaves out the `content.xml` of a formula, which lies in a folder.
    const text = documents
      .filter(([path]) => /^content\.xml$|chapter/.test(path!))
      .map(([, xml]) => xml!.replace(/<[^>]*>/g, ' '))
      .join(' ');
    // Splitting at everything but letters compares whole words, with their case, so a word written
    // twice or joined to its neighbour is noticed.
    for (const word of WORDS)
      expect(
        text.split(/[^a-z]+/i).filter((one) => one === word),
        word,
      ).toHaveLength(1);
  });

  test('carries its picture', () => {
    // The length has to be that of the source, so the bytes can't have been dropped or cut.
    expect(files.some(([path, file]) => path.endsWith('.png') && file.length === PNG.length)).toBe(true);
  });
});

test('a Rich Text file is closed, and its words survive', () => {
  const rtf = new TextDecoder().decode(docToRtf(MODEL, PICTURES));
  // Escaped backslashes and braces are text, such as those in `thirteen {\}`, and would spoil the
  // count of the groups.
  const braces = rtf.replace(/\\[\\{}]/g, '');
  expect(braces.split('{')).toHaveLength(braces.split('}').length);
  // The size comes from the head of `PNG`.
  expect(rtf).toContain('\\pngblip\\picw3\\pich2');
  for (const word of WORDS) expect(rtf).toContain(word);
});

// The format takes signed 16-bit numbers, so codes above 32767 wrap: 65533 becomes -3. A sign
// outside the basic plane is written as its two surrogates, 55357 and 56832, thus -10179 and
// -8704. The null character is dropped, as XML forbids it too.
test.each([
  ['{', '\\{'],
  ['€', '\\u8364?'],
  ['\ufffd', '\\u-3?'],
  ['😀', '\\u-10179?\\u-8704?'],
  ['a\u0000\tb', 'a\\tab b'],
])('%j in Rich Text', (text, rtf) => {
  expect(rtfText(text)).toBe(rtf);
});

test('OpenDocument keeps spaces, names its styles and begins pages', () => {
  const { block } = odtWriter(new Map());
  const code = block({ kind: 'code', text: 'a    b c' }, false);
  // XML readers fold spaces into one, so the first of the four is written as it is and the other
  // three as a count.
  expect(code).toContain('a <text:s text:c="3"/>b c');
  expect(block({ kind: 'heading', level: 2, title: false, inlines: [] }, true)).toContain(
    '"H2Break" text:outline-level="2"',
  );
  // A break is asked for, but the aligned style has no variant with one. `docToOdt` relies on
  // knowing this and writes a paragraph before it.
  expect(block({ kind: 'para', align: 'center', subtitle: false, inlines: [] }, true)).toContain('"P_center"');
  // One header row and one plain row; the header group has to close before the plain one begins.
  const rows = [true, false].map((header) => ({ header, cells: [[t('a')]] }));
  expect(block({ kind: 'table', rows }, false)).toMatch(
    /<table:table-header-rows><table:table-row>.*<\/table:table-header-rows><table:table-row>/,
  );
  // The key of a text style is its marks joined by hyphens, and the second argument is the name it
  // gets.
  expect(textStyleXml('b-code', 'T1')).toContain(`fo:font-weight="bold" fo:font-family="'Courier New'"`);
});

test('formulas and pages in OpenDocument are those of the document', () => {
  const writer = odtWriter(new Map());
  const mathml = '<math><mfrac><mi>a</mi><mi>b</mi></mfrac></math>';
  // Written only to take the first number, so that the next formula has to be `Formula2`.
  writer.block({ kind: 'math', math: MATH }, false);
  expect(writer.block({ kind: 'math', math: { ...MATH, mathml } }, false)).toContain('"./Formula2"');
  // The MathML is the second line of each formula's file. The first formula passes unchanged,
  // while a fraction gets an empty row before it.
  expect(writer.formulas.map(({ xml }) => xml.split('\n')[1])).toEqual([
    MATH.mathml,
    '<math><mrow><mrow/><mfrac><mi>a</mi><mi>b</mi></mfrac></mrow></math>',
  ]);
  // Quotes can't carry a break themselves, so the second chapter needs a `PageBegin` paragraph.
  const chapters = [t('a'), t('b')].map(({ text }) => ({
    title: text,
    blocks: [{ kind: 'quote', inlines: [t(text)] }] satisfies DocBlock[],
  }));
  const content = strFromU8(unzipSync(docToOdt({ ...MODEL, chapters }, new Map()))['content.xml']!);
  // Two quotes and one `PageBegin`: the first chapter must not begin with a break.
  expect(content.match(/text:style-name="(?:PageBegin|Quotations)"/g)).toHaveLength(3);
});

test('pages that the author ended end in other programs, too', () => {
  const quote: DocBlock = { kind: 'quote', inlines: [t('b')] };
  const heading: DocBlock = { kind: 'heading', level: 1, title: false, inlines: [t('c')] };
  // The first page block is followed by a quote, the second by a heading, which covers both ways
  // of breaking in OpenDocument.
  const blocks: DocBlock[] = [quote, { kind: 'page' }, quote, { kind: 'page' }, heading];
  const model = { ...MODEL, chapters: [{ title: 'a', blocks }] };
  const content = strFromU8(unzipSync(docToOdt(model, new Map()))['content.xml']!);
  // The second quote gets a paragraph before it, while the heading takes the break into its style,
  // with no extra paragraph.
  expect([...content.matchAll(/<text:[ph] text:style-name="(\w+)"/g)].map(([, style]) => style)).toEqual([
    ...['Quotations', 'PageBegin', 'Quotations', 'H1Break'],
  ]);
  // Rich Text writes a break for each page block, whatever follows it.
  expect(new TextDecoder().decode(docToRtf(model, new Map())).match(/\\page\n/g)).toHaveLength(2);
});

test('a framed formula is written as books allow it', () => {
  const mathml = '<math><mrow displaystyle="true"><mrow><mi>a</mi></mrow></mrow></math>';
  // The outer row carries an attribute that isn't allowed on `mrow` in a book, so it becomes
  // `mstyle`; the inner row stays.
  expect(chapterHtml([{ kind: 'math', math: { ...MATH, mathml } }], new Map()).html).toContain(
    '<math><mstyle displaystyle="true"><mrow><mi>a</mi></mrow></mstyle></math>',
  );
});

test('a list in Rich Text counts from its own start', () => {
  const rtf = new TextDecoder().decode(docToRtf(MODEL, PICTURES));
  // The ordered list is the first registered, so definition, override and paragraph all carry 1.
  // The checklist inside it takes no number.
  expect(rtf).toMatch(
    /\\levelstartat3\{.*\\listid1\}.*\\listoverride\\listid1\\listoverridecount0\\ls1\}[\s\S]*\\ls1\\ilvl0/,
  );
});

test('a file is written for the paper of its document', () => {
  // Wider than high, so both writers have to say that it is landscape.
  const model = { ...MODEL, paper: { width: 10, height: 5, margin: 0.5 } };
  // In twips, 1440 to an inch: 10 inches are 14400, 5 are 7200 and the margin of 0.5 is 720.
  expect(new TextDecoder().decode(docToRtf(model, PICTURES))).toMatch(
    /\\paperw14400\\paperh7200\\landscape\\margl720.*\\fs22/,
  );
  const styles = strFromU8(unzipSync(docToOdt(model, PICTURES))['styles.xml']!);
  expect(styles).toContain('fo:page-width="10in" fo:page-height="5in" style:print-orientation="landscape"');
});

test('a lettered list keeps its letters, and the text what it names by them', () => {
  // Starting at 2 shows that the letter follows the start: the first item is `b.`, not `a.`.
  const inner = { kind: 'list', ordered: true, check: false, start: 2, format: 'lower-alpha' } as const;
  const items = [{ inlines: [t('x')], children: [] }];
  const blocks: DocBlock[] = [{ ...inner, items }];
  const model = { ...MODEL, chapters: [{ title: 'a', blocks }] };
  expect(new TextDecoder().decode(docToRtf(model, PICTURES))).toMatch(
    /\\levelnfc4.*\\levelstartat2[\s\S]*b\.\\tab/,
  );
  expect(chapterHtml(blocks, new Map()).html).toContain('<ol start="2" style="list-style-type:lower-alpha">');
  const content = strFromU8(unzipSync(docToOdt(model, new Map()))['content.xml']!);
  expect(content).toMatch(/"LNumber-lower-alpha"><text:list-level-style-number [^>]*style:num-format="a"/);
  expect(content).toContain('<text:list text:style-name="LNumber-lower-alpha">');
});

test('Arabic words are bold, too, and stand on their side', () => {
  const arabic = { ...MODEL, lang: 'ar' };
  const rtf = new TextDecoder().decode(docToRtf(arabic, PICTURES));
  // The first block is a heading, so `\keepn` directly after the direction shows that the
  // paragraph itself was turned.
  expect(rtf).toContain('\\rtlpar\\qr\\keepn');
  // Arabic letters ignore `\b` and need `\ab`; OpenDocument likewise has a weight of its own for
  // them, checked below.
  expect(rtf).toContain('\\ltrch\\b\\rtlch\\ab');
  const odt = unzipSync(docToOdt(arabic, PICTURES));
  expect(strFromU8(odt['content.xml']!)).toContain('style:font-weight-complex="bold"');
  expect(strFromU8(odt['styles.xml']!)).toContain('fo:text-align="end" style:writing-mode="rl-tb"');

  // An alignment the author chose has to survive the turn: left stays left, though the text is
  // read from the right.
  const leftOnes: DocBlock[] = [{ kind: 'para', align: 'left', subtitle: false, inlines: [t('a')] }];
  const left = { ...arabic, chapters: [{ title: 'a', blocks: leftOnes }] };
  // Both alignments are written, and the later one, `\ql`, is the one in force.
  expect(new TextDecoder().decode(docToRtf(left, PICTURES))).toContain('\\rtlpar\\qr\\ql');
  const leftOdt = unzipSync(docToOdt(left, PICTURES));
  expect(strFromU8(leftOdt['content.xml']!)).toContain('"P_left"');
  expect(strFromU8(leftOdt['styles.xml']!)).toMatch(/"P_left".{1,200}fo:text-align="left"/);
  expect(chapterHtml(leftOnes, new Map()).html).toContain('text-align:left');
});

test('the size of a picture is read from its head', () => {
  expect(imageSize(PNG)).toEqual({ width: 3, height: 2 });
  // A short segment comes before the one with the size, so the reader has to step over it. In a
  // JPEG the height stands before the width, hence 5 and then 7 in the bytes.
  expect(imageSize(Uint8Array.from([255, 216, 255, 224, 0, 2, 255, 192, 0, 17, 8, 0, 5, 0, 7, 3]))).toEqual({
    width: 7,
    height: 5,
  });
  // Three bytes of a head that is neither PNG nor JPEG have to give nothing rather than throw.
  expect(imageSize(Uint8Array.from([71, 73, 70]))).toBeUndefined();
});

// The notes come in both byte orders. The last one ends early and has to count as not turned
// instead of throwing.
test.each([
  ['II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0\x06\0\0\0', true],
  ['MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x03\0\0', true],
  ['MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x01\0\0', false],
  ['MM\0*\0\0\0\x08\0\x09', false],
])('a photo says whether it was taken upright: %j', (note, turned) => {
  const exif = Buffer.from(`Exif\0\0${note}`, 'latin1');
  // The segment's length includes its own two bytes. It is written as a zero and one byte, so a
  // note has to stay short enough for the sum to fit below 256.
  expect(isTurned(Buffer.concat([Buffer.from([255, 216, 255, 225, 0, exif.length + 2]), exif]))).toBe(turned);
});

// A width alone brings the height along in the picture's shape: 300 means 300 by 200, which fits
// into 100 by 100 as 100 by 66.7 and under a height of 50 as 75 by 50. When both are given, their
// shape counts: 60 by 120 becomes 30 by 60. A small picture isn't enlarged.
test.each([
  [{}, { width: 100, height: 100 }, 3, 2],
  [{ width: 300 }, { width: 100, height: 100 }, 100, 66.7],
  [{ width: 300 }, { width: 400, height: 50 }, 75, 50],
  [{ width: 60, height: 120 }, { width: 100, height: 60 }, 30, 60],
])('a picture of %j in a place of %j keeps its shape and stays inside', (said, room, width, height) => {
  const size = shownSize({ src: '', alt: '', ...said }, PNG, room);
  // Rounded to one decimal, since two thirds of 100 has no exact value.
  expect([size.width, Number(size.height.toFixed(1))]).toEqual([width, height]);
});

test('a picture in a table is no wider than its column', () => {
  // Asks for far more than a quarter of the page, so the column has to limit it.
  const cell = [{ img: { src: 'a.png', alt: '', width: 600 } }];
  const rows = [{ header: false, cells: [cell, cell, [t('Oak chair')], [t('149')]] }];
  const model = { ...MODEL, chapters: [{ title: 'a', blocks: [{ kind: 'table', rows } satisfies DocBlock] }] };
  const content = strFromU8(unzipSync(docToOdt(model, PICTURES))['content.xml']!);
  const widths = [...content.matchAll(/svg:width="([\d.]+)cm"/g)].map(([, width]) => Number(width));
  expect(widths).toEqual([3.83, 3.83]);
  const [, goal] = /\\picwgoal(\d+)/.exec(new TextDecoder().decode(docToRtf(model, PICTURES)))!;
  // The text is 9360 twips wide; a quarter of it less 100 of padding on either side leaves 2140.
  expect(Number(goal)).toBe(9360 / 4 - 200);
});

test('in an English document, an Arabic line is read from the right, and the next one as before', () => {
  const para = (text: string) => ({ kind: 'para', subtitle: false, inlines: [t(text)] }) satisfies DocBlock;
  // Each line mixes both scripts, so the letters it begins with have to decide, not whether it
  // holds Arabic at all.
  const blocks = [para('قال: English ثم ذهب.'), para('English, ثم')];
  const model = { ...MODEL, chapters: [{ title: 'a', blocks }] };
  const content = strFromU8(unzipSync(docToOdt(model, PICTURES))['content.xml']!);
  expect(content).toMatch(/"Standard_R" style:family="paragraph" .*?style:writing-mode="rl-tb"/);
  expect([...content.matchAll(/<text:p text:style-name="(\w+)"/g)].map(([, style]) => style)).toEqual([
    'Standard_R',
    'Standard',
  ]);
  // Exactly one: the turned line is a group of its own, and the English one after it starts anew
  // with `\pard`.
  expect(new TextDecoder().decode(docToRtf(model, PICTURES)).match(/\\rtlpar/g)).toHaveLength(1);
  // The list takes its direction from the Arabic item. `two` is turned back, while `3` has no
  // letters to tell a direction and follows the list.
  const items = ['واحد', 'two', '3'].map((text) => ({ inlines: [t(text)], children: [] }));
  const list: DocBlock = { kind: 'list', ordered: true, check: false, start: 1, items };
  expect(chapterHtml([...blocks, list], new Map()).html.match(/<(?:p|ol|li)[^>]*>/g)).toEqual([
    ...['<p dir="rtl">', '<p>', '<ol dir="rtl">', '<li>', '<li dir="ltr">', '<li>'],
  ]);
});

const mo = (sign: string) => `<mo>${sign}</mo>`;
// Each row holds a name, the MathML as given and the MathML as written. Signs without a neighbour
// get an empty row in its place, and brackets that don't match become plain text, as does a word
// that would be read as a sign.
test.each([
  [
    'a sign that begins a cell',
    `<mtd><mrow>${mo('=')}<mi>b</mi></mrow></mtd>`,
    `<mtd><mrow><mrow/>${mo('=')}<mi>b</mi></mrow></mtd>`,
  ],
  [
    'a sign as an exponent',
    `<msup><mi>x</mi>${mo('+')}</msup>`,
    `<msup><mi>x</mi><mrow><mrow/>${mo('+')}<mrow/></mrow></msup>`,
  ],
  [
    'one above the other',
    '<mfrac linethickness="0px"><mi>n</mi><mi>k</mi></mfrac>',
    '<mtable><mtr><mtd><mi>n</mi></mtd></mtr><mtr><mtd><mi>k</mi></mtd></mtr></mtable>',
  ],
  [
    'words on an arrow',
    `<mover accent="false">${mo('→')}<mover><mtext>heat</mtext><mspace width="3em"/></mover></mover>`,
    `<mover>${mo('→')}<mtext>heat</mtext></mover>`,
  ],
  [
    'a line over a term',
    '<menclose notation="top"><mi>a</mi><mi>b</mi></menclose>',
    '<mover><mrow><mi>a</mi><mi>b</mi></mrow><mtext>——</mtext></mover>',
  ],
  [
    'a half-open interval',
    `<mrow>${mo('[')}<mn>0</mn>${mo(',')}<mn>1</mn>${mo(')')}</mrow>`,
    `<mrow><mtext>[</mtext><mn>0</mn>${mo(',')}<mn>1</mn><mtext>)</mtext></mrow>`,
  ],
  [
    'a named operator',
    '<mo><mpadded xmlns="x"><mi>Res</mi></mpadded></mo>',
    '<mrow><mpadded><mtext>Res</mtext></mpadded></mrow>',
  ],
  ['a word that is a sign elsewhere', '<mi>in</mi>', '<mtext>in</mtext>'],
])('office programs read %s as it is meant', (_, mathml, written) => {
  // The helper takes a whole formula, so the rows leave out the `math` element and it is added on
  // both sides.
  expect(odtFormula(`<math>${mathml}</math>`)).toBe(`<math>${written}</math>`);
});

test('an Arabic table in an English document begins at the right', () => {
  // `12` and `Ada` wouldn't turn a line by themselves; they show that the table's own direction
  // reaches each cell.
  const rows = [{ header: false, cells: [[t('اسم')], [t('12')], [t('Ada')]] }];
  const blocks: DocBlock[] = [{ kind: 'table', rtl: true, rows }];
  const model = { ...MODEL, chapters: [{ title: 'a', blocks }] };
  const content = strFromU8(unzipSync(docToOdt(model, PICTURES))['content.xml']!);
  expect(content).toMatch(/"Tbl_R" style:family="table"><[^>]*"rl-tb".*<table:table [^>]*"Tbl_R"/);
  // One `\rtlrow` and a `\rtlpar` for each of the three cells. The paragraph that closes the table
  // follows the English document and adds none.
  expect(new TextDecoder().decode(docToRtf(model, PICTURES)).match(/\\rtl(?:row|par)/g)).toHaveLength(4);
  expect(chapterHtml(blocks, new Map()).html).toBe(
    '<table dir="rtl"><tr><td>اسم</td><td>12</td><td>Ada</td></tr></table>',
  );
});
