/*
 * Plays random editing sessions on a page in a browser while suggesting is on, and checks that a
 * refusal gives the first words back. The letters of the untouched page are the measure. After
 * each random step a copy without the new words is measured against them, so a break shows at the
 * step that made it; at the end the page itself is refused and measured. The steps share one
 * random source, one selection and the suggesting mode, so their order is part of a run.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { CommandName } from '#shared/frame/toolbar-action.ts';
import { type Random, randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { clipboardStep, emptyClipboard } from '../clipboard/test-clipboard.ts';
import { typeText } from '../keys/typed-text.ts';
import { placeSelection } from '../test-selection.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../written-page.ts';

/**
 * Whatever somebody writes, deletes, replaces and formats while suggesting: refused, every letter is there again, in its order.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-500` many.
 */
const SEEDS = seedsToPlay(8);
const STEPS = 30;

/**
 * Different kinds of blocks stand next to each other, so that a random selection can run across
 * their borders: nested lists, code with line breaks, table cells, a footnote and its note.
 */
const PAGE = `<h1>Aa heading</h1><p>one <strong>two</strong> three <em>four</em></p>
<ul><li>five</li><li>six<ol><li>seven</li></ol></li></ul><blockquote>eight</blockquote>
<pre><code>nine {
  ten
}</code></pre><table><tbody><tr><td>eleven</td><td>twelve</td></tr></tbody></table>
<p>thirteen<sup data-lx-fn="a" contenteditable="false"></sup> fourteen</p><p>fifteen</p>
<section data-lx-footnotes=""><p data-lx-fn-note="a">sixteen</p></section>`;

/**
 * A key written with > is held until its closing entry, so the one with Shift makes a line break
 * and not a new paragraph.
 */
const KEYS = [
  ...['x', 'yz ', ' ', '{Enter}', '{Enter}- a', '{Enter}## b', '{Shift>}{Enter}{/Shift}', '{Tab}'],
  ...['{Backspace}', '{Backspace}{Backspace}{Backspace}', '{Delete}', '{End}{Delete}{Delete}'],
  ...['{Home}{Backspace}{Backspace}', '{Control>}{Backspace}{/Control}', '{Control>}a{/Control}{Delete}'],
];
const COMMANDS: [string, string?][] = [
  ...[['bold'], ['superscript'], ['removeFormat'], ['fontSize', '20px']],
  ...[['insertUnorderedList'], ['insertOrderedList'], ['indent'], ['outdent']],
  ...[
    ['setBlockType', 'h2'],
    ['setBlockType', 'p'],
    ['setBlockType', 'pre'],
    ['setBlockType', 'blockquote'],
  ],
  ...[
    ['docChangeCase', 'upper'],
    ['docChangeCase', 'title'],
    ['docChangeCase', 'lower'],
  ],
  ['docDictate', '[{"text":"so."},{"paragraph":true},{"text":"on"}]'],
  ['docSuggesting', '{"on":true,"by":"Ben"}'],
  ['docSuggesting', '{"on":true,"by":"Ann"}'],
  ['insertEquation', '{"display":"inline","tex":"x"}'],
] as [string, string?][];

// The mode outlives the test that set it, and a step may have left it on under Ben's name.
afterEach(() => applyToolbarAction({ command: 'docSuggesting', value: '{"on":false}' }));

for (const seed of SEEDS) {
  test(`refused suggestions leave no trace in the words (seed ${seed})`, async () => {
    const random = randomFrom(seed);
    emptyClipboard();
    const page = openPage(PAGE);
    const first = letters(page.tab);
    applyToolbarAction({ command: 'docSuggesting', value: '{"on":true,"by":"Ann"}' });
    const log: string[] = [];
    for (let step = 0; step < STEPS; step++) {
      // The step is logged before the check, so the last entry in the story of a failure is the
      // step that broke it.
      log.push(await takeStep(page, random));
      const story = () => `seed ${seed}: ${log.join(' | ')}\n${page.shown()}`;
      expect(refused(page.tab), story()).toBe(first);
    }
    // Without ids the decision covers whatever still waits. This tries the real refusal, which has
    // to agree with what refused() works out on a copy.
    applyToolbarAction({ command: 'docResolveSuggestions', value: '{"ids":[],"accept":false}' });
    expect(letters(page.tab), log.join(' | ')).toBe(first);
  });
}

async function takeStep(page: WrittenPage, random: Random): Promise<string> {
  const pick = <T>(list: readonly T[]) => list[random(list.length)]!;
  // Of ten numbers, three move the selection and two run a command; a 9 ends at the keys. Choices
  // are drawn from the one seeded source, so a seed repeats its steps.
  switch (random(10)) {
    case 0:
    case 1:
    case 2:
      return placeSelection(page.tab, random);
    case 3:
    case 4: {
      const [command, value] = pick(COMMANDS);
      applyToolbarAction({ command: command as CommandName, ...(value === undefined ? {} : { value }) });
      return `${command} ${value ?? ''}`;
    }
    case 5: {
      const [query, replacement] = pick([
        ['e', 'oe'],
        ['t', ''],
        ['n', 'm'],
      ] as const);
      page.hear('find:highlight', { query });
      page.hear(random(2) ? 'find:replace' : 'find:replaceAll', { replacement });
      page.hear('find:highlight', { query: '' });
      return `${query} is ${replacement}`;
    }
    case 6:
      return clipboardStep(random);
    case 7: {
      const lines = page.tab.querySelectorAll('p, li, h1, h2');
      const line = random(lines.length);
      // The command finds its element by a selector, so the line has an id for that long. It may
      // be gone afterwards.
      lines[line]!.id = 'chosen';
      applyToolbarAction({ command: random(2) ? 'duplicateElement' : 'deleteSingleElement', value: '#chosen' });
      document.getElementById('chosen')?.removeAttribute('id');
      return `delete or double line ${line}`;
    }
    case 8: {
      typeText('word');
      return 'word';
    }
    default: {
      const keys = pick(KEYS);
      await userEvent.keyboard(keys);
      return keys;
    }
  }
}

/** What would be left if everything were refused now. */
function refused(tab: Element): string {
  const copy = tab.cloneNode(true) as Element;
  // Struck words stay in the copy and still count, because a refusal would keep them.
  for (const mark of copy.querySelectorAll('ins[data-lx-suggestion]')) mark.remove();
  return letters(copy);
}

/** Lines come and go without a mark, and so does what isn't written. */
function letters(tab: Element): string {
  const copy = document.createElement('template');
  copy.innerHTML = stripTransientEditorChrome(tab.innerHTML);
  for (const el of copy.content.querySelectorAll('[contenteditable="false"]')) el.remove();
  // Splitting and joining lines changes the white space, so none is compared: "one two" counts as
  // "onetwo".
  return copy.content.textContent.replace(/[\s\u200B]+/g, '');
}
