/*
 * Sends rail messages to a small deck in a real browser and reads the result back from the page.
 * Decks are written and compared in a short notation, so that one string shows order, stage,
 * hidden slides and empty prompts. The operations are installed once for all tests, while openDeck
 * gives each test a new page and an empty list of posted messages. Besides the visible order, the
 * tests look at undo and redo, unique ids, copied forms and lines, cleaned markup and the reading
 * direction.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDeckShellOn } from '../core/frame/frame-state.ts';
import { performRedo, performUndo, undoManager } from '../core/history/undo-history.ts';
import { provideDocuments } from '../core/neighbours/documents.ts';
import { connectCopiedForms, installCopiedForms } from '../documents/forms/copied-forms.ts';
import { editingElement } from '../editing/session/editing-state.ts';
import { openTextAt } from '../editing/session/word-press.ts';
import { openPage, type WrittenPage } from '../editing/written-page.ts';
import { pasteOnDeckSlide } from './deck/slide-paste.ts';
import { installDeckOperations } from './deck-operations.ts';
import { refreshDeckShell } from './deck-shell.ts';
import { repairSlideMarkers } from './slide-markers.ts';

beforeAll(() => {
  openPage('');
  installDeckOperations();
});

/**
 * The ids follow from the name: slide "A" has sA, bA and hA. A copy that kept them would therefore
 * collide with its original.
 */
const slide = (name: string) =>
  `<section data-lumivex-slide data-lumivex-canvas class="look-${name}" data-lumivex-ele-id="s${name}"><div data-lumivex-box data-lumivex-ele-id="b${name}"><h2 data-lumivex-ele-id="h${name}">${name}</h2></div></section>`;

/** "A B C" opens a deck with these slides; the first one is on stage. */
function openDeck(names: string): WrittenPage {
  const page = openPage('');
  setDeckShellOn(true);
  document.body.innerHTML = `<div data-lx-visual="presentation@v1" data-lumivex-presentation data-lumivex-ele-id="deck">${names.split(' ').map(slide).join('\n')}</div>`;
  refreshDeckShell();
  // Empties the same array that the page goes on filling, so a test sees only what was posted
  // after the deck had opened.
  page.posted.length = 0;
  return page;
}

/** The same notation: "*" behind the slide on stage, "-" before a hidden one, "?" for one with prompts only. */
function shownDeck(): string {
  // A slide that still holds a prompt shows as "?" whatever its text says, because the prompt is
  // looked for before the words.
  return [...document.querySelectorAll('[data-lumivex-slide]')]
    .map((el) => {
      const star = el.hasAttribute('data-lxp-on-stage') ? '*' : '';
      return (
        (el.hasAttribute('data-lx-skip') ? '-' : '') +
        (el.querySelector('[data-lxp-ph]') ? '?' : el.textContent.trim() || '?') +
        star
      );
    })
    .join(' ');
}

