/*
 * Typing and pasting that the page holds back while the shell may still have something to say are
 * played through here, with real keys and a shell that the tests act themselves. Questions on
 * `keyboard:here` pile up in `asked`, and `answer` replies to them with `keyboard:yours`. Most
 * tests place a caret, give a reason to wait, type, see that nothing has changed, and answer only
 * after the caret or focus stands where the text should go. The key handling is installed once for
 * all tests, while the questions and the link to the shell are renewed before each.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { ANSWERS_WITHIN_MS, installEarlyKeys, keepKeys } from './early-keys.ts';
import { installWriteAt } from './write-at.ts';

/** The questions that the shell hasn't answered yet. */
let asked: unknown[][] = [];
let hear: ReturnType<typeof replaceHost>;
/**
 * The list is emptied before the first reply goes out, so a question that a reply brings about
 * stays open for the next call.
 */
const answer = () => {
  for (const args of asked.splice(0)) hear('keyboard:yours', args);
};

beforeAll(async () => {
  beginFrame();
  // The first key would bring the keyboard here.
  await userEvent.click(document.body);
  // Inserts at the selection of that moment, so text that has waited lands where the caret is by
  // then, not where it was when the keys were pressed.
  installEarlyKeys((text) => document.execCommand('insertText', false, text));
});
beforeEach(() => {
  // However long the keys take here, the shell has time to answer.
  const { setTimeout: later } = window;
  // Only the timer with exactly this delay is stretched, to 1e9 ms, or about eleven and a half
  // days; that still fits the browser's 32-bit delay, beyond which a timer would fire at once.
  // `later` has to be taken before the spy is set, or the mock would call itself.
  vi.spyOn(window, 'setTimeout').mockImplementation(((run: () => void, ms?: number) =>
    later(run, ms === ANSWERS_WITHIN_MS ? 1e9 : ms)) as typeof setTimeout);
  asked = [];
  hear = replaceHost((channel, args) => channel === 'keyboard:here' && asked.push(args), {
    givesKeyboard: false,
  });
});
afterEach(() => {
  // With the stretched timer a question left open would not run out by itself, and its keys could
  // reach into the next test.
  answer();
  vi.restoreAllMocks();
});

/**
 * The line needs a text node as its first child: `at` then counts characters, so 3 in "one" is its
 * end.
 */
function writeIn(line: HTMLElement, at: number): void {
  line.contentEditable = 'true';
  line.focus();
  getSelection()!.collapse(line.firstChild, at);
}

/**
 * Marks the caret by writing into the page: "one" with the caret at 1 gives "o^ne". The mark
 * stays, so this belongs after the other checks of that line. Throws when nothing holds a
 * selection.
 */
function shown(line: Element): string | null {
  getSelection()!.getRangeAt(0).insertNode(document.createTextNode('^'));
  return line.textContent;
}

test('what is typed right after the first press in a page waits for what the shell has for it, and after no other press', () => {
  installWriteAt();
  const press = () => {
    dispatchEvent(new FocusEvent('blur'));
    dispatchEvent(new PointerEvent('pointerdown'));
    dispatchEvent(new FocusEvent('focus'));
    return asked.length;
  };
  // Nothing is answered in between, so the length is a running total: the second 1 means that the
  // second press asked nothing.
  expect([press(), press()]).toEqual([1, 1]);
});

// The caret comes back at 1 in "one". In the second row Backspace leaves "ne", the arrow steps
// behind the "n", "a" makes "nae", and Delete takes the "e": "na^".
test.each([
  ['letters', 'ver ', 'over ^ne'],
  ['keys that change something', '{Backspace}{ArrowRight}a{Delete}', 'na^'],
  ['a key that somebody takes', 'v{Escape}e', 'ove^ne'],
])('%s that come before the keyboard are typed at the caret once it is here', async (_what, keys, written) => {
  document.body.innerHTML = '<p>one</p>';
  const line = document.querySelector('p')!;
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  const heard = vi.fn((event: Event) => event.preventDefault());
  line.addEventListener('keydown', (event) => event.key === 'Escape' && heard(event));
  // As the caret comes back.
  addEventListener('focus', () => writeIn(line, 1), { once: true });
  // The page was busy since they were pressed, and hears of them and of the keyboard at once.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 60_000);
  await userEvent.keyboard(keys);
  expect(line.textContent).toBe('one');

  hasFocus.mockRestore();
  dispatchEvent(new FocusEvent('focus'));
  answer();
  expect(shown(line)).toBe(written);
  expect(heard).toHaveBeenCalledTimes(keys.includes('Escape') ? 1 : 0);
});

test('what is typed right after a command of the shell waits until that has been done', async () => {
  document.body.innerHTML = '<p>one</p><p>two</p>';
  const [first, second] = document.querySelectorAll('p');
  writeIn(first!, 3);
  dispatchEvent(new FocusEvent('blur'));
  await userEvent.keyboard(' a');
  dispatchEvent(new FocusEvent('focus'));
  await userEvent.keyboard('nd');
  expect(document.body.textContent).toBe('onetwo');
  // The command that was on its way.
  writeIn(second!, 3);
  // The caret has moved by now, so " and" goes behind "two", although its letters were pressed
  // while the caret was in the first line.
  answer();
  await userEvent.keyboard(' more');
  expect(shown(second!)).toBe('two and more^');
  expect(first!.textContent).toBe('one');
});

