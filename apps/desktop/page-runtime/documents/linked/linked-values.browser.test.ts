/**
 * Linked values are written "[120 USD]" here, in a document whose caret is "^": all of them are the same value.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { LINKED_VALUE_CHANGED } from '#shared/documents/dom/chips.ts';
import { setReadOnlyState } from '../../core/frame/frame-state.ts';
import { installUndoHistory, performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { copied, paste } from '../../editing/clipboard/test-clipboard.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { applyReplacements } from '../intel-edits.ts';
import { holdsMoreThanWords } from './block-tokens.ts';
import { __linkedValues, installLinkedValues } from './install-linked-values.ts';
import { isLinkableText } from './linkable-text.ts';

/**
 * Module-wide on purpose: the undo history and the linked values are installed by the first page
 * that is opened, and later tests work with the same listeners and the same undo manager. A test
 * therefore starts with whatever an earlier one left in them, apart from what is reset here and in
 * the hook before each test.
 */
let isInstalled = false;

/**
 * Writes the bracket notation as chips of the one id "v" with the label "Price", so "[120] and
 * [120 USD]" gives two places of a single value. The pattern takes any pair of square brackets in
 * the markup, also those in an attribute, so a test page can't use brackets for anything else.
 */
function open(text: string): WrittenPage {
  const page = openPage(
    text.replace(/\[([^\]]*)\]/g, '<span data-lx-var="v" data-lx-var-label="Price">$1</span>'),
  );
  if (!isInstalled) {
    installUndoHistory();
    installLinkedValues();
  }
  isInstalled = true;
  // A session may still point to a chip of the page before. It is dropped and not ended, because
  // ending it would carry the old words on to other places. The messages are cleared last, so that
  // whatever opening and installing has posted is not counted by the test.
  __linkedValues!.forgetSession();
  page.posted.length = 0;
  return page;
}

/**
 * The way back from markup to brackets, so that expectations read like the input. Only chips of
 * the id "v" are turned back; those linked under a new id stay spans. The match ends at the first
 * closing span, so a chip with a span inside would be cut short. Hard spaces become "_" and
 * zero-width ones vanish, since neither could be told apart in a failed comparison.
 */
const written = (page: WrittenPage) =>
  page
    .shown()
    .replace(/<span data-lx-var="v"[^>]*>(.*?)<\/span>/g, '[$1]')
    .replaceAll('&nbsp;', '_')
    .replaceAll('\u200B', '');
const posted = (page: WrittenPage, channel: string) =>
  page.posted.filter((message) => message.channel === channel).map(({ payload }) => payload);
/**
 * Pushes what follows it far out of the window. Places in sight change with the keystroke itself,
 * while those behind this block wait until the typing pauses, is flushed or the session is ended.
 */
const FAR = '<div style="height: 9000px"></div>';

beforeAll(() => open('<p>one</p>'));
// The read-only state belongs to the frame and not to the page. Some tests below end with it
// switched on, and without this reset the next one could not type.
beforeEach(() => setReadOnlyState(false, 'offline'));

