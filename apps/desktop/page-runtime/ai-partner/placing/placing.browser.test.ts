/*
 * Checks the placing code against the HTML it leaves in a real page. The placing cases go through
 * one helper, which builds an editable document, sets the caret at the end of a marked element and
 * hands parsed markup to the placement. The table case renders blocks without placing them, and
 * the last one arms the inline escape before it sends keys. They share one document body, so it is
 * emptied after each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { texToMathML } from '#shared/math/tex-to-mathml.ts';
import { parseSuggestion } from '#shared/page/suggestion/parse-suggestion.ts';
import { convertTexWith } from '../../editing/clipboard/live-equation.ts';
import { escapeInlineRun, leaveInline } from './inline-object.ts';
import { renderBlocks } from './line-nodes.ts';
import { placeSuggestion } from './place-suggestion.ts';

beforeEach(() => convertTexWith(texToMathML));
afterEach(() => {
  document.body.innerHTML = '';
});

/** Takes a suggestion at the end of the element with the id "at". */
function take(html: string, markup: string, make?: Parameters<typeof placeSuggestion>[4]): string {
  document.body.innerHTML = `<main data-lx-doc-tab contenteditable="true">${html}</main>`;
  const host = document.getElementById('at')!;
  const selection = getSelection()!;
  selection.selectAllChildren(host);
  selection.collapseToEnd();
  placeSuggestion(selection, selection.getRangeAt(0), parseSuggestion(markup), host, make);
  // The id only marks where the caret goes, so it is cut out before comparing.
  return document.querySelector('main')!.innerHTML.replaceAll(' id="at"', '');
}

const SIGN = '<figure data-lx-signature=""></figure>';

// Each row holds a name, the page before, the markup and the page after. In the last row the
// search backwards passes the heading, skips the bordered paragraph and copies the class of the
// one before it.
test.each<[string, string, string, string]>([
  [
    'a line goes on, and blocks follow it',
    '<p id="at">The tide</p><p>after</p>',
    ' comes in.\n- one\n- two\nThen **more**.',
    '<p>The tide comes in.</p><ul><li>one</li><li>two</li></ul><p>Then <strong>more</strong>.</p><p>after</p>',
  ],
  [
    'items join the caret’s list, and a paragraph goes behind it',
    '<ol><li id="at">One</li><li>last</li></ol>',
    '\n- two\n- three\nSo.\n- new',
    '<ol><li>One</li><li>two</li><li>three</li><li>last</li></ol><p>So.</p><ul><li>new</li></ul>',
  ],
  [
    'lettered items stand in their question',
    '<ol><li id="at">Which?</li></ol>',
    '\na) one\nb) two\n2. Why?\na) so',
    '<ol><li>Which?<ol type="a"><li>one</li><li>two</li></ol></li><li>Why?<ol type="a"><li>so</li></ol></li></ol>',
  ],
  [
    'a paragraph looks like the plain one before, not like the framed one',
    '<p class="calm">a</p><p style="border:1px solid">b</p><h2 id="at">c</h2>',
    '\nNew.',
    '<p class="calm">a</p><p style="border:1px solid">b</p><h2>c</h2><p class="calm">New.</p>',
  ],
])('%s', (_name, html, markup, expected) => expect(take(html, markup)).toBe(expected));

test('lines to sign stand side by side', () => {
  const signatures = (count: number) => {
    const markup = `\n${'::: signature Witness\n'.repeat(count)}`;
    const html = take('<p id="at">x</p>', markup.trimEnd(), () => {
      const holder = document.createElement('div');
      holder.innerHTML = SIGN;
      return holder.firstElementChild as HTMLElement;
    });
    return /data-lx-doc-columns="(\d)"/.exec(html)?.[1];
  };
  // A single signature gets no columns, hence undefined. Only a run of exactly three asks for
  // three columns, so four fall back to two.
  expect([1, 2, 3, 4].map(signatures)).toEqual([undefined, '2', '3', '2']);
});

test('a heading has one of six levels, and a table its header', () => {
  const lines = parseSuggestion('# A\n| a | b |\n| --- | --- |\n| 1 | 2 |\n\n\\[x\\]', true);
  // Levels are clamped to 1 to 6, so 9 has to come out as h6.
  lines[0]!.level = 9;
  const html = renderBlocks(document, lines).map((el) => el.outerHTML);
  expect(html).toHaveLength(3);
  expect(html[0]).toBe('<h6>A</h6>');
  expect(html[1]).toContain(
    '<thead><tr><th>a</th><th>b</th></tr></thead><tbody><tr><td>1</td><td>2</td></tr></tbody>',
  );
  expect(html[2]).toContain('data-lx-tex="x"');
});

test('the next letter stands behind an element that was just put into the line', () => {
  document.body.innerHTML = '<p contenteditable="true">See <em>here</em></p>';
  const block = document.querySelector('p')!;
  // The offset counts child nodes: 2 is behind the text and the em.
  getSelection()!.collapse(block, 2);
  leaveInline(block.querySelector('em')!);
  const press = (key: string) => escapeInlineRun(new KeyboardEvent('keydown', { key, cancelable: true }));
  // The first key uses up the escape, so the second is refused. The space starts an empty text
  // node and is therefore written as a no-break space.
  expect([press(' '), press('x')]).toEqual([true, false]);
  expect(block.innerHTML).toBe('See <em>here</em>&nbsp;');
});
