import { beforeAll, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { startEditing } from '../../editing/start-editing.ts';
import { setDocShellOn } from '../frame/frame-state.ts';
import { replaceHost } from '../frame/host-link.ts';
import { beginFrame } from '../frame/test-mode.ts';
import { installUndoHistory, performRedo, performUndo, undoManager } from '../history/undo-history.ts';
import { textEditing } from '../neighbours/text-editing.ts';
import { goOnBesideThem, wordsAround } from './joined-typing.ts';
import { installNewContent } from './new-content.ts';

let tell: (channel: string, args: unknown[]) => void;
/** The last report that the frame has made. */
let reported = '';

beforeAll(() => {
  beginFrame();
  startEditing();
  installUndoHistory();
  installNewContent();
  setDocShellOn(true);
  tell = replaceHost((_channel, [payload]) => {
    reported = (payload as { collab?: { reportId: string } } | undefined)?.collab?.reportId ?? reported;
  });
});

test('two people write in one paragraph: one undo takes back one person’s words, and only those', async () => {
  const page = (line: string, other: string) =>
    `<article data-lumivex-ele-id="doc" data-lx-doc data-lx-visual="doc@v1"><section data-lumivex-ele-id="tab" data-lx-doc-tab><p data-lumivex-ele-id="a">${line}</p><p data-lumivex-ele-id="b">${other}</p></section></article>`;
  const lines = () => [...document.querySelectorAll('p')].map((p) => p.textContent);
  const caret = () => getSelection()!.focusNode!.textContent!.slice(0, getSelection()!.focusOffset);
  const arrive = (seq: number, html: string, ack?: string) =>
    tell('set-content', [`<body>${html}</body>`, { seq, ack }]);

  document.body.innerHTML = page('one two', 'three');
  const tab = document.querySelector<HTMLElement>('[data-lx-doc-tab]')!;
  startTextEditing(tab);
  getSelection()!.collapse(tab.querySelector('p')!.firstChild, 4);
  await userEvent.keyboard('big ');
  arrive(1, page('one two', 'three and more'));
  await userEvent.keyboard('red ');
  await new Promise((wait) => setTimeout(wait, 200));
  arrive(2, page('zero one big red two', 'three and more'), reported);
  await userEvent.keyboard('x');
  expect([lines(), caret()]).toEqual([['zero one big red xtwo', 'three and more'], 'zero one big red x']);

  // Words that were typed slowly are several steps.
  let steps = 0;
  for (; undoManager.undoStack.length > 0; steps++) performUndo();
  expect([lines(), caret()]).toEqual([['zero one two', 'three and more'], 'zero one ']);
  for (; steps > 0; steps--) performRedo();
  expect([lines(), caret()]).toEqual([['zero one big red xtwo', 'three and more'], 'zero one big red x']);
  stopTextEditing();
});

test('whoever writes in a paragraph that others join to another goes on there, whatever space they leave in it', () => {
  const caretBehind = (words: string) => {
    document.body.innerHTML = `<p>${words}</p>`;
    const line = document.querySelector('p')!;
    getSelection()!.collapse(line.firstChild, words.length);
    return line;
  };
  const was = wordsAround(caretBehind('two three'));
  const joined = caretBehind('one\ntwo\n three');
  goOnBesideThem(was);
  expect(textEditing.editingElement()).toBe(joined);
  stopTextEditing();
});

let seq = 100;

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
  getSelection()!.collapse(was ? line.firstChild : line, was.length);
  tell('set-content', [`<body>${page(now)}</body>`, { seq: ++seq }]);
  document.execCommand('insertText', false, 'x');
  expect(document.querySelector('p')!.textContent).toBe(typed);
  stopTextEditing();
});
