/*
 * Hands small handwritten Word parts to drawableParts as bytes and compares the markup that comes
 * back as text.
 */
import { expect, test } from 'vitest';
import { drawableParts } from './drawable-parts.ts';

test('a band at the edge of the page is drawn there, and not where the text begins', () => {
  const place = (axis: string) =>
    `<wp:position${axis} relativeFrom="page"><wp:posOffset>0</wp:posOffset></wp:position${axis}>`;
  const markup = `<w:document xmlns:w="w" xmlns:wp="wp"><w:body><w:p><w:r><w:drawing><wp:anchor>${place('H')}${place('V')}</wp:anchor></w:drawing></w:r></w:p><w:sectPr><w:pgMar w:left="1440" w:top="720"/></w:sectPr></w:body></w:document>`;
  const drawn = drawableParts({ 'word/document.xml': new TextEncoder().encode(markup) });
  // The offsets come in document order, across before down: 0 - 1440 × 635 = -914400 for the left
  // margin, 0 - 720 × 635 = -457200 for the top one.
  const offsets = new TextDecoder().decode(drawn['word/document.xml']).match(/-?\d+(?=<\/wp:posOffset>)/g);
  // An inch is 914,400 of them.
  expect(offsets).toEqual(['-914400', '-457200']);
});

test('the number of a caption is left in its run alone, where the marks of its field would keep it from being drawn', () => {
  const mark = (type: string) => `<w:fldChar w:fldCharType="${type}"/>`;
  // SEQ is neither PAGE nor NUMPAGES, so the 7 is kept and just the marks beside it go.
  const field = `${mark('begin')}<w:instrText>SEQ Figure</w:instrText>${mark('separate')}<w:t>7</w:t>`;
  const markup = `<w:document xmlns:w="w"><w:body><w:p><w:r>${field}</w:r><w:r>${mark('end')}</w:r></w:p></w:body></w:document>`;
  const drawn = drawableParts({ 'word/document.xml': new TextEncoder().encode(markup) });
  expect(new TextDecoder().decode(drawn['word/document.xml'])).toContain('<w:r><w:t>7</w:t></w:r>');
});
