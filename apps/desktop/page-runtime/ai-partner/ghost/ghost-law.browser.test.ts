import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { randomFrom, seedsToPlay } from '../../../../../scripts/seeded-random.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { installPagination } from '../../documents/pages/paginate.ts';
import { editingElement, flushWritingNow, hooksOf } from '../../editing/session/editing-state.ts';
import { CHECKPOINT_MS, LIVE_EMISSION_MS } from '../../editing/session/live-typing.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { type GhostPage, openGhostPage } from './test-ghost-page.ts';

/**
 * What is only offered leaves nothing behind: the same writing, with suggestions that come and go and without any, posts the
 * same changes, makes the same undo steps and leaves the same page to save.
 *
 * When it breaks it prints its seed. `VITE_SEED=7` runs that one again, and `VITE_SEED=1-100` many.
 */
const SEEDS = seedsToPlay(6);
const STEPS = 24;

const PAGE = `<h2 data-lumivex-ele-id="a">The mill</h2><p data-lumivex-ele-id="b">It stands <strong data-lumivex-ele-id="c">by</strong> the river</p>
<ul data-lumivex-ele-id="d"><li data-lumivex-ele-id="e">one</li><li data-lumivex-ele-id="f">two</li></ul>
<table data-lumivex-ele-id="g"><tbody data-lumivex-ele-id="h"><tr data-lumivex-ele-id="i"><td data-lumivex-ele-id="j">cell</td></tr></tbody></table>
<p data-lumivex-ele-id="k">The end</p>`;

const SUGGESTIONS = [
  ' and goes on for so long that it takes several lines of the page, whatever the width of the window may be, and then some',
  '\n- a\n- **b**\n1. c\n## Heading\nMore words',
  '\n| A | B |\n| --- | --- |\n| 1 | 2 |',
  '\n::: chart What the mill ground\n> said',
  '\nIt stands beside the old river\nAnd more',
  'ing',
];
const KEYS = ['x', ' y', 'ing', '{Enter}', '{Backspace}', '{ArrowUp}', '{ArrowDown}', '{End}', '{Home}', '.'];

// What was typed leaves the frame, and becomes a step, when the test says so, and no pause is long: a busy computer would
// cut the same writing differently each time.
const { setTimeout: later } = window;
window.setTimeout = ((run: () => void, ms?: number) =>
  ms === LIVE_EMISSION_MS || ms === CHECKPOINT_MS ? 0 : later(run, ms)) as typeof setTimeout;
const clock = performance.now.bind(performance);
performance.now = () => clock() / 50;

for (const seed of SEEDS) {
  test(`suggestions that nobody takes change nothing (seed ${seed})`, async () => {
    const without = await write(seed, false);
    const withThem = await write(seed, true);
    expect(withThem.shown, 'suggestions were on screen').toBeGreaterThan(3);
    expect(withThem.page).toBe(without.page);
    expect(withThem.steps).toEqual(without.steps);
    expect(withThem.posted).toEqual(without.posted);
  });
}

let runs = 0;
let isPaginating = false;

/** Sheets so small that suggestions run over their ends. */
function showInPages(tab: HTMLElement): void {
  if (!isPaginating) installPagination();
  isPaginating = true;
  tab.setAttribute(
    'style',
    'box-sizing: border-box; position: relative; width: 400px; min-height: 240px; padding: 20px',
  );
  tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
}

async function write(seed: number, isOffered: boolean) {
  const random = randomFrom(seed);
  // What was told of an element is remembered under its id, also from one page to the next.
  const run = `-run${++runs}`;
  const page = openGhostPage(PAGE.replace(/(ele-id="\w)"/g, `$1${run}"`));
  if (seed % 2) showInPages(page.tab);
  const texts = [...page.tab.querySelectorAll('p, li, td, h2')];
  let shown = 0;
  for (let step = 0; step < STEPS; step++) {
    const [place, what, keys, end] = [random(8), random(SUGGESTIONS.length), random(KEYS.length), random(3)];
    const block = texts[place];
    if (block?.isConnected) {
      getSelection()!.selectAllChildren(block);
      getSelection()!.collapseToEnd();
      await nextFrame();
    }
    if (isOffered && getSelection()!.isCollapsed && page.suggest(SUGGESTIONS[what]!)) {
      await nextFrame();
      if (page.ghost()) shown++;
      if (end === 0) await userEvent.keyboard('{Escape}');
    } else await nextFrame();
    await userEvent.keyboard(KEYS[keys]!);
    flushWritingNow?.();
    if (editingElement && step % 3 === 0) hooksOf(editingElement).__veskaruneCheckpointFlush?.();
  }
  page.partner.ghost.hide();
  stopTextEditing();
  return { shown, ...left(page, run) };
}

function left(page: GhostPage, run: string) {
  const names = new Map<string, string>();
  /** Every run gives ids of its own. */
  const named = (id: string) => {
    if (!names.has(id)) names.set(id, `new-${names.size}`);
    return names.get(id)!;
  };
  const told = (value: unknown) =>
    JSON.stringify(value, (key, inner) => (OF_THE_MOMENT.has(key) ? undefined : inner))
      .replaceAll(run, '')
      .replace(NEW_ID, named);
  return {
    page: told(stripTransientEditorChrome(document.body.outerHTML)),
    steps: undoManager.undoStack.map(told),
    posted: page.posted.filter(({ channel }) => CHANGES.has(channel)).map(told),
  };
}

const OF_THE_MOMENT = new Set(['timestamp', '__rg', 'reportId', 'elementsOnPage']);
const NEW_ID = /\br[a-z\d]{12,13}\b/g;
const CHANGES = new Set(['operation', 'content-changed', 'undo-state']);

function nextFrame(): Promise<unknown> {
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}
