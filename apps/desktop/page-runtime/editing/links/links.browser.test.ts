/*
 * Exercises links from the outside, in a browser: a test puts markup on the page, makes or changes
 * a link through the toolbar action, the keyboard or the card, then reads the markup back. In the
 * strings given to the opened page and read from it, one ^ is the caret and two enclose a
 * selection. Other tests replace the body with a free page and select elements instead. Page,
 * selection, text session and undo stack are shared, so the set-up calls must come before the link
 * is made. A few tests call the look and place helpers directly.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { qrDrawing, qrSvgString } from '#shared/exports/qr-svg.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { deselectElement, selectElementForEdit } from '../../core/selection/element-selection.ts';
import { setInsertCaret } from '../caret/insert-caret.ts';
import { editingElement } from '../session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../session/text-session.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage } from '../written-page.ts';
import { __markFlatLinks, __stampLinkAttrs, FLAT_LINK_ATTR } from './link-look.ts';
import { docLinkPlaces } from './link-places.ts';

const insertLink = (value: string) => applyToolbarAction({ command: 'insertLink', value });
/**
 * Eleven UTF-16 units: four signs of two units each and three joiners. A cut after unit 4 falls
 * inside the second sign.
 */
const family = '👩‍👩‍👧‍👦';

/**
 * A card that is closing may still be in the document, and without the :not() a test could take
 * hold of the old one. The result is not checked, so a missing card shows up only where it is
 * used.
 */
function inCard<E extends Element>(selector: string): E {
  return document.querySelector<E>(`.lxk-link-card:not([data-lxk-leaving]) ${selector}`)!;
}

// Each row holds a name, the markup before and the markup after. In the first, the selection
// covers offsets 4 to 8 of "one two three"; the space at 7 is dropped, so the link covers 4 to 7
// and the caret lands right behind it. With several blocks the caret follows the last link. In the
// emoji row the selection starts at offset 5, and letterEdge steps back over 4 and 3 to 1, the
// start of the whole sign.
test.each([
  ['words', '<p>one ^two ^three</p>', '<p>one <a href="/x">two</a>^ three</p>'],
  ['all words', '<p>^one^</p>', '<p><a href="/x">one</a>^</p>'],
  [
    'whole elements stay whole',
    '<p><b>^one</b> <i>two^</i></p>',
    '<p><a href="/x"><b>one</b> <i>two</i></a>^</p>',
  ],
  ['half an element', '<p><b>one ^two</b> three^</p>', '<p><b>one </b><a href="/x"><b>two</b> three</a>^</p>'],
  [
    'several blocks',
    '<p>one ^two</p><ul><li>three</li></ul><p>fo^ur</p>',
    '<p>one <a href="/x">two</a></p><ul><li><a href="/x">three</a></li></ul><p><a href="/x">fo</a>^ur</p>',
  ],
  ['in a link', '<p><a href="/a">o^ne</a></p>', '<p><a href="/x">one</a>^</p>'],
  [
    'over the end of a link',
    '<p><a href="/a">one ^two</a> three^</p>',
    '<p><a href="/a">one </a><a href="/x">two three</a>^</p>',
  ],
  [
    'blocks with links in them',
    '<p><a href="/a">on^e</a></p><p><a href="/a">two</a> three^</p>',
    '<p><a href="/x">one</a></p><p><a href="/x">two three</a>^</p>',
  ],
  ['no words', '<p>one ^</p>', '<p>one <a href="/x">/x</a>^</p>'],
  ['an empty line', '<p>^<br></p>', '<p><a href="/x">/x</a>^</p>'],
  [
    'no letter is cut',
    `<p>a${family.slice(0, 4)}^${family.slice(4)}b^</p>`,
    `<p>a<a href="/x">${family}b</a>^</p>`,
  ],
])('a link for %s, and undo takes it back', (_name, inner, expected) => {
  const page = openPage(inner);
  insertLink('/x');
  expect(page.shown()).toBe(expected);
  // One step even when several blocks got links, so that a single undo clears them all.
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  // Undo has to restore the markup; where it leaves the caret is not pinned down, so the marks are
  // taken out of both sides.
  expect(page.shown().replaceAll('^', '')).toBe(inner.replaceAll('^', ''));
});

test('what is typed behind a new link is no part of it', async () => {
  const page = openPage('<p>^one^</p>');
  insertLink('a@example.com');
  await userEvent.keyboard(' x');
  // A space typed beside an element can be stored as a non-breaking one, so both forms pass.
  expect(page.shown()).toMatch(/^<p><a href="mailto:a@example.com">one<\/a>( |&nbsp;)x\^<\/p>$/);
});

// URL parsing drops line breaks, so the first value would still run as a script if it were written
// into href. The second has a space and no scheme.
test.each([
  ['an address that runs a script', 'java\nscript:alert(1)'],
  ['words that somebody looks for', 'word count'],
])('%s makes no link', (_, typed) => {
  const page = openPage('<p>^one^</p>');
  insertLink(typed);
  expect(page.shown()).toBe('<p>^one^</p>');
  // An unchanged page alone would look as if the command had not run, so a message is required
  // too.
  expect(document.querySelector('[data-veskarune-overlay="toast"]')).not.toBe(null);
});

