/*
 * Puts typed notes or a tab name into a page copy, looks for them in the written page, then takes
 * them out and expects the page's original text, character for character.
 */
import { expect, test } from 'vitest';
import { construct } from './source-document.ts';
import { putTypedBeside } from './typed-beside.ts';
import { pageText } from './write-page.ts';

/**
 * The paragraph has no end tag: markup serialized afresh from the parsed copy would gain one and
 * fail the last comparison.
 */
const NOTED =
  '<section data-lumivex-ele-id="s"><div data-lumivex-ele-id="n" data-lumivex-notes hidden>Breathe.</div>\n<p data-lumivex-ele-id="p">a</section>';
const BARE = '<section data-lumivex-ele-id="s"><p data-lumivex-ele-id="p">a</section>';

/**
 * The title is in single quotes; the changed one is written in double quotes, and undoing must
 * bring the single ones back.
 */
const TAB =
  '<section data-lumivex-ele-id="s" data-lx-doc-tab data-lx-doc-tab-title=\'Old\'><p data-lumivex-ele-id="p">a</section>';

test.each([
  ['notes', 'changed', NOTED, 'Ask.', 'hidden>Ask.</div>'],
  ['notes', 'emptied', NOTED, '', '<section data-lumivex-ele-id="s">\n<p'],
  ['notes', 'begun', BARE, 'Ask.', '>Ask.</div></section>'],
  ['name', 'changed', TAB, 'Costs', 'data-lx-doc-tab-title="Costs"'],
] as const)(
  'the %s that is being %s is put into its slide or tab, and taken out again without a trace',
  (as, _how, page, text, expected) => {
    const copy = construct(page);
    const takeOut = putTypedBeside(copy.doc, { as, id: 's', text });
    expect(pageText(copy)).toContain(expected);
    takeOut!();
    expect(pageText(copy)).toBe(page);
  },
);
