/*
 * Sends the theme messages to a small deck page and reads the colours back out of its markup. Each
 * test starts from one red in five places: three belong to the page, and two carry the overlay
 * mark and have to stay red throughout. `page.hear` plays the shell, `page.posted` holds what the
 * page has answered, and the undo manager is read directly. The listeners and the history hook are
 * shared by all tests, while page, deck and posted messages are made anew before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { type HueRotation, recolour } from '#shared/page/hue-rotation.ts';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { provideToHistory } from '../../core/history/layers.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { installDeckTheme, type RecolourPlace, swapRecolourPlaces } from './theme.ts';

/**
 * The test red, #c0392b, has a hue of about 6 degrees, so it lies 24 from this centre of 30 and is
 * turned.
 */
const GREEN: HueRotation = { centre: 30, delta: 120, width: 60 };
const BLUE: HueRotation = { centre: 30, delta: 230, width: 60 };
const RED = '#c0392b';

let page: WrittenPage;
openPage('');
// Once for all tests: each call adds further listeners to the window, and nothing takes them off
// again.
installDeckTheme();
provideToHistory({ swapRecolourPlaces: (places, side) => swapRecolourPlaces(places as RecolourPlace[], side) });

beforeEach(() => {
  page = openPage('');
  setDeckShellOn(true);
  document.body.innerHTML = `<style>p { color: ${RED} }</style><style data-veskarune-overlay="x">i { color: ${RED} }</style>
<main data-lx-visual="presentation@v1" data-lumivex-ele-id="deck"><section data-lumivex-slide data-lumivex-canvas>
<b data-lumivex-ele-id="b" style="color:${RED}">b</b><svg><path data-lumivex-ele-id="p" fill="${RED}"/></svg>
<i data-veskarune-overlay="x" style="color:${RED}"></i></section></main>`;
  // Setting up may have posted something too, and the last test counts messages.
  page.posted.length = 0;
});

/** The colours of the style, the word and the path, then of what the runtime has drawn. */
function colours(): string[] {
  // Matches come in the order of the markup, so the second and the fifth are those of the overlay.
  return [...document.body.innerHTML.matchAll(/color: ?(#\w+)|fill="(#\w+)"/g)].map(([, a, b]) => a ?? b!);
}

/**
 * The wanted colour comes from `recolour` itself: these tests check which places turn, not how a
 * hue is computed.
 */
const turned = (rotation: HueRotation) => {
  const to = recolour(RED, rotation);
  return [to, RED, to, to, RED];
};
const own = [RED, RED, RED, RED, RED];

test('each preview begins with the deck’s own colours, and nothing of it is told or kept', () => {
  page.hear('deck:theme-preview', { rot: GREEN });
  expect(colours()).toEqual(turned(GREEN));
  // Blue is reckoned from the kept red, not from the green on show; otherwise the two turns would
  // add up.
  page.hear('deck:theme-preview', { rot: BLUE });
  expect(colours()).toEqual(turned(BLUE));
  // A rotation by nothing is refused before anything is written, so blue stays. Only null ends the
  // preview.
  page.hear('deck:theme-preview', { rot: { ...GREEN, delta: 0 } });
  expect(colours()).toEqual(turned(BLUE));
  page.hear('deck:theme-preview', { rot: null });
  expect(colours()).toEqual(own);
  expect(page.posted.map(({ channel }) => channel)).not.toContain('content-changed');
  expect(undoManager.undoStack).toHaveLength(0);
});

test.each([
  ['a message that reads the page', () => page.hear('typing:flush', { id: 'x' })],
  ['a key', () => document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }))],
  ['a press', () => document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))],
])('%s finds the deck’s own colours', (_, happen) => {
  page.hear('deck:theme-preview', { rot: GREEN });
  // This channel is among those that leave a preview standing, so the colours are still green
  // until `happen` runs.
  page.hear('collab:cursors', []);
  expect(colours()).toEqual(turned(GREEN));
  happen();
  expect(colours()).toEqual(own);
});

test('a theme is one undo step, which leaves alone what has got another colour since', () => {
  // The blue preview must leave no trace in the step: its `before` has to be red.
  page.hear('deck:theme-preview', { rot: BLUE });
  page.hear('deck:theme-apply', { rot: GREEN });
  expect(colours()).toEqual(turned(GREEN));
  const lastReport = () => page.posted.findLast(({ channel }) => channel === 'content-changed');
  const report = lastReport();
  expect(report!.payload).toMatchObject({ machine: true, recolour: GREEN, recolourId: expect.any(String) });
  expect(report!.payload).not.toHaveProperty('html');

  // A newer version of the page has come.
  for (const el of document.querySelectorAll('path, style')) el.replaceWith(el.cloneNode(true));
  document.querySelector('b')!.setAttribute('style', 'color:#123456');
  // The cloned path is found by its id and the cloned style by its text. The word is still in
  // place but no longer has the green that the theme gave it, so it is passed over both here and
  // in the redo.
  undoManager.undo();
  expect(colours()).toEqual([RED, RED, '#123456', RED, RED]);
  expect(lastReport()!.payload).toMatchObject({ recolour: null, recolourId: report!.payload.recolourId });
  undoManager.redo();
  const green = recolour(RED, GREEN);
  expect(colours()).toEqual([green, RED, '#123456', green, RED]);
});

test('a theme that turns no colour makes no undo step; a document has none', () => {
  page.hear('deck:theme-apply', { rot: { centre: 200, delta: 40, width: 20 } });
  expect(undoManager.undoStack).toHaveLength(0);
  // The report goes out even when no place has changed; only the undo step depends on there being
  // one.
  expect(page.posted.filter(({ channel }) => channel === 'content-changed')).toHaveLength(1);
  openPage(`<p style="color: ${RED}">x</p>`);
  page.hear('deck:theme-preview', { rot: GREEN });
  expect(colours()).toEqual([RED]);
});