test('control and K asks for the address; headings are found by their words', async () => {
  const page = openPage('<h2 id="goal">The Goal</h2><h2 id="end">An end</h2><p>one ^two^</p>');
  await userEvent.keyboard('{Control>}k{/Control}');
  await userEvent.keyboard('goal');
  const rows = [...document.querySelectorAll('.lxk-link-place')].map((row) => row.textContent);
  expect(rows).toEqual(['The Goal']);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(page.shown()).toContain('<p>one <a href="#goal">two</a>^</p>');

  // Only a caret inside the link, with nothing selected: the card then has to edit the link that
  // is there.
  getSelection()!.collapse(page.tab.querySelector('a')!.firstChild, 1);
  await userEvent.keyboard('{Control>}k{/Control}');
  expect(inCard<HTMLInputElement>('input').value).toBe('The Goal');
  // Nothing is cleared first, so this passes only if typing replaces the heading's name in the
  // field.
  await userEvent.keyboard('example.com');
  await userEvent.click(inCard('.lxk-check'));
  await userEvent.click(inCard('.lxk-primary'));
  expect(page.shown()).toContain(
    '<a href="https://example.com" target="_blank" rel="noopener noreferrer">two</a>^',
  );
  await userEvent.keyboard('{Escape}');
  getSelection()!.collapse(page.tab.querySelector('a')!.firstChild, 1);
  await userEvent.keyboard('{Control>}k{/Control}{Escape}');
  // Escape must bring the caret back between the same two letters, not behind the link.
  expect(page.shown()).toContain('t^wo</a>');
  await userEvent.keyboard('{Control>}k{/Control}');
  await userEvent.click(inCard('.lxk-ghost'));
  expect(page.shown()).toContain('<p>one t^wo</p>');
});

test('a selected picture becomes a link and keeps its place in the history', () => {
  openPage('');
  document.body.innerHTML = '<main><img alt="one"><p>two</p></main>';
  selectElementForEdit(document.querySelector('img')!);
  insertLink('example.com');
  expect(document.querySelector('a > img')!.parentElement!.getAttribute('href')).toBe('https://example.com');
  performUndo();
  expect(document.querySelector('main > img')).not.toBe(null);
  expect(document.querySelector('a')).toBe(null);
});

test('a picture that is selected in a text becomes the link for which the address is asked', async () => {
  const page = openPage('<p>one^</p><p><img alt="" src="data:,"></p>');
  const picture = page.tab.querySelector('img')!;
  // The picture is covered by the text selection and also selected as an element, and the two
  // together must still give one link.
  getSelection()!.setBaseAndExtent(picture.parentElement!, 0, picture.parentElement!, 1);
  selectElementForEdit(picture);
  insertLink('');
  await userEvent.keyboard('example.com{Enter}');
  expect(page.shown().replaceAll('^', '')).toMatch(
    /^<p>one<\/p><p><a href="https:\/\/example.com"[^>]*><img [^>]*><\/a><\/p>$/,
  );
});

test('several that are selected become links to the address that is asked for once', async () => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<main><p>one</p><h2>two</h2><p>three</p></main>';
  // The caret sits in the third paragraph, which must get no link: the selected elements count,
  // not the caret.
  getSelection()!.collapse(document.querySelector('p:last-child')!.firstChild, 1);
  setMultiSelectedElements([...document.querySelectorAll('p:first-child, h2')]);
  insertLink('');
  await userEvent.keyboard('example.com{Enter}');
  const links = [...document.querySelectorAll('main a')].map((link) => link.textContent);
  expect(links).toEqual(['one', 'two']);
  // This selection is kept outside the body, so replacing the markup in a later test would not
  // clear it.
  setMultiSelectedElements([]);
});

test('with nothing selected the link gets a line at the insert caret', () => {
  openPage('');
  stopTextEditing();
  deselectElement();
  document.body.innerHTML = '<main><p>one</p><p style="margin-top: 50px">two</p></main>';
  const { left, bottom } = document.querySelector('p')!.getBoundingClientRect();
  // The paragraphs' margins collapse to 50px, so 25px below the first one is the middle of the
  // gap.
  setInsertCaret(left + 5, bottom + 25);
  insertLink('example.com');
  expect(document.querySelector('p + p')!.innerHTML).toMatch(
    /^<a href="https:\/\/example.com".*>example.com<\/a>$/,
  );
  // The new line and its link are one step together.
  expect(undoManager.undoStack).toHaveLength(1);
});

