/*
 * These tests check how tokens in text give way to equations, first in a word processor's markup
 * and then on the slides of a zipped presentation. Between the two stands the markup of one
 * equation on a slide, with its size, its colour and its fallback words.
 */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { mathToken, replaceMathTokens, withoutMathTokens } from './math-tokens.ts';
import { pptxEquationXml, writePptxMath } from './pptx-math.ts';

const run = (text: string) => `<w:r><w:rPr><w:b/></w:rPr><w:t xml:space="preserve">${text}</w:t></w:r>`;

// The third value is what must come out, and null says that the markup comes back unchanged. 'BA'
// shows that the number in the token picks the equation, not its place in the text.
test.each([
  ['two in one paragraph', run(mathToken(1)) + run(mathToken(0)), 'BA'],
  ['words beside the token', run(`x ${mathToken(0)}`), null],
  ['a token without an equation', run(mathToken(2)), null],
  ['a run before it', `${run('x')}${run(mathToken(0))}`, `${run('x')}A`],
  ["the page's own words", run(withoutMathTokens(mathToken(0))), null],
])('%s', (_, xml, swapped) => {
  expect(replaceMathTokens(xml, ['A', 'B'])).toBe(swapped ?? xml);
});

test('an equation on a slide has its size and colour, and words for programs that show no equations', () => {
  const xml = pptxEquationXml('<math><mi>x</mi></math>', true, 18.5, 'x < 1', '1f2937');
  expect(xml).toContain(
    '<a14:m><m:oMathPara xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math">',
  );
  // 18.5 points are 1850 hundredths. They are found twice: on the letter of the formula and on the
  // fallback.
  expect(xml.match(/sz="1850"><a:solidFill><a:srgbClr val="1F2937"\/>/g)).toHaveLength(2);
  expect(xml).toContain('<a:t>x &lt; 1</a:t>');
  // A size of 0 and a colour with its # are both left out.
  expect(pptxEquationXml('<math><mi>x</mi></math>', false, 0, '', '#1f2937')).not.toMatch(/ sz=|solidFill/);
});

test('only the slides of a presentation change', () => {
  const token = strToU8(`<a:r><a:rPr/><a:t>${mathToken(0)}</a:t></a:r>`);
  const deck = zipSync({ 'ppt/slides/slide12.xml': token, 'ppt/notesSlides/notesSlide1.xml': token });
  const files = unzipSync(writePptxMath(deck, { xml: ['<m/>'] }));
  expect(Object.values(files).map((file) => strFromU8(file))).toEqual(['<m/>', strFromU8(token)]);
  // Without equations the same array comes back, not packed again.
  expect(writePptxMath(deck, { xml: [] })).toBe(deck);
});
