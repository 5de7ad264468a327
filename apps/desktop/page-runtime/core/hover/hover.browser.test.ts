/*
 * Checks the hover chrome in a real browser, on small pages that `openFrame` puts up. The
 * listeners are installed once for the whole run, and `pointAt` sends them a synthetic `mousemove`
 * and waits until the frame that handles it is over. `shown` then reads the resulting chrome from
 * the document. Other tests call `hoverTargetFor`, `isPointInEdgeBand` or `isPointOnText`
 * directly, with no pointer event. Neighbours and gesture phase are module state that outlives a
 * test, so what one changes has to be put back.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDocShellOn, setReadOnlyState } from '../frame/frame-state.ts';
import { canvas, provideCanvas } from '../neighbours/canvas.ts';
import { provideTextEditing, textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { openFrame } from '../test-frame.ts';
import { isPointInEdgeBand } from './edge-band.ts';
import { __lxHidePencil } from './edit-pencil.ts';
import {
  __gesturePhase,
  __lxGestureInFlight,
  __lxSetDragMode,
  DRAG_HOVER_GRACE_MS,
  setGesturePhase,
} from './gesture-phase.ts';
import { hoverTargetFor } from './hover-target.ts';
import { installHoverChrome } from './hover-watch.ts';
import { isPointOnText } from './words-at-point.ts';

installHoverChrome();

/**
 * Spread copies keep the functions as they were at load, so a test may provide just the ones it
 * needs and `afterEach` can hand back the full set.
 */
const neutral = { canvas: { ...canvas }, text: { ...textEditing } };
afterEach(() => {
  provideCanvas(neutral.canvas);
  provideTextEditing(neutral.text);
  // A pencil left showing would make the next test's first hover wait in `switchHoverSoon` instead
  // of appearing at once.
  __lxHidePencil();
});

/**
 * Two frames, because a callback asked for during the first one runs in the second. By then the
 * lookup that `noteMove` scheduled has run.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));

/**
 * The event goes straight to the element, so `event.target` is right even if something covers its
 * centre. No button is held, or the lookup would stop before showing anything.
 */
async function pointAt(el: Element): Promise<void> {
  const box = el.getBoundingClientRect();
  const place = { clientX: box.left + box.width / 2, clientY: box.top + box.height / 2 };
  el.dispatchEvent(new MouseEvent('mousemove', { bubbles: true, composed: true, ...place }));
  await frame();
}

/**
 * Hidden chrome stays in the document with `display: none`, so null means either hidden or not
 * made yet.
 */
const shown = (kind: string) => {
  const el = document.querySelector<HTMLElement>(`[data-veskarune-overlay="${kind}"]`);
  return el && el.style.display !== 'none' ? el : null;
};

test('a button shows its outline and the way to edit it, a paragraph its outline alone', async () => {
  const { at } = openFrame('<div style="height:80px"></div><button>Go</button><p>words</p>');
  await pointAt(at('button'));
  const pencil = shown('ai-edit-icon')!;
  expect(pencil.textContent).toContain('Edit button');
  expect(pencil.getBoundingClientRect().bottom).toBeLessThan(at('button').getBoundingClientRect().top);
  expect(shown('hover-outline')!.style.background).toContain('rgba(13, 148, 136, 0.1)');
  // With the pencil gone, the paragraph's outline comes at once and not after the delay for moving
  // between elements.
  __lxHidePencil();
  await pointAt(at('p'));
  expect(shown('ai-edit-icon')).toBeNull();
  expect(getComputedStyle(shown('hover-outline')!).backgroundColor).toBe('rgba(0, 0, 0, 0)');
  expect(shown('hover-outline')!.getBoundingClientRect().width).toBeCloseTo(
    at('p').getBoundingClientRect().width,
    0,
  );
});

test('what is put in above moves the outline to what is below the pointer then', async () => {
  const { at } = openFrame('<h2>title</h2><p>words</p>');
  await pointAt(at('p'));
  // As tall as the title, the new heading pushes the title down to about where the paragraph was,
  // under a pointer that has not moved.
  at('h2').insertAdjacentHTML('beforebegin', `<h3 style="height:${at('h2').offsetHeight}px">new</h3>`);
  await frame();
  // The resize observer reports after the first frame's callbacks and `noteScroll` then asks for
  // the next frame. The first wait can end just before that callback runs, so a second one is
  // needed.
  await frame();
  const [outline, title] = [shown('hover-outline')!, at('h2')].map((el) => el.getBoundingClientRect());
  expect(outline!.top).toBeCloseTo(title!.top, 0);
});