// Each row holds a name, the page before, the keys and the page after. One "^" is the caret, two
// of them enclose a selection. Most rows turn on the edge of a chip: "5" behind 120 makes 1205 in
// both places, while a space there lands outside and ends the value. A full stop stays inside only
// when the figure goes on: "2.5" behind 1 gives 12.5, but "." behind 120 stands outside.
test.each([
  ['a figure goes on', '<p>[120^] a</p><p>[120]</p>', '5', '<p>[1205^] a</p><p>[1205]</p>'],
  [
    'so does one behind a caret that was put there',
    '<p>[120]^ a</p><p>[120]</p>',
    '5',
    '<p>[1205^] a</p><p>[1205]</p>',
  ],
  [
    'and a letter that is deleted from there',
    '<p>[120]^ a</p><p>[120]</p>',
    '{Backspace}5',
    '<p>[125^] a</p><p>[125]</p>',
  ],
  ['a space ends it', '<p>[120^]a</p><p>[120]</p>', ' ', '<p>[120] ^a</p><p>[120]</p>'],
  [
    'and a new line',
    '<p>[120^] a</p><p>[120]</p>',
    '{Shift>}{Enter}{/Shift}b',
    '<p>[120]<br>b^ a</p><p>[120]</p>',
  ],
  [
    'which parts it',
    '<p>[120^ USD] a</p><p>[120 USD]</p>',
    '{Shift>}{Enter}{/Shift}b',
    '<p>120<br>b^ USD a</p><p>[120 USD]</p>',
  ],
  ['a seen space', '<p>[120^]</p>', ' b', '<p>[120] b^</p>'],
  ['a full stop ends a sentence', '<p>[120^]</p>', '.', '<p>[120].^</p>'],
  ['or parts a figure that is being written', '<p>[1^]</p><p>[1]</p>', '2.5', '<p>[12.5^]</p><p>[12.5]</p>'],
  ['behind a word it ends the sentence', '<p>[Rom^]</p><p>[Rom]</p>', 'e.', '<p>[Rome].^</p><p>[Rome]</p>'],
  [
    'a value of two words is written anew',
    '<p>[^120 USD^], a</p><p>[120 USD]</p>',
    '99 EUR, b',
    '<p>[99 EUR], b^, a</p><p>[99 EUR]</p>',
  ],
  ['letter by letter', '<p>x [12^] y</p><p>[12]</p>', '{Backspace}{Backspace}7', '<p>x [7^] y</p><p>[7]</p>'],
  [
    'each keeps its own notation',
    '<p>[1,^200]</p><p>[1.200 kg]</p>',
    '{Delete}3',
    '<p>[1,3^00]</p><p>[1.300 kg]</p>',
  ],
  [
    'a new line is no part of it',
    '<p>[120^]</p><p>[120]</p>',
    '{Enter}next',
    '<p>[120]</p><p>next^</p><p>[120]</p>',
  ],
  [
    'nor is a broken one',
    '<p>[120^]</p><p>[120]</p>',
    '{Shift>}{Enter}{/Shift}next',
    '<p>[120]<br>next^</p><p>[120]</p>',
  ],
  ['a line above it', '<p>[^120]</p><p>[120]</p>', '{Enter}5', '<p><br></p><p>[5^120]</p><p>[5120]</p>'],
  [
    'a value that is parted is none any more',
    '<p>[120^ USD]</p><p>[120 USD]</p>',
    '{Enter}x',
    '<p>120</p><p>x^ USD</p><p>[120 USD]</p>',
  ],
])('%s', async (_, before, keys, after) => {
  const page = open(before);
  // The keys arrive one by one, so each passes through the listeners on its own. For "[12^]" with
  // two deletions and a 7, the value is 12, then 1, then emptied, then 7: the last deletion is
  // stopped and the chip kept, or there would be nothing left to write the 7 into.
  await userEvent.keyboard(keys);
  // Compared at once, without polling: the places in sight have to be written within the same
  // input event.
  expect(written(page)).toBe(after);
});

test('whoever thinks in the middle of a figure finds each place in its own notation', async () => {
  const page = open(`<p>[1,^200]</p><p>[1.200 kg]</p>${FAR}<p>[1’200]</p>`);
  await userEvent.keyboard('{Delete}');
  // Waiting for the message lets the pause pass in the middle of the figure, when it reads 1,00.
  // Typed without a break, both keys would be reported as one change. The figure that was there
  // before the pause still has to be known afterwards, since 1.200 kg and 1’200 can only become
  // 1.300 kg and 1’300 by their own separators.
  await expect.poll(() => posted(page, 'linked:changed')).toHaveLength(1);
  await userEvent.keyboard('3');
  __linkedValues!.endSession();
  expect(written(page)).toBe(`<p>[1,3^00]</p><p>[1.300 kg]</p>${FAR}<p>[1’300]</p>`);
  expect(posted(page, 'linked:changed')).toEqual([
    { label: 'Price', was: '1,200', now: '1,00' },
    { label: 'Price', was: '1,00', now: '1,300' },
  ]);
  // The pause parts the typing into several steps, and their number is not what is tested, so the
  // stack is emptied. The expected text is the three places run together: "1,200", "1.200 kg" and
  // "1’200".
  while (undoManager.undoStack.length > 0) performUndo();
  expect(page.tab.textContent).toBe('1,2001.200 kg1’200');
});

