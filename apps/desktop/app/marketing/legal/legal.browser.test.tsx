/*
 * Checks the legal texts from their source to the page: parsing into blocks, drawing of bold runs
 * and links, the choice between a translation and English, and the finished screen. The parser and
 * the choice of document are called directly with small made-up sources, while the drawing is
 * compared as exact HTML. The English titles come from the real documents, so renaming one there
 * breaks the tests here.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import { I18nProvider } from '../../core/words/provider.tsx';
import { BlockView, isSafeHref } from './blocks.tsx';
import { resolveDoc, translationsIn } from './legal-docs.ts';
import { LegalScreen } from './legal-screen.tsx';
import { parseLegalMarkdown } from './parse-legal.ts';

afterEach(cleanup);

test('a document has a title, its date, an intro and sections', () => {
  // The comment spans a line break and is removed before the lines are split, so "# Old" counts as
  // a title until "# Terms" replaces it. Only the first line in underscores becomes the date. "###
  // deep" is no mark and joins the paragraph before it.
  const doc = parseLegalMarkdown(
    '<!-- for\nus --># Old\r\n# Terms\r\n_ May 2026 _\n_second_\n\nOne\ntwo<!-- x -->\n\nthree\n## Rules\n_later_\n### deep',
  );
  expect(doc).toEqual({
    title: 'Terms',
    lastUpdated: 'May 2026',
    intro: ['_second_', 'One two', 'three'].map((text) => ({ kind: 'p', text })),
    sections: [{ heading: 'Rules', blocks: [{ kind: 'p', text: '_later_ ### deep' }] }],
  });
});

// A blank line or a line of text closes a list, so the next item starts a new one; items that
// follow each other directly share one.
test.each([
  ['- a\n- b\n- c', ['a,b,c']],
  ['- a\n- b\n\n- c', ['a,b', 'c']],
  ['- a\nbetween\n- b', ['a', 'between', 'b']],
  ['before\n- a', ['before', 'a']],
])('%j holds the blocks %j', (source, blocks) => {
  // Without a "## " line everything lands in the intro.
  const read = parseLegalMarkdown(source).intro;
  expect(read.map((block) => (block.kind === 'ul' ? block.items.join() : block.text))).toEqual(blocks);
});

test.each([
  ['**Two** words', '<p><strong>Two</strong> words</p>'],
  ['**a*b**', '<p>**a*b**</p>'],
  ['[Home](/a)', '<p><a href="/a">Home</a></p>'],
  [
    '[Out](https://a.test)!',
    '<p><a href="https://a.test" target="_blank" rel="noopener noreferrer">Out</a>!</p>',
  ],
  ['[Gone](http://a.test) [Bad](javascript:x)', '<p>Gone Bad</p>'],
  ['<b>x</b>', '<p>&lt;b&gt;x&lt;/b&gt;</p>'],
])('%s is drawn as %s', async (text, html) => {
  const { container } = await render(<BlockView block={{ kind: 'p', text }} />);
  expect(container.innerHTML).toBe(html);
});

// Several of these look like a path, but browsers read a backslash as a slash and drop tabs, so
// they could end at another host.
test.each(['//a.test', '/\\a.test', '/.//a.test', '/\t/a.test', 'data:,x'])('%j leads nowhere', (address) =>
  expect(isSafeHref(address)).toBe(false),
);

test('a translation counts when it is whole, and never in place of the English text', () => {
  const whole = '# T\n## S\nx';
  // Only the first file is ever used: the second has no sections, "terms" is not a known file
  // name, and the English one is found but never looked up, because `resolveDoc` skips the map for
  // "en".
  const found = translationsIn({
    '../docs/legal/nb/term-conditions.md': whole,
    '../docs/legal/nb/privacy-policy.md': '# Only a title',
    '../docs/legal/de/terms.md': whole,
    '../docs/legal/en/term-conditions.md': whole,
  });
  const titles = [
    ['terms', 'nb'],
    ['privacy', 'nb'],
    ['terms', 'de'],
    ['terms', 'en'],
  ] as const;
  expect(titles.map(([kind, locale]) => resolveDoc(kind, locale, found).title)).toEqual([
    'T',
    'Privacy policy',
    'Terms of service',
    'Terms of service',
  ]);
});

test('the page names its language, and leads to the other document', async () => {
  const { getByRole, container } = await render(
    <I18nProvider>
      <LegalScreen kind="privacy" />
    </I18nProvider>,
  );
  await expect.element(getByRole('heading', { level: 1 })).toHaveTextContent('Privacy policy');
  expect(container.querySelector('main')).toMatchObject({ lang: 'en', dir: 'ltr' });
  // The link in the footer comes last on the page, whatever links the text itself may hold.
  await expect
    .element(getByRole('link', { name: 'Terms of service' }).last())
    .toHaveAttribute('href', '/terms');
  expect(document.title).toMatch(/^Privacy policy · /);
});
