/*
 * Lets a collaborator's document land while somebody types or has something selected, one
 * situation per test, in a real browser. Most tests fill the body, open an element for typing,
 * deliver the other version through `tell` as a `set-content` message, type on and compare the
 * text, the caret or the selection; one calls the code for joined paragraphs directly. The frame
 * is set up once, so the tests share its state, and the numbers of the documents have to go on
 * rising from one test to the next.
 */
import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { refreshDeckShell, resolveDeckShell, stagePartOf } from '../../canvas/deck-shell.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { startEditing } from '../../editing/start-editing.ts';
import { setDocShellOn } from '../frame/frame-state.ts';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { installUndoHistory, performRedo, performUndo, undoManager } from '../history/undo-history.ts';
import { provideCanvas } from '../neighbours/canvas.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { goOnBesideThem, wordsAround } from './joined-typing.ts';
import { installNewContent } from './new-content.ts';

let tell: (channel: string, args: unknown[]) => void;
/** The last report that the frame has made. */
let reported = '';

beforeAll(() => {
  beginFrame();
  startEditing();
  provideCanvas({ resolveDeckShell, refreshDeckShell, stagePartOf });
  installUndoHistory();
  installNewContent();
  setDocShellOn(true);
  // A message without a stamp keeps the id of the report before it, so `reported` can be used as
  // an `ack` at any time after the first report.
  tell = replaceHost((_channel, [payload]) => {
    reported = (payload as { collab?: { reportId: string } } | undefined)?.collab?.reportId ?? reported;
  });
});

