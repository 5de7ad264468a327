import { expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { elementNamedIn } from './named-element.ts';

const marked = (html: string) => {
  let count = 0;
  return html.replace(/<(h\d|p|ul|table|td)(?=>)/g, (tag) => `${tag} data-lumivex-ele-id="e${++count}"`);
};
const REPORT = marked(
  '<h1>Fair</h1><p>One</p><h2>Costs</h2><p>Two</p><table><tr><td><p>Cell</p></td></tr></table><h2>Dates</h2><p>Three</p>',
);
const TITLED = marked('<h1>Fair</h1><h2>When</h2><p>On Sunday</p>');
const PLAIN = marked('<h2>A</h2><h2>B</h2><p>Only</p>');

test.each([
  ['Make the second heading blue', REPORT, 'Dates'],
  ['please make the title shorter.', REPORT, 'Fair'],
  ['Translate the last paragraph into French', REPORT, 'Three'],
  ['Rewrite the 2nd paragraph', REPORT, 'Two'],
  ['Shorten the table', REPORT, 'Cell'],
  ['Make the first heading bold', PLAIN, 'A'],
  ['Shorten the paragraph', PLAIN, 'Only'],
  ['Make the first heading blue', TITLED, 'When'],
  ['Make the heading blue', marked('<h1>Fair</h1><p>On Sunday</p>'), 'Fair'],
  // Which one, or what else?
  ['Change the headline to Summer fair', TITLED, null],
  ['Shorten the paragraph', REPORT, null],
  ['Make the fifth heading blue', REPORT, null],
  ['Make the second heading blue and shorten the text', REPORT, null],
  ['Make the second heading like the first', REPORT, null],
  ['Make the headings blue', REPORT, null],
  ['Add a summary after the second heading', REPORT, null],
  ['Make it shorter', REPORT, null],
  ['Make the title shorter', marked('<section data-lumivex-slide><h1>Talk</h1></section>'), null],
])('%j is about %s', (request, html, words) => {
  const doc = parsePage(html);
  const found = elementNamedIn(doc, request);
  const element = found && doc.querySelector(`[data-lumivex-ele-id="${found.id}"]`);
  expect(element?.textContent ?? null).toBe(words);
});

test('of several tabs, the one that is shown is meant', () => {
  const tab = (html: string) => `<section data-lx-doc-tab>${html}</section>`;
  const doc = parsePage(marked(tab('<h1>Plan</h1>') + tab('<h1>Notes</h1>')));
  expect(elementNamedIn(doc, 'Shorten the title', 2)?.id).toBe('e2');
  expect(elementNamedIn(doc, 'Shorten the title')).toBeNull();
});
