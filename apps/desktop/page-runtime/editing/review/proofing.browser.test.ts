/*
 * Browser tests that drive the proofing commands through the toolbar dispatcher and judge them by
 * three outcomes: the messages posted to the host, the CSS highlights, and the page's markup with
 * its caret. A test opens a page, has its blocks collected, then sends issues back to be marked or
 * mended. The order matters, because issues name their block by a key that has a meaning only once
 * the blocks of that page have been collected. The last test skips the commands and asks for the
 * word at the caret directly.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ProofFixes, ProofIssue } from '#shared/documents/tool-commands.ts';
import type { DocUiMessage } from '#shared/frame/doc-ui-message.ts';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { caretInTab } from '../session/document-places.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';
import { wordAtCaret } from './proofing.ts';

function run(command: CommandName, value: Partial<ProofFixes> = {}): void {
  applyToolbarAction({ command, value: JSON.stringify(value) });
}

/**
 * Gives only the newest message, so it has to be read before another command posts to the same
 * channel.
 */
function told(page: WrittenPage): DocUiMessage {
  return page.posted.findLast(({ channel }) => channel === 'doc:ui')?.payload as DocUiMessage;
}

/** Stands in for the shell and its AI: every "teh" is wrong. */
function check(page: WrittenPage): ProofIssue[] {
  run('docProofread');
  // Both mistakes in the first paragraph come out with the same key and original, and so share the
  // id "b0|teh".
  return told(page).blocks!.flatMap(({ key, text }) =>
    [...text.matchAll(/teh/g)].map(() => ({ key, original: 'teh', suggestion: 'the', kind: 'spelling' })),
  );
}

function underlined(name: string): string[] {
  return [...(CSS.highlights.get(name) ?? [])].map((range) => range.toString());
}

/**
 * Covers a double space, a line break in the source, an empty paragraph, a word split by bold, a
 * nested list and code.
 */
const TEXT =
  '<p>On teh^  road,\n teh</p><p><br></p><ul><li>a <b>t</b>eh<ul><li>b</li></ul></li></ul><pre><code>teh</code></pre>';

test('the shell gets the words of every block; its issues are underlined and leave the page as it is', () => {
  const page = openPage(TEXT);
  const before = page.shown();
  const issues = check(page);
  expect(told(page)).toMatchObject({ open: 'proofread', auto: false });
  // Keys count all blocks, also those left out for having no text: the empty paragraph uses up b1,
  // so the list starts at b2. Code is sent as empty text and drops out as well.
  expect(told(page).blocks).toEqual([
    { key: 'b0', text: 'On teh road, teh' },
    { key: 'b2', text: 'a teh' },
    { key: 'b3', text: 'b' },
  ]);
  // The issue without a kind lands among the grammar ones, since everything but "spelling" does.
  run('docProofMark', { issues: [...issues, { key: 'b3', original: 'b' }], current: issues[0]! });
  expect([
    underlined('lx-proof-spell'),
    underlined('lx-proof-grammar'),
    underlined('lx-proof-current'),
  ]).toEqual([['teh', 'teh', 'teh'], ['b'], ['teh']]);
  expect(page.shown()).toBe(before);
  run('docProofEnd');
  expect([underlined('lx-proof-spell'), underlined('lx-proof-current')]).toEqual([[], []]);
});

test('issues are mended in one step; what is no longer there is told', () => {
  const page = openPage(TEXT);
  const issues = check(page);
  run('docProofApply', {
    apply: [...issues, { key: 'b9', original: 'x', suggestion: 'y' }],
    issues: [],
    current: null,
  });
  // No block has the key b9, so that issue is missed while the others still go through.
  expect(told(page)).toEqual({ proof: { applied: ['b0|teh', 'b0|teh', 'b2|teh'], missed: ['b9|x'] } });
  // The new word goes whole into the text node where the old one began, which is why "the" ends up
  // entirely bold.
  expect(page.shown().replace('^', '')).toBe(
    '<p>On the  road,\n the</p><p><br></p><ul><li>a <b>the</b><ul><li>b</li></ul></li></ul><pre><code>teh</code></pre>',
  );
  expect(undoManager.undoStack.length).toBe(1);
  performUndo();
  expect(page.shown().replace('^', '')).toBe(TEXT.replace('^', ''));
});