test('every place follows, the far ones when the person pauses, and one undo takes all back', async () => {
  const before = `<p>[12^0 USD]</p><p>[120 USD]</p>${FAR}<p data-lumivex-ele-id="far">costs [120 USD]</p>`;
  const page = open(before);
  await userEvent.keyboard('5');
  expect(written(page)).toBe(`<p>[125^0 USD]</p><p>[1250 USD]</p>${FAR}<p>costs [120 USD]</p>`);

  // A flush stands for the pause: the far place is written now, and its block is posted before the
  // answer "typing:flushed". Whoever waits for that answer may rely on having received every
  // change.
  page.hear('typing:flush', { id: 'x' });
  expect(written(page)).toContain('<p>costs [1250 USD]</p>');
  const channels = page.posted.map(({ channel }) => channel);
  const farChange = page.posted.findIndex(({ payload }) => payload?.elementId === 'far');
  // This also guards the comparison of positions below. If no message for the far block were
  // found, the index would be -1 and count as "before", but here it finds no payload and fails.
  expect(page.posted[farChange]?.payload.newOuterHTML).toContain('1250 USD');
  expect(farChange).toBeLessThan(channels.indexOf('typing:flushed'));
  expect(posted(page, 'linked:changed')).toEqual([{ label: 'Price', was: '120 USD', now: '1250 USD' }]);

  // A single undo has to take back the keystroke, the near copy and the far one, although the far
  // one was written later. The redo then brings 1250 USD back in three places.
  performUndo();
  expect(written(page).replace('^', '')).toBe(
    before.replace('^', '').replace(/ data-lumivex-ele-id="far"/, ''),
  );
  performRedo();
  expect(page.tab.textContent.match(/1250 USD/g)).toHaveLength(3);
});

test('a place that is deleted takes no other along', async () => {
  const page = open(`<p>a [7^] b</p><p>[7]</p>${FAR}<p>[7]</p>`);
  // The first deletion takes the last character, so the chip is kept for new words; moving the
  // caret out is what finally gives up a place that stayed empty. Neither that nor the end of the
  // session may hand the emptiness on: the near and the far 7 both remain.
  await userEvent.keyboard('{Backspace}{Backspace}{ArrowLeft}');
  stopTextEditing();
  __linkedValues!.endSession();
  expect(page.tab.querySelectorAll('[data-lx-var]')).toHaveLength(2);
  expect(written(page).match(/\[7\]/g)).toHaveLength(2);
});

test.each(['[東京^]', '[東京]^'])(
  'a word of an input method that is finished behind a value lands outside it: %s',
  async (value) => {
    const page = open(`<p>${value}</p><p>[東京]</p>`);
    // Simulated keys don't start a composition, so the input method is driven through the
    // browser's debugging protocol: the first call opens a composition at the caret, the second
    // finishes it with the same word. Had the word counted as part of the value, the second place
    // would read 東京は as well.
    const method = cdp() as unknown as { send(name: string, at: object): Promise<void> };
    await method.send('Input.imeSetComposition', { text: 'は', selectionStart: 1, selectionEnd: 1 });
    await method.send('Input.insertText', { text: 'は' });
    expect(written(page)).toBe('<p>[東京]は^</p><p>[東京]</p>');
  },
);

test('what is pasted behind a value is no part of it', () => {
  const page = open('<p>[120^]</p><p>[120]</p>');
  // Formatted content is put in at the selection, without an input event that could be turned away
  // from the edge. The paste listener has to move the caret out of the chip beforehand, and this
  // is why the bold text stands beside the chip and not in it.
  paste({ html: '<b>a year</b>', text: 'a year' });
  expect(written(page)).toBe('<p>[120]<b>a year^</b></p><p>[120]</p>');
});

test('a recalculated value reaches its copies, in the undo step of the sheet', async () => {
  const page = open('<table><tbody><tr><td>[240]</td></tr></tbody></table><p>all in all [120 USD]</p>');
  // Imitates a sheet that has already written its new figure: the chip in the cell reads 240, and
  // the event only tells what stood there before. The copy is brought from 120 to 240 and keeps
  // its own "USD".
  const recalculate = (was: string) => {
    const detail = { was };
    const chip = page.tab.querySelector('td span')!;
    chip.dispatchEvent(new CustomEvent(LINKED_VALUE_CHANGED, { bubbles: true, detail }));
  };
  recalculate('120');
  // The order matters: the event comes first, the step of the sheet after it, and the change of
  // the copy joins that step. The step has no cells of its own, so the undo below shows that the
  // copy is taken back with it.
  undoManager.push({ type: 'sheetCells', timestamp: 0, domPath: [], cssSelector: 'table', cells: [] } as never);
  expect(written(page)).toContain('all in all [240 USD]');
  performUndo();
  expect(page.tab.textContent).toContain('all in all 120 USD');

  // This time no sheet step follows. The copy is still written, only a little later, hence the
  // polling, and can be undone by itself.
  recalculate('120');
  await expect.poll(() => page.tab.textContent).toContain('all in all 240 USD');
  performUndo();
  expect(page.tab.textContent).toContain('all in all 120 USD');
});

