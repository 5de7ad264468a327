/*
 * Dispatches made-up mouse, key, selection and submit events at small pages and checks what the
 * input rules do with them. The listeners go on once, when the module loads, and serve every test,
 * so the tests share the document, the current selection and the canvas and text-editing hooks. A
 * test opens its own page with openFrame, may put in hooks of its own, fires events, then reads
 * the selection, the messages posted to the shell, or whether the event's default was prevented.
 * Time runs on a faked setTimeout that a test moves by hand, and afterEach puts the hooks, the
 * timers and the document mode back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setDocShellOn } from '../frame/frame-state.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { type BoxDrag, canvas, provideCanvas } from '../neighbours/canvas.ts';
import { provideTextEditing, textEditing } from '../neighbours/text-editing.ts';
import { selectElementForEdit } from '../selection/element-selection.ts';
import { selectedElement } from '../selection/selected-element.ts';
import { clickOn, openFrame } from '../test-frame.ts';
import { commitForkOpen } from '../tool-kit/link-chips.ts';
import { installTextSelectionReport } from './caret-reports.ts';
import { __lxIsCommitting } from './committing-links.ts';
import { isGenuineUserSubmit } from './form-submits.ts';
import { isMediaControlClick } from './media-controls.ts';
import { installPointerAndKeys } from './pointer-and-keys.ts';

installPointerAndKeys();
installTextSelectionReport();

/**
 * Copied while the module loads, before a test puts in hooks of its own, so that afterEach has the
 * first ones to give back.
 */
const neutral = { canvas: { ...canvas }, text: { ...textEditing } };

beforeEach(() => {
  // Only these two are faked. The drag test below waits in a loop on performance.now, and with a
  // clock that stands still that loop would not end.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
});
afterEach(() => {
  vi.useRealTimers();
  provideCanvas(neutral.canvas);
  provideTextEditing(neutral.text);
  setDocShellOn(false);
});

/**
 * Returns what dispatchEvent returns: false if a listener called preventDefault, true if the
 * browser may go on. Unless a test says otherwise the event has button 0 and detail 0, so a test
 * that needs a counted pointer click passes detail itself.
 */
const press = (el: Element, type: string, more: MouseEventInit = {}) =>
  el.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, composed: true, ...more }));
const key = (el: Element, name: string) =>
  el.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));

test('a click selects what it is on, tells the shell at once and fully, and the page does not hear it', async () => {
  const { posted, at } = openFrame('<p>one <em>two</em></p>');
  const heard = vi.fn();
  document.body.addEventListener('click', heard, { once: true });
  clickOn(at('em'));
  expect(selectedElement).toBe(at('p'));
  expect(heard).not.toHaveBeenCalled();
  // The once option takes a listener away only after it has fired. This one has not, so it must go
  // by hand or it would hear the click on the body below.
  document.body.removeEventListener('click', heard);
  expect(posted('element-selected')).toHaveLength(1);
  // One turn of the microtask queue has to bring the second, full message. No timer is moved on
  // here, so a message sent from setTimeout would not arrive.
  await Promise.resolve();
  expect(posted('element-selected')[1]).toMatchObject({ nearestStaticAncestor: null, computedStyles: {} });
  clickOn(document.body);
  expect(selectedElement).toBeNull();
});

test('a button works after a moment, and a double click edits it instead', () => {
  const { at } = openFrame('<button>Go</button>');
  const used = vi.fn();
  at('button').addEventListener('click', used);
  clickOn(at('button'));
  expect(used).not.toHaveBeenCalled();
  vi.advanceTimersByTime(260);
  expect(used).toHaveBeenCalledOnce();
  // The second click must undo the wait that the first one began. Moving on by 1000 ms, far past
  // the 260 ms that were enough above, shows that no use is still pending, so the count stays at
  // one.
  clickOn(at('button'));
  clickOn(at('button'), { detail: 2 });
  vi.advanceTimersByTime(1000);
  expect(used).toHaveBeenCalledOnce();
  expect(selectedElement).toBe(at('button'));
});