test('a word is mended where it stands, not inside another one', () => {
  const page = openPage('<p>Bits of its^ kind</p>');
  // The issues found aren't needed, but without this call "b0" would name no block of this page.
  check(page);
  run('docProofApply', {
    apply: [{ key: 'b0', original: 'its', suggestion: "it's" }],
    issues: [],
    current: null,
  });
  expect(page.shown().replace('^', '')).toBe("<p>Bits of it's kind</p>");
});

test('a word that was mended already is not mended inside another one', () => {
  const page = openPage('<p>This are^ it</p>');
  check(page);
  const apply = (more: Partial<ProofIssue> = {}) =>
    run('docProofApply', { apply: [{ key: 'b0', original: 'is', suggestion: 'are', ...more }] });
  apply();
  expect(told(page)).toEqual({ proof: { applied: [], missed: ['b0|is'] } });
  expect(page.tab.textContent).toBe('This are it');
  // With isPart the match may lie inside a longer word, so the "is" of "This" is replaced.
  apply({ isPart: true });
  expect(page.tab.textContent).toBe('Thare are it');
});

test('a chip between the words of a mistake keeps its own, and its place', () => {
  const chip = '<span data-lx-chip="choice" contenteditable="false">Open</span>';
  const page = openPage(`<p>The tasks ${chip} is^ late</p>`);
  check(page);
  // The chip splits the range, so only the differing letters are written: "tasks " is shared,
  // which leaves characters 6 to 8, "is", to become "are".
  run('docProofApply', { apply: [{ key: 'b0', original: 'tasks is', suggestion: 'tasks are' }] });
  expect(page.shown().replace('^', '')).toBe(`<p>The tasks ${chip} are late</p>`);
});

test('a press in a marked word opens its card, which tells the shell what the person wants', async () => {
  const page = openPage('<p>On teh^ road</p>');
  const issues = check(page);
  run('docProofMark', { issues, current: null });
  page.tab.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, button: 0 }));
  const card = () => document.querySelector<HTMLElement>('[data-veskarune-overlay="issue-card"]');
  // The card opens in a timeout after the press, hence the polling.
  await expect.poll(() => card()?.querySelector('button')?.textContent).toBe('the');
  card()!.querySelector('button')!.click();
  expect(told(page)).toEqual({ proofChip: { action: 'accept', id: 'b0|teh' } });
  // The person types on before the shell has answered.
  await userEvent.keyboard(', teh');
  // The card has already mended this id, so with caret set it is reported as applied and nothing
  // is written. Otherwise the "teh" just typed would match and be changed.
  run('docProofApply', { apply: issues, issues: [], current: null, caret: true });
  expect(told(page)).toEqual({ proof: { applied: ['b0|teh'], missed: [] } });
  await userEvent.keyboard('!');
  expect(page.shown()).toBe('<p>On the, teh!^ road</p>');
});

// In order: a curly apostrophe belongs to the word, a selection has its spaces folded, a hyphen at
// the end is cut off, 61 letters exceed the limit of 60, and a caret between spaces touches no
// word.
test.each([
  ['<p>a don’t^, b</p>', 'don’t'],
  ['<p>a ^two  words^</p>', 'two words'],
  ['<p>naï^ve-</p>', 'naïve'],
  [`<p>${'x'.repeat(61)}^</p>`, undefined],
  ['<p>a ^ b</p>', undefined],
])('%s defines %j', (html, word) => {
  openPage(html);
  expect(wordAtCaret(caretInTab())?.word).toBe(word);
});
