/*
 * Plays single cases of typing ahead with an iframe whose `send` is replaced, so that `pressed`
 * holds the text the page was sent. Most cases ask for a page, press keys, let it open and come,
 * and compare `pressed` with what was meant for it. Letters typed before it comes have to wait;
 * those after it follow into it while the keyboard is still elsewhere. What waits is kept in the
 * module under test, so it has to be ended after each case.
 */
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { PageKind } from '#shared/page/format/page-kind.ts';
import { leadToScreen } from '../../core/host/lazy-named.ts';
import { pause } from '../../core/pause.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import { openSearch } from '../../editor/view/typed-after-enter.ts';
import { goOnWriting } from './first-words.ts';
import { openWhenMade } from './open-when-made.ts';
import {
  dropLetters,
  keepLettersFor,
  keepLettersForOpening,
  openNewPage,
  takeLetters,
} from './written-ahead.ts';
import '../../editor/frame/document-frame.css';

let pressed: string[];

beforeEach(() => {
  document.body.innerHTML =
    '<button>Create new</button><input><div class="doc-pane" style="height: 200px"><div class="doc-frames"><iframe class="doc-frame"></iframe></div></div>';
  pressed = [];
  const frame = document.querySelector('iframe') as FrameTarget;
  // The keyboard is granted within `send` itself. The picture is reported by a timer, so what
  // waits for it happens only after the test gives way.
  frame.send = (channel, ...[sent]) => {
    if (channel === 'toolbar:action') pressed.push((sent as { value: string }).value);
    if (channel === 'keyboard:offered') takeFrameReport('keyboard:wanted', sent);
    if (channel === 'frame:draw') setTimeout(takeFrameReport, 0, 'frame:drawn');
  };
  setEditorFrame(frame);
  document.querySelector('button')!.focus();
});
afterEach(async () => {
  // Waiting for the making to end lets `keepLettersFor` forget its page. A request in the next
  // test would otherwise join it, with its letters.
  await endMaking(null);
  dropLetters();
  setEditorFrame(null);
});

let endMaking: (path: string | null) => unknown = () => {};

/**
 * The making stays open until `endMaking` is called. That returns the promise of `keepLettersFor`,
 * so a caller can wait for its last steps too. Ending it twice changes nothing.
 */
function askForPage(options?: Parameters<typeof keepLettersFor>[1]): void {
  const making = Promise.withResolvers<string | null>();
  const made = keepLettersFor(() => making.promise, options);
  endMaking = (path) => {
    making.resolve(path);
    return made;
  };
}

/** A new page is made, and begins to open. */
function opens(path = 'new.html'): void {
  // The waiting page gets its path first, so `keepLettersForOpening` recognises it. In the other
  // order that would begin a second, old page and hear the keys for it.
  openNewPage(path);
  keepLettersForOpening(path);
  endMaking(path);
}

/** It can be written in. */
function comes(kind: PageKind = 'doc', text = ''): void {
  goOnWriting(document.querySelector('iframe') as FrameTarget, kind, text, takeLetters());
}

/** At once, however busy the machine is. Answers whether the button hears of it. */
const press = (key: string): boolean =>
  document
    .querySelector('button')!
    .dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

/** Whether a press there is the page's. */
function isOpenToPresses(page: Element): boolean {
  const { left, top, width, height } = page.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2) === page;
}

/**
 * Only sends the event: the focus stays where it was, unlike after `userEvent.click`.
 */
const pressByMouse = (selector: string) =>
  document.querySelector(selector)!.dispatchEvent(new MouseEvent('mousedown', { detail: 1, bubbles: true }));

test('what is written while a new page is on its way stands in it, in its order', async () => {
  let presses = 0;
  document.querySelector('button')!.onclick = () => presses++;
  askForPage();
  // Asks again while the first page is being made. It answers null without ending that, so the
  // letters go on waiting.
  await keepLettersFor(async () => null);
  // The title is bold already.
  await userEvent.keyboard('{ArrowDown}{Control>}b{/Control}Dear Ms{Backspace}r{Tab}');
  await userEvent.keyboard('{Control>}b{/Control}Haas{ArrowDown}');
  opens();
  comes();
  press(',');
  press(' ');
  // The arrow and Ctrl+B before the first word are missing, while Backspace and Tab after it
  // arrive as `\b` and `\t`. The comma and the space were pressed on the button after the page had
  // come.
  expect(pressed.join('')).toBe('Dear Ms\br\t\uE010Haas\uE004, ');
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  expect(presses).toBe(0);
});

