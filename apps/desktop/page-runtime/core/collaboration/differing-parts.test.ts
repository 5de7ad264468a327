/*
 * Checks how three versions of an alphabet of blocks are cut where they differ, and how many
 * blocks at both ends are equal. `text` builds the versions from the same letters, so a case
 * states only its edits, and `shown` reduces the differing parts to base letters.
 */
import { expect, test } from 'vitest';
import type { Block } from './blocks.ts';
import { partsOf, sameEnds } from './differing-parts.ts';

const ALL = 'abcdefghijklmnopqrstuvwxyz';

/** 26 blocks of one word each, "a" to "z"; an edit gives a block other words, or none to take it away. */
function text(edits: Record<string, string | null> = {}, order = ALL): Block[] {
  return [...order].flatMap((id) => {
    // An empty string keeps the block without its words, while null drops the block.
    const words = id in edits ? edits[id]! : `word-${id}`;
    return words === null ? [] : [{ id, markup: `<p>${words}</p>` }];
  });
}

const shown = (mine: Block[], theirs: Block[]) =>
  partsOf(text(), mine, theirs)
    ?.filter(({ isSame }) => !isSame)
    .map(({ base }) => base.replace(/<p>word-(.)<\/p>/g, '$1'));

// Equal runs under eight blocks stay inside the differing part: j to q are eight, j to l only
// three.
test.each<[string, Block[], Block[], string[] | undefined]>([
  ['far apart', text({ i: 'mine' }), text({ r: 'theirs' }), ['hij', 'qrs']],
  ['near each other', text({ i: 'mine' }), text({ m: 'theirs' }), ['hijklmn']],
  ['a line that is gone, and one that is new', text({ a: null }), text({}, `${ALL}X`), ['ab', 'z']],
  ['a line that both have brought', text({}, `X${ALL}`), text({}, `${ALL}X`), undefined],
  ['lines in another order', text({ i: 'mine' }), text({}, 'abcdefghijklmnopqrstuvwxzy'), undefined],
  ['a word taken elsewhere', text({ i: 'mine' }), text({ b: '', r: 'word-r word-b' }), undefined],
])('cuts %s', (_what, mine, theirs, parts) => {
  expect(shown(mine, theirs)).toEqual(parts);
  const whole = partsOf(text(), mine, theirs) ?? [];
  if (parts)
    expect(whole.map((part) => part.theirs).join('')).toBe(theirs.map(({ markup }) => markup).join(''));
});

test('the same ends are whole blocks, without the one beside a difference', () => {
  const html = (blocks: Block[]) => blocks.map(({ markup }) => markup).join('');
  const ends = (mine: Block[], theirs: Block[]) => {
    const { head, tail } = sameEnds(text(), html(text()), html(mine), html(theirs));
    return [head.blocks, tail.blocks];
  };
  expect(ends(text({ i: 'mine' }), text({ r: 'theirs' }))).toEqual([7, 7]);
  expect(ends(text({ a: 'mine' }), text())).toEqual([0, 24]);
  expect(ends(text(), text({}, `${ALL}X`))).toEqual([25, 0]);
  // The head already takes the eight opening characters that i and j share, so 213 remain for the
  // tail: 16 blocks of 13, less one.
  expect(ends(text({ i: null }), text())).toEqual([7, 15]);
});
