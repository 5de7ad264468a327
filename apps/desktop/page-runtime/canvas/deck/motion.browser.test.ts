/*
 * Sends motion commands to a small deck as the shell would and checks the attributes that they
 * write and the messages that come back. Commands go in through `page.hear`, and answers are read
 * from `page.posted`, mostly as the newest motion report. Before each test the deck is written
 * anew and the panel is opened, so a report is there before the test does anything. Changes are
 * also undone, to show that they leave nothing behind. The handlers are installed once and their
 * module state lasts from test to test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import type { DeckMotionCommand, DeckMotionReport } from '#shared/motion/deck-motion.ts';
import { aiEditLocks, aiLockTargets } from '../../core/ai-edits/ai-locks.ts';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { deckGoTo, refreshDeckShell, resolveDeckShell } from '../deck-shell.ts';
import { deckMotionOf, installDeckMotion } from './motion-commands.ts';
import { kindOf } from './motion-state.ts';

let page: WrittenPage;

beforeAll(() => {
  openPage('');
  installDeckMotion();
});

beforeEach(() => {
  page = openPage('');
  setDeckShellOn(true);
  // The steps are numbered against the order of the boxes: "b" plays first though "a" stands
  // before it, so reading them in document order would fail. The tags are closed at the start of
  // the next line to keep white space out from between the boxes. "c" has no step, and the second
  // slide has no boxes.
  document.body.innerHTML = `<div data-lx-visual="presentation@v1" data-lumivex-ele-id="deck">
    <section data-lumivex-slide data-lumivex-canvas data-lx-transition="fade 600ms" data-lumivex-ele-id="s1"
      ><h2 data-lumivex-box data-lumivex-ele-id="a" data-lx-anim="fade-in #2; pulse">Title</h2
      ><ul data-lumivex-box data-lumivex-ele-id="b" data-lx-anim="rise-in #1"><li>one</li><li>two</li></ul
      ><p data-lumivex-box data-lumivex-ele-id="c">still</p></section>
    <section data-lumivex-slide data-lumivex-canvas data-lx-transition="fade" data-lumivex-ele-id="s2"></section></div>`;
  refreshDeckShell();
  ask({ op: 'watch', on: true });
});

function ask(command: DeckMotionCommand): void {
  page.hear('deck:motion-op', command);
}

function last(): DeckMotionReport {
  // Where nothing has been reported yet, this throws and the test fails there.
  return page.posted.findLast(({ channel }) => channel === 'deck:motion')!
    .payload as unknown as DeckMotionReport;
}

const order = () => last().items.map(({ id, effect }) => `${id} ${effect}`);

test('the panel hears the steps in playing order, and that differently written transitions are the same', () => {
  // "pulse" carries no number and still plays last, right after the step that it follows in its
  // own box.
  expect(order()).toEqual(['b:0 rise-in', 'a:0 fade-in', 'a:1 pulse']);
  // The first slide says "fade 600ms" and the second only "fade"; both are read as 600 ms, so they
  // don't differ.
  expect(last()).toMatchObject({ slideCount: 2, othersDiffer: false, transition: { duration: 600 } });
  expect(last().items[0]).toMatchObject({ label: 'one two', kind: 'text', paragraphs: 2 });
});

test('the panel hears at once that another slide is on stage', async () => {
  deckGoTo(1);
  // One microtask is enough, because the watch on the stage mark reports directly. The other
  // changes wait for a timer of 140 ms.
  await Promise.resolve();
  expect(last()).toMatchObject({ slideId: 's2', slideIds: ['s1', 's2'] });
});

test('a table is named by its cells', () => {
  const still = document.querySelector('p')!;
  still.outerHTML =
    '<table data-lumivex-box data-lumivex-ele-id="t" data-lx-anim="fade-in"><tr><th>Year</th><th>Cost</th></tr></table>';
  // Opening the panel again makes it report afresh, which saves waiting for the watch.
  ask({ op: 'watch', on: true });
  expect(last().items.find(({ elementId }) => elementId === 't')).toMatchObject({ label: 'Year Cost' });
});

// Each row gives a command and the attributes expected afterwards, where null means that the
// attribute is gone. Any change numbers the whole slide again: moving "a:1" to the front makes
// pulse #1, pushes "b" to #2 and fade-in to #3. A box that loses its last step loses the
// attribute, and an added step goes behind the three that exist, as #4. In the last row 9000 ms is
// held to 5000 and the unknown effect is ignored, while the rest of the patch still applies.
test.each<[string, DeckMotionCommand, Record<string, string | null>]>([
  [
    'moved',
    { op: 'move', id: 'a:1', index: 0 },
    { a: 'pulse click 500ms #1; fade-in click 500ms #3', b: 'rise-in click 500ms #2' },
  ],
  ['removed', { op: 'remove', id: 'b:0' }, { a: 'fade-in click 500ms #1; pulse click 500ms #2', b: null }],
  ['added', { op: 'add', elementIds: ['c'], effect: 'spin' }, { c: 'spin click 500ms #4' }],
  [
    'set',
    { op: 'set', id: 'b:0', patch: { duration: 9000, byParagraph: true, effect: 'bang' } },
    { b: 'rise-in click 5000ms #1 by-paragraph' },
  ],
])('a step is %s, and one undo gives the first bytes back', (_, command, written) => {
  const root = resolveDeckShell()!.root;
  const before = root.innerHTML;
  ask(command);
  for (const [id, text] of Object.entries(written)) {
    expect(document.querySelector(`[data-lumivex-ele-id="${id}"]`)!.getAttribute('data-lx-anim')).toBe(text);
  }
  // Moving a step rewrites two boxes, yet the shell must hear of it as a single operation.
  expect(page.posted.filter(({ channel }) => channel === 'operation')).toHaveLength(1);
  undoManager.undo();
  // The root is looked up again, in case the undo has put another element in its place.
  expect(resolveDeckShell()!.root.innerHTML).toBe(before);
});

test('a new step is named once', () => {
  ask({ op: 'add', elementIds: ['a'], effect: 'spin' });
  // "a" already has the steps 0 and 1, so the new one is 2. The report that names it also forgets
  // it, so the next one carries null.
  expect(last().justAdded).toBe('a:2');
  ask({ op: 'watch', on: true });
  expect(last().justAdded).toBeNull();
});

test('a transition goes to one slide or to all, and notes into the slide', () => {
  ask({ op: 'transition', value: { effect: 'cube', duration: 800, sound: null } });
  // Without `all` only the slide on stage is written, so the two now differ.
  expect(last()).toMatchObject({ othersDiffer: true, transition: { effect: 'cube' } });
  ask({ op: 'transition', value: null, all: true });
  expect(document.querySelector('[data-lx-transition]')).toBeNull();
  // The space in front is trimmed and the rest is cut at 4000 characters: three for "<b>" and 3997
  // times "x". The tag stays visible as text, so notes are not read as markup.
  ask({ op: 'notes', text: ` <b>${'x'.repeat(5000)}` });
  expect(document.querySelector('section > [data-lumivex-notes][hidden]:last-child')!.textContent).toMatch(
    /^<b>x{3997}$/,
  );
  // Blank notes take their element away instead of leaving an empty one.
  ask({ op: 'notes', text: ' \n ' });
  expect(document.querySelector('[data-lumivex-notes]')).toBeNull();
  ask({ op: 'notes', text: 'Later', slideId: 's2' });
  // An id that no slide has writes nowhere and doesn't fall back to the slide on stage, whose last
  // child is still the box "c".
  ask({ op: 'notes', text: 'Gone', slideId: 's3' });
  expect([...document.querySelectorAll('section')].map((slide) => slide.lastElementChild?.textContent)).toEqual(
    ['still', 'Later'],
  );
});

/** Vyr writes there until the answer is called. */
function vyrWritesIn(selector: string): () => void {
  const lock = { selector, userId: 'u', userName: 'You', startedAt: 0, sessionId: 'vyr' };
  // A lock is kept in two maps, one by selector and one by session, and both have to be cleared to
  // end it.
  aiEditLocks.set(selector, lock);
  aiLockTargets.set('vyr', document.querySelector(selector)!);
  return () => {
    aiEditLocks.clear();
    aiLockTargets.clear();
  };
}