test('a calculated total can’t be overwritten from the text, and the person is told so once', async () => {
  const cell = '<td data-lx-grid-formula="=SUM(B2:B4)">[60]</td>';
  const page = open(`<p>It is [60^] in all</p><p>Or [60]</p><table><tbody><tr>${cell}</tr></tbody></table>`);
  const notices = () => [...document.querySelectorAll('[data-veskarune-overlay="toast"]')].length;
  // The formula owns the 60 in the cell, so typing reaches the other place in the text but not the
  // table. After 99 and then 5, both sentences read 995 and the cell still reads 60. Two sessions
  // have run into the formula by then, yet only one notice is shown.
  await userEvent.keyboard('{Backspace}{Backspace}99');
  __linkedValues!.endSession();
  await userEvent.keyboard('5');
  __linkedValues!.endSession();
  expect(page.tab.textContent).toBe('It is 995 in allOr 99560');
  expect(notices()).toBe(1);
  const chip = page.tab.querySelector('td span')!;
  // The sheet recalculates from 60 to 70. The places in the text no longer say 60, so they are not
  // taken for copies of the old total: they keep 995, and only the cell shows 70.
  chip.textContent = '70';
  chip.dispatchEvent(new CustomEvent(LINKED_VALUE_CHANGED, { bubbles: true, detail: { was: '60' } }));
  __linkedValues!.endSession();
  expect(page.tab.textContent).toBe('It is 995 in allOr 99570');
});