test('one more Enter after the choice in a menu doesn’t open that again', async () => {
  let opened = 0;
  const opener = document.querySelector('button')!;
  opener.onclick = () => opened++;
  // As it closes.
  queueMicrotask(() => opener.focus());
  // `leaveButton` is queued after the focus above, so it runs second and takes the keyboard off
  // the opener again. Enter then presses nothing, and before the first word it isn't kept either.
  askForPage();
  await userEvent.keyboard('{Enter}Harbour');
  opens();
  comes();
  expect(pressed.join('')).toBe('Harbour');
  expect(opened).toBe(0);
});

test('what was written since the page was asked for stands in it, and nothing that was meant for another', async () => {
  askForPage();
  press('N');
  opens();
  for (const key of ['s', 'c', '0'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey: true }));
  press('e');
  comes();
  expect(pressed.splice(0).join('')).toBe('Ne');

  keepLettersForOpening('a.html');
  press('x');
  pressByMouse('button');
  expect(press('x')).toBe(true);
  // Another path begins a page without letters, so the x for a.html is gone. H, a and r were
  // pressed before this call and are its first ones.
  keepLettersForOpening(
    'b.html',
    [...'Har'].map((key) => new KeyboardEvent('keydown', { key })),
  );
  document.body.dispatchEvent(new MouseEvent('mousedown', { detail: 2 }));
  press('b');
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'o', ctrlKey: true }));
  // A file is searched for.
  expect(press('o')).toBe(true);
  comes();
  expect(pressed.join('')).toBe('Harb');
});

test('whoever presses where the page will be goes on writing in it; what follows another press is meant for that', () => {
  askForPage();
  press('D');
  pressByMouse('body');
  press('e');
  pressByMouse('button');
  expect(press('x')).toBe(true);
  // Only an old page is listened for anew when it opens. The person has turned to the button, so
  // the next x isn't taken either.
  opens();
  expect(press('x')).toBe(true);
  comes();
  expect(pressed.join('')).toBe('De');
});

test('a press on the new page takes no letter before that can be written in, and none in the dialog where it was asked for', async () => {
  document.body.insertAdjacentHTML('beforeend', '<form aria-modal="true"><button>Lesson</button></form>');
  const page = document.querySelector('iframe')!;
  // `keepLettersFor` looks for the dialog around the focused element, so the focus has to be in it
  // before the page is asked for.
  document.querySelector<HTMLElement>('form button')!.focus();
  askForPage();
  press('D');
  pressByMouse('form button');
  press('e');
  opens();
  document.querySelector('form')!.remove();
  // `force` clicks without waiting until the page itself would receive the press, which it doesn't
  // while it is covered.
  await userEvent.click(page, { force: true });
  await userEvent.keyboard('ar');
  comes();
  expect(pressed.join('')).toBe('Dear');
  // Nor does it lead them elsewhere while they are on their way. They are there by the page's next picture.
  expect(isOpenToPresses(page)).toBe(false);
  await expect.poll(() => isOpenToPresses(page)).toBe(true);
});

test.each<PageKind>(['doc', 'slides'])(
  'a press on a page that opens again takes no letter before that can be written in, and is one as soon as it can: %s',
  (kind) => {
    const page = document.querySelector('iframe')!;
    keepLettersForOpening('a.html');
    expect(isOpenToPresses(page)).toBe(false);
    // No letter was typed, so there is none to be drawn first: the page has to be open to presses
    // in the same turn, without polling.
    comes(kind);
    expect(isOpenToPresses(page)).toBe(true);
  },
);

test('whoever presents a page before that can be written in presses their way through it at once', () => {
  keepLettersForOpening('a.html');
  document.querySelector('.doc-pane')!.setAttribute('data-shown', 'true');
  expect(isOpenToPresses(document.querySelector('iframe')!)).toBe(true);
});

test('a press on the page that is still open takes no letter of the new one there', async () => {
  const open = document.querySelector('iframe')!;
  askForPage();
  press('D');
  // The old page is still on the screen, and `keepLettersFor` covers it for 3000 ms. A click this
  // soon doesn't count as turning to it.
  await userEvent.click(open, { force: true });
  await userEvent.keyboard('ear');
  opens();
  comes();
  expect(pressed.join('')).toBe('Dear');
});

test.each([
  ['an empty page', false, ['7']],
  ['a sheet from a template', true, ['7']],
])(
  'what is typed in the dialog in which a page was asked for is meant for the page: %s',
  async (_what, hasWords, typed) => {
    document.body.insertAdjacentHTML('beforeend', '<form aria-modal="true"><input value="Plan"></form>');
    const dialog = document.querySelector('form')!;
    const field = dialog.querySelector('input')!;
    field.focus();
    askForPage({ hasWords });
    // The 7 is taken before the field can add it, so that still says Plan. A sheet from a template
    // gets it without the line break that a page gets.
    await userEvent.keyboard('7');
    opens();
    dialog.remove();
    comes('sheet');
    expect([field.value, pressed]).toEqual(['Plan', typed]);
  },
);