test('notes that are typed while Vyr writes are kept', async () => {
  const notes = () =>
    [...document.querySelectorAll('section')].map(
      (slide) => slide.querySelector('[data-lumivex-notes]')?.textContent,
    );
  const operations = () => page.posted.filter(({ channel }) => channel === 'operation');
  // Only a box of the slide is locked here, which doesn't keep the notes of that slide from being
  // written. Each of the two commands is an undo step of its own.
  const boxIsDone = vyrWritesIn('[data-lumivex-ele-id="c"]');
  ask({ op: 'notes', text: 'Smile' });
  ask({ op: 'notes', text: 'Smile and wait' });
  boxIsDone();
  expect(notes()).toEqual(['Smile and wait', undefined]);
  // What Vyr has half written doesn't go along.
  expect(operations()).toHaveLength(2);
  expect(JSON.stringify(operations())).not.toContain('still');
  undoManager.undo();
  expect(notes()).toEqual(['Smile', undefined]);
  undoManager.undo();
  expect(notes()).toEqual([undefined, undefined]);
  // Now the slide itself is locked, so its notes are held back. They are written some time after
  // the lock has gone, hence the polling.
  const slideIsDone = vyrWritesIn('[data-lumivex-ele-id="s2"]');
  ask({ op: 'notes', text: 'Later', slideId: 's2' });
  expect(notes()).toEqual([undefined, undefined]);
  slideIsDone();
  await expect.poll(notes).toEqual([undefined, 'Later']);
});

test('the selected box is told once', async () => {
  const told = () => page.posted.filter(({ channel }) => channel === 'deck:box').map(({ payload }) => payload);
  selectElementForEdit(document.querySelector('[data-lumivex-ele-id="b"]')!);
  dispatchEvent(new KeyboardEvent('keyup'));
  await expect.poll(told).toEqual([{ boxId: 'b', animated: true }]);
  dispatchEvent(new KeyboardEvent('keyup'));
  // A key press looks after 160 ms and again after 500, so 600 ms outlasts both. Neither may send
  // the same box again.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(told()).toHaveLength(1);
  // An element inside a box answers for that box, a slide for itself, and anything outside the
  // deck for nothing.
  expect(deckMotionOf(document.querySelector('li'))).toEqual({ boxId: 'b', animated: true });
  expect(deckMotionOf(document.querySelector('section'))).toEqual({ slide: true });
  expect(deckMotionOf(document.body)).toBeUndefined();
});

// The rows hold the cases where two kinds compete, such as a shape with words or only a space in
// it, and a chart with a caption.
test.each([
  ['<p data-lx-shape="star">Hello</p>', 'text'],
  ['<p data-lx-shape="star"> </p>', 'shape'],
  ['<p data-lx-line>x</p>', 'line'],
  ['<div><canvas></canvas>Caption</div>', 'chart'],
  ['<div><img></div>', 'picture'],
  ['<div></div>', 'box'],
])('%s is a %s', (html, kind) => {
  document.body.innerHTML = html;
  expect(kindOf(document.body.firstElementChild!)).toBe(kind);
});
