/*
 * Checks the pure functions behind new pages: the HTML of blank documents and decks, the naming of
 * a deck, the folder a new page goes to, and the reading of an outline from a reply. They take
 * plain values and give plain values, so nothing is stubbed except the translation.
 */
import { expect, test } from 'vitest';
import { applyDeckName, blankDocHtml, blankPresentationHtml } from './blank-pages.ts';
import { cowritePlace, readCowriteOutline } from './cowriting.ts';

/**
 * Answers each key unchanged, which `blankDocHtml` takes as a missing translation.
 */
const silent = { t: (key: string) => key, locale: 'en' };

test('a document without any name is called Document', () => {
  expect(
    [blankDocHtml('  '), blankDocHtml(' ', silent)].map((html) => /<title>(.*)<\/title>/.exec(html)?.[1]),
  ).toEqual(['Document', 'Document']);
});

test('a presentation holds its outline, escaped, and names its cover unless told not to', () => {
  // The slide with a blank title is dropped, so the cover and two slides make three sections. The
  // "$&" would bring the matched text back in if it were used as a plain replacement string.
  const slides = [{ title: 'A & B', holds: '"why"' }, { title: ' ' }, { title: '$& costs' }];
  const html = blankPresentationHtml('Q<1>', { slides });
  expect(html.match(/<section/g)).toHaveLength(3);
  expect(html).toContain('<h1>Q&lt;1&gt;</h1>');
  expect(html).toContain('<h2>A &amp; B</h2>');
  expect(html).toContain('<li data-lx-placeholder="&quot;why&quot;"></li>');
  expect(html).toContain('<h2>$&amp; costs</h2>');
  expect(blankPresentationHtml('Q', { cover: false, lang: 'he' })).toMatch(
    /dir="rtl"[\s\S]*left:14%;top:30%;width:80%;height:46%"><h1><\/h1>/,
  );
});

// With a cover mark, only the heading after it is named. Without one, a heading is named only if
// it holds the standard words, in upper or lower case; otherwise just the page title changes.
test.each([
  [
    '<title>x</title><h1>Old</h1><p data-slide-role="cover"><h1 class="a">Old</h1>',
    '<title>N</title><h1>Old</h1><p data-slide-role="cover"><h1 class="a">N</h1>',
  ],
  ['<title>x</title><h1> presentation TITLE </h1>', '<title>N</title><h1>N</h1>'],
  ['<title>x</title><h1>Old</h1>', '<title>N</title><h1>Old</h1>'],
])('naming the deck %s', (html, named) => {
  expect(applyDeckName(html, 'N')).toBe(named);
  expect(applyDeckName(html, ' ')).toBe(html);
});

test.each([
  [
    { kind: 'page', path: 'ws/a.html' },
    { parent: 'ws', atRoot: true },
  ],
  [
    { kind: 'page', path: 'ws/A/a.html' },
    { parent: 'ws/A', atRoot: false },
  ],
  [
    { kind: 'folder', path: 'ws/A/' },
    { parent: 'ws/A', atRoot: false },
  ],
  [null, { parent: 'ws', atRoot: true }],
])('what is written for %j goes to %j', (into, place) => {
  expect(cowritePlace({ into }, 'ws')).toEqual(place);
});

test('an outline needs a title and a section with one', () => {
  const outline = { title: ' T ', lang: 'fr', kicker: ' ', sections: [{ title: ' A ' }, { holds: 'x' }] };
  expect(readCowriteOutline({ outline })).toEqual({
    title: 'T',
    lang: 'fr',
    sections: [{ title: 'A', holds: '' }],
  });
  // Sections without a title are dropped, and an outline left with none counts as no outline.
  expect([readCowriteOutline({ outline: { ...outline, sections: [{}] } }), readCowriteOutline(null)]).toEqual([
    null,
    null,
  ]);
});
