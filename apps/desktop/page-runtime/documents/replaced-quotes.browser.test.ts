/*
 * Replaces words of a line through `applyReplacements` and compares the result with plain string
 * replacing. One test has a fixed line with a link and a bold word. The others draw from a seed
 * which words are quoted and how they change, then check the line, the second place of each value,
 * and that undoing everything brings the old markup back. Suggesting is a mode that outlasts a
 * page, so it is switched off after each test.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { randomFrom, seedsToPlay } from '../../../../scripts/seeded-random.ts';
import { performUndo, undoManager } from '../core/history/undo-history.ts';
import { applyToolbarAction } from '../editing/toolbar/dispatcher.ts';
import { openPage } from '../editing/written-page.ts';
import { applyReplacements } from './intel-edits.ts';
import { installLinkedValues } from './linked/install-linked-values.ts';

/**
 * A proposal for some words of a line, among which linked values and a formula stand: the line reads as proposed, or nothing has changed.
 * No value is left empty, and the other place of a value says what it said, or the same as this one.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(30);

beforeAll(() => {
  openPage('');
  installLinkedValues();
});
afterEach(() => applyToolbarAction({ command: 'docSuggesting', value: '{"on":false}' }));

const value = (id: string, words: string) => `<span data-lx-var="${id}">${words}</span>`;
const LINE = `It costs ${value('a', '120 USD')} for <b>each ${value('b', 'small')}</b> boat, or <span data-lx-equation="inline" contenteditable="false">y</span> times ${value('c', 'nine')}`;
/**
 * The empty entry adds no word, because `filter(Boolean)` drops it again. Several others overlap
 * with the values: "120" is half of "120 USD", and "small," has a comma that its value lacks.
 */
const NEW_WORDS = ['', 'we', '135', 'USD', '120', 'small,', 'or more', 'nine'];

test('words that stay the same keep their links and formats', () => {
  const page = openPage('<p>^See <a href="#a">our terms</a> for <b>more</b> boats</p>');
  applyReplacements([{ find: 'our terms for more boats', replace: 'our terms for more ships' }]);
  expect(page.shown()).toBe('<p>^See <a href="#a">our terms</a> for <b>more</b> ships</p>');
});

for (const seed of SEEDS) {
  test(`a line reads as proposed (seed ${seed})`, () => {
    const random = randomFrom(seed);
    const isSuggesting = seed % 4 === 0;
    const others = `<p>${value('a', '120 USD')}</p><p>${value('b', 'small')}</p><p>${value('c', 'nine')}</p>`;
    const { tab } = openPage(`<p>${LINE}</p>${others}^`);
    if (isSuggesting) applyToolbarAction({ command: 'docSuggesting', value: '{"on":true,"by":"Ann"}' });
    const line = tab.firstElementChild!;
    const first = tab.innerHTML;
    const old = line.textContent!;
    const words = old.split(' ');
    const from = random(words.length);
    // The end lies at least one word behind the start, so the quote is never empty.
    const to = from + 1 + random(words.length - from);
    const find = words.slice(from, to).join(' ');
    const said = words.slice(from, to);
    // The limit is drawn anew before each round: 0 passes whatever is drawn and 3 never does, so
    // there are one to three changes. Adding or moving a draw gives all seeds other cases.
    for (let i = 0; i <= random(3); i++) said.splice(random(said.length + 1), random(3), NEW_WORDS[random(8)]!);
    const replace = said.filter(Boolean).join(' ');
    const at = old.indexOf(find);
    const wanted = old.slice(0, at) + replace + old.slice(at + find.length);
    const done = applyReplacements([{ find, replace }]);
    const story = `seed ${seed}: "${find}" is "${replace}"\n${tab.innerHTML}`;
    // Struck words still stand in the line while suggesting. They are removed from a copy, as the
    // page itself is needed for undoing.
    const held = line.cloneNode(true) as Element;
    for (const mark of held.querySelectorAll('del')) mark.remove();
    expect(held.textContent, story).toBe(done ? wanted : old);
    if (!isSuggesting)
      expect(
        [...tab.querySelectorAll('[data-lx-var]')].filter((chip) => !chip.textContent),
        story,
      ).toEqual([]);
    for (const [index, was] of ['120 USD', 'small', 'nine'].entries()) {
      const other = tab.children[index + 1]!;
      const id = other.firstElementChild!.getAttribute('data-lx-var');
      const here = line.querySelector(`[data-lx-var="${id}"]`)?.textContent;
      // A value that has gone from the line leaves `here` undefined, so its other place must then
      // say what it said before.
      expect([was, isSuggesting ? was : here], story).toContain(other.textContent);
    }
    while (undoManager.undoStack.length) performUndo();
    expect(tab.innerHTML.replace(/ data-lumivex-ele-id="[^"]*"/g, ''), story).toBe(
      first.replace(/ data-lumivex-ele-id="[^"]*"/g, ''),
    );
  });
}