test('a value follows when one of its places is replaced, or a suggestion in it accepted; one undo takes all back', () => {
  const start = '<p>^On [Ann Lee]</p><p>By [Ann Lee], not Ann Lee</p>';
  const page = open(start);
  // "Lee" is found three times, and one replacement changes only the first hit. The second chip
  // follows because it is linked; the last "Ann Lee" is plain text and must stay. The empty query
  // afterwards takes the highlighting away before the markup is compared.
  page.hear('find:highlight', { query: 'Lee' });
  page.hear('find:replace', { replacement: 'Ray' });
  page.hear('find:highlight', { query: '' });
  expect(written(page).replace('^', '')).toBe('<p>On [Ann Ray]</p><p>By [Ann Ray], not Ann Lee</p>');
  performUndo();
  expect(written(page).replace('^', '')).toBe(start.replace('^', ''));

  const mark = 'data-lx-suggestion="s" data-lx-suggestion-by="Ben"';
  // The suggestion is written straight into the first chip, without any typing. An empty list of
  // ids accepts every suggestion in the page, which leaves "Ann Ray" in the chip, and the copy has
  // to follow from that alone.
  page.tab.querySelector('span')!.innerHTML = `Ann <del ${mark}>Lee</del><ins ${mark}>Ray</ins>`;
  applyToolbarAction({ command: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' });
  expect(written(page).replace('^', '')).toBe('<p>On [Ann Ray]</p><p>By [Ann Ray], not Ann Lee</p>');
});

// The same words are replaced by four proposals. 135 USD for 120 USD changes the value, so the
// other place follows. In the next two rows only words around the value change: the chip survives,
// and an added comma stands behind it. "It is free" has no figure left, so this chip goes and the
// other keeps 120 USD.
test.each([
  ['It is 135 USD now', 'It is [135 USD] now', '[135 USD]'],
  ['We ask for 120 USD', 'We ask for [120 USD]', '[120 USD]'],
  ['It is 120 USD, now', 'It is [120 USD], now', '[120 USD]'],
  ['It is free', 'It is free', '[120 USD]'],
])('a proposal for words around a value: "%s"', (replace, line, other) => {
  const start = '<p>^It is [120 USD] now</p><p>Still [120 USD]</p>';
  const page = open(start);
  expect(applyReplacements([{ find: 'It is 120 USD now', replace }])).toBe(1);
  expect(written(page).replace('^', '')).toBe(`<p>${line}</p><p>Still ${other}</p>`);
  performUndo();
  expect(written(page).replace('^', '')).toBe(start.replace('^', ''));
});

test('a proposal that takes a value away leaves its other places as they are', () => {
  const page = open('<p>^It is [120 USD] now</p><p>Still [120 USD]</p>');
  // An empty replacement removes the place and is not a new, empty value for the others. The two
  // spaces in the result are those that stood on either side of the chip.
  applyReplacements([{ find: '120 USD', replace: '' }]);
  expect(written(page).replace('^', '')).toBe('<p>It is  now</p><p>Still [120 USD]</p>');
});

test('a mistake beside a value is mended beside it', () => {
  const page = open('<p>^[120 USD] are much</p><p>[120 USD]</p>');
  // The text is proofread anew for each fix, because the first one changes the block that the
  // second refers to; "b0" is the first block. Both fixes quote "USD" from inside the chip, though
  // only what follows it differs. The comma goes in exactly at the edge and has to land outside,
  // or the second place would get one too.
  const fix = (original: string, suggestion: string) => {
    applyToolbarAction({ command: 'docProofread' });
    const apply = [{ key: 'b0', original, suggestion }];
    applyToolbarAction({ command: 'docProofApply', value: JSON.stringify({ apply }) });
  };
  fix('USD are', 'USD is');
  fix('USD is', 'USD, is');
  expect(written(page).replace('^', '')).toBe('<p>[120 USD], is much</p><p>[120 USD]</p>');
});

test('a selected text that stands in several places is offered to be linked', async () => {
  // Three places count: the selected one, the one in bold and the one with a hard space, which
  // keeps that space when it is linked. The 120 USD within 1120 USD doesn't count, as it is only
  // the end of a longer figure.
  const page = open('<p>^120 USD^ a year</p><p>not 1120 USD, but <b>120 USD</b></p><p>120\u00A0USD</p>');
  const offer = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="linked-offer"] button');
  await expect.poll(offer).toHaveTextContent('Link in 3 places');
  await userEvent.click(offer()!);
  const chips = [...page.tab.querySelectorAll('[data-lx-var]')];
  expect(chips.map((chip) => chip.textContent)).toEqual(['120 USD', '120 USD', '120\u00A0USD']);
  expect(new Set(chips.map((chip) => chip.getAttribute('data-lx-var'))).size).toBe(1);
  expect(chips[0]!.getAttribute('data-lx-var')).toMatch(/^v-[a-z\d]{8}$/);
  performUndo();
  expect(page.tab.querySelectorAll('[data-lx-var]')).toHaveLength(0);

  // Each passes for another reason: the first has a space, "Lisbon" has at least three letters,
  // "42" is short but has a digit, and 東京 is short but in a dense script.
  expect(['120 USD', 'Lisbon', '42', '東京'].filter(isLinkableText)).toHaveLength(4);
  // "With" is refused in spite of its capital, since common words are compared in lower case. "ab"
  // is too short for letters alone, the dash and the space fall below two characters once trimmed,
  // the next holds a line break, and 61 characters are one too many.
  expect(['the', 'With', 'ab', '—', ' ', 'a\nb', 'x'.repeat(61)].filter(isLinkableText)).toEqual([]);
});

test('the offer stands beside the way to a comment, not over it', async () => {
  const pill = document.createElement('div');
  pill.dataset.veskaruneOverlay = 'selection-pill';
  pill.style.cssText = 'position:fixed;left:0;top:60px;width:200px;height:34px';
  open('<p>^120 USD^</p><p>120 USD</p>');
  document.body.append(pill);
  const offer = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="linked-offer"]');
  await expect.poll(offer).toBeTruthy();
  const [own, other] = [offer()!.getBoundingClientRect(), pill.getBoundingClientRect()];
  expect(own.top >= other.bottom || own.bottom <= other.top).toBe(true);
  pill.remove();
});

