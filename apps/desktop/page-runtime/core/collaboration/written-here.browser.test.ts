/*
 * Pages are written as short strings such as "s[a b] n[]", turned into documents, and read back
 * into the same form to compare. Most tests put on the screen what a script and the person have
 * made of a page, note the person's part, and then read the file's version with only that part in
 * it. The live body has to be filled before anything is noted, because the notes are read in the
 * live element with that id.
 */
import { afterEach, expect, test } from 'vitest';
import { parsePage } from '#shared/page/dom/parsed-html.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { elementKeyFns } from './element-keys.ts';
import { writtenPlaces } from './own-changes.ts';
import { stampReport } from './report-stamp.ts';
import { arrangeAsShown } from './unchanged-parts.ts';
import { forgetHeard, noteMerged, noteWritten, readWritten } from './written-here.ts';

/** "s[a b]" is an element with that id that holds two paragraphs. */
function page(told: string): Document {
  // Paragraphs are made before the containers: the other way round, the "div" of a new tag, with a
  // space behind it, would itself be taken for a paragraph's name.
  const markup = told
    .replaceAll(' ', '\n')
    .replace(/(\w+)(?=[\s\]]|$)/g, '<p data-lumivex-ele-id="$1">$1</p>')
    .replace(/(\w+)\[/g, '<div data-lumivex-ele-id="$1">')
    .replaceAll(']', '</div>');
  return parsePage(`<body>${markup}</body>`);
}

function told(el: Element): string {
  const children = Array.from(el.children, told).join(' ');
  const id = el.getAttribute('data-lumivex-ele-id');
  return el.localName === 'div' ? `${id}[${children}]` : (id ?? children);
}

function noteRewritten(elementId: string, previousInnerHTML: string, newInnerHTML: string): void {
  const where = { elementId, timestamp: 0, domPath: [], cssSelector: '' };
  noteWritten({ type: 'elementReorder', ...where, previousInnerHTML, newInnerHTML }, previousInnerHTML);
}

// The notes outlive a test, and the same ids come back in the next one. Acknowledging a freshly
// stamped report clears them.
afterEach(() => forgetHeard(stampReport(null).collab.reportId));

test.each([
  // A script has moved "b" to another part of the page, and then Enter was pressed in "a".
  ['s[a b] n[]', 's[a] n[b]', 's[a new] n[b]', 's[a new b] n[]'],
  ['s[a b c] n[]', 's[a c] n[b]', 's[a new c] n[b]', 's[a new b c] n[]'],
  // A script has drawn a paragraph, and then "b" was joined to "a".
  ['s[a b]', 's[a b drawn]', 's[a drawn]', 's[a]'],
])('of the file %s, shown as %s and now as %s, the person has made %s', (file, shown, now, made) => {
  const [previousInnerHTML, newInnerHTML] = [shown, now].map(
    (each) => page(each).querySelector('div')!.innerHTML,
  );
  document.body.innerHTML = page(now).body.innerHTML;
  noteRewritten('s', previousInnerHTML!, newInnerHTML!);
  const before = page(file);
  // In the first row "b" is missing from the live "s" but was never noted as gone, so it returns
  // behind "a" and "new". In the last row "b" is noted as gone and "drawn" is in no note, so both
  // stay out.
  expect(told(readWritten(before)(document.body, before.body))).toBe(made);
});

test.each([
  ['s[a b]', 's[a b]', ['s']],
  // A script has moved "a": it is merged by itself, after what holds it in the file.
  ['s[a b]', 's[b] n[a]', ['s', 'a']],
])('of %s, shown as %s, nothing that is written in is merged twice', (file, shown, keys) => {
  const incoming = page(file);
  document.body.innerHTML = page(shown).body.innerHTML;
  const { keyOf, find } = elementKeyFns(ELEMENT_ID_ATTRS);
  const [el, section] = [find(document, 'a') as HTMLElement, find(document, 's')!];
  const places = [{ el, key: 'a', counterpart: find(incoming, 'a')! }];
  // The extra empty paragraph has no id, so the words of "s" count as changed while no line is
  // noted as come or gone.
  noteRewritten('s', `${section.innerHTML}<p></p>`, section.innerHTML);
  expect(writtenPlaces(places, incoming, keyOf, find).map(({ key }) => key)).toEqual(keys);
});

test('what a merge has put into another element is the person’s there', () => {
  const [theirs, merged] = ['two', 'two more'].map((words) => `<p data-lumivex-ele-id="b">${words}</p>`);
  document.body.innerHTML = `<div data-lumivex-ele-id="s">${merged}</div>`;
  // Only "b" is noted here, since a container's own words list its identified children by id
  // alone.
  noteMerged('s', theirs!, merged!);
  const before = parsePage(`<body><div data-lumivex-ele-id="s">${theirs}</div></body>`);
  expect(readWritten(before)(document.body, before.body).textContent).toBe('two more');
});

test.each([
  ['s[a] n[b c]', 's[a] n[b new c]', 's[a b new c] n[]'],
  // The script has taken away what the file has it in.
  ['n[b c]', 'n[b new c]', 's[a b c] n[new]'],
])('a new line behind one that a script shows in %s belongs where the file has that', (shown, now, made) => {
  const [was, is] = [page(shown).body, page(now).body];
  document.body.innerHTML = is.innerHTML;
  noteRewritten('n', was.lastElementChild!.innerHTML, is.lastElementChild!.innerHTML);
  // In the first row "new" follows "b", which the file has in "s", so it goes there. In the second
  // "s" is not on the screen at all, and "new" stays in "n".
  const before = page('s[a b c] n[]');
  expect(told(readWritten(before)(document.body, before.body))).toBe(made);
});

test.each([
  ['s[] n[a b]', 's[b] n[a]', 's[b] n[a new]', 's[] n[a new b]'],
  ['s[] n[a b]', 's[a b] n[]', 's[a new b] n[]', 's[] n[a new b]'],
])('a line that a colleague has parted stays together where a script shows %s', (shown, file, parted, all) => {
  document.body.innerHTML = page(shown).body.innerHTML;
  const [was, next] = [page(file).body, page(parted).body];
  // In the first row "b" must land behind "new", not directly behind "a". In the second, "new" has
  // to travel along when "a" is moved.
  arrangeAsShown(was, next);
  expect([was, next].map(told)).toEqual([shown, all]);
});