test('what a page draws itself hears the very click, and a picture in a button is selected instead of pressed', () => {
  const { at } = openFrame('<ul><li>x</li></ul><button><img width="60" height="60"></button>');
  // Returning the target and clientX shows which event arrived. A click repeated through the
  // element's click() would have the list as its target and 0 as clientX, not the item and 7.
  const heard = vi.fn((event: MouseEvent) => [event.target, event.clientX]);
  at('ul').setAttribute('onclick', '');
  at('ul').addEventListener('click', heard);
  at('button').addEventListener('click', heard);
  press(at('li'), 'click', { detail: 1, clientX: 7 });
  expect(heard).toHaveReturnedWith([at('li'), 7]);
  clickOn(at('img'));
  // The same spy listens on the list and on the button, so a count that is still one after the
  // wait means that the button was not pressed.
  vi.advanceTimersByTime(1000);
  expect(heard).toHaveBeenCalledOnce();
  expect(selectedElement).toBe(at('img'));
});

test('a click of a key or of a page script uses the page at once', () => {
  const { at } = openFrame('<button>Go</button><p>x</p>');
  const used = vi.fn();
  at('button').addEventListener('click', used);
  // click() makes an event with detail 0, as a key press on a button does. Nobody can double click
  // that way, so there is nothing to wait for and no timer is moved on before the check.
  at('button').click();
  at('p').click();
  expect(used).toHaveBeenCalledOnce();
  expect(selectedElement).toBeNull();
});

test('Shift adds to what is selected', () => {
  const { at } = openFrame('<p>one</p><h2>two</h2>');
  clickOn(at('p'));
  clickOn(at('h2'), { shiftKey: true });
  expect(multiSelectedElements).toEqual([at('p'), at('h2')]);
  // A plain click on a member of the group dissolves the group and leaves that one element
  // selected.
  clickOn(at('h2'));
  expect(multiSelectedElements).toHaveLength(0);
  expect(selectedElement).toBe(at('h2'));
});

test.each([
  ['mailto:a@b.example', true],
  ['TEL:123', true],
  ['#top', false],
  ['', false],
  ['javascript:x()', false],
  ['blob:x', false],
  ['other.html', false],
  ['https://elsewhere.example/x', true],
  ['//elsewhere.example', true],
  ['http://[', true],
  ['ftp://elsewhere.example', false],
])('a link to "%s" leaves the site: %s', (href, commits) => {
  const { at } = openFrame('<a><b>x</b></a>');
  at('a').setAttribute('href', href);
  // Asked of the element inside the link, because a click lands on the innermost element and the
  // link has to be found from there.
  expect(__lxIsCommitting(at('b'))).toBe(commits);
});

test('following a link never takes the page out of its frame', () => {
  const { posted, at } = openFrame(
    `<a id="page" href="guests.html">a</a><a id="mail" href="mailto:a@b.example">b</a><a id="out" href="https://x.example/y">c</a><a id="top" href="#top">d</a>`,
  );
  // Gives false when the browser was kept from following the link, and true when it may go on by
  // itself.
  const follow = (selector: string) => press(at(selector), 'click', { detail: 1 });
  expect(follow('#page')).toBe(false);
  expect(posted('link-navigate')).toEqual(['guests.html']);
  expect(follow('#mail')).toBe(false);
  expect(commitForkOpen()).toBe(true);
  // A null from window.open is what a browser gives when it blocks the new window. The address
  // must then go to the shell as a message instead of being lost.
  const closed = vi.spyOn(window, 'open').mockReturnValue(null);
  expect(follow('#out')).toBe(false);
  expect(posted('link-navigate').at(-1)).toBe('https://x.example/y');
  closed.mockRestore();
  // A jump within the page is left to the browser and is not reported, so the count stays at two:
  // the page link and the outside link.
  expect(follow('#top')).toBe(true);
  expect(posted('link-navigate')).toHaveLength(2);
  // In a frame that is not live the same link is selected like any other element instead of being
  // followed.
  beginFrame({ live: false });
  expect(follow('#page')).toBe(false);
  expect(selectedElement).toBe(at('#page'));
});

