/*
 * Checks what reaches the page, and who has the keyboard, while somebody types beside it. An
 * iframe with its own `send` plays the page: it gathers letters, pastes and commands in one
 * string, and numbers the offers of the keyboard. It answers an offer at once unless `isBusy` is
 * set; then a test answers by hand through `takeFrameReport`. Most tests start `typeInPage`, press
 * keys or the mouse, and compare the string and the focused element.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Pasted } from '#shared/frame/pasted.ts';
import { type FrameTarget, setEditorFrame, toEditorFrame } from '../frame/frame-target.ts';
import { takeFrameReport } from '../reports/frame-reports.ts';
import { returnKeyboard } from './keyboard-return.ts';
import { hearPressesBeside } from './pressed-beside.ts';
import { typeInPage } from './type-in-page.ts';

let frame: FrameTarget;
let sent: string;
let isBusy: boolean;
let offers: number[];

beforeEach(() => {
  // The h1 and the nav count as beside the page, the buttons and the input as controls, the last p
  // as neither. Only the nav, by its tabindex, can get the keyboard from a press beside the page.
  document.body.innerHTML =
    '<header><h1>Plan</h1></header><nav tabindex="-1">Tabs</nav><button>New slide</button><button>Other</button><input><p>Other</p>';
  sent = '';
  isBusy = false;
  offers = [];
  frame = document.body.appendChild(document.createElement('iframe')) as unknown as FrameTarget;
  frame.send = (channel, ...[what]) => {
    // A command without a value, such as bold, leaves `[command]`, so its place among the letters
    // can be checked.
    if (channel === 'toolbar:action') sent += (what as { value?: string }).value ?? '[command]';
    if (channel === 'page:paste') sent += `[${(what as Pasted).texts['text/plain']}]`;
    if (channel === 'keyboard:offered') offers.push(what as number);
    // The answer comes inside the call that offers, so `typeInPage` must have set its timer before
    // it offers.
    if (channel === 'keyboard:offered' && !isBusy) takeFrameReport('keyboard:wanted', what);
  };
  setEditorFrame(frame);
  document.querySelector('button')!.focus();
  // The noted press outlives a test, as it is kept in the module; this forgets it.
  hearPressesBeside();
});
afterEach(() => setEditorFrame(null));

/** At once, however busy the machine is. Answers whether anybody else hears of it. */
function press(key: string, held: KeyboardEventInit = {}): boolean {
  // Without `cancelable`, preventDefault would do nothing and the answer would be true for each
  // key.
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...held });
  return document.activeElement!.dispatchEvent(event);
}

/**
 * A real click, since a dispatched mousedown would not move the keyboard.
 */
const pressByMouse = (place: string) => userEvent.click(document.querySelector(place)!);

function paste(text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  document.activeElement!.dispatchEvent(event);
}

test('keys, pastes and commands reach the page in the order in which they were pressed; then it has the keyboard', async () => {
  typeInPage(['S']);
  press('e');
  press('ArrowLeft', { shiftKey: true });
  // The browser pastes only if it may go on with the key.
  expect(press('v', { ctrlKey: true })).toBe(true);
  paste('ea');
  toEditorFrame('toolbar:action', { command: 'bold' });
  returnKeyboard();
  press('@', { ctrlKey: true, altKey: true, modifierAltGraph: true });
  press('a', { ctrlKey: true });
  expect(sent).toBe('Se\uE020\uE001[ea][command]@\uE021a');
  // All of it was sent while the button still had the keyboard, even after `returnKeyboard()`; it
  // moves only at the pause.
  expect(document.activeElement?.textContent).toBe('New slide');
  await expect.poll(() => document.activeElement).toBe(frame);
});

test('a page that is busy with what was typed gets the keyboard once it rests, and nobody has gone on typing', async () => {
  isBusy = true;
  typeInPage(['S']);
  await expect.poll(() => offers.length).toBe(1);
  press('e');
  // The `e` has set the current offer back to 0, so an answer to the first one counts no more. The
  // next pause makes a new offer with a new number.
  takeFrameReport('keyboard:wanted', offers[0]);
  expect(document.activeElement).not.toBe(frame);
  await expect.poll(() => offers.length).toBe(2);
  takeFrameReport('keyboard:wanted', offers[1]);
  expect(document.activeElement).toBe(frame);
  expect(sent).toBe('Se');
});

