// Brings two changed versions of a page together: what the person wrote here, and what another program wrote into
// the file. The changes of both stand in the result, or there is no result: nothing is dropped to make them fit.
//
// The texts are compared block by block, and where both changed the same blocks, word by word. Element ids don't
// count in the comparison, for a file from outside may have none; the result keeps those of `mine`. Nor does what a formula
// shows, which nobody has written: the page's frame works it out again.
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { GRID_ATTRS, GRID_NUM_ATTR } from '#shared/sheets/grid-attrs.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { changedPieces, type PieceChange } from '#shared/text/text-pieces.ts';

/** All three as the page copy writes them. Null when both sides changed the same words. */
export function mergePages(base: string, mine: string, theirs: string): string | null {
  if (mine === theirs || base === theirs) return mine;
  if (base === mine) return theirs;
  return merge({ base, mine, theirs }, BLOCK_BY_BLOCK);
}

/** How the texts are cut and compared, and what is tried where both sides changed the same pieces. */
interface Grain {
  cut: RegExp;
  compared(piece: string): string;
  /** Changes that only touch are one, so that no word ends up outside the block that it was written in. */
  touchingIsShared(oldPieces: string): boolean;
  finer: Grain | null;
}

const BLOCKS =
  'address|article|aside|blockquote|body|canvas|caption|dd|details|dialog|div|dl|dt|fieldset|figcaption|figure|' +
  'footer|form|h[1-6]|head|header|hr|html|iframe|img|li|link|main|meta|nav|ol|p|picture|pre|script|section|style|' +
  'summary|svg|table|tbody|td|tfoot|th|thead|title|tr|ul|video|audio';

const WORD_BY_WORD: Grain = {
  // Tags, words, and the space between them.
  cut: /(?=<)|(?<=>)|(?<=\s)(?=\S)|(?<=\S)(?=\s)/,
  compared: withoutIds,
  touchingIsShared: (oldPieces) => oldPieces.includes('<'),
  finer: null,
};

const BLOCK_BY_BLOCK: Grain = {
  // Before each block, and before the end of a block that holds blocks.
  cut: new RegExp(`(?=<(?:${BLOCKS})\\b)|(?=</(?:${BLOCKS})\\b)(?<=</(?:${BLOCKS})\\s*>\\s*)`, 'i'),
  compared: (block) => withoutResult(withoutIds(block)).trim(),
  touchingIsShared: () => false,
  finer: WORD_BY_WORD,
};

const IDS = new RegExp(`\\s+(?:${ELEMENT_ID_ATTRS.join('|')})\\s*=\\s*(?:"[^"]*"|'[^']*')`, 'g');

interface Versions {
  base: string;
  mine: string;
  theirs: string;
}

function merge(texts: Versions, grain: Grain): string | null {
  const base = piecesOf(texts.base, grain);
  const mine = piecesOf(texts.mine, grain);
  const theirs = piecesOf(texts.theirs, grain);
  const changes = {
    mine: changedPieces(base.compared, mine.compared),
    theirs: changedPieces(base.compared, theirs.compared),
  };
  let merged = '';
  let at = 0;
  let myAt = 0;
  let theirAt = 0;
  while (changes.mine.length > 0 || changes.theirs.length > 0) {
    const region = takeRegion(changes, base, grain);
    const unchanged = region.from - at;
    merged += mine.text(myAt, myAt + unchanged);
    myAt += unchanged;
    theirAt += unchanged;
    const length = region.to - region.from;
    const myEnd = myAt + length + growth(region.mine);
    const theirEnd = theirAt + length + growth(region.theirs);
    const settled = settle(region, grain, {
      base: base.text(region.from, region.to),
      mine: mine.text(myAt, myEnd),
      theirs: theirs.text(theirAt, theirEnd),
    });
    if (settled === null) return null;
    merged += settled;
    at = region.to;
    myAt = myEnd;
    theirAt = theirEnd;
  }
  return merged + mine.text(myAt, mine.count);
}

interface Pieces {
  count: number;
  compared: string[];
  text(from: number, to: number): string;
}