test('a press on a dropdown opens it after a moment, a double press selects it instead', () => {
  const { at } = openFrame(
    '<select><option>1</option></select><select id="list" size="3"><option>1</option></select>',
  );
  // The real showPicker throws unless the person has just acted, which made-up events do not count
  // as. The spy sits on the prototype and so counts calls for either select.
  const open = vi.spyOn(HTMLSelectElement.prototype, 'showPicker').mockImplementation(() => {});
  const select = at<HTMLSelectElement>('select');
  // False, because the press itself must not open the browser's own picker; the timer opens it 260
  // ms later.
  expect(press(select, 'mousedown', { detail: 1 })).toBe(false);
  vi.advanceTimersByTime(260);
  expect(open).toHaveBeenCalledOnce();
  // The first press starts the timer and the second, with detail 2, clears it. Selecting the
  // element is then the work of the click that follows.
  press(select, 'mousedown', { detail: 1 });
  press(select, 'mousedown', { detail: 2 });
  clickOn(select, { detail: 2 });
  expect(selectedElement).toBe(select);
  // A right press and a press with Shift are both kept from the browser, yet neither starts the
  // timer.
  expect(press(select, 'mousedown', { button: 2 })).toBe(false);
  expect(press(select, 'mousedown', { shiftKey: true })).toBe(false);
  press(select, 'mousedown', { detail: 1 });
  // The select is disabled while its timer runs. The timer looks again before it opens anything,
  // so the picker has still been opened only once.
  select.disabled = true;
  vi.advanceTimersByTime(1000);
  expect(open).toHaveBeenCalledOnce();
  // With size 3 the options stand in the page as a list. There is no picker to hold back, so the
  // browser keeps the press.
  expect(press(at('#list'), 'mousedown')).toBe(true);
  open.mockRestore();
});

const BOX =
  '<main><div id="box" style="position:absolute;left:20px;top:20px;width:200px;height:100px"></div></main>';

/**
 * Opens a page with one box that can be dragged, and canvas hooks that own only that box. Each
 * createBoxDrag call returns the same drag object, so a test can check its commit and cancel
 * directly.
 */
function placedBox() {
  const frame = openFrame(BOX);
  const box = frame.at('#box');
  const state: BoxDrag & { moved: boolean } = {
    moved: false,
    move: vi.fn((): boolean => {
      state.moved = true;
      return true;
    }),
    commit: vi.fn(),
    cancel: vi.fn(),
  };
  const createBoxDrag = vi.fn(() => state);
  provideCanvas({ coordinateOwnerFor: (el) => (el === box ? box : null), createBoxDrag });
  return { ...frame, box, drag: state, createBoxDrag };
}

test('a box that is pressed and hardly moved is selected, and the click after it does nothing more', () => {
  const { box, createBoxDrag, posted } = placedBox();
  press(box, 'mousedown', { clientX: 100, clientY: 60 });
  // 3 px on both axes, about 4.24 px along the diagonal, is still no drag, while the next test
  // starts one with 4 px along a single axis.
  press(box, 'mousemove', { buttons: 1, clientX: 103, clientY: 63 });
  press(box, 'mouseup', { clientX: 103, clientY: 63 });
  press(box, 'click', { clientX: 103, clientY: 63 });
  expect(createBoxDrag).not.toHaveBeenCalled();
  expect(selectedElement).toBe(box);
  // The test does not wait, so only the message sent at once is counted. A second one would mean
  // that the click had selected the box again.
  expect(posted('element-selected')).toHaveLength(1);
});

test('a box that is dragged is moved from where it was pressed, and nobody hears the click after it', () => {
  const { box, drag, createBoxDrag } = placedBox();
  const heard = vi.fn();
  box.addEventListener('click', heard);
  press(box, 'mousedown', { clientX: 100, clientY: 60 });
  // The drag starts on this move but must be created with the point of the press, 100 and 60, not
  // 104. Alt is held, and the drag is created with clamped set to false.
  press(box, 'mousemove', { buttons: 1, clientX: 104, clientY: 60, altKey: true });
  press(box, 'mouseup');
  // An event gets its timeStamp when it is made. This click keeps a time right after the release
  // although it is dispatched some 450 ms later, and it must still be recognised as the end of the
  // drag.
  const click = new MouseEvent('click', { bubbles: true, cancelable: true, clientX: 104, clientY: 60 });
  // A busy page hears of it late.
  for (const made = performance.now(); performance.now() < made + 450; );
  box.dispatchEvent(click);
  expect(createBoxDrag).toHaveBeenCalledWith(box, 100, 60, { clamped: false });
  expect(drag.commit).toHaveBeenCalledOnce();
  expect(heard).not.toHaveBeenCalled();
  expect(selectedElement).toBeNull();
});

