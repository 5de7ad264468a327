/*
 * Checks copying, duplicating, cutting and pasting whole elements through a menu: where the copies
 * land, which ids they carry, and what undo restores. What was copied stays in a list on the
 * window, so a paste depends on the copy or cut before it, and one copy can be pasted several
 * times. Some tests use the plain `main` that is rebuilt before each of them, others open a
 * written page whose text is being edited.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { copied, paste } from '../clipboard/test-clipboard.ts';
import { openPage } from '../written-page.ts';
import { COPY_COMMANDS } from './copied-elements.ts';
import { applyToolbarAction } from './dispatcher.ts';

beforeEach(() => {
  document.body.innerHTML = `
    <main><h2 id="a" data-lumivex-ele-id="e1">Plan</h2><p>Words</p><ul><li>One</li><li>Two</li></ul></main>`;
});

/**
 * Calls the table directly, past the dispatcher. Cutting isn't in this table, so the tests that
 * cut use `applyToolbarAction`.
 */
const run = (command: CommandName, value: string) => COPY_COMMANDS[command]!({ command, value });
/**
 * New element ids can't be known beforehand, so they are left out. The plain `id` stays visible.
 */
const page = () => document.querySelector('main')!.innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, '');

test('a copied heading is pasted behind another element, as an element of its own, and undone in one step', () => {
  const before = page();
  run('copyElement', 'h2');
  run('pasteElement', 'p');
  // The original has `id="a"`. The pasted heading has none, since an `id` may occur only once in a
  // page.
  expect(page()).toContain('<p>Words</p><h2>Plan</h2>');
  const ids = [...document.querySelectorAll('h2')].map((el) => el.getAttribute('data-lumivex-ele-id'));
  expect(new Set(ids).size).toBe(2);
  undoManager.undo();
  expect(page()).toBe(before);
});

test('what a menu has cut is still what links and comments lead to; a copy is not', () => {
  const page = openPage(
    '<h2 data-lumivex-ele-id="goal">Goal</h2><p data-lumivex-ele-id="said">Said</p><p><a href="#goal">1</a>^</p>',
  );
  highlightCommented(['said']);
  // The highlighted comments outlast the page, so they are cleared for the tests that follow.
  onTestFinished(() => highlightCommented([]));
  for (const [line, id] of [
    ['h2', 'goal'],
    ['p', 'said'],
  ]) {
    const there = () => page.tab.querySelectorAll(`[data-lumivex-ele-id="${id}"]`).length;
    applyToolbarAction({ command: 'cutElement', value: `[data-lx-doc-tab] > ${line}` });
    expect(there()).toBe(0);
    // The first paste brings the id back, and the second has to get another. The count is 1 after
    // both.
    for (const _ of [1, 2]) {
      run('pasteElement', '[data-lx-doc-tab] > :last-child');
      expect(there()).toBe(1);
    }
  }
});

test('a line that was cut, and has come back with what others write in it, stays where somebody copies it or pastes behind it', () => {
  const page = openPage('<p>a</p><p data-lumivex-ele-id="cut">b</p><p>c</p><p>d^</p>');
  const value = '[data-lumivex-ele-id="cut"]';
  applyToolbarAction({ command: 'cutElement', value });
  // Stands for the same line returning from a colleague: same id, longer text. Pasting must not
  // treat it as the place that "b" was cut from and remove it.
  const back = document.createElement('p');
  back.dataset.lumivexEleId = 'cut';
  back.append('b and more');
  page.tab.firstElementChild!.after(back);
  run('duplicateElement', value);
  run('pasteElement', value);
  const lines = Array.from(page.tab.children, (line) => line.textContent);
  // Both copies go right behind the target. The paste came later, so its "b" stands before the
  // duplicate.
  expect(lines).toEqual(['a', 'b and more', 'b', 'b and more', 'c', 'd']);
});