test('on a free page the paragraph goes on being written in', async () => {
  openPage('');
  stopTextEditing();
  document.body.innerHTML = '<main><p>one two</p></main>';
  const line = document.querySelector('p')!;
  startTextEditing(line);
  await userEvent.keyboard('!');
  // The text is now "!one two", so offsets 5 to 8 are "two".
  getSelection()!.setBaseAndExtent(line.firstChild!, 5, line.firstChild!, 8);
  await userEvent.keyboard('{Control>}k{/Control}');
  // The full stop is typed straight after Enter without a click, so the caret must already be back
  // in the paragraph and behind the link.
  await userEvent.keyboard('/x{Enter}.');
  expect(editingElement).toBe(line);
  // On a free page a new link gets an inline colour and underline; these and the element ids are
  // left out of the comparison.
  const bare = () => line.innerHTML.replace(/ (data-lumivex-ele-id|style)="[^"]*"/g, '');
  expect(bare()).toBe('!one <a href="/x">two</a>.');
  stopTextEditing();
  const steps = undoManager.undoStack.length;
  // The exclamation mark, the link and the full stop. Two undos therefore take off the full stop
  // and the link, and leave the first mark.
  expect(steps).toBe(3);
  performUndo();
  performUndo();
  expect(document.querySelector('p')!.textContent).toBe('!one two');
  expect(document.querySelector('a')).toBe(null);
});

test('links open where they are told to', () => {
  const link = document.createElement('a');
  link.rel = 'nofollow';
  __stampLinkAttrs(link, '/x', true);
  // Stamping twice must not repeat words in rel; the third call gives no choice and must leave
  // target and rel alone.
  __stampLinkAttrs(link, '/x', true);
  __stampLinkAttrs(link, '/y');
  expect([link.target, link.rel]).toEqual(['_blank', 'nofollow noopener noreferrer']);
  __stampLinkAttrs(link, '/y', false);
  // Only the two words added for a new tab go, and nofollow stays. The colour is matched loosely
  // because browsers write a hex value back in another form.
  expect(link.outerHTML).toMatch(
    /^<a rel="nofollow" href="\/y" style="color: [^"]+; text-decoration: underline;">/,
  );
});

test('only a link that nobody would take for one is marked', () => {
  openPage('');
  const bare = 'color: inherit; text-decoration: none';
  // Each link but the first fails one condition: b differs in weight, c has a border, d has a
  // button class (the hyphen ends the word "btn"), e has no href, f keeps the browser's underline
  // and g lies in a nav.
  document.body.innerHTML = `<p>${[
    `<a id="flat" href="#" style="${bare}">a</a>`,
    `<a href="#" style="${bare}; font-weight: 700">b</a>`,
    `<a href="#" style="${bare}; border-bottom: 1px solid">c</a>`,
    `<a href="#" style="${bare}" class="btn-wide">d</a>`,
    `<a style="${bare}">e</a>`,
    '<a href="#">f</a>',
  ].join(' ')}</p><nav><a href="#" style="${bare}">g</a></nav>`;
  // The mark itself draws an underline. Unless the old marks come off before measuring, the second
  // pass would find "flat" underlined and leave it unmarked.
  for (let pass = 0; pass < 2; pass++) {
    __markFlatLinks();
    expect([...document.querySelectorAll(`[${FLAT_LINK_ATTR}="1"]`)].map(({ id }) => id)).toEqual(['flat']);
  }
});

test('headings and bookmarks are places to link to', () => {
  // The limits include the ellipsis: 61 letters in a heading become 59 and "…", and 60 around a
  // bookmark become 47 and "…". The blank heading and the one in the table of contents give no
  // place, and a label goes before the surrounding text.
  openPage(
    `<h1 id="a">One\n  two</h1><h2> </h2><nav data-lx-toc><h2 id="x">no</h2></nav><h3 data-lumivex-ele-id="b">${'x'.repeat(61)}</h3><p>${'y'.repeat(60)}<a id="c" data-lx-anchor></a><a id="d" data-lx-anchor data-lx-anchor-label=" Here "></a></p>`,
  );
  expect(docLinkPlaces()).toEqual([
    { name: 'One two', href: '#a', kind: 'heading' },
    { name: `${'x'.repeat(59)}…`, href: '#b', kind: 'heading' },
    { name: `${'y'.repeat(47)}…`, href: '#c', kind: 'bookmark' },
    { name: 'Here', href: '#d', kind: 'bookmark' },
  ]);
});

test('a QR code that gets another address shows that one, and one undo takes both back', () => {
  openPage('');
  stopTextEditing();
  const address = 'https://a.example/spring';
  document.body.innerHTML = `<main data-lx-qr><a href="${address}">${qrSvgString(address, 96)}</a></main>`;
  const code = () => {
    const link = document.querySelector('a')!;
    return [link.getAttribute('href'), link.querySelector('path')!.getAttribute('d')];
  };
  selectElementForEdit(document.querySelector('a')!);
  insertLink('https://b.example/');
  // The drawing is compared with one made afresh from the new address, so a code that still leads
  // to the old one fails.
  expect(code()).toEqual(['https://b.example/', qrDrawing('https://b.example/').path]);
  performUndo();
  expect(code()).toEqual([address, qrDrawing(address).path]);
});