test('at the top of the page the pill goes below, and never off the side', async () => {
  const { at } = openFrame('<button style="position:fixed;top:0;right:0">Go</button>');
  await pointAt(at('button'));
  const pill = shown('ai-edit-icon')!.getBoundingClientRect();
  expect(pill.top).toBeGreaterThanOrEqual(at('button').getBoundingClientRect().bottom);
  expect(pill.right).toBeLessThanOrEqual(innerWidth - 5);
});

test('the selected element has no outline, and one of a few pixels has no chrome at all', async () => {
  const { at } = openFrame(
    '<p>words</p><button style="all:unset;display:block;width:6px;height:6px"></button>',
  );
  selectElementForEdit(at('p'));
  await pointAt(at('p'));
  expect(shown('hover-outline')).toBeNull();
  await pointAt(at('button'));
  expect(shown('hover-outline')).toBeNull();
});

test('a turned box gets an outline of its own shape and angle', async () => {
  const { at } = openFrame('<p>words</p>');
  provideCanvas({
    rotatedBoxGeometry: () => ({ deg: 30, cx: 100, cy: 50, w: 80, h: 20, point: () => ({ x: 0, y: 0 }) }),
  });
  await pointAt(at('p'));
  const { left, top, width, transform } = shown('hover-outline')!.style;
  // The outline is placed unturned around the centre and then rotated: left is 100 - 80 / 2 = 60,
  // top is 50 - 20 / 2 = 40.
  expect([left, top, width, transform]).toEqual(['60px', '40px', '80px', 'rotate(30deg)']);
});

// The `^` marks where the pointer is. A heading inside `role="button"` is meant itself, since such
// a control is no leaf, while an `a` is a leaf whatever it holds. In a flex box the `b` computes
// to a block, so the words are its own and the climb stops there.
test.each([
  ['<p>a <strong>^</strong></p>', 'p'],
  ['<a href="x"><h3>^</h3></a>', 'a'],
  ['<div role="button"><h3>^</h3></div>', 'h3'],
  ['<div role="button"><b>^</b></div>', 'div'],
  ['<div>^</div>', 'div'],
  ['<font><b>^</b></font>', 'font'],
  ['<section><div><strong>^</strong></div></section>', 'div'],
  ['<div><b>^</b><p>words</p></div>', 'div'],
  ['<div style="display:flex"><b>^</b></div>', 'b'],
  ['<td><div><font>^</font></div></td>', 'div'],
])('what the pointer means in %s: %s', (page, tag) => {
  openFrame(page);
  // Looks at the first child only, so in the first row it finds the `strong` and not the `p`,
  // whose text starts with "a".
  const el = [...document.body.querySelectorAll('*')].find((e) => e.firstChild?.nodeValue === '^')!;
  expect(hoverTargetFor(el)?.localName ?? null).toBe(tag);
});

test('beside what a card holds, the pointer means the card; the frame of the page is never meant', () => {
  const { at } = openFrame(
    '<main style="height:90vh"><div id="card"><p>words</p></div><div id="empty"></div></main>',
  );
  // The card has no words directly in it, so it is reached through `isCard`. The empty box fails
  // there for want of text or a picture, and `main` as the page's shell.
  expect([at('#card'), at('#empty'), at('main')].map((el) => hoverTargetFor(el)?.id ?? null)).toEqual([
    'card',
    null,
    null,
  ]);
});

test('what a script has drawn into a block is meant as a whole, on any page', () => {
  const { at } = openFrame('<main style="height:90vh"><div id="drawn"></div><p>words</p></main>');
  // Text in a shadow tree is not part of the host's `textContent`, so without the check for a
  // shadow root the block would count as empty.
  at('#drawn').attachShadow({ mode: 'open' }).innerHTML = '<button>Book</button>';
  expect(hoverTargetFor(at('#drawn'))?.id).toBe('drawn');
});