test('two people write in one paragraph: one undo takes back one person’s words, and only those', async () => {
  const page = (line: string, other: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line}</p><p data-lumivex-ele-id="b">${other}</p></section></article>`;
  const lines = () => [...document.querySelectorAll('p')].map((p) => p.textContent);
  const caret = () => getSelection()!.focusNode!.textContent!.slice(0, getSelection()!.focusOffset);
  // Without `ack` the frame counts none of its reports as heard; with it, all up to the named one.
  const arrive = (seq: number, html: string, ack?: string) =>
    tell('set-content', [`<body>${html}</body>`, { seq, ack }]);

  document.body.innerHTML = page('one two', 'three');
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  getSelection()!.collapse(tab.querySelector('p')!.firstChild, 4);
  await userEvent.keyboard('big ');
  // This version has a change in the other paragraph but lacks "big ", as if it was made before
  // the shell heard of that word; the word has to survive.
  arrive(1, page('one two', 'three and more'));
  await userEvent.keyboard('red ');
  // The next document names the last report, so there has to be time for one to go out after "red
  // ".
  await new Promise((wait) => setTimeout(wait, 200));
  // Here the typed words are already part of the document, next to a new "zero"; they must not be
  // put in a second time.
  arrive(2, page('zero one big red two', 'three and more'), reported);
  await userEvent.keyboard('x');
  expect([lines(), caret()]).toEqual([['zero one big red xtwo', 'three and more'], 'zero one big red x']);

  // Words that were typed slowly are several steps.
  let steps = 0;
  // The steps are counted because their number depends on the pace of the typing; the same number
  // of redos has to lead back to the full line.
  for (; undoManager.undoStack.length > 0; steps++) performUndo();
  // The collaborator's "zero" and "and more" stay, and the caret returns to where the typed words
  // began.
  expect([lines(), caret()]).toEqual([['zero one two', 'three and more'], 'zero one ']);
  for (; steps > 0; steps--) performRedo();
  expect([lines(), caret()]).toEqual([['zero one big red xtwo', 'three and more'], 'zero one big red x']);
  stopTextEditing();
});

test('whoever writes in a paragraph that others join to another goes on there, whatever space they leave in it', () => {
  // Replaces the whole body, so a line from an earlier call is no longer in the page, and
  // `wordsAround` has to be asked before the next call.
  const caretBehind = (words: string) => {
    document.body.innerHTML = `<p>${words}</p>`;
    const line = document.querySelector('p')!;
    getSelection()!.collapse(line.firstChild, words.length);
    return line;
  };
  const was = wordsAround(caretBehind('two three'));
  // The same two words end the joined line, but with a line break and more spaces between them,
  // which must not keep them from being recognised.
  const joined = caretBehind('one\ntwo\n three');
  goOnBesideThem(was);
  expect(textEditing.editingElement()).toBe(joined);
  stopTextEditing();
  // A colleague has parted the line in front of the letter that was just typed, and writes there.
  const typed = wordsAround(caretBehind('two three a'));
  const parted = caretBehind('so a');
  // Only the single letter "a" still matches in front of the caret, which is too little to go on
  // by; the second argument below makes it enough.
  goOnBesideThem(typed);
  expect(textEditing.editingElement()).toBe(null);
  goOnBesideThem(typed, true);
  expect(textEditing.editingElement()).toBe(parted);
  stopTextEditing();
});

test.each([
  ['the page', (lines: string) => lines],
  ['its main part', (lines: string) => `<main data-lumivex-ele-id="m">${lines}</main>`],
  ['a division', (lines: string) => `<div data-lumivex-ele-id="m">${lines}</div>`],
])(
  'whose words others leave beside all paragraphs of %s for a moment writes on, then and afterwards',
  async (_, page) => {
    const [first, last] = ['<p data-lumivex-ele-id="a">', '<p data-lumivex-ele-id="b">'];
    const text = (lines: string) => `<!doctype html><body data-lumivex-ele-id="body">${page(lines)}</body>`;
    let shown = '';
    const arrive = (lines: string) => {
      const [was, next] = [shown, text(lines)];
      // `toBefore` is the edit that leads from the new text back to the one shown before, so
      // `shown` has to follow each document. It holds only what the others wrote, never the typed
      // letters.
      tell('set-content', [next, { seq: ++seq, toBefore: computeMinimalEdit(next, was) }]);
      shown = next;
    };
    // Those of the test's own page would count as the document's, which draw in it.
    for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
    document.body.innerHTML = page(`${first}one</p>${last}two</p>`);
    shown = text(`${first}one</p>${last}two</p>`);
    const line = document.querySelectorAll('p')[1]!;
    startTextEditing(line);
    getSelection()!.collapse(line.firstChild, 3);
    await userEvent.keyboard('x');
    // The second paragraph, the one being typed in, is gone, and its word stands as bare text
    // behind the first.
    arrive(`${first}one</p> two`);
    await userEvent.keyboard('y');
    // Now the word belongs to the first paragraph, so the letters typed before and in between have
    // to move there, and typing has to go on in it.
    arrive(`${first}one two</p>`);
    await userEvent.keyboard('z');
    expect(document.querySelector('p')!.textContent).toBe('one twoxyz');
    expect(textEditing.editingElement()).toBe(document.querySelector('p'));
    // Whatever of it can be taken back, what the others have done stays.
    while (undoManager.undoStack.length) performUndo();
    // The typed z must be gone, while x and y may stay; "one two" has to be there in either case.
    expect(document.querySelector('p')!.textContent).toMatch(/^one two(?!.*z)/);
    stopTextEditing();
  },
);

test('whoever types in a tab that somebody deletes, and that their words bring back, goes on there', async () => {
  const tab = (id: string, lines: string) =>
    `<section data-lumivex-ele-id="${id}" data-lx-doc-tab>${lines}</section>`;
  const page = (lines: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1">${lines}</article>`;
  const text = (lines: string) => `<!doctype html><body data-lumivex-ele-id="body">${page(lines)}</body>`;
  const other = tab('other', '<p data-lumivex-ele-id="b">two</p>');
  const line = (words: string) => `<p data-lumivex-ele-id="a">${words}</p>`;
  let shown = text(tab('tab', line('one')) + other);
  const arrive = (lines: string) => {
    const [was, next] = [shown, text(lines)];
    tell('set-content', [next, { seq: ++seq, toBefore: computeMinimalEdit(next, was) }]);
    shown = next;
  };
  for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
  document.body.innerHTML = page(tab('tab', line('one')) + other);
  refreshDeckShell();
  startTextEditing(document.querySelector<HTMLElement>('[data-lx-doc-tab]')!);
  getSelection()!.collapse(document.querySelector('p')!.firstChild, 3);
  await userEvent.keyboard('x');
  // The section is gone and its paragraph stands directly in the article, so the element that was
  // opened for typing is no longer part of the document.
  arrive(line('one') + other);
  refreshDeckShell();
  await userEvent.keyboard('y');
  // The section is back with the words of the others only; x and y have to be kept, and z has to
  // follow them.
  arrive(tab('tab', line('one')) + other);
  await userEvent.keyboard('z');
  expect([...document.querySelectorAll('p')].map((p) => p.textContent)).toEqual(['onexyz', 'two']);
  stopTextEditing();
});

/**
 * The tests above can use this although it stands below them, since their bodies run after the
 * file has been evaluated. It starts beyond the 1 and 2 of the first test, and each use raises it
 * before sending.
 */
let seq = 100;