test('a plan is applied as one edit, and unlinked again', () => {
  const text = `<p>The fee is 120 USD.</p><p>Die Gebühr ist 120 USD.</p><p>Room 120, fee 120</p><p>The fee is due on Monday.</p><p>Die Gebühr ist am Montag fällig.</p>`;
  const page = open(text);
  // "120" occurs twice in "Room 120, fee 120", and only its surroundings tell which one is meant:
  // the room number stays plain. "Alone" has a single place, and a value needs several, so just
  // one id comes back. The language "DE" is stored in lower case.
  const plan = {
    values: [
      {
        label: 'Fee',
        spots: ['120 USD', { value: '120', near: 'fee 120' }],
        near: ['fee is 120 USD', 'ist 120 USD'],
      },
      { label: 'Alone', spots: ['Montag'] },
    ],
    pairs: [{ a: 'The fee is due', b: 'Die Gebühr ist am', la: 'en', lb: 'DE' }],
  };
  page.hear('linked:apply', { req: 'r', plan });
  const [answer] = posted(page, 'linked:applied') as [{ vars: string[]; pairs: string[] }];
  expect(answer).toMatchObject({ req: 'r', ok: true, vars: [expect.any(String)], pairs: [expect.any(String)] });
  const chips = [...page.tab.querySelectorAll('[data-lx-var]')].map((chip) => chip.textContent);
  expect(chips).toEqual(['120 USD', '120 USD', '120']);
  const languages = [...page.tab.querySelectorAll('[data-lx-pair]')].map((el) =>
    el.getAttribute('data-lx-pair-lang'),
  );
  expect(languages).toEqual(['en', 'de']);

  // The real id comes last, behind 40 foreign ones, and is not reached: a request is only read up
  // to a limit, so the three chips stay. The pair in the same request is unlinked all the same.
  page.hear('linked:unlink', { vars: [...Array(40).fill('other'), answer.vars[0]], pairs: answer.pairs });
  expect(page.tab.querySelectorAll('[data-lx-var]')).toHaveLength(3);
  expect(page.tab.querySelectorAll('[data-lx-pair], [data-lx-pair-lang]')).toHaveLength(0);
  page.hear('linked:unlink', { vars: answer.vars, pairs: [] });
  expect(page.shown().replace('^', '')).toBe(text);
  // Linking, unlinking the pair and unlinking the value are one step each. Three undos therefore
  // lead back to the start, where the text must be as it was.
  for (let step = 0; step < 3; step++) performUndo();
  expect(page.shown().replace('^', '')).toBe(text);

  // A plan without content and a plan for a read-only page are answered too, with ok set to false,
  // so whoever sent the request is never left waiting. The slice skips the answer to the first
  // plan.
  page.hear('linked:apply', { req: 'empty', plan: {} });
  setReadOnlyState(true, 'offline');
  page.hear('linked:apply', { req: 'read-only', plan });
  const refused = posted(page, 'linked:applied').slice(1);
  expect(refused).toEqual(['empty', 'read-only'].map((req) => ({ req, ok: false, vars: [], pairs: [] })));
});

test.each([
  ['is rewritten, with its values and formats', (text: string) => text.replace('7', '9'), 9],
  ['stays when a value is missing in the answer', () => 'Am Montag', 7],
  ['stays without an answer', () => undefined, 7],
])('the other block of a translation pair %s', async (_, answer, price) => {
  const page = open(
    '<p data-lx-pair="p" data-lx-pair-lang="en">Monday, 7^ €: [120 USD]</p><p data-lx-pair="p" data-lx-pair-lang="de">Am <b>Montag</b> für 7 €: [120 USD]</p>',
  );
  await userEvent.keyboard('{Backspace}9');
  const bars = () =>
    [...document.querySelectorAll('[data-veskarune-overlay="linked-pair-bar"]')].map((bar) => bar.textContent);
  expect(bars()).toEqual(['EN', 'DE']);
  await expect.poll(() => posted(page, 'linked:sync')).toHaveLength(1);
  const [{ req, from, to }] = posted(page, 'linked:sync') as [
    { req: string; from: object; to: { text: string } },
  ];
  expect(from).toEqual({ lang: 'en', text: 'Monday, 9 €: 120 USD' });
  // The block to be rewritten is sent with its value in numbered brackets, so the value can be
  // found again in the answer, while the source is sent as plain words. An answer without that
  // mark, such as "Am Montag", is turned down, because writing it would lose the chip.
  expect(to).toEqual({ lang: 'de', text: 'Am Montag für 7 €: ⟦1:120 USD⟧' });
  page.hear('linked:synced', { req, text: answer(to.text) });
  // Two of the three rows expect that nothing changes, and there is nothing to poll for then. One
  // turn of the timer gives the answer time to take effect before the page is read.
  await new Promise((resolve) => setTimeout(resolve));
  expect(written(page).replace(/ data-lx-pair[^ >]*/g, '')).toContain(
    `<p>Am <b>Montag</b> für ${price} €: [120 USD]</p>`,
  );
});

test('an unlinked value keeps its formats, and suggestions stay suggestions', () => {
  // The chip holds bold text and an open suggestion. Unlinking may only take away the span around
  // them: writing the plain words back would lose the bold and settle the suggestion unasked.
  const words = '<b>1</b><del data-lx-suggestion="s">20</del><ins data-lx-suggestion="s">35</ins>';
  const page = open(`<p>^a [${words}]</p><p>[120]</p>`);
  page.hear('linked:unlink', { vars: ['v'], pairs: [] });
  expect(written(page).replace('^', '')).toBe(`<p>a ${words}</p><p>120</p>`);
});