test.each(['pointercancel', 'Escape'])('a drag that ends with %s is taken back and selects nothing', (end) => {
  const { box, drag } = placedBox();
  press(box, 'mousedown', { clientX: 100, clientY: 60 });
  press(box, 'mousemove', { buttons: 1, clientX: 150, clientY: 60 });
  if (end === 'Escape') expect(key(box, 'Escape')).toBe(false);
  else box.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }));
  press(box, 'mouseup');
  // After Escape the button is still down, so its release brings a click that must select nothing.
  // After pointercancel the browser sends no click, so none is made up.
  if (end === 'Escape') press(box, 'click');
  expect(drag.cancel).toHaveBeenCalledOnce();
  expect(drag.commit).not.toHaveBeenCalled();
  expect(selectedElement).toBeNull();
});

test('Escape lets go of what is selected, and always tells that editing may end; while typing it does nothing', () => {
  const { posted, at } = openFrame('<p>x</p>');
  selectElementForEdit(at('p'));
  // It gives up the characters of an input method.
  at('p').dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', isComposing: true, bubbles: true }));
  expect(selectedElement).toBe(at('p'));
  expect(key(at('p'), 'Escape')).toBe(false);
  expect(selectedElement).toBeNull();
  // With nothing selected Escape is left to the browser, but the shell is told all the same. The
  // two messages come from this press and the one before; the press during composition sent none.
  expect(key(at('p'), 'Escape')).toBe(true);
  expect(posted('exit-edit-mode')).toHaveLength(2);
  provideTextEditing({ editingElement: () => at('p') });
  key(at('p'), 'Escape');
  expect(posted('exit-edit-mode')).toHaveLength(2);
});

test('in a document a press takes an object whole, ticks a box, and leaves the rest to the caret', () => {
  const { at } = openFrame(
    '<section data-lx-doc-tab><figure data-lx-object>o</figure><li>row</li><p>text</p></section>',
  );
  setDocShellOn(true);
  const toggled = vi.fn();
  provideCanvas({ caretObjectClickTarget: (el) => el.closest<HTMLElement>('[data-lx-object]') });
  provideTextEditing({
    checklistBoxAt: (el) => (el.matches('li') ? (el as HTMLElement) : null),
    toggleChecklistItem: toggled,
    caretContextFor: (el) => ({ container: el.closest('section')!, profile: {} as never }),
  });
  // The object is selected on the press already, and the click that follows must not change that.
  press(at('figure'), 'mousedown');
  expect(selectedElement).toBe(at('figure'));
  press(at('figure'), 'click');
  expect(selectedElement).toBe(at('figure'));
  // Prevented, so that ticking the box does not also move the caret into the row. The press on
  // plain text below is left alone, because there the browser has to place the caret.
  expect(press(at('li'), 'mousedown')).toBe(false);
  expect(toggled).toHaveBeenCalledWith(at('li'));
  expect(press(at('p'), 'mousedown')).toBe(true);
});

test('selected words are reported, at most two thousand characters of them, and blanks are none', async () => {
  const { posted, at } = openFrame(`<p>${'x'.repeat(5000)}</p><pre>   </pre>`);
  const select = async (el: Element) => {
    getSelection()!.selectAllChildren(el);
    // The browser sends its own selectionchange later, so one is dispatched by hand. Either may
    // post a report, which is why the newest message is read and not a fixed one.
    await vi.waitFor(() => document.dispatchEvent(new Event('selectionchange')));
    return posted('text-selection-changed').at(-1)!;
  };
  expect((await select(at('p'))).selectedText).toHaveLength(2000);
  // A pre keeps its three spaces, so the selection does hold characters. They are still reported
  // as no selection, with the text emptied.
  expect(await select(at('pre'))).toEqual({ selectedText: '', hasSelection: false });
});