test('the grip of a table ends the typing and takes the table whole', async () => {
  const { at } = openFrame('<section style="padding:40px"><table><tr><td>x</td></tr></table></section>');
  setDocShellOn(true);
  let typing: HTMLElement | null = at('section');
  // `isCaretTextHost` must answer true, or the section would count as a block being written in and
  // the lookup would end before the grip. The container has to hold the table for `tableAt` to
  // accept it.
  provideTextEditing({
    editingElement: () => typing,
    stopTextEditing: () => {
      typing = null;
    },
    isCaretTextHost: () => true,
    caretContextFor: () => ({ container: at('section'), profile: {} as never }),
  });
  await pointAt(at('td'));
  const grip = shown('table-grip')!;
  expect(grip.getAttribute('aria-label')).toBe('Select the table');
  expect(grip.getBoundingClientRect().right).toBeLessThanOrEqual(at('table').getBoundingClientRect().left);
  // The press ends the typing at once but selects the table from a timeout, after the other press
  // listeners.
  await userEvent.click(grip);
  expect(typing).toBeNull();
  expect(selectedElement).toBe(at('table'));
  setReadOnlyState(true, 'offline');
});

test('a drag closes the menu, hides the hover chrome, and counts as under way for a moment after its end', async () => {
  const { channels, at } = openFrame('<button>Go</button>');
  await pointAt(at('button'));
  __lxSetDragMode(true);
  expect(shown('ai-edit-icon')).toBeNull();
  expect(channels()).toEqual(['close-context-menu']);
  // A hover reported in the middle of a drag must not replace the dragging phase.
  setGesturePhase('hover', at('button'));
  expect(__gesturePhase).toBe('dragging');
  __lxSetDragMode(false);
  expect(__gesturePhase).toBe('idle');
  // The phase is idle already, but the grace period still keeps `lookUnderPointer` from showing
  // chrome right after the drop.
  expect(__lxGestureInFlight()).toBe(true);
  await new Promise((done) => setTimeout(done, DRAG_HOVER_GRACE_MS + 20));
  expect(__lxGestureInFlight()).toBe(false);
});

test('typing keeps its phase, except over an object of the document', () => {
  const { at } = openFrame('<p>x</p><figure>y</figure>');
  setDocShellOn(true);
  provideTextEditing({ caretContextFor: () => ({ container: document.body, profile: {} as never }) });
  // Both elements lie in the text container, but just the figure counts as an object, which is
  // what lets hover replace editing.
  provideCanvas({ caretObjectFor: (el) => (el.matches('figure') ? (el as HTMLElement) : null) });
  setGesturePhase('editing', at('p'));
  setGesturePhase('hover', at('p'));
  expect(__gesturePhase).toBe('editing');
  setGesturePhase('hover', at('figure'));
  expect(__gesturePhase).toBe('hover');
  // `afterEach` does not reset the phase.
  setGesturePhase('idle', null);
});

test('a box can be grabbed at its edge, a tiny one only when asked', () => {
  // At y 150 only the left edge at x 100 is near: 5 px to either side of it counts, 10 px does
  // not.
  const box = { left: 100, top: 100, right: 200, bottom: 200 };
  expect(isPointInEdgeBand(box, 95, 150)).toBe(true);
  expect(isPointInEdgeBand(box, 105, 150)).toBe(true);
  expect(isPointInEdgeBand(box, 110, 150)).toBe(false);
  expect(isPointInEdgeBand(box, 90, 150)).toBe(false);
  const tiny = { ...box, right: 120 };
  // The box is 20 px wide here, so a point 1 px inside is refused until the last argument is
  // false.
  expect(isPointInEdgeBand(tiny, 101, 150)).toBe(false);
  expect(isPointInEdgeBand(tiny, 101, 150, 6, 6, false)).toBe(true);
});

test('a point is on text near its letters, not in the empty rest of the line', () => {
  const { at } = openFrame('<p style="width:600px;font:16px/20px monospace">abc</p>');
  const { left, top } = at('p').getBoundingClientRect();
  expect(isPointOnText(left + 10, top + 10)).toBe(true);
  // The caret lookup can still answer with the text node this far right. It is the distance to the
  // line's own box, a few dozen pixels wide, that rules the point out.
  expect(isPointOnText(left + 300, top + 10)).toBe(false);
});