test('the other language also follows what is written while it is being translated', async () => {
  const page = open(
    '<p data-lx-pair="p" data-lx-pair-lang="en">One^</p><p data-lx-pair="p" data-lx-pair-lang="de">Eins</p>',
  );
  const asked = () => posted(page, 'linked:sync') as { req: string; from: { text: string } }[];
  await userEvent.keyboard(', two');
  await expect.poll(asked).toHaveLength(1);
  await userEvent.keyboard(', three');
  // Long enough for the pause after ", three" to pass while the first answer is still out. No
  // second request may go off meanwhile; it comes after the answer and carries the whole text, not
  // just the words added since.
  await new Promise((resolve) => setTimeout(resolve, 2300));
  page.hear('linked:synced', { req: asked()[0]!.req, text: 'Eins, zwei' });
  await expect.poll(asked).toHaveLength(2);
  expect(asked()[1]!.from.text).toBe('One, two, three');
  page.hear('linked:synced', { req: asked()[1]!.req, text: 'Eins, zwei, drei' });
  await expect.poll(() => page.tab.lastElementChild!.textContent).toBe('Eins, zwei, drei');
});

// The last column lists the texts that still belong to a pair. A new paragraph or a pasted copy
// must not inherit the pair, or two blocks would claim the same translation. Splitting the text in
// the middle leaves only "Eins" marked, as neither half is the whole original.
test.each([
  ['a new line below it', 'One^', '{Enter}more', ['One', 'Eins']],
  ['a copy of it', '^One^', 'copy', ['One', 'Eins']],
  // Whoever follows one half would lose the words of the other.
  ['its other half', 'One ^two', '{Enter}', ['Eins']],
])('a text in two languages is not written over by %s', async (_, text, keys, paired) => {
  const page = open(
    `<p data-lx-pair="p" data-lx-pair-lang="en">${text}</p><p data-lx-pair="p" data-lx-pair-lang="de">Eins</p><p>end</p>`,
  );
  if (keys === 'copy') {
    const clipboard = copied('copy');
    getSelection()!.collapse(page.tab.lastElementChild!.firstChild, 0);
    // If the copy yields no markup, the paragraph itself is pasted with its pair attributes, so
    // the case is tested either way.
    paste({ ...clipboard, html: clipboard.html || page.tab.firstElementChild!.outerHTML });
  } else await userEvent.keyboard(keys);
  expect([...page.tab.querySelectorAll('[data-lx-pair]')].map((el) => el.textContent)).toEqual(paired);
});

test('a translation follows what is accepted in the text, unless both were changed', async () => {
  const pair = (id: string, lang: string) => `data-lx-pair="${id}" data-lx-pair-lang="${lang}"`;
  const added = ' <ins data-lx-suggestion="s" data-lx-suggestion-by="Ann">2</ins>';
  // Pair "a" has a suggestion in English only, so its German half is out of date once it is
  // accepted. Pair "b" has one in both halves: both change at once, neither is the source of the
  // other, and no translation may be asked for. This is why the count stays at one.
  const page = open(
    `<p ${pair('a', 'en')}>^One${added}</p><p ${pair('a', 'de')}>Eins</p><p ${pair('b', 'en')}>May${added}</p><p ${pair('b', 'de')}>Mai${added}</p>`,
  );
  const asked = () => posted(page, 'linked:sync') as { req: string; from: { text: string } }[];
  applyToolbarAction({ command: 'docResolveSuggestions', value: '{"ids":[],"accept":true}' });
  await expect.poll(asked).toMatchObject([{ from: { text: 'One 2' } }]);
  // Whatever else has changed is asked for once this has its answer.
  page.hear('linked:synced', { req: asked()[0]!.req, text: 'Eins 2' });
  await expect.poll(() => page.tab.textContent).toContain('Eins 2');
  await new Promise((resolve) => setTimeout(resolve));
  expect(asked()).toHaveLength(1);
});

test('a row in two languages keeps its translation when another begins below it, above the rows that it has', async () => {
  const pair = (lang: string) => `data-lx-pair="p" data-lx-pair-lang="${lang}"`;
  const page = open(`<ul><li ${pair('en')}>One^<ul><li>below</li></ul></li></ul><p ${pair('de')}>Eins</p>`);
  await userEvent.keyboard('{Enter}');
  // The text of a row includes the rows nested in it. "One" and not "Onebelow" shows that the
  // nested list has moved to the new row, while the pair has stayed with the old one.
  expect([...page.tab.querySelectorAll('[data-lx-pair]')].map((el) => el.textContent)).toEqual(['One', 'Eins']);
});