// The caret starts at the end of the first text. Where that end is cut off, the letter goes to the
// end of what is left; where a word is added behind the caret, the letter goes in front of it,
// with a space between.
test.each([
  ['one two. ', 'one', 'onex'],
  ['one two ', 'one two', 'one twox'],
  ['one ', 'one two', 'one x two'],
  ['', 'two', 'x two'],
])('the caret rests behind "%s" while somebody makes that "%s": a letter makes it "%s"', (was, now, typed) => {
  const page = (line: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line || '<br>'}</p></section></article>`;
  document.body.innerHTML = page(was);
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  const line = tab.querySelector('p')!;
  // An empty line holds only a `<br>` and no text, so the caret is put into the paragraph itself,
  // at 0.
  getSelection()!.collapse(was ? line.firstChild : line, was.length);
  tell('set-content', [`<body>${page(now)}</body>`, { seq: ++seq }]);
  document.execCommand('insertText', false, 'x');
  expect(document.querySelector('p')!.textContent).toBe(typed);
  stopTextEditing();
});

test.each([
  // The line with what is selected, what a colleague makes of it, and what "Friday" makes of that.
  ['come on [Monday] then', 'come on Monday then!', 'come on Friday then!'],
  ['come on [Monday] then', 'do come on Monday then', 'do come on Friday then'],
  ['come on [Monday] then', 'do come on Monday then!', 'do come on Friday then!'],
  ['come on [Monday] then', 'come on my Monday or then', 'come on my Friday or then'],
  ['come on [Monday] then', 'come on MMonday then', 'come on MFriday then'],
  ['[Monday]', 'Mondays', 'Fridays'],
  ['come on [Monday] then', 'come on', 'come onFriday'],
  // Who has selected all words of a line means the line.
  ['[come on Monday]', 'do come on Monday then', 'Friday'],
  // Pages that were once read wrongly have such apostrophes.
  ['it isn\u0092t [Monday]', 'so it isn\u0092t Monday!', 'so it isn\u0092t Friday!'],
])('“%s” stays selected while somebody makes it “%s”', (selected, now, typed) => {
  const page = (line: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line}</p></section></article>`;
  const was = selected.replace(/[[\]]/g, '');
  // The opening bracket's index is already the offset in the bare text, while the closing one
  // counts the opening bracket too. In "come on [Monday] then" they are at 8 and 15, so the
  // selection runs from 8 to 14.
  const ends = [selected.indexOf('['), selected.indexOf(']') - 1] as const;
  // Once selected forwards and once backwards, since the caret may be at either end. The page is
  // built again for each, because typing has changed it.
  for (const [anchor, focus] of [ends, ends.toReversed() as [number, number]]) {
    document.body.innerHTML = page(was);
    const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
    startTextEditing(tab);
    const text = tab.querySelector('p')!.firstChild!;
    getSelection()!.setBaseAndExtent(text, anchor, text, focus);
    tell('set-content', [`<body>${page(now)}</body>`, { seq: ++seq }]);
    // Typing replaces what is selected, so the resulting line shows exactly how far the selection
    // reached: "Mondays" becomes "Fridays" only if the s was left out.
    document.execCommand('insertText', false, 'Friday');
    expect(document.querySelector('p')!.textContent).toBe(typed);
    stopTextEditing();
  }
});

test('all of a document stays selected while somebody writes in it', () => {
  const page = (line: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line}</p></section></article>`;
  document.body.innerHTML = page('one two');
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  // Both ends lie on the section itself and not in a text, so the selection has to take in the
  // words that are added inside it.
  getSelection()!.selectAllChildren(tab);
  tell('set-content', [`<body>${page('one or two')}</body>`, { seq: ++seq }]);
  expect(String(getSelection())).toBe('one or two');
  stopTextEditing();
});

test.each([
  ['above', 'one mine', 'two'],
  ['below', 'one', 'a two'],
  ['both', 'a one', 'two or three'],
])('what is selected across two lines stays so while somebody writes in the one %s', (_, first, second) => {
  const page = (first: string, second: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${first}</p><p data-lumivex-ele-id="b">${second}</p></section></article>`;
  document.body.innerHTML = page('one', 'two');
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  const [from, to] = tab.querySelectorAll('p');
  // Selected backwards, from behind "tw" in the second line up to before "ne" in the first, so a
  // mix-up of the two ends would show.
  getSelection()!.setBaseAndExtent(to!.firstChild!, 2, from!.firstChild!, 1);
  tell('set-content', [`<body>${page(first, second)}</body>`, { seq: ++seq }]);
  const { anchorNode, anchorOffset, focusNode, focusOffset } = getSelection()!;
  // The letters next to each end are compared, not the offsets, because those move with the new
  // words: in "a two" the anchor goes from 2 to 4.
  expect(anchorNode!.textContent!.slice(0, anchorOffset)).toMatch(/tw$/);
  expect(focusNode!.textContent!.slice(focusOffset)).toMatch(/^ne/);
  stopTextEditing();
});
