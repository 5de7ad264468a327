/*
 * Checks how slides are turned into words for another design, and how a slide is recognised that
 * holds more than words. The first table feeds markup through a real parser into deckWordsOf and
 * compares whole results, so that a missing kicker or an extra text shows as well. The second asks
 * hasMoreThanWords about a single box.
 */
import { expect, test } from 'vitest';
import { equationHtml } from '#shared/math/tex-to-mathml.ts';
import { deckWordsOf } from './deck-words.ts';
import { hasMoreThanWords } from './slide-text.ts';

/**
 * Each argument starts inside the opening tag of its slide: first its attributes, then the ">" and
 * the content.
 */
const wordsOf = (...slides: string[]) => {
  const body = slides.map((slide) => `<section data-lumivex-slide ${slide}</section>`).join('');
  const doc = new DOMParser().parseFromString(body, 'text/html');
  // Slides within slides are in this list too; deckWordsOf has to leave them out itself.
  return deckWordsOf([...doc.querySelectorAll('[data-lumivex-slide]')]);
};
const box = (content: string) => `<div data-lumivex-box>${content}</div>`;
/**
 * 60 words of four letters with 59 spaces make 299 characters, which is too long for a title, so
 * the heading is told as a text.
 */
const LONG = 'word '.repeat(60).trim();

// In the first case "Plan" is a kicker, as its box has one short line and stands before the
// title's box. In the second "Sun" shares the box of the title, so it stays a text, and the role
// "quote" falls back to "content". The slide without boxes counts as one block, with its lines
// joined.
test.each([
  [
    `data-slide-role="cover">${box('<p>Plan</p>')}${box('<h1>The<br>fair</h1>')}${box('<p>In  May</p>')}`,
    { role: 'cover', title: 'The fair', kicker: 'Plan', texts: ['In May'] },
  ],
  [
    `data-slide-role="quote">${box('<h2>Why</h2><p>Sun</p>')}${box('<ul><li>Sea<ul><li>salt</li></ul></li><li>air</li></ul>')}`,
    { role: 'content', title: 'Why', texts: ['Sun', 'Sea\nsalt\nair'] },
  ],
  [
    `>${box('<table><tr><th>Tents</th><td>120</td></tr><tr><td>Food</td><td></td></tr></table>')}${box('loose <b>words</b>')}${box('')}`,
    { role: 'content', title: '', texts: ['Tents · 120\nFood', 'loose words'] },
  ],
  [
    `>${box(`<p>With ${equationHtml('x^2')} and ${equationHtml('y').replace(/<math.*<.math>/, '')}</p>`)}`,
    { role: 'content', title: '', texts: ['With \\(x^2\\) and \\(y\\)'] },
  ],
  [
    `>${box('<h2>Seas</h2>')}${box('<form data-lx-quiz="q"><h3>Where?</h3><p>In ice</p></form>')}`,
    { role: 'content', title: 'Seas', texts: [] },
  ],
  [`>${box(`<h2>${LONG}</h2>`)}${box('<p>a</p>')}`, { role: 'content', title: '', texts: [LONG, 'a'] }],
  [
    'data-lx-skip><h2>Old</h2><p>one</p><p>two</p><div data-lumivex-notes hidden>wait</div>',
    { role: 'content', title: 'Old', texts: ['one\ntwo'], notes: 'wait', isSkipped: true },
  ],
  [
    `>${box('<h2>A</h2>')}<section data-lumivex-slide>${box('inner')}</section>`,
    { role: 'content', title: 'A', texts: ['inner'] },
  ],
])('%#: a slide says all its words', (slide, expected) => {
  // The list of one also proves that the inner slide of the last case gets no entry of its own.
  expect(wordsOf(slide)).toEqual([expected]);
});

test.each([
  ['<p>a</p>', false],
  [`<p>${equationHtml('x^2')}</p>`, false],
  ['<img src="a.png">', true],
  ['<audio src="a.mp3"></audio>', true],
  ['<form data-lx-quiz="q"></form>', true],
  ['<p data-lx-anim="fade-in click">a</p>', true],
])('whether a slide with %s holds more than words: %j', (content, expected) => {
  const slide = document.createElement('section');
  slide.innerHTML = box(content);
  expect(hasMoreThanWords(slide)).toBe(expected);
});