test('the list in a cell in two languages is translated with it', async () => {
  const pair = (lang: string) => `data-lx-pair="p" data-lx-pair-lang="${lang}"`;
  const page = open(
    `<table><tbody><tr><td ${pair('en')}><ul><li>One^</li></ul></td><td ${pair('de')}>Eins</td></tr></tbody></table>`,
  );
  await userEvent.keyboard('!');
  await expect.poll(() => posted(page, 'linked:sync')).toHaveLength(1);
  // A cell owns the list inside it, so the words are found although they don't stand in the cell
  // directly. For a list row it is the other way round: the rows nested in it are texts of their
  // own, as the next test shows.
  expect(posted(page, 'linked:sync')[0]).toMatchObject({ from: { text: 'One!' } });
});

test('what is written below a row in two languages is no part of its translation', async () => {
  const pair = (lang: string) => `data-lx-pair="p" data-lx-pair-lang="${lang}"`;
  const page = open(`<ul><li ${pair('en')}>One^<ul><li>below</li></ul></li></ul><p ${pair('de')}>Eins</p>`);
  const row = page.tab.querySelector('li li')!;
  await userEvent.keyboard('!');
  await expect.poll(() => posted(page, 'linked:sync')).toHaveLength(1);
  expect(posted(page, 'linked:sync')[0]).toMatchObject({ from: { text: 'One!' } });
  // With the caret in the nested row, no block of the pair is around it as far as the marking
  // goes, so the language bars have to disappear.
  getSelection()!.selectAllChildren(row);
  getSelection()!.collapseToEnd();
  await expect.poll(() => document.querySelector('[data-veskarune-overlay="linked-pair-bar"]')).toBeNull();
});

// Bold text and a line break are no loss, but an equation or a nested list can't be carried by
// translated words alone.
test.each([
  ['<b>b</b><br>', false],
  ['<span data-lx-equation="inline"><math><mi>x</mi></math></span>', true],
  ['<ul><li>b</li></ul>', true],
])('whether a translation would lose something of a text with %s: %s', (inside, loses) => {
  const block = document.createElement('li');
  block.innerHTML = `a ${inside}`;
  expect(holdsMoreThanWords(block)).toBe(loses);
});

test('a click on a value opens its card, which lists its places and leads there', async () => {
  const page = open(`<p>costs [120 USD] a year</p>${FAR}<p>all in all [120 USD]</p>`);
  const card = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="linked-card"]');
  const placesOf = () => [...document.querySelectorAll('[data-testid="linked-card-place"]')];
  await userEvent.click(page.tab.querySelector('[data-lx-var]')!);
  // The card opens a moment after the pointer is released, once it is clear that the click has not
  // selected anything; hence the polling.
  await expect.poll(card).toHaveAccessibleName('Price');
  await userEvent.click(card()!.querySelector('.lxk-lb-face')!);
  await userEvent.click(document.querySelector('[data-testid="linked-card-places"]')!);
  expect(placesOf().map((place) => place.textContent)).toEqual(['costs 120 USD a year', 'all in all 120 USD']);
  await userEvent.click(placesOf()[1]!);
  expect(card()).toBeNull();
  // The second place lies behind 9000 pixels of empty space, so a scroll position beyond 5000 can
  // only come from the jump. Index 0 then leads back to the top.
  await expect.poll(() => scrollY).toBeGreaterThan(5000);

  page.hear('linked:reveal', { id: 'v', index: 0 });
  await expect.poll(() => scrollY).toBe(0);
  page.hear('linked:reveal', { id: 'gone' });
});

test('the look can be switched off; Alt shows for a moment what is linked', async () => {
  const page = open('<p>[120]</p>');
  // The look of a linked value is a background image, so the computed style tells whether it is
  // shown, whatever switched it on or off.
  const isSeen = () => getComputedStyle(page.tab.querySelector('[data-lx-var]')!).backgroundImage !== 'none';
  expect(isSeen()).toBe(true);
  page.hear('doc:typing-prefs', { linkedLook: false });
  expect(isSeen()).toBe(false);
  await userEvent.keyboard('{Alt>}');
  expect(isSeen()).toBe(true);
  await userEvent.keyboard('{/Alt}');
  expect(isSeen()).toBe(false);
  page.hear('doc:typing-prefs', { linkedLook: true });
  expect(isSeen()).toBe(true);
  setReadOnlyState(true, 'offline');
  // Read-only wins over the preference, which has just been switched on again. The look is told to
  // read the state anew, and the next test gets its writable page from the hook at the top.
  __linkedValues!.refreshLook();
  expect(isSeen()).toBe(false);
});