test('a copy is no translation, and its original still is one', () => {
  const page = openPage(
    '<p data-lx-pair="p" data-lx-pair-lang="en">One^</p><p data-lx-pair="p" data-lx-pair-lang="de">Eins</p>',
  );
  run('duplicateElement', '[data-lx-doc-tab] > p');
  const languages = Array.from(page.tab.querySelectorAll('p'), (line) =>
    line.getAttribute('data-lx-pair-lang'),
  );
  // The selector finds the English line first, and its copy comes next. A second "en" in the pair
  // would leave unclear which line the German one belongs to.
  expect(languages).toEqual(['en', null, 'de']);
});

test('a copied row joins the list that it is pasted into, and has one of its own elsewhere', () => {
  run('copyElement', 'li');
  run('pasteElement', 'li:last-child');
  // The same copied row, now behind a heading, where it needs a `<ul>` around it.
  run('pasteElement', 'h2');
  expect(page()).toContain('<li>Two</li><li>One</li></ul>');
  expect(page()).toContain('Plan</h2><ul><li>One</li></ul>');
});

test.each([
  [
    '<nav><a href="/a">A</a><a href="/b">B</a></nav>',
    '<nav><a href="/a">A</a><a href="/a">A</a><a href="/b">B</a></nav>',
  ],
  [
    '<nav><a href="/a">A</a> <a href="/b">B</a></nav>',
    '<nav><a href="/a">A</a> <a href="/a">A</a> <a href="/b">B</a></nav>',
  ],
  [
    '<ul><li><a href="/a">A</a></li><li><a href="/b">B</a></li></ul>',
    '<ul><li><a href="/a">A</a></li><li><a href="/a">A</a></li><li><a href="/b">B</a></li></ul>',
  ],
])('a menu gets another entry beside the one that is duplicated: %s', (menu, longer) => {
  document.querySelector('main')!.innerHTML = menu;
  // The first link is meant. A blank is added only where entries are already parted by one, and a
  // link that is all of its row takes the row along.
  run('duplicateElement', 'a');
  expect(page()).toBe(longer);
  undoManager.undo();
  expect(page()).toBe(menu);
});

test.each(['duplicated', 'pasted'])('what is %s as a whole names its own parts', (way) => {
  const drawing =
    '<figure id="d"><i data-lumivex-ele-id="s1"></i><i data-lumivex-ele-id="s2"></i>' +
    '<svg data-lx-line="arrow" data-lx-line-from-el="s1" data-lx-line-to-el="s2"><marker id="tip"></marker>' +
    '<path marker-end="url(#tip)"></path></svg></figure>';
  const page = openPage(`${drawing}<p><label for="f">Name</label> <input id="f">^</p>`);
  if (way === 'duplicated')
    for (const part of ['figure', 'p']) run('duplicateElement', `[data-lx-doc-tab] > ${part}`);
  else {
    getSelection()!.selectAllChildren(page.tab);
    const copy = copied('copy');
    // The caret goes behind everything, so the pasted parts come second in the page, as the
    // duplicated ones do.
    getSelection()!.collapse(page.tab, page.tab.childNodes.length);
    paste(copy);
  }
  const [, figure] = page.tab.querySelectorAll('figure');
  const [, label] = page.tab.querySelectorAll('label');
  // `control` follows the label's `for`. Had the ids stayed the same, it would find the first
  // input.
  expect(label!.control).toBe(page.tab.querySelectorAll('input')[1]);
  const head = figure!.querySelector('marker')!.id;
  // The arrow's path must point to the marker in its own figure, under that marker's new id.
  expect([head, figure!.querySelector('path')!.getAttribute('marker-end')]).toEqual([head, `url(#${head})`]);
  expect(head).not.toBe('tip');
  const shapes = [...figure!.querySelectorAll('i')].map((el) => el.getAttribute('data-lumivex-ele-id'));
  const line = figure!.querySelector('svg')!;
  // The line's two ends name the copied shapes, in the same order as before.
  expect(['from', 'to'].map((end) => line.getAttribute(`data-lx-line-${end}-el`))).toEqual(shapes);
  expect(shapes).not.toContain('s1');
});
