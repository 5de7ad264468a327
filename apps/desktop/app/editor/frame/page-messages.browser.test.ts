/*
 * Sends messages through `takePageMessage` as a page would and notes in `heard` which of them
 * reach the listeners. What was asked, seen or passed on last is kept in `pressed-in-page.ts` and
 * outlives a test, so the tests run on a fake clock that starts later each time. A dialog is any
 * element with `aria-modal` that a test puts into the document itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { onDocUi, onFrameReport } from '../reports/frame-reports.ts';
import { takePageMessage } from './page-messages.ts';
import { notePassedOn } from './pressed-in-page.ts';

let heard: string[];
let ends: (() => void)[];
let begins = 0;

beforeEach(() => {
  vi.useFakeTimers();
  // The clock begins anew: whatever an earlier test has opened is long closed.
  begins += 60_000;
  vi.advanceTimersByTime(begins);
  heard = [];
  ends = [
    onFrameReport('open-media-gallery', () => heard.push('gallery')),
    onFrameReport('autocomplete:off', () => heard.push('off')),
    onFrameReport('content-changed', () => heard.push('words')),
    onDocUi(({ open }) => heard.push(String(open))),
  ];
});
afterEach(async () => {
  document.querySelector('[aria-modal]')?.remove();
  // The loop that follows a dialog runs until 3000 ms after the last ask, and a held ask can come
  // up to 1000 ms late. Both must end on the fake clock, or the next test begins with a dialog
  // still being followed.
  await vi.advanceTimersByTimeAsync(5000);
  for (const end of ends) end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const say = (open: string, more = {}) => ['doc:ui', { open, ...more }] as const;
const GALLERY = ['open-media-gallery', {}] as const;

// `toString` stands for names that every plain object inherits: it must not pass as a known one.
test.each<[message: readonly [string, object?], unpressed: string[], pressed: string[]]>([
  [['content-changed', {}], ['words'], ['words']],
  [GALLERY, [], ['gallery']],
  [['autocomplete:off'], [], ['off']],
  [say('find'), [], ['find']],
  [say('proofread'), [], ['proofread']],
  [say('proofread', { auto: true }), ['proofread'], ['proofread']],
  [say('save'), ['save'], ['save']],
  [say('emailCollaborators'), [], []],
  [say('toString'), [], []],
])('%j', (message, unpressed, pressed) => {
  takePageMessage(message[0], message[1], false);
  expect(heard).toEqual(unpressed);
  heard = [];
  takePageMessage(message[0], message[1], true);
  expect(heard).toEqual(pressed);
});

test('a browser that doesn’t tell where the person has pressed counts every press in the window', () => {
  const press = vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(false);
  // Without a third argument `wasPressed` is null, and only then does the browser's own state
  // decide.
  takePageMessage(...GALLERY);
  expect(heard).toEqual([]);
  press.mockReturnValue(true);
  takePageMessage(...GALLERY);
  expect(heard).toEqual(['gallery']);
});

test('a dialog that was closed doesn’t come back at once, and a press right after it waits for a moment', async () => {
  const asksOnAndOn = async (ms: number) => {
    for (let since = 0; since < ms; since += 20) {
      takePageMessage(...GALLERY, true);
      await vi.advanceTimersByTimeAsync(20);
    }
  };
  takePageMessage(...GALLERY, true);
  const dialog = document.createElement('div');
  dialog.ariaModal = 'true';
  document.body.append(dialog);
  await asksOnAndOn(8000);
  dialog.remove();
  // The dialog closed at 8000 ms. Each ask until 8900 replaces the held one and waits for what is
  // left of the 1000 ms of quiet, so a single gallery opens, at 9000.
  await asksOnAndOn(900);
  expect(heard).toEqual(['gallery']);
  // The find bar is none.
  takePageMessage(...say('find'), true);
  expect(heard).toEqual(['gallery', 'find']);
  await vi.advanceTimersByTimeAsync(200);
  expect(heard).toEqual(['gallery', 'find', 'gallery']);
});

test.each([10, 100])(
  'whoever closes a dialog after %i ms gets the next thing that they press for',
  async (ms) => {
    const dialog = document.createElement('div');
    dialog.ariaModal = 'true';
    takePageMessage(...GALLERY, true);
    document.body.append(dialog);
    await vi.advanceTimersByTimeAsync(ms);
    dialog.remove();
    // After 10 ms only the observer has seen the dialog, as the loop looks every 50. The ask at 60
    // is within 500 ms of the first, yet counts as a new one because a dialog was seen since; it
    // is held for 950 ms.
    await vi.advanceTimersByTimeAsync(50);
    takePageMessage(...say('characters'), true);
    await vi.advanceTimersByTimeAsync(1100);
    expect(heard).toEqual(['gallery', 'characters']);
  },
);

test('what the person has chosen in the shell’s menus is a press for the page, too', async () => {
  vi.spyOn(navigator.userActivation, 'isActive', 'get').mockReturnValue(true);
  // This command isn't noted even while a press is active, so the message after it is refused.
  notePassedOn({ command: 'docSuggesting', value: '{}' });
  takePageMessage(...say('citations'), false);
  expect(heard).toEqual([]);
  notePassedOn({ command: 'docCitations', value: 'open' });
  takePageMessage(...say('citations'), false);
  expect(heard).toEqual(['citations']);
  await vi.advanceTimersByTimeAsync(6000);
  takePageMessage(...say('citations'), false);
  expect(heard).toEqual(['citations']);
});