test('a release tells others the nearest element with an id', () => {
  const { posted, at } = openFrame('<section data-lumivex-ele-id="s"><p>x</p></section><i>y</i>');
  // The caret stands in the section and the release happens outside it. The reported id is that of
  // the section, so it is taken from the caret and not from the element under the pointer.
  getSelection()!.collapse(at('p').firstChild, 1);
  press(at('i'), 'mouseup');
  expect(posted('cursor-position')).toEqual([{ elementId: 's' }]);
});

test('whoever has written in one of the runtime’s own panels is still where they were', () => {
  const { posted, at } = openFrame(
    '<section data-lumivex-ele-id="s"><aside data-veskarune-overlay="comments"><b>Send</b></aside></section><i>y</i>',
  );
  getSelection()!.collapse(at('b').firstChild, 1);
  // The panel lies inside a section that has an id, yet neither release may report it: the caret
  // is in the panel both times, even when the pointer is released elsewhere.
  press(at('b'), 'mouseup');
  press(at('i'), 'mouseup');
  expect(posted('cursor-position')).toEqual([]);
});

test('only a form that the person sends is sent', () => {
  const { at } = openFrame('<form><button>Send</button></form>');
  const submit = () => at('form').dispatchEvent(new SubmitEvent('submit', { bubbles: true, cancelable: true }));
  expect(submit()).toBe(false);
  // An event made by a script has isTrusted set to false and cannot be changed, so a plain object
  // takes its place. A null submitter means a form sent without a button.
  const event = (submitter: string | null) =>
    ({
      isTrusted: true,
      submitter: submitter && new DOMParser().parseFromString(submitter, 'text/html').body.firstElementChild,
    }) as SubmitEvent;
  expect(isGenuineUserSubmit(event(null))).toBe(true);
  expect(isGenuineUserSubmit(event('<button>x</button>'))).toBe(true);
  expect(isGenuineUserSubmit(event('<button type="button">x</button>'))).toBe(false);
  expect(isGenuineUserSubmit(event('<input type="image">'))).toBe(true);
  expect(isGenuineUserSubmit({ ...event(null), isTrusted: false } as SubmitEvent)).toBe(false);
});

// The points are measured from the element's top left corner. On the audio bar 39 px across hits a
// control and 60 px does not. On the video the strip near the bottom and the middle count, but
// without the controls attribute the same middle point does not.
test.each([
  ['<audio controls style="width:300px;height:40px;display:block">', 39, 20, true],
  ['<audio controls style="width:300px;height:40px;display:block">', 60, 20, false],
  ['<video controls style="width:400px;height:300px;display:block">', 10, 290, true],
  ['<video controls style="width:400px;height:300px;display:block">', 200, 150, true],
  ['<video controls style="width:400px;height:300px;display:block">', 20, 100, false],
  ['<video style="width:400px;height:300px;display:block">', 200, 150, false],
])('%s at %i, %i: a click for its controls is %s', (markup, x, y, isControl) => {
  const { at } = openFrame(markup);
  const media = at('audio, video');
  const { left, top } = media.getBoundingClientRect();
  expect(isMediaControlClick(media, { clientX: left + x, clientY: top + y })).toBe(isControl);
});

test('the menu key asks for the menu of what is selected', () => {
  const { posted, at } = openFrame('<p>one</p><p id="two">two</p>');
  selectElementForEdit(at('#two'));
  // Button 0 is what tells the menu key from a right click. The event lands on the body, yet the
  // menu must be for the selected paragraph.
  press(document.body, 'contextmenu', { button: 0 });
  expect(posted('context-menu')).toMatchObject([{ tagName: 'p', textContent: 'two' }]);
});

test('a right click asks for the menu of what was clicked, with the object around it', () => {
  const { posted, at } = openFrame(
    '<section data-lx-doc-tab><figure data-lx-object data-lx-flow="wrap"><p>words</p></figure></section>',
  );
  // The menu is for the paragraph under the pointer, while docObject describes the figure around
  // it, whose data-lx-flow gives "wrap".
  press(at('p'), 'contextmenu', { button: 2, clientX: 30, clientY: 12 });
  expect(posted('context-menu')).toMatchObject([
    {
      tagName: 'p',
      textContent: 'words',
      mouseX: 30,
      mouseY: 12,
      docObject: { flow: 'wrap', inColumns: false },
    },
  ]);
});