test('whoever writes by an input method has the keyboard in the page at once', async () => {
  // With this language the pause is 0: the keyboard moves by a timer of 0 ms, and no offer is
  // made.
  document.documentElement.lang = 'ja';
  onTestFinished(() => document.documentElement.removeAttribute('lang'));
  typeInPage();
  await new Promise((rest) => setTimeout(rest, 20));
  expect(document.activeElement).toBe(frame);
});

test.each([
  ['a field', 'input', 'Sx'],
  ['another button', 'button + button', 'Sx'],
])('whoever turns to %s goes on there', async (_what, place, written) => {
  typeInPage(['S']);
  press('x');
  await pressByMouse(place);
  // True means that nobody has called preventDefault: the key is left to the element that was
  // pressed.
  expect(press('y')).toBe(true);
  await new Promise((rest) => setTimeout(rest, 300));
  expect(sent).toBe(written);
  expect(document.activeElement?.matches(place)).toBe(true);
});

test('a tool that leaves the keyboard where it is takes no letter', async () => {
  // With its mousedown prevented, the click leaves the keyboard on the first button, and the
  // typing goes on from there.
  document.querySelector('button + button')!.addEventListener('mousedown', (event) => event.preventDefault());
  isBusy = true;
  typeInPage(['S']);
  await pressByMouse('button + button');
  isBusy = false;
  press('e');
  expect(sent).toBe('Se');
  await expect.poll(() => document.activeElement).toBe(frame);
});

test.each([
  ['h1', '{Control>}a{/Control}New', 'S'],
  ['h1', 'e{Control>}a{/Control}New', 'Se'],
  // Somebody who hasn't noticed that they have left the page.
  ['h1', 'ea', 'Sea'],
  ['nav', 'ea', 'Sea'],
  // What they select then is what they have written.
  ['h1', 'ea{Control>}a{/Control}{Control>}b{/Control}', 'Sea\uE021a\uE010'],
  ['h1', '{Control>}b{/Control}ea', 'S\uE010ea'],
  // The words there are copied, and not the page's.
  ['h1', '{Control>}cc{/Control}ea', 'Sea'],
])(
  'whoever presses beside a page that is still busy with their words, on %s, and types %s has written %s',
  async (place, keys, written) => {
    isBusy = true;
    typeInPage(['S']);
    await expect.poll(() => offers.length).toBe(1);
    await pressByMouse(place);
    // This late answer must not move the keyboard: the click has set the offer back to 0, and
    // `end(true)` returns early while the press beside counts.
    takeFrameReport('keyboard:wanted', offers[0]);
    await userEvent.keyboard(keys);
    expect(sent).toBe(written);
    expect(document.activeElement).not.toBe(frame);
  },
);

test('whoever has pressed beside the page long before, and now goes on in it by key, has the keyboard there', async () => {
  await pressByMouse('h1');
  // Asking for the page anew forgets the earlier press on the h1, which would otherwise hold the
  // keyboard back.
  typeInPage();
  await expect.poll(() => document.activeElement).toBe(frame);
});

test.each([
  ['a button', 'button + button'],
  ['nothing', 'p'],
])('whoever presses beside the page, and then %s, can be led back to it', async (_what, place) => {
  isBusy = true;
  typeInPage(['S']);
  await pressByMouse('h1');
  isBusy = false;
  // This press takes the place of the one on the h1, and neither a control nor the p counts as
  // beside.
  await pressByMouse(place);
  await new Promise((rest) => setTimeout(rest, 300));
  returnKeyboard();
  expect(document.activeElement).toBe(frame);
});

test('whoever has gone from there to a button by key has the keyboard in the page after that, too', async () => {
  await pressByMouse('h1');
  // The nav has tabindex -1 and is passed over, so Tab goes from the h1 to a button.
  await userEvent.keyboard('{Tab}');
  typeInPage(['S']);
  await expect.poll(() => document.activeElement).toBe(frame);
});

// A blur of the window clears the press only while an iframe has the keyboard. In the third row
// the nav has it, so the press still counts.
test.each([
  ['on h1', 'h1', () => {}],
  ['on nav', 'nav', () => {}],
  ['on nav, and looked at another window,', 'nav', () => window.dispatchEvent(new FocusEvent('blur'))],
])(
  'whoever has pressed beside the page, %s and goes on writing has the keyboard in it at the next pause',
  async (_what, place, looksAway) => {
    isBusy = true;
    typeInPage(['S']);
    await pressByMouse(place);
    looksAway();
    press('e');
    // The first letter starts no timer while the press counts. This second one clears it, and the
    // pause that ends in an offer begins.
    press('a');
    isBusy = false;
    await expect.poll(() => document.activeElement).toBe(frame);
    expect(sent).toBe('Sea');
  },
);
