// The words that only one has changed, put where the paragraph or cell stands now that the other has moved.
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { BLOCK_BEGINS, BLOCKS, FORMULA_CELL, type Versions } from './merge-pieces.ts';

/**
 * One has moved a paragraph or sorted a table, and the other has changed words in it: what only one of them has changed inside a paragraph or cell
 * is put into all three, wherever it stands there. A formula isn't: it names cells by the places that these have in its own version. Null where
 * there is no such thing, or a paragraph has gone: its words may be elsewhere.
 */
export function withWordsOfOne({ base, mine, theirs }: Versions, withParted: boolean): Versions | null {
  const [old, my, their] = [blocksOf(base), blocksOf(mine), blocksOf(theirs)];
  const [myNew, theirNew] = [my, their].map((now) => newBeside(old, now));
  const changed = new Map<string, string>();
  for (const [id, block] of old) {
    if (id.startsWith(UNNAMED)) continue;
    const [here, there] = [my.get(id), their.get(id)];
    // A cell's words go with it.
    if ((here === undefined || there === undefined) && CELL.test(block ?? '')) continue;
    if (here === undefined || there === undefined) return null;
    if (!block || !here || !there || here === there || (here !== block && there !== block)) continue;
    if ([here, there].some((cell) => FORMULA_CELL.test(cell))) continue;
    const [next, added] = here === block ? [there, theirNew!] : [here, myNew!];
    if (withParted || !isParted(block, next, added.get(id)!)) changed.set(id, next);
  }
  if (changed.size === 0) return null;
  const withChanged = (text: string) =>
    text.replace(TEXT_BLOCK, (block: string, _, id: string) => changed.get(id) ?? block);
  const apart = { base: withChanged(base), mine: withChanged(mine), theirs: withChanged(theirs) };
  return apart.base === base ? null : apart;
}

const CELL = /^<t[dh]\b/i;

/** Its beginning or end is in a new paragraph now, which belongs right beside it. A cell can't be parted. */
function isParted(block: string, next: string, beside: string): boolean {
  if (!beside || /^<t/i.test(block)) return false;
  const [words, left] = [lettersOf(block), lettersOf(next)];
  const { index = 0, deleteCount = 0 } = computeMinimalEdit(words, left) ?? {};
  const isAtEdge = index === 0 || index + deleteCount === words.length;
  return deleteCount > 0 && isAtEdge && beside.includes(words.slice(index, index + deleteCount));
}

/** For each block that was there before, the letters of the new ones that stand right before and behind it. */
function newBeside(
  old: ReadonlyMap<string, unknown>,
  now: ReadonlyMap<string, string | null>,
): ReadonlyMap<string, string> {
  const beside = new Map<string, string>();
  let last = '';
  let letters = '';
  for (const [id, block] of now) {
    if (!old.has(id)) {
      letters += lettersOf(block ?? '');
      continue;
    }
    beside.set(last, (beside.get(last) ?? '') + letters);
    beside.set(id, letters);
    [last, letters] = [id, ''];
  }
  return beside.set(last, (beside.get(last) ?? '') + letters);
}

function lettersOf(markup: string): string {
  return markup.replace(/<[^<>]*>|\s+/g, '');
}

/**
 * By their ids. Null where several have the same, as another program has copied them. Words in between have no id yet when
 * another program, or Vyr, has written them: they stand in their place by their letters.
 */
function blocksOf(text: string): ReadonlyMap<string, string | null> {
  const blocks = new Map<string, string | null>();
  let end = 0;
  const addUnnamed = (to: number) => {
    for (const piece of text.slice(end, to).split(BLOCK_BEGINS)) {
      const letters = lettersOf(piece);
      if (letters) blocks.set(UNNAMED + letters, piece);
    }
  };
  for (const { 0: block, 2: id, index } of text.matchAll(TEXT_BLOCK)) {
    addUnnamed(index);
    blocks.set(id!, blocks.has(id!) ? null : block);
    end = index + block.length;
  }
  addUnnamed(text.length);
  return blocks;
}

/** No id begins so. */
const UNNAMED = ' ';

const TEXT_BLOCK = new RegExp(
  `<(p|h[1-6]|li|t[dh])\\b[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"[^<>]*>(?:(?!</?(?:${BLOCKS})\\b).)*</\\1>`,
  'gis',
);