test('what waits is written where the person was before they press another place', async () => {
  document.body.innerHTML = '<p>one</p><p>two</p>';
  const [first, second] = document.querySelectorAll('p');
  writeIn(first!, 3);
  hear('shell:pressed', []);
  await userEvent.keyboard(' more');
  expect(first!.textContent).toBe('one');
  // No answer is given here: the press itself must release the text, and do so before the caret
  // moves to the second line.
  await userEvent.click(second!);
  expect(document.body.textContent).toBe('one moretwo');
});

test('the first key after a command still presses a button and sends a form of the page', async () => {
  document.body.innerHTML = '<button>Start</button><form><input></form>';
  const heard: string[] = [];
  const note = (event: Event) => {
    // Also keeps the submitted form from loading another page over the test.
    event.preventDefault();
    heard.push(event.type);
  };
  document.querySelector('button')!.addEventListener('click', note);
  document.querySelector('form')!.addEventListener('submit', note);
  for (const name of ['button', 'input']) {
    document.querySelector<HTMLElement>(name)!.focus();
    hear('shell:pressed', []);
    await userEvent.keyboard('{Enter}');
  }
  // Checked without any answer, so Enter must have worked while the shell's reply was still open.
  expect(heard).toEqual(['click', 'submit']);
});

test('what is typed in a field that the shell is about to close is written where the person goes on', async () => {
  document.body.innerHTML = '<p>one</p><input>';
  const line = document.querySelector('p')!;
  const field = document.querySelector('input')!;
  field.focus();
  hear('shell:pressed', []);
  await userEvent.keyboard(' more');
  expect(field.value).toBe('');
  // The field goes and the caret moves before the answer; the other way round the text would still
  // find the field focused.
  field.remove();
  writeIn(line, 3);
  answer();
  expect(shown(line)).toBe('one more^');
});

test('what is typed for a field that is about to open stands in it, with the Escape that leaves it', async () => {
  document.body.innerHTML = '<p>one</p><textarea></textarea>';
  const line = document.querySelector('p')!;
  const field = document.querySelector('textarea')!;
  field.addEventListener('keydown', ({ key }) => key === 'Escape' && writeIn(line, 3));
  writeIn(line, 0);
  // With the words selected, a key that slipped through would replace them and show up at once.
  getSelection()!.selectAllChildren(line);
  // However long the keys take here, they are kept.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const letGo = keepKeys();
  vi.useRealTimers();
  await userEvent.keyboard('Is it?{Escape} more');
  expect([line.textContent, field.value]).toEqual(['one', '']);
  field.focus();
  // The keys must be replayed one by one, each to whatever has focus then: Escape moves the caret
  // into the line, and only so does " more" land there.
  letGo();
  expect([shown(line), field.value]).toEqual(['one more^', 'Is it?']);
});

test('a field that never comes keeps no keys for ever', async () => {
  document.body.innerHTML = '<p>one</p>';
  const line = document.querySelector('p')!;
  writeIn(line, 3);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // What this returns is never called, so only its own timer can end the wait. The fake clock must
  // be in place before the call to govern that timer.
  keepKeys();
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  await userEvent.keyboard(' more');
  expect(shown(line)).toBe('one more^');
});

test('a key that waits is let go of after it was pressed', async () => {
  document.body.innerHTML = '<p>one</p>';
  const line = document.querySelector('p')!;
  writeIn(line, 3);
  const heard: string[] = [];
  for (const type of ['keydown', 'keyup']) line.addEventListener(type, () => heard.push(type));
  hear('shell:pressed', []);
  await userEvent.keyboard('{ArrowLeft}');
  expect(heard).toEqual([]);
  answer();
  expect(heard).toEqual(['keydown', 'keyup']);
});

test('what is pasted in a field right after a press beside the page comes behind the letters before it', async () => {
  document.body.innerHTML = '<input value="new"><textarea></textarea>';
  const [source, field] = document.querySelectorAll<HTMLInputElement>('input, textarea');
  source!.select();
  await userEvent.copy();
  field!.focus();
  hear('shell:pressed', []);
  await userEvent.keyboard('a ');
  await userEvent.paste();
  await userEvent.keyboard(' word');
  answer();
  expect(field!.value).toBe('a new word');
});

test('what is pasted right after a command of the shell waits with the letters around it', async () => {
  document.body.innerHTML = '<p>one</p>';
  const line = document.querySelector('p')!;
  writeIn(line, 3);
  getSelection()!.selectAllChildren(line);
  await userEvent.copy();
  // Otherwise the "<" would replace the words that were just copied.
  getSelection()!.collapseToEnd();
  hear('shell:pressed', []);
  await userEvent.keyboard('<');
  await userEvent.paste();
  await userEvent.keyboard('>');
  expect(line.textContent).toBe('one');
  answer();
  expect(shown(line)).toBe('one<one>^');
});

test.each([
  ['the pointer is beside it', 'mouseleave', 'one'],
  ['the pointer is in it', 'mouseenter', 'one!'],
])(
  'a key that a busy page hears late waits for the news of a press in the shell if %s',
  async (_where, moved, shownThen) => {
    document.body.innerHTML = '<p>one</p>';
    const line = document.querySelector('p')!;
    writeIn(line, 3);
    document.documentElement.dispatchEvent(new MouseEvent(moved));
    await new Promise((rest) => setTimeout(rest, 300));
    const now = performance.now.bind(performance);
    // The clock runs 50 ms ahead while the timestamps of events do not, so each key looks that
    // much older when it is heard.
    vi.spyOn(performance, 'now').mockImplementation(() => now() + 50);
    await userEvent.keyboard('!');
    expect(line.textContent).toBe(shownThen);
    answer();
    // For the pointer inside, where the letter was written at once, this also shows that the
    // answer doesn't write it again.
    expect(line.textContent).toBe('one!');
  },
);