// The place to move to is counted without the moved slide: A from 0 to 2 in "A B C" leaves "B C",
// and place 2 is behind C. Rows whose deck stays as it was are refusals: the last slide, a place
// out of range, markup without slides.
test.each([
  ['A B', 'goto', 1, undefined, 'A B*'],
  ['A B', 'add', 1, 'two-content', 'A ?* B'],
  ['A B', 'add', 2, 'title', 'A B ?*'],
  ['A B', 'duplicate', 0, undefined, 'A A* B'],
  ['A B C', 'delete', 0, undefined, 'B* C'],
  ['A', 'delete', 0, undefined, 'A*'],
  ['A B C', 'move', 0, 2, 'B C A*'],
  ['A B C', 'move', 2, 0, 'C A* B'],
  ['A B C', 'move', 1, 3, 'A* B C'],
  ['A B', 'skip', 1, true, 'A* -B'],
  ['A B', 'paste', 1, `${slide('X')}${slide('Y')}`, 'A X* Y B'],
  ['A B', 'paste', 1, '<p>no slide</p>', 'A* B'],
  ['A B', 'delete', 7, undefined, 'A* B'],
])('%s: %s %i', (before, kind, index, value, after) => {
  const page = openDeck(before);
  const first = shownDeck();
  page.hear('rail:op', { rail: 'deck', kind, index, value });
  expect(shownDeck()).toBe(after);
  const ids = [...document.querySelectorAll('[data-lumivex-ele-id]')].map((el) =>
    el.getAttribute('data-lumivex-ele-id'),
  );
  // Holds for added, duplicated and pasted slides alike: no id may stand twice in the page.
  expect(new Set(ids).size).toBe(ids.length);
  // Going to a slide changes only what is shown, and a refused operation changes nothing, so
  // neither may leave an undo step.
  if (kind === 'goto' || after === first) {
    expect(undoManager.undoStack).toHaveLength(0);
    return;
  }
  expect(undoManager.undoStack).toHaveLength(1);
  expect(page.posted.some(({ channel }) => channel === 'operation')).toBe(true);
  undoManager.undo();
  // The star is left out, since this compares which slides there are and in what order, not which
  // of them is on stage after an undo.
  expect(shownDeck().replace('*', '')).toBe(first.replace('*', ''));
  undoManager.redo();
  expect(shownDeck().replace('*', '')).toBe(after.replace('*', ''));
});

test.each([
  ['add', 'title-body', 'Plan', 'A Plan B'],
  ['add', 'quote', 'Plan', 'A Plan B'],
  ['duplicate', undefined, ' more', 'A A more B'],
])('who has made a slide types in it at once: %s %s', async (kind, value, typed, after) => {
  // No click comes before the typing: the operation itself has to open the text. For the copy, "
  // more" lands behind "A" only if the caret is at the end.
  const page = openDeck('A B');
  page.hear('rail:op', { rail: 'deck', kind, index: kind === 'add' ? 1 : 0, value });
  await userEvent.keyboard(typed);
  const words = [...document.querySelectorAll('[data-lumivex-slide]')].map((el) =>
    el.querySelector('h2, p')!.textContent.trim(),
  );
  expect(words.join(' ')).toBe(after);
});

test('the quiz of a copied slide, and of a copied box, collects for itself', () => {
  provideDocuments({ connectCopiedForms });
  installCopiedForms();
  const quiz =
    '<div data-lumivex-box data-lumivex-ele-id="q"><form data-lx-quiz="shore" data-lumivex-ele-id="f"><input name="q1"></form></div>';
  const page = openDeck('A');
  document.querySelector('section')!.insertAdjacentHTML('beforeend', quiz);
  page.hear('rail:op', { rail: 'deck', kind: 'duplicate', index: 0 });
  // The replacement swallows the closing section tag; the parser closes the section itself, with
  // the quiz inside it.
  page.hear('rail:op', {
    rail: 'deck',
    kind: 'paste',
    index: 1,
    value: slide('X').replace('</section>', quiz),
  });
  expect(pasteOnDeckSlide([quiz])).toBe(true);
  const asked = page.posted.filter(({ channel }) => channel === 'form:connect');
  expect(asked.map(({ payload }) => payload.name)).toEqual(['shore_2', 'shore_3', 'shore_4']);
  const names = () => [...document.querySelectorAll('form')].map((form) => form.getAttribute('data-lx-quiz'));
  // Sorted, because the pasted slide goes in at place 1, before the duplicate: in the page,
  // shore_3 comes ahead of shore_2.
  expect(names().toSorted()).toEqual(['shore', 'shore_2', 'shore_3', 'shore_4']);
  // One undo for each of the three copies: the duplicated slide, the pasted slide and the pasted
  // box.
  for (let time = 0; time < 3; time++) performUndo();
  expect(names()).toEqual(['shore']);
  for (let time = 0; time < 3; time++) performRedo();
  expect(names().toSorted()).toEqual(['shore', 'shore_2', 'shore_3', 'shore_4']);
});

