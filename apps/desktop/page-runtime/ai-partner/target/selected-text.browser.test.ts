/*
 * Puts selections through the code that settles what a request is about, from the plain lookup in
 * `selectedText` up to the messages the host gets. In the table cases the markup itself carries
 * the selection, and `about` turns it into a range and gives back ids and words. The later tests
 * work with the live selection of the page, a replaced host that keeps what it is told, and a
 * mocked `document.hasFocus` that plays the keyboard leaving for the shell and coming back. The
 * tests share one document, so each fills the body itself and the hook empties it afterwards.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { SingleContextMenu } from '#shared/frame/element-selection.ts';
import type { AiTarget } from '#shared/frame/frame-channels.ts';
import { replaceHost } from '../../core/frame/host-link.ts';
import { beginFrame } from '../../core/frame/test-mode.ts';
import { setSelectedElement } from '../../core/selection/selected-element.ts';
import { installAiTarget, reportAiTarget } from './ai-target.ts';
import { selectedText } from './selected-text.ts';
import { attachAiTextRange } from './selected-words.ts';

afterEach(() => {
  document.body.innerHTML = '';
});

/**
 * Nested calls give ids to inner elements too, so that a case can show that a bold word with an id
 * of its own is not what gets reported.
 */
const p = (id: string, html: string, tag = 'p') => `<${tag} data-lumivex-ele-id="${id}">${html}</${tag}>`;

/** The ids of the elements, and the words. The selection stands between "[" and "]". */
function about(html: string): [string[], string] {
  // The paragraph `z` stands outside the section, so the page holds text that none of the cases
  // selects.
  document.body.innerHTML = p('tab', html, 'section') + p('z', 'Elsewhere');
  const range = document.createRange();
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    const start = text.data.indexOf('[');
    if (start !== -1) {
      // "[" is taken out before "]" is looked for, so both offsets count in the text as it stays.
      // In "One [two] three" the start is 4 and the end, found after the first deletion, is 7,
      // which spans "two".
      text.deleteData(start, 1);
      range.setStart(text, start);
    }
    const end = text.data.indexOf(']');
    if (end === -1) continue;
    text.deleteData(end, 1);
    range.setEnd(text, end);
  }
  const found = selectedText(range)!;
  return [found.els.map((el) => el.getAttribute('data-lumivex-ele-id')!), found.range.toString()];
}

// A paragraph that the range only touches at its edge has no selected words and drops out: "One["
// leaves an empty piece. An element takes the place of its paragraphs only when all its words are
// selected, as the list `l` does for `i` and `j`. In the last case the picture lies behind the
// range, so the section is not whole and `a` and `b` are named instead.
test.each<[string, string, string[], string]>([
  ['words', p('a', 'One [two] three') + p('b', 'Four'), ['a'], 'two'],
  ['from a bold word on', p('a', `One ${p('x', '[two', 'b')} th]ree`) + p('b', 'Four'), ['a'], 'two th'],
  ['from the end of one into the next', p('a', 'One[') + p('b', 'Fo]ur') + p('c', 'Five'), ['b'], 'Fo'],
  ['up to the start of the next', p('a', 'O[ne') + p('b', ']Four') + p('c', 'Five'), ['a'], 'ne'],
  ['two paragraphs of three', p('a', 'O[ne') + p('b', 'Fo]ur') + p('c', 'Five'), ['a', 'b'], 'neFo'],
  ['all of it', p('a', '[One') + p('b', 'Four') + p('c', 'Five]'), ['tab'], 'OneFourFive'],
  [
    'a whole list and the words before',
    p('a', 'O[ne') + p('l', p('i', 'Four', 'li') + p('j', 'Five]', 'li'), 'ul') + p('c', 'Six'),
    ['a', 'l'],
    'neFourFive',
  ],
  [
    'all words, but not the picture behind them',
    p('a', '[One') + p('b', 'Four]') + p('c', '<img alt="">'),
    ['a', 'b'],
    'OneFour',
  ],
])('a request about %s is about nothing else', (_, html, ids, words) => {
  expect(about(html)).toEqual([ids, words]);
});

test.each([
  ['a', 2],
  ['c', 0],
])('the menu over paragraph %s knows of all the selected ones if it is among them', (id, count) => {
  document.body.innerHTML = p('a', 'One') + p('b', 'Four') + p('c', 'Five');
  const [a, b] = document.querySelectorAll('p');
  getSelection()!.setBaseAndExtent(a!.firstChild!, 1, b!.firstChild!, 2);
  const context = {} as SingleContextMenu;
  attachAiTextRange(context, document.querySelector(`[data-lumivex-ele-id="${id}"]`)!);
  // The list is set only for two or more elements, so a missing one counts as 0. Paragraph `c` is
  // not touched by the selection and gets none.
  expect(context.selectedElements?.length ?? 0).toBe(count);
});

test('while the keyboard is in the shell, a request stays about the words, and follows when they are changed', () => {
  const told: unknown[] = [];
  replaceHost((channel, [target]) => void (channel === 'ai-target' && told.push(target)));
  beginFrame();
  onTestFinished(() => beginFrame({ editing: false }));
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => hasFocus.mockRestore());
  document.body.innerHTML = p('a', 'five years') + p('b', 'nine years');
  const select = (id: string) =>
    getSelection()!.selectAllChildren(document.querySelector(`[data-lumivex-ele-id="${id}"]`)!);
  select('a');
  reportAiTarget();
  // From here the keyboard counts as being in the shell. The emptied selection that is reported
  // next must not be told to the host, or the request would lose its words.
  hasFocus.mockReturnValue(false);
  getSelection()!.removeAllRanges();
  reportAiTarget();
  select('b');
  reportAiTarget();
  // The arrays must agree in length as well: three reports, but only two messages.
  expect(told).toMatchObject(['five years', 'nine years'].map((label) => ({ kind: 'text', label, tag: 'p' })));
});

test('what Vyr has just changed can be changed again at once, and is still the same selection', () => {
  const asked: unknown[] = [];
  const told: AiTarget[] = [];
  // What `replaceHost` returns speaks for the host: called with a channel and its arguments, it
  // delivers a message to the page.
  const hear = replaceHost((channel, [sent]) => {
    if (channel === 'ai-target:run') asked.push(sent);
    if (channel === 'ai-target' && sent) told.push(sent as AiTarget);
  });
  installAiTarget(() => {});
  beginFrame();
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  onTestFinished(() => {
    beginFrame({ editing: false });
    hasFocus.mockRestore();
    setSelectedElement(null);
  });
  document.body.innerHTML = p('a', 'five years', 'blockquote');
  setSelectedElement(document.querySelector('blockquote'));
  reportAiTarget();
  hasFocus.mockReturnValue(false);
  // The selected element is gone now, and another with the same id and new words stands in its
  // place. The request that follows must carry the new words.
  document.body.innerHTML = p('a', 'four years', 'blockquote');
  hear('ai-target:run', ['Shorter']);
  expect(asked).toMatchObject([{ prompt: 'Shorter' }]);
  expect(JSON.stringify(asked)).toContain('four years');

  hasFocus.mockReturnValue(true);
  setSelectedElement(document.querySelector('blockquote'));
  reportAiTarget();
  const [first, again] = told;
  // The second target is compared with the whole first one, with only the label exchanged, so a
  // changed id or kind would fail here.
  expect([first?.label, again]).toEqual(['five years', { ...first, label: 'four years' }]);
});
