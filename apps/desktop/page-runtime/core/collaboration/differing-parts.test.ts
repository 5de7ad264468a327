import { expect, test } from 'vitest';
import type { Block } from './blocks.ts';
import { partsOf } from './differing-parts.ts';

const ALL = 'abcdefghijklmnopqrstuvwxyz';

/** 26 blocks of one word each, "a" to "z"; an edit gives a block other words, or none to take it away. */
function text(edits: Record<string, string | null> = {}, order = ALL): Block[] {
  return [...order].flatMap((id) => {
    const words = id in edits ? edits[id]! : `word-${id}`;
    return words === null ? [] : [{ id, markup: `<p>${words}</p>` }];
  });
}

const shown = (mine: Block[], theirs: Block[]) =>
  partsOf(text(), mine, theirs)
    ?.filter(({ isSame }) => !isSame)
    .map(({ base }) => base.replace(/<p>word-(.)<\/p>/g, '$1'));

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