test('one undo takes back the slide that was just added, with its title open, and one redo brings it again', () => {
  const page = openDeck('A');
  page.hear('rail:op', { rail: 'deck', kind: 'add', index: 1, value: 'title' });
  openTextAt(document.querySelector('[data-lxp-ph]')!, 0, 0);
  expect(editingElement).not.toBeNull();
  performUndo();
  expect(shownDeck()).toBe('A*');
  performRedo();
  // The star may be on either slide; what matters is that the new one is back behind A with its
  // prompt.
  expect(shownDeck()).toMatch(/^A\*? \?/);
});

test('a slide takes the look of another; a new one has that of the slide before it', () => {
  const page = openDeck('A B');
  // The spaces around the value must not reach the class. The slide added next goes in behind
  // slide 0 and so takes the look that was just given to it.
  page.hear('rail:op', { rail: 'deck', kind: 'restyle', index: 0, value: ' look-B ' });
  page.hear('rail:op', { rail: 'deck', kind: 'add', index: 1, value: 'title' });
  expect([...document.querySelectorAll('section')].map((el) => el.className)).toEqual([
    'look-B',
    'look-B',
    'look-B',
  ]);
});

test('nothing that runs comes along with pasted slides', () => {
  const page = openDeck('A');
  // The escape puts a real line break into the address. Browsers drop line breaks when they read a
  // URL, so a plain search for the scheme's name would miss it. The section also lacks the canvas
  // mark, which the paste has to add.
  const bad = `<section data-lumivex-slide><img src="x" onerror="window.ran = 1"><script>window.ran = 2</script><a href="java\nscript:alert(1)">x</a></section>`;
  page.hear('rail:op', { rail: 'deck', kind: 'paste', index: 1, value: bad });
  const pasted = document.querySelectorAll('section')[1]!;
  expect(pasted.innerHTML).not.toMatch(/onerror|<script|script:/);
  expect(pasted.hasAttribute('data-lumivex-canvas')).toBe(true);
});

test('on a copied slide the lines join the copies', () => {
  const page = openDeck('A');
  const slides = () => [...document.querySelectorAll('section')];
  slides()[0]!.insertAdjacentHTML(
    'beforeend',
    '<div data-lumivex-box data-lx-line="line" data-lx-line-from-el="bA" data-lx-line-from-site="e"></div>',
  );
  page.hear('rail:op', { rail: 'deck', kind: 'duplicate', index: 0 });
  // The line's end is looked up inside its own slide. A copied line that still named bA would find
  // nothing there and give undefined instead of "A".
  const joined = slides().map((slide) => {
    const id = slide.querySelector('[data-lx-line]')!.getAttribute('data-lx-line-from-el');
    return slide.querySelector(`[data-lumivex-ele-id="${id}"]`)?.textContent;
  });
  expect(joined).toEqual(['A', 'A']);
});

test('a section with one of a slide’s two marks gets the other', () => {
  openDeck('A');
  const deck = document.querySelector('[data-lumivex-presentation]')!;
  // The second section has neither mark and has to stay as it is, so exactly one attribute is
  // reported.
  deck.insertAdjacentHTML('beforeend', '<section data-lumivex-slide></section><section></section>');
  const found = repairSlideMarkers(document.body).map(({ attribute }) => attribute);
  expect(found).toEqual(['data-lumivex-canvas']);
});

// The numbers are the left edges of the boxes in percent, in page order. From right to left, the
// first box keeps its 6 and the other two change places.
test.each([
  ['ltr', '6 6 53'],
  ['rtl', '6 53 6'],
])('in a deck that runs %s, the first text of a new slide stands where people begin to read', (dir, places) => {
  const page = openDeck('A');
  document.querySelector<HTMLElement>('[data-lx-visual]')!.dir = dir;
  page.hear('rail:op', { rail: 'deck', kind: 'add', index: 1, value: 'two-content' });
  const boxes = document.querySelectorAll<HTMLElement>('[data-lxp-on-stage] > [data-lumivex-box]');
  expect(Array.from(boxes, ({ style }) => Number.parseFloat(style.left)).join(' ')).toBe(places);
});
