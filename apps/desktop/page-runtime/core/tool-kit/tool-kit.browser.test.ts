/*
 * Runs the tool kit in a real browser, because the checks rest on computed styles, measured boxes
 * and true focus. Tests that need a page set one up with `openFrame`, act on it through the kit's
 * functions or synthetic events, and read the result from the document. The document and the view
 * zoom are shared between tests: the zoom is installed once on load and reset after every test.
 * Some tests also replace functions of other modules with spies, to count calls or keep real
 * effects out.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { installViewZoom } from '../input/view-zoom.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { openFrame } from '../test-frame.ts';
import { addActionChip, clearChipsOf } from './action-chip.ts';
import { describeCommit } from './link-chips.ts';
import { showToast } from './toast.ts';
import { dialogFocusables, makeDialogModal } from './tool-dialog.ts';
import { h, leaveAndRemove, tkButton, tkRoot, tkSetBusy } from './tool-elements.ts';
import { tkField, tkInput } from './tool-fields.ts';
import { openToolPopover } from './tool-popover.ts';
import { defineToolCss, tkCss } from './tool-styles.ts';

installViewZoom();
// Two tests change the zoom, and without this reset later ones would measure scaled places.
afterEach(() => openFrame('').hear('view-zoom:set', { mode: 'off', zoom: 1 }));

/**
 * Goes to the focused element and bubbles from there, as a real key press would. A synthetic event
 * has no default action, so any move of the focus on Tab is the dialog's own work. It is
 * cancelable, so handlers can call `preventDefault`.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  (document.activeElement ?? document.body).dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }),
  );

test("the page's styles don't reach a tool, and the tool's don't reach the page", () => {
  openFrame(`<style>
    button { width: 100% !important; padding: 40px !important; background: red }
    #page button { color: lime; letter-spacing: 9px }
    * { text-transform: uppercase; opacity: 0.5 }
  </style><div id="page"><button class="lxk-btn">of the page</button></div>`);
  const look = (at: Element) => {
    const { width, paddingTop, backgroundColor, letterSpacing, textTransform, opacity } = getComputedStyle(at);
    return { width, paddingTop, backgroundColor, letterSpacing, textTransform, opacity };
  };
  const button = tkButton({ label: 'Save', kind: 'primary' });
  const root = tkRoot('lxk-pop', 'test');
  root.append(button);
  // The tool root stands inside `#page`, so that the `#page button` rule matches its button as
  // well.
  document.getElementById('page')!.append(root);
  const among = look(button);
  document.querySelector('style')!.remove();
  // The button must look the same with the page's stylesheet and after its removal. The opacity
  // check shows separately that `opacity: 0.5` had no hold on it.
  expect(among).toEqual(look(button));
  expect(among.opacity).toBe('1');
  // The page's own button carries the kit's class name and still gets no rounding, so the class
  // alone must not be enough for the kit's styles.
  expect(getComputedStyle(document.querySelector('#page > button')!).borderRadius).toBe('0px');
});

test('places keep their size on the screen while the view is zoomed', () => {
  const { hear } = openFrame('');
  hear('view-zoom:set', { mode: 'frame', zoom: 1.25 });
  const root = tkRoot('', 'test');
  const scrim = tkRoot('lxk-scrim', 'test');
  // Of the three, just the plain tool root has its pixel offset scaled: 40 × 1.25 is 50. The scrim
  // and an element that is no tool root keep 40. Percentages, `maxHeight` and custom properties
  // stay as given on all of them.
  for (const el of [root, scrim, h('div')]) {
    tkCss(el, { top: '40px', left: '50%', maxHeight: '10px', '--lxk-origin': '4px 0' });
    expect(el.style.top).toBe(el === root ? '50px' : '40px');
    expect([el.style.left, el.style.maxHeight, el.style.getPropertyValue('--lxk-origin')]).toEqual([
      '50%',
      '10px',
      '4px 0',
    ]);
  }
  // Null and the empty string both take a property away. What is left shows that `tkCss` writes
  // its values as important.
  tkCss(root, { top: null, left: '' });
  expect(root.style.cssText).toBe('max-height: 10px !important; --lxk-origin: 4px 0 !important;');
  document.body.append(root);
  tkCss(root, { position: 'fixed', top: '40px' });
  // The written 50px comes out as 40 on the screen, which is what the scaling is for.
  expect(root.getBoundingClientRect().top).toBeCloseTo(40);
});

test('a stylesheet is there once for each tool', () => {
  defineToolCss('twice', '.lxk-twice { top: 0 }');
  defineToolCss('twice', '.lxk-twice { top: 0 }');
  expect(document.querySelectorAll('#lx-tool-css-twice')).toHaveLength(1);
});

test('a popover follows its place and goes when there is none, with Escape, or with a press beside it', () => {
  openFrame('<p>page</p>');
  let left: number | null = 10.4;
  // Listens at the document in the place of the page. It must stay silent, because the popover
  // keeps the Escape that closes it to itself.
  const heard = vi.fn();
  // The handler throws on purpose: a tool that fails while closing must not keep its popover open.
  // The warning is silenced for that reason.
  const closed = vi.fn(() => {
    throw new Error('of the tool');
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  document.addEventListener('keydown', heard);
  const open = () =>
    openToolPopover({
      overlay: 'test',
      place: () => (left === null ? null : { left, top: 20, origin: '0 0' }),
      closeOnEscape: true,
      closeOnOutsidePress: true,
      onClose: closed,
    });
  const first = open();
  first.place();
  left = 30;
  // A scroll alone makes the popover ask for its place again, with no call of `place()`.
  document.dispatchEvent(new Event('scroll'));
  expect(first.el.style.left).toBe('30px');
  first.el.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(first.isOpen()).toBe(true);
  press('Escape');
  expect(first.isOpen()).toBe(false);
  expect(heard).not.toHaveBeenCalled();

  const second = open();
  document.querySelector('p')!.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(second.isOpen()).toBe(false);

  const third = open();
  left = null;
  third.place();
  third.close();
  expect(third.isOpen()).toBe(false);
  // Three popovers, three calls: the third closes for want of a place, and the `close()` after it
  // must not report again.
  expect(closed).toHaveBeenCalledTimes(3);
  document.removeEventListener('keydown', heard);
});

test.each(['textarea', 'button'])(
  'of a popover whose place is gone, the text gets the keyboard of a button, and not that of a field: %s',
  (tag) => {
    openFrame('<p>page</p>');
    // Replaced by a stub, so that the test counts the returns of the caret without any text being
    // edited.
    const returnCaret = vi.spyOn(textEditing, 'returnCaret').mockImplementation(() => {});
    let at: { left: number; top: number } | null = { left: 0, top: 0 };
    const popover = openToolPopover({ overlay: 'test', keepCaret: false, place: () => at });
    const inside = h(tag as 'button');
    popover.el.append(inside);
    inside.focus();
    at = null;
    popover.place();
    // From a button the caret goes back to the text at once. From a textarea it doesn't, since the
    // person's next letters would land in the text.
    expect([popover.isOpen(), returnCaret.mock.calls.length]).toEqual([false, tag === 'button' ? 1 : 0]);
    // The page hears nothing of the rest of the words, until Escape leads back.
    const heard = vi.fn();
    document.addEventListener('keydown', heard, { once: true });
    press('a');
    // After the textarea the resting element has the focus and stops the letter, so the document
    // hears nothing. After the button the letter gets through.
    expect(heard.mock.calls.length).toBe(tag === 'button' ? 1 : 0);
    if (tag === 'textarea') press('Escape');
    // Both ways end alike, with one return of the caret and the focus on the body. For the
    // textarea it was Escape that led there.
    expect([returnCaret.mock.calls.length, document.activeElement]).toEqual([1, document.body]);
    document.removeEventListener('keydown', heard);
    returnCaret.mockRestore();
  },
);

test('Tab stays in a modal dialog, and the focus goes back to where it was', () => {
  const { at } = openFrame('<button id="trigger">open</button><button id="page">page</button>');
  at('#trigger').focus();
  const backdrop = tkRoot('lxk-scrim', 'test');
  const sheet = h('div', 'lxk-sheet');
  sheet.innerHTML =
    '<button id="a">a</button><button disabled>b</button><i tabindex="-1">c</i><a href="#" aria-hidden="true">d</a><input id="e"><input hidden>';
  backdrop.append(sheet);
  document.body.append(backdrop);
  const dispose = makeDialogModal(backdrop, sheet, 'Test');
  // Left out are the disabled button, the element with tabindex -1, the link hidden from assistive
  // technology and the input that has no box.
  expect(dialogFocusables(sheet).map((el) => el.id)).toEqual(['a', 'e']);
  const visited = [{}, {}, {}, { shiftKey: true }].map((more) => {
    press('Tab', more);
    return document.activeElement!.id;
  });
  // At first the focus is still on the trigger, which is not in the list, so index -1 leads to the
  // first entry. From the last one Tab wraps to the first, and Shift+Tab on the first goes to the
  // last.
  expect(visited).toEqual(['a', 'e', 'a', 'e']);
  dispose();
  expect(document.activeElement!.id).toBe('trigger');

  const again = makeDialogModal(backdrop, sheet, 'Test');
  // The focus has moved out of the dialog before it ends, so it must stay there and not jump back
  // to the trigger. The second call of `again` does nothing.
  at('#page').focus();
  again();
  again();
  expect(document.activeElement!.id).toBe('page');
});

test('a leaving tool is found no more, and its successor is', async () => {
  openFrame('');
  const build = () => {
    const root = tkRoot('', 'panel');
    root.id = 'panel';
    document.body.append(root);
    return root;
  };
  const old = build();
  leaveAndRemove(old, 20);
  const next = build();
  // The old panel is still in the document and comes first, but it lost its id and its overlay
  // name at once, so both lookups find the new one.
  expect(document.getElementById('panel')).toBe(next);
  expect(document.querySelectorAll('[data-veskarune-overlay="panel"]')).toHaveLength(1);
  await expect.poll(() => old.isConnected).toBe(false);
});

test('a busy button has its label back afterwards', () => {
  const button = tkButton({ label: 'Send', icon: 'mail' });
  tkSetBusy(button, true, 'Sending');
  // Busy again without a label shows the remembered "Send", not "Sending": the first label is kept
  // until the button is free.
  tkSetBusy(button, true);
  expect([button.disabled, button.textContent]).toEqual([true, 'Send']);
  tkSetBusy(button, false);
  expect([button.disabled, button.textContent]).toEqual([false, 'Send']);
});

test('a label names the field inside its control', () => {
  const { el, input } = tkInput({ icon: 'pencil' });
  const field = tkField({ label: 'Name', control: el });
  // The label finds its control by id, which works only once both are in the document.
  document.body.append(field);
  expect(field.querySelector('label')!.control).toBe(input);
});

test('the same toast is not shown twice at once, and stands above what the shell covers', async () => {
  const { hear } = openFrame('');
  document.documentElement.style.setProperty('--lx-stage-reserve-b', '120px');
  showToast('Saved');
  showToast('Saved');
  // Waits until the toast is fully shown, because one with opacity 0 does not hold back a repeat.
  // The count is taken after that.
  await expect.poll(() => document.querySelector<HTMLElement>('.lxk-toast')?.style.opacity).toBe('1');
  const before = document.querySelectorAll('.lxk-toast').length;
  showToast('Saved');
  expect(document.querySelectorAll('.lxk-toast')).toHaveLength(before);
  const toast = document.querySelector<HTMLElement>('.lxk-toast')!;
  // Without this the box could be measured in the middle of its slide.
  tkCss(toast, { transform: 'none', transition: 'none' });
  // 120 pixels reserved and a gap of 24 make 144. At zoom 2 the gap is halved to 12 while the
  // reserve stays whole, which makes 132.
  expect(innerHeight - toast.getBoundingClientRect().bottom).toBeCloseTo(144, 0);
  hear('view-zoom:set', { mode: 'frame', zoom: 2 });
  expect(innerHeight - toast.getBoundingClientRect().bottom).toBeCloseTo(132, 0);
  document.documentElement.style.removeProperty('--lx-stage-reserve-b');
});

test('chips stay in the frame and clear the way for other chrome', () => {
  openFrame('');
  const add = (at: { left?: number; right?: number }) => {
    const clicked = vi.fn();
    const chip = addActionChip({
      container: document.body,
      overlay: 'x',
      label: 'Edit',
      top: 40,
      onClick: clicked,
      ...at,
    });
    chip.click();
    expect(clicked).toHaveBeenCalledOnce();
    return chip;
  };
  const left = (chip: Element) => Math.round(chip.getBoundingClientRect().left);
  const start = add({ left: 100 });
  const end = add({ right: 300 });
  const { width } = start.getBoundingClientRect();
  expect(left(start)).toBe(100);
  expect(left(end)).toBe(Math.round(300 - width));
  // A chip that would stick out is pushed back in, to 6 pixels from the left edge or 8 from the
  // right.
  expect(left(add({ right: 10 }))).toBe(6);
  expect(left(add({ left: innerWidth }))).toBe(Math.round(innerWidth - width - 8));

  const other = h('div');
  other.style.cssText = 'position:fixed;top:40px;height:20px;left:110px;width:180px';
  // The other element is not in the document yet, so the chips must not move for it.
  clearChipsOf(document.body, other);
  expect(left(start)).toBe(100);
  document.body.append(other);
  clearChipsOf(document.body, other);
  // The other element covers 110 to 290. One chip goes to its right with a gap of 6, at 296, and
  // the other ends 6 before its left edge.
  expect(left(start)).toBe(296);
  expect(left(end)).toBe(Math.round(110 - 6 - width));
});

// The cases cover a scheme in capitals with an escaped @ and a query, the first of two numbers, an
// empty number, a stray percent sign kept as written, a relative address resolved to this host,
// and an address that can't be parsed and gives an empty name.
test.each([
  ['MAILTO:a%40b.org?subject=x', 'mail', 'a@b.org'],
  ['tel:+49 30,+49 40', 'tel', '+49 30'],
  ['sms:', 'sms', ''],
  ['mailto:100%', 'mail', '100%'],
  ['guests.html', 'site', location.host],
  ['http://[', 'site', ''],
])('%s leads out by %s to "%s"', (written, kind, to) => {
  expect(describeCommit(written)).toEqual({ kind, to });
});
