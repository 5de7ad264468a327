/**
 * Vyr says which elements suit the place: their rows come first, with a line about each. The rows wait for that a moment; once
 * they are there, they keep their order, and only their descriptions still come.
 */
import { aliasOf, createRows, rowKey, typedDescription } from './create-rows.ts';
import { type BlockIdea, parseIdeas, rowsOfIdeas } from './ideas.ts';
import { scrollToRow } from './menu-view.ts';
import { readQuery } from './read-query.ts';
import { setSub } from './rows.ts';
import { askSpot, type Menu, queryOf } from './state.ts';

export const RANK_WAIT_MS = 600;
const ENOUGH_IDEAS = 3;
const DESCRIBE_AFTER_MS = 220;
const RANK_AGAIN_AFTER_MS = 500;
const MOST_HINT = 60;

/** Asks once for an opening. */
export function rankSpot(menu: Menu): void {
  const { host } = menu;
  if (!host.suggestBlocks || menu.ranking !== 'idle' || menu.datasetPick || !askSpot(menu)) return;
  if (menu.surface === 'label' || namesKind(queryOf(menu))) return;
  menu.ranking = 'waiting';
  menu.rankTimer = setTimeout(() => {
    if (menu.ranking !== 'waiting') return;
    menu.ranking = 'shown';
    menu.render();
  }, RANK_WAIT_MS);
  askRank(menu);
}

/** What is typed later may ask for something else, once the person rests. */
export function rankAgain(menu: Menu): void {
  clearTimeout(menu.againTimer);
  if (menu.ranking === 'idle') {
    rankSpot(menu);
    return;
  }
  const query = queryOf(menu).trim();
  if (query === menu.hint || query.length < 2 || namesKind(query)) return;
  menu.againTimer = setTimeout(() => {
    if (!menu.opening || menu.datasetPick) return;
    menu.ideaKeys = [];
    askRank(menu, () => !menu.moved && !menu.view?.popover.el.matches(':hover'));
  }, RANK_AGAIN_AFTER_MS);
}

/** Rows change places only while `mayMove` answers true. */
export function askRank(menu: Menu, mayMove = () => menu.ranking === 'waiting'): void {
  const { host } = menu;
  const spot = askSpot(menu);
  if (menu.surface === 'label' || !host.suggestBlocks || !spot || !menu.opening) return;
  menu.rankAsk?.abort();
  const asking = new AbortController();
  menu.rankAsk = asking;
  menu.hint = queryOf(menu).trim();
  const hint = menu.hint.slice(0, MOST_HINT);
  let ideas: BlockIdea[] = [];
  const apply = (isFinal: boolean) => {
    if (menu.rankAsk !== asking || asking.signal.aborted || !menu.opening) return;
    if (menu.ideaKeys.length) describeRows(menu, ideas);
    else if (isFinal || ideas.length >= ENOUGH_IDEAS) applyIdeas(menu, ideas, mayMove());
  };
  host
    .suggestBlocks(
      spot,
      { rank: true, ...(hint && { hint }) },
      (reply) => {
        ideas = parseIdeas(reply);
        apply(false);
      },
      asking.signal,
    )
    .then(
      () => apply(true),
      () => apply(true),
    );
}

/** For the row that the keys have come to rest on. */
export function describeActive(menu: Menu): void {
  clearTimeout(menu.descTimer);
  const row = menu.rows[menu.active];
  const { host } = menu;
  if (!row?.create || !row.key || !host.suggestBlocks || menu.subs.has(row.key)) return;
  if (row.create.source === 'blank' || typedDescription(queryOf(menu)) || menu.ranking === 'waiting') return;
  const { kind, source } = row.create;
  const { key } = row;
  menu.descTimer = setTimeout(() => {
    const spot = askSpot(menu);
    if (!spot || !menu.view || menu.descFor === key) return;
    menu.descAsk?.abort();
    const asking = new AbortController();
    menu.descAsk = asking;
    menu.descFor = key;
    const isCurrent = () => menu.descAsk === asking && !asking.signal.aborted;
    const end = () => {
      if (isCurrent()) menu.descFor = null;
    };
    host.suggestBlocks!(
      spot,
      { kind, ...(source && { source }), typed: '' },
      (text) => {
        if (!isCurrent() || !menu.view || !text.trim()) return;
        menu.subs.set(key, text.trim());
        paintSub(menu, key);
      },
      asking.signal,
    ).then(end, end);
  }, DESCRIBE_AFTER_MS);
}

export function paintSub(menu: Menu, key: string): void {
  const row = menu.rows.find((each) => each.key === key);
  const text = menu.subs.get(key);
  if (!row || !text || !menu.view) return;
  setSub(row.el, text);
  menu.view.popover.place();
  if (menu.rows[menu.active] === row && menu.moved) scrollToRow(menu);
}

function applyIdeas(menu: Menu, ideas: readonly BlockIdea[], mayMove: boolean): void {
  const rows = createRows('').filter((row) => menu.host.elements()[rowKey(row)] === 'on');
  menu.ideas = [...ideas];
  menu.ideaKeys = rowsOfIdeas(rows, ideas).map((row) => row && rowKey(row));
  describeRows(menu, ideas);
  if (!mayMove) return;
  clearTimeout(menu.rankTimer);
  menu.ranked = menu.ideas;
  menu.ranking = 'shown';
  menu.render();
}

/** Ideas that come later speak for no row. */
function describeRows(menu: Menu, ideas: readonly BlockIdea[]): void {
  for (const [at, key] of menu.ideaKeys.entries()) {
    const idea = ideas[at];
    if (!key || !idea) continue;
    menu.subs.set(key, idea.description);
    if (idea.dataset) menu.datasets.set(key, idea.dataset);
    if (!typedDescription(queryOf(menu))) paintSub(menu, key);
  }
}

/** The query is a whole word for a kind, and perhaps more: the person knows what they want. */
export function namesKind(query: string): boolean {
  const { kind, partial } = readQuery(query);
  return (kind !== null && !partial) || aliasOf(query) !== null;
}
