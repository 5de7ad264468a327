/*
 * Checks that typed notes show up in the slide's written text and that the returned function
 * restores the page exactly, whether the notes' element was changed, removed or newly made.
 */
import { expect, test } from 'vitest';
import { construct } from './source-document.ts';
import { putTypedNotes } from './typed-notes.ts';
import { pageText } from './write-page.ts';

const NOTED =
  '<section data-lumivex-ele-id="s"><div data-lumivex-ele-id="n" data-lumivex-notes hidden>Breathe.</div>\n<p data-lumivex-ele-id="p">a</section>';
const BARE = '<section data-lumivex-ele-id="s"><p data-lumivex-ele-id="p">a</section>';

// Empty text removes the whole element but leaves the line feed behind it, before which the undo
// must put it back.
test.each([
  ['changed', NOTED, 'Ask.', 'hidden>Ask.</div>'],
  ['emptied', NOTED, '', '<section data-lumivex-ele-id="s">\n<p'],
  ['begun', BARE, 'Ask.', '>Ask.</div></section>'],
])(
  'notes that are being %s are put into their slide, and taken out again without a trace',
  (_how, page, text, expected) => {
    const copy = construct(page);
    const takeOut = putTypedNotes(copy.doc, { slideId: 's', text });
    expect(pageText(copy)).toContain(expected);
    takeOut!();
    expect(pageText(copy)).toBe(page);
  },
);
