/*
 * Checks which words are read from a file and whether it may count as whole, the flag that says
 * nothing in it went unread. Most files are built in memory: office archives from two samples with
 * parts added, PDFs, pages and RTF from short strings. They go through fileText under a made-up
 * name, whose extension picks the reader. The last two tests pass the result on to aboutText, to
 * see that tables and hidden words still lead to the right labels. Sample paths are relative, so
 * the tests depend on the working directory.
 */
import { readFileSync } from 'node:fs';
import { strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { aboutText } from './file-reading.ts';
import { fileText } from './file-text.ts';

const sample = (name: string) => new Uint8Array(readFileSync(`apps/service/teammate/sample/${name}`));
const BUDGET = 'chiara/Projects/Budget Spring fair 2025.xlsx';
const LETTER = 'chiara/Projects/Offer for the Spring fair.docx';

// Every added part has the same few bytes, so its path makes the difference. A tiny picture under
// word/media passes as a logo, while embedded workbooks, diagrams, pivot records, links and
// drawings are parts that nobody reads. The null rows show that zipping the sample anew changes
// nothing by itself.
test.each([
  ['a.docx', LETTER, null, true],
  ['a.docx', LETTER, 'word/media/logo.png', true],
  ['a.docx', LETTER, 'word/embeddings/Salaries.xlsx', false],
  ['a.docx', LETTER, 'word/diagrams/data1.xml', false],
  ['a.xlsx', BUDGET, null, true],
  ['a.xlsx', BUDGET, 'xl/pivotCache/pivotCacheRecords1.xml', false],
  ['a.xlsx', BUDGET, 'xl/externalLinks/externalLink1.xml', false],
  ['a.xlsx', BUDGET, 'xl/drawings/drawing1.xml', false],
])('%s of %s with %s was read whole: %s', async (name, from, part, whole) => {
  const parts = { ...unzipSync(sample(from)), ...(part && { [part]: strToU8('<salary>70000</salary>') }) };
  expect(await fileText(name, zipSync(parts))).toMatchObject({ whole });
});

test.each([
  ['README', 'What the roofer found: Đà Nẵng', 'What the roofer found: Đà Nẵng'],
  ['notes.2024', '\tone\r\n', '\tone\r\n'],
  ['core', 'core\u0001', undefined],
  ['photo.jpg', 'no picture', undefined],
])('%s of %j has the text %j', async (name, content, text) => {
  expect((await fileText(name, strToU8(content)))?.text).toBe(text);
});

/** A form with one field, and what else its catalog and its objects say. */
const pdf = (
  catalog = '',
  objects = '',
  field = '/FT/Tx/V(123-45-6789)',
  drawn = 'BT /F 12 Tf 50 700 Td (Tax form of 2024) Tj ET',
) =>
  strToU8(`%PDF-1.7
1 0 obj<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R]>>${catalog}>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 600 800]/Contents 4 0 R/Resources<</Font<</F 6 0 R>>>>/Annots[5 0 R]>>endobj
4 0 obj<</Length ${drawn.length}>>stream
${drawn}
endstream endobj
5 0 obj<</Type/Annot/Subtype/Widget/T(number)${field}/Rect[50 600 200 620]>>endobj
6 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>endobj
${objects}trailer<</Root 1 0 R>>`);

// The PDF has no cross-reference table, so objects can be added without counting bytes, and the
// reader has to find them by itself.
test('what was typed into the form of a PDF or chosen in it is read, and files within it aren’t', async () => {
  const form = await fileText('form.pdf', pdf());
  expect(form).toMatchObject({ text: 'Tax form of 2024\n123-45-6789', whole: true });
  // A choice field stores the short value "a", while people see its label. Both are expected in
  // the text, and the option that wasn't chosen is not.
  const list = '/FT/Ch/Ff 131072/Opt[[(a)(123-45-6789)][(b)(987-65-4321)]]/V(a)';
  expect((await fileText('form.pdf', pdf('', '', list)))?.text).toBe('Tax form of 2024\na\n123-45-6789');
  const within = '/Names<</EmbeddedFiles<</Names[(a.txt) 7 0 R]>>>>';
  const file =
    '7 0 obj<</Type/Filespec/F(a.txt)/EF<</F 8 0 R>>>>endobj\n8 0 obj<</Length 4>>stream\npay!\nendstream endobj\n';
  expect(await fileText('form.pdf', pdf(within, file))).toMatchObject({ whole: false });
});

/** As far as anybody reads it: its first bytes, and more so that it has some weight. */
function png(width: number, height: number): Uint8Array {
  // Width and height stand at 16 and 20, after the signature of eight bytes and the length and
  // name of the first chunk. Only zeros follow, so this works only for code that stops at the
  // header.
  const bytes = Buffer.alloc(20_000);
  bytes.write('\x89PNG\r\n\x1a\n\0\0\0\rIHDR', 'latin1');
  bytes.writeUInt32BE(width, 16);
  bytes.writeUInt32BE(height, 20);
  return bytes;
}

test.each([
  [
    'an identity card',
    () => new Uint8Array(readFileSync('apps/service/partners/contractors/sample/card-ben.jpg')),
    720,
    454,
  ],
  ['a small scan of a paper', () => png(300, 424), 300, 424],
  ['the name of a firm', () => png(900, 220), 900, 220],
  ['an emblem', () => png(300, 300), 300, 300],
])(
  'a file with the picture of %s was read whole only if that is a logo',
  async (what, picture, width, height) => {
    // The expected result comes from the wording of the row: "card" or "scan" in its name means
    // that the file must not count as whole. Mind this when you rename or add a row.
    const whole = !/card|scan/.test(what);
    const bytes = picture();
    const letter = unzipSync(sample(LETTER));
    const data = `data:image/png;base64,${Buffer.from(bytes).toString('base64')}`;
    // The PDF holds four dummy bytes instead of the picture, so only the width and height of the
    // row can tell a logo there. They have to match the picture.
    const drawn = `7 0 obj<</Subtype/Image/Width ${width}/Height ${height}/Length 4>>stream\nabcd\nendstream endobj\n`;
    const files: [string, Uint8Array][] = [
      ['a.docx', zipSync({ ...letter, 'word/media/image1.jpeg': bytes })],
      ['a.odt', zipSync({ 'content.xml': strToU8('<p>Hello</p>'), 'Pictures/1.jpg': bytes })],
      ['a.ods', zipSync({ ...unzipSync(sample(BUDGET)), 'Pictures/1.jpg': bytes })],
      ['a.pdf', pdf('', drawn)],
      ['a.html', strToU8(`<p>Hello</p><img src="${data}">`)],
      ['b.html', strToU8(`<style>p { background: url(${data}) }</style><p>Hello</p>`)],
    ];
    for (const [name, file] of files) expect(await fileText(name, file), name).toMatchObject({ whole });
  },
);

// The euro sign comes with a substitute, \'80, which must be swallowed, or it would appear twice.
// Japanese letters take two escapes each, \'93\'fa for the first, so a run has to be decoded in
// one go. The picture is three lines of 128 hex digits, of which nothing may remain.
test.each([
  ["\\rtf1\\ansi\\ansicpg1252{\\fonttbl{\\f0 Arial;}}\\pard best\\'e4tigen \\u8364\\'80 5", 'bestätigen € 5'],
  ["\\rtf1\\ansi\\ansicpg1251\\pard \\'cf\\'f0\\'e8\\'e2\\'e5\\'f2", 'Привет'],
  ["\\rtf1\\ansi\\ansicpg932\\pard \\'93\\'fa\\'96\\'7b", '日本'],
  [`\\rtf1{\\pict\\pngblip ${`${'89504e47'.repeat(16)}\n`.repeat(3)}}\\pard Quay`, 'Quay'],
])('the letters of %s are read as they were written', async (rtf, words) => {
  expect((await fileText('a.rtf', Buffer.from(`{${rtf}}`)))?.text.trim()).toBe(words);
});

test('in a table of any format, a number is known by the heading of its column', async () => {
  const rows = [
    ['Naam', 'Afdeling', 'BSN'],
    ['Truus Bakker', 'bar', '204183750'],
  ];
  // A cell may be several nested tags, closed in reverse: "w:tc w:p" opens with w:tc and closes
  // with w:p first. Nothing is put between cells, so only the tags keep their words apart.
  const inTags = (table: string, row: string, cell: string, end = cell.split(' ').toReversed().join(' ')) => {
    const tags = (names: string, isEnd = false) => names.replace(/\S+/g, `<${isEnd ? '/' : ''}$&>`);
    const written = rows.map(
      (cells) => `<${row}>${cells.map((words) => tags(cell) + words + tags(end, true)).join('')}</${row}>`,
    );
    return strToU8(`<x><${table}>${written.join('')}</${table}></x>`);
  };
  // A PDF knows no tables, only words at positions. Columns lie 150 apart and rows 20, so "BSN" is
  // drawn at 350, 700 and its number at 350, 680, right below.
  const drawn = rows.flatMap((cells, row) =>
    cells.map((words, at) => `BT /F 12 Tf ${50 + 150 * at} ${700 - 20 * row} Td (${words}) Tj ET`),
  );
  // The form field of the PDF says "yes" here, since its default value looks like an ID number
  // itself and could blur the result.
  const files: [string, Uint8Array][] = [
    ['a.docx', zipSync({ 'word/document.xml': inTags('w:tbl', 'w:tr', 'w:tc w:p') })],
    ['a.odt', zipSync({ 'content.xml': inTags('table:table', 'table:table-row', 'table:table-cell text:p') })],
    ['a.html', inTags('table', 'tr', 'td')],
    ['a.pdf', pdf('', '', '/FT/Tx/V(yes)', drawn.join('\n'))],
    ['a.csv', strToU8(rows.map((cells) => cells.join(',')).join('\r\n'))],
  ];
  for (const [name, file] of files)
    expect(aboutText(name, await fileText(name, file)).sensitive, name).toEqual(['id-number']);
});

// The visible part names nobody, so the verdict hangs on the hidden words. The last row has font
// names in capitals, like "Iowan Old Style", that must not pass for people. It expects undefined,
// not false, because aboutText leaves the key out.
test.each([
  [
    'a script',
    `<script>const away = [{ name: 'Maria Keller', why: 'burnout' }, { name: 'Jonas Weber', why: 'surgery' }]</script>`,
    true,
  ],
  ['a comment', '<!-- Maria has been diagnosed with a tumour. She asked us not to tell anybody. -->', true],
  [
    'nothing private',
    `<style>h1 { font: 500 1rem Fraunces, "Iowan Old Style", "Palatino Linotype", Palatino, serif; } p { font: 400 1.25rem/1.6 Palatino; }</style>
    <script>for (const row of document.querySelectorAll("tr")) row.hidden = false</script>`,
    undefined,
  ],
])('a page about people waits also where they stand in %s', async (_, hidden, isAboutPerson) => {
  const page = `<h1 class="title wide">Team</h1><p>Soup and bread</p>${hidden}`;
  expect(aboutText('Team.html', await fileText('Team.html', strToU8(page))).paper?.isAboutPerson).toBe(
    isAboutPerson,
  );
});
