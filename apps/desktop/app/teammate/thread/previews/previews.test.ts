/*
 * Feeds small archives, built in memory, to the Word reader and compares the text that comes out.
 * The cases go from single tags and entities to limits, damage, a real document and input meant to
 * be slow. Most go through the whole path of unpacking, decoding and matching tags, so a failure
 * may lie in any of these steps.
 */
import { readFileSync } from 'node:fs';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { workedMs } from '../../../../../../scripts/worked-ms.ts';
import { decodeEntities, docxHead, docxText, readDocx } from './docx-text.ts';

/**
 * Other entries stand before the part, so the reader has to pass over them; another name gives a
 * sound archive without any words.
 */
const archive = (xml: string, name = 'word/document.xml') =>
  zipSync({
    '[Content_Types].xml': strToU8('<Types/>'),
    'word/media/a.png': new Uint8Array(9),
    [name]: strToU8(xml),
  });
const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;

// A tab stop in the paragraph's settings is no tab, and deleted text is left out. Entities are
// decoded once, so "&amp;lt;" ends as "&lt;"; 1114112 is one past the last code point and
// vanishes. An empty paragraph in front keeps its line, while those at the end are dropped.
test.each([
  [
    '<w:p/><w:p w:rsidR="1"><w:pPr><w:tabs><w:tab w:val="left"/></w:tabs></w:pPr><w:r><w:t>Rent</w:t><w:tab/></w:r>' +
      run('900') +
      '</w:p>',
    '\nRent\t900',
  ],
  [`<w:p>${run('One')}<w:r><w:br w:type="page"/></w:r>${run('two')}</w:p><w:p></w:p><w:p/>`, 'One\ntwo'],
  [`${run('Loose &amp;lt; &#65;&#x42;&#0;&#1114112;&nope;')}`, 'Loose &lt; AB&nope;'],
  [
    `<w:p><mc:AlternateContent><mc:Choice Requires="wps"><w:p>${run('In a box')}</w:p></mc:Choice>` +
      `<mc:Fallback><w:p>${run('In a box')}</w:p></mc:Fallback></mc:AlternateContent>${run('beside it')}</w:p>`,
    '\nIn a box\nbeside it',
  ],
  [`<w:p><w:del><w:r><w:delText>old</w:delText></w:r></w:del>${run('new')}</w:p>`, 'new'],
])('%s reads as %j', (xml, text) => {
  expect(docxText(archive(xml))).toBe(text);
});

test('what is no document has no text', () => {
  // "PK" is too short, "A letter" begins wrongly, and "PK and more" passes the check of the first
  // two bytes but holds no part.
  const others = [
    null,
    strToU8('PK'),
    strToU8('A letter'),
    strToU8('PK and more'),
    archive('<w:p/>', 'xl/a.xml'),
  ];
  expect(others.map((bytes) => docxText(bytes))).toEqual([null, null, null, null, null]);
});

test('a document is read up to its limits, and says so', () => {
  const bytes = archive(`<w:p>${run('first')}</w:p><w:p>${run('second')}</w:p><w:p>${run('third')}</w:p>`);
  expect(readDocx(bytes)).toEqual({ text: 'first\nsecond\nthird', isCut: false });
  // The first paragraph takes 59 bytes, so 100 end inside the second one's run. Without its
  // closing tag that run doesn't count.
  expect(readDocx(bytes, { maxXmlBytes: 100 })).toEqual({ text: 'first', isCut: true });
  expect(readDocx(bytes, { maxChars: 9 })).toEqual({ text: 'first\nsec', isCut: true });
  // Six characters reach just past the first line break, which is then dropped from the end.
  expect(readDocx(bytes, { maxChars: 6 })).toEqual({ text: 'first', isCut: true });
  expect(docxHead(bytes, { maxChars: 2048, maxLines: 2 })).toEqual({ lines: ['first', 'second'], more: true });
});

test('a damaged archive gives what stands before the damage', () => {
  const bytes = archive(
    `<w:p>${run('first')}</w:p>${Array.from({ length: 20_000 }, (_, n) => run(String(n * n))).join('')}`,
  );
  // Runs outside a paragraph join on one line, so the squares 0, 1, 4 and 9 read "0149".
  expect(docxText(bytes.subarray(0, bytes.length / 2))).toMatch(/^first\n0149/);
});

test('a file from a word processor is read whole', () => {
  // The path is relative, so the tests have to be started from the repository's root.
  const bytes = new Uint8Array(
    readFileSync('apps/service/teammate/sample/chiara/Projects/Offer for the Spring fair.docx'),
  );
  expect(docxText(bytes)).toMatchInlineSnapshot(`
    "Offer for the Spring fair
    Dear Ms Petersen,
    thank you for asking us to design this year’s Spring fair. We offer the poster, the leaflet, the signs on the grounds and a small page with the programme.
    What it costs
    Poster and leaflet: €1,900. Twelve signs: €840. The page: €760. Together €3,500, without VAT.
    What happens when
    You see first sketches two weeks after your yes, and everything is printed three weeks before the fair opens.
    Kind regards, Chiara Rossi"
  `);
});

test('a part of nothing but unclosed tags is read at once', () => {
  const begun = workedMs();
  for (const tag of ['<w:t ', '<w:p ', '<w:br ', '<w:t>', '<w:t >>>', '&#', '&a']) {
    docxText(archive(`${tag.repeat(200_000)}`));
    decodeEntities(tag.repeat(200_000));
  }
  // The limit is for all seven tags together, zipping included. A pattern that searched to the end
  // from each of 200,000 starts would go far beyond it.
  expect(workedMs() - begun).toBeLessThan(2000);
});