test('a page from a template gets a line of its own for what was typed for it, and none for words that have gone elsewhere', async () => {
  for (const [typed, line] of [
    ['D', ['\nD']],
    ['', []],
  ] as const) {
    askForPage({ hasWords: true });
    if (typed) press(typed);
    opens();
    document.querySelector('input')!.focus();
    // The focus is in the field by now, so e isn't the page's. In the first round D was typed
    // before that and gets its line; in the second nothing waits, so no empty line is written.
    press('e');
    comes('page');
    expect(pressed.splice(0)).toEqual(line);
    document.querySelector('button')!.focus();
  }
});

test.each([
  ['another page opens before the new one', () => keepLettersForOpening('other.html')],
  ['another page opens by itself before the new one', dropLetters],
  [
    'the new page is left for another one',
    () => {
      opens();
      dropLetters();
    },
  ],
])('what was typed for a new page stands in no other one: %s', (_how, otherOpens) => {
  askForPage();
  press('D');
  // From here on the keys aren't heard for the new page, but D still waits with it and must not be
  // handed to the one that comes.
  pressByMouse('button');
  otherOpens();
  comes();
  expect(pressed).toEqual([]);
});

test.each<PageKind>(['doc', 'slides'])(
  'a page that was opened before, and comes first, leaves what is written for the new one: %s',
  (kind) => {
    keepLettersForOpening('book.html');
    pressByMouse('button');
    askForPage();
    press('D');
    // `takeLetters` gives out what waits for book.html, which is nothing. `letGo` sees that the
    // person types for another page and goes on listening, so e joins D.
    comes(kind);
    press('e');
    expect(pressed).toEqual([]);
    opens();
    press('a');
    comes();
    expect(pressed.join('')).toBe('Dea');
  },
);

test('a converted file that is ready before the new page that was asked for since is offered, and takes none of its letters', async () => {
  const opened: string[] = [];
  const bring = () => openWhenMade((path) => void opened.push(path));
  const bringConverted = bring();
  let bringNew = bringConverted;
  const making = Promise.withResolvers<string>();
  const made = keepLettersFor(() => {
    // This runs inside `make`, when the new page is already noted as awaited. `bringConverted` was
    // created before that.
    bringNew = bring();
    return making.promise;
  });
  press('D');
  await bringConverted('converted.html');
  // The new page has to open before its making ends. If it were still the one being made then,
  // `keepLettersFor` would let it go, and D with it.
  await bringNew('new.html');
  making.resolve('new.html');
  await made;
  keepLettersForOpening('new.html');
  comes();
  expect([opened, pressed]).toEqual([['new.html'], ['D']]);
});

test('a search that is asked for ahead gets what was typed for it', async () => {
  const field = document.querySelector('input')!;
  const hear = (event: KeyboardEvent) => event.ctrlKey && event.key === 'f' && field.focus();
  addEventListener('keydown', hear);
  onTestFinished(() => removeEventListener('keydown', hear));
  // H and i are for the page. After Ctrl+F the search gets h, a, r and x, loses the x to Backspace
  // and goes on with b; the o and u below make it harbou.
  const keys = [...'Hi', 'f', ...'harx', 'Backspace', 'b', 'Enter'];
  keepLettersForOpening(
    'a.html',
    keys.map((key) => new KeyboardEvent('keydown', { key, ctrlKey: key === 'f', bubbles: true })),
  );
  expect(press('o')).toBe(false);
  // Whoever closes the bar would come back there.
  expect(document.activeElement).toBe(document.body);
  comes();
  expect(press('u')).toBe(false);
  await expect.poll(() => field.value).toBe('harbou');
  expect(pressed.join('')).toBe('Hi');
});

test('a search that is asked for ahead loses none of it while its field is still coming', async () => {
  const field = document.querySelector('input')!;
  // The field has the focus only 50 ms after the search opens, while a is pressed after about 10.
  // Both letters have to wait for it.
  const fieldComes = async () => {
    await pause(50);
    field.focus();
  };
  const hear = (event: KeyboardEvent) =>
    event.ctrlKey && event.key === 'f' && openSearch(() => void leadToScreen(fieldComes()));
  addEventListener('keydown', hear);
  onTestFinished(() => removeEventListener('keydown', hear));
  keepLettersForOpening('a.html', [new KeyboardEvent('keydown', { key: 'f', ctrlKey: true, bubbles: true })]);
  press('h');
  comes();
  await pause(10);
  press('a');
  await expect.poll(() => field.value).toBe('ha');
  expect(pressed).toEqual([]);
});