function piecesOf(page: string, { cut, compared }: Grain): Pieces {
  const pieces = page === '' ? [] : page.split(cut);
  return {
    count: pieces.length,
    compared: pieces.map(compared),
    text: (from, to) => pieces.slice(from, to).join(''),
  };
}

/** A stretch of the base that one side changed, or both. */
interface Region {
  from: number;
  to: number;
  mine: PieceChange[];
  theirs: PieceChange[];
}

/** Takes the next change off its list, with all that share its place. */
function takeRegion(
  changes: { mine: PieceChange[]; theirs: PieceChange[] },
  base: Pieces,
  grain: Grain,
): Region {
  const from = Math.min(...[changes.mine[0], changes.theirs[0]].map((change) => change?.from ?? Infinity));
  const region: Region = { from, to: from, mine: [], theirs: [] };
  const belongs = (change: PieceChange | undefined): change is PieceChange => {
    if (!change || change.from > region.to) return false;
    if (change.from < region.to || change.from === from) return true;
    return grain.touchingIsShared(base.text(from, Math.max(region.to, change.to)));
  };
  const take = (side: 'mine' | 'theirs'): boolean => {
    const next = changes[side][0];
    if (!belongs(next)) return false;
    region[side].push(next);
    changes[side].shift();
    region.to = Math.max(region.to, next.to);
    return true;
  };
  while (take('mine') || take('theirs'));
  return region;
}

function growth(changes: PieceChange[]): number {
  return changes.reduce((sum, change) => sum + (change.newTo - change.newFrom) - (change.to - change.from), 0);
}

function settle(region: Region, grain: Grain, texts: Versions): string | null {
  if (region.theirs.length === 0) return texts.mine;
  if (region.mine.length === 0) return texts.theirs;
  if (grain.compared(texts.mine) === grain.compared(texts.theirs)) return texts.mine;
  if (goesOn(texts.base, texts.theirs, texts.mine)) return texts.mine;
  if (goesOn(texts.base, texts.mine, texts.theirs)) return texts.theirs;
  if (texts.base === '') return bothAdded(texts.mine, texts.theirs, grain);
  return grain.finer && merge(texts, grain.finer);
}

/** What was written first is whole in the later text: the file held the beginning of it, perhaps half a word. */
function goesOn(base: string, first: string, later: string): boolean {
  return isOnlyAddedTo(base, first) && isOnlyAddedTo(first, later);
}

function isOnlyAddedTo(before: string, after: string): boolean {
  return computeMinimalEdit(before, after)?.deleteCount === 0;
}

/** Both put something new in the same place: all of it stays, and what is the same in both stands once. */
function bothAdded(mine: string, theirs: string, grain: Grain): string {
  const my = piecesOf(mine, grain);
  const their = piecesOf(theirs, grain);
  let added = '';
  let at = 0;
  for (const { from, to, newFrom, newTo } of changedPieces(my.compared, their.compared)) {
    added = inSuccession(added + my.text(at, from), my.text(from, to), their.text(newFrom, newTo));
    at = to;
  }
  return added + my.text(at, my.count);
}

/** Words that meet for the first time need a space between them. */
function inSuccession(...texts: string[]): string {
  return texts.reduce((before, next) =>
    /[^\s>]$/.test(before) && /^[^\s<]/.test(next) ? `${before} ${next}` : before + next,
  );
}

const FORMULA_CELL = new RegExp(`^<t[dh]\\b[^<>]*\\s${GRID_ATTRS.formula}=[^<>]*>`, 'i');
const RESULT = new RegExp(
  `\\s(?:${[GRID_ATTRS.value, GRID_ATTRS.error, GRID_NUM_ATTR].join('|')})(?:="[^"]*")?(?=[\\s>])`,
  'g',
);

function withoutResult(block: string): string {
  const [tag] = FORMULA_CELL.exec(block) ?? [];
  return tag?.replace(RESULT, '') ?? block;
}

function withoutIds(markup: string): string {
  return markup.replace(IDS, '');
}