test('a sheet that is opened again keeps what stands in its first cell, and then has the keyboard', async () => {
  askForPage();
  opens();
  press('7');
  comes('sheet');
  expect(pressed.splice(0)).toEqual(['7']);

  // This time the sheet is an old one: the 7 isn't sent, so its first cell stays as it is. The 8
  // is held back from the button as well.
  keepLettersForOpening('a.html');
  press('7');
  comes('sheet');
  expect(press('8')).toBe(false);
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  expect(pressed).toEqual([]);
});

test('whoever asks once more for a page that is still on its way goes on writing for it', () => {
  keepLettersForOpening('a.html');
  press('D');
  pressByMouse('button');
  // The same path keeps the waiting page with its D, and listens for it again after the press on
  // the button had ended that.
  keepLettersForOpening('a.html');
  press('e');
  comes();
  expect(pressed.join('')).toBe('De');
});

test('whoever turns to a field writes there', async () => {
  askForPage();
  document.querySelector('input')!.focus();
  await userEvent.keyboard('harbour');
  opens();
  comes();
  expect(document.querySelector('input')!.value).toBe('harbour');
  expect(document.activeElement?.tagName).toBe('INPUT');
});

test('while one letter follows close upon the other, the keyboard stays: on its way to the page, it would lose one', async () => {
  askForPage();
  const button = document.querySelector('button')!;
  const type = () => button.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  type();
  opens();
  comes();
  const start = performance.now();
  let typed = 1;
  // For 600 ms the keys follow each other after about 5 ms, too closely for the keyboard to move.
  // `typed` starts at 1 for the letter before the page came.
  while (performance.now() - start < 600) {
    type();
    typed++;
    await new Promise((go) => setTimeout(go, 5));
  }
  expect(document.activeElement?.tagName).not.toBe('IFRAME');
  expect(pressed.join('')).toBe('a'.repeat(typed));
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
});

test('what is written while a new deck is on its way stands in its title', () => {
  askForPage();
  press('O');
  opens();
  press('u');
  comes('slides');
  press('r');
  // Tab leads to the first box of the slide.
  expect(pressed.join('')).toBe('\tOur');
});

test('what is written once a new deck is there stands in its title, too', () => {
  askForPage();
  opens();
  comes('slides');
  expect(pressed).toEqual(['\t']);
});

test('what is written while a deck that was there before opens goes nowhere, and presses nothing', async () => {
  let presses = 0;
  document.querySelector('button')!.onclick = () => presses++;
  keepLettersForOpening('a.html');
  // Once O, u and r are waiting, Enter isn't the button's any more, so it doesn't click it. The
  // old deck gets none of them.
  await userEvent.keyboard('Our{Enter}');
  comes('slides');
  expect([' ', 'p', 'Enter'].map(press)).toEqual([false, false, false]);
  expect([pressed, presses]).toEqual([[], 0]);
});

test('the page that is still open hears nothing of it, though the menu that closes gives it the keyboard', async () => {
  document.querySelector('iframe')!.focus();
  askForPage();
  // Asking has taken the focus off the frame. A closing menu must not put it back, as the keys
  // would then go to the old page.
  returnKeyboard();
  expect(document.activeElement).toBe(document.body);
  await userEvent.keyboard('Dear');
  opens();
  comes();
  expect(pressed.join('')).toBe('Dear');
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
});

/**
 * Select all, a new name and Enter: what somebody types who takes the pressed name for a field.
 * None of it may be written in the page.
 */
const rename = '{Control>}a{/Control}Our plan{Enter}';

test.each([
  ['a page that was there before', false, 'before', rename, ''],
  ['a page that was there before', false, 'after', rename, ''],
  ['a new one', true, 'before', rename, 'D'],
  ['a new one', true, 'after', rename, 'D'],
  // Nobody has seen yet that nothing is written there.
  ['a new one', true, 'before', 'ear', 'Dear'],
  ['a new one', true, 'after', 'ear', 'Dear'],
])(
  'whoever presses the name of %s (new: %s) while it is on its way, and types %s it has come: %s',
  async (_what, isNew, when, keys, written) => {
    document.body.insertAdjacentHTML('afterbegin', '<header><h1>Plan</h1></header>');
    (document.activeElement as HTMLElement).blur();
    if (isNew) {
      askForPage();
      await userEvent.keyboard('D');
      openNewPage('plan.html');
    }
    keepLettersForOpening('plan.html');
    await userEvent.click(document.querySelector('h1')!);
    const type = async () => {
      if (keys === rename) await userEvent.keyboard(keys);
      else for (const key of keys) press(key);
    };
    if (when === 'before') await type();
    comes();
    // Gives the keyboard time to move to the page, which it must not do after the press on the
    // name.
    await new Promise((rest) => setTimeout(rest, 700));
    expect(document.activeElement?.tagName).toBe('BODY');
    if (when === 'after') await type();
    expect(pressed.join('')).toBe(written);
  },
);
