/*
 * Checks how loose answers become game specs, or nothing when too little is left of them. Small
 * helpers build raw answers from short texts, `readGameSpec` reads them, and `shown` flattens the
 * result to one line that a table can compare. Two further tests cover what a line doesn't show:
 * when repeated answers turn pairs into bins, and which bins shrink when there are too many
 * things.
 */
import { expect, it } from 'vitest';
import { type GameSpec, readGameSpec } from './game-spec.ts';
import { FULL_PAIRS } from './limits.ts';

const pairs = (...texts: string[]) => ({ type: 'pairs', pairs: texts.map(halves) });
/**
 * Names are trimmed here because an object can't hold the same key twice: `B` and `B ` are two
 * keys, but give two bins named B.
 */
const bins = (groups: Record<string, string[]>) => ({
  type: 'bins',
  bins: Object.entries(groups).map(([name, items]) => ({ name: name.trim(), items })),
});
const round = (prompt: string, answer: string, ...wrong: string[]) => ({ prompt, answer, wrong });
const numbered = (count: number, name = 'thing') => Array.from({ length: count }, (_, i) => `${name} ${i}`);

function halves(text: string): { a: string; b: string } {
  // Spaces stay, so `A =4` gives `A ` and the reader has to see that it equals `a`.
  const [a = '', b = ''] = text.split('=');
  return { a, b };
}

/** A game in one line, to be compared. */
function shown(spec: GameSpec | undefined): string {
  switch (spec?.type) {
    case 'pairs':
      return `pairs ${spec.pairs.map(({ a, b }) => `${a}=${b}`).join(' ')}`;
    case 'quickfire':
      return `quickfire ${spec.rounds.map(({ prompt, answer, wrong }) => `${prompt}:${answer}|${wrong.join('|')}`).join(' ')}`;
    case 'bins':
      return `bins ${spec.bins.map(({ name, items }) => `${name}:${items.join('|')}`).join(' ')}`;
    case 'order':
      return `order ${spec.items.join(' ')}`;
    default:
      return 'none';
  }
}

// Of things that repeat, the first stays. In the quickfire row, round 2 goes because its only
// wrong answer equals the right one, and the second round 3 because its prompt was met. In the row
// of two bins, `a` already lies in A, which leaves the first B with `x` alone; it is dropped, and
// the later B takes the name.
it.each<[string, unknown, string]>([
  ['a text of an earlier pair, on either side', pairs('a=1', 'b=2', 'c=3', '2=d', 'A =4'), 'pairs a=1 b=2 c=3'],
  ['a pair of one text', pairs('a=1', 'b=2', 'x=X', 'c=3'), 'pairs a=1 b=2 c=3'],
  ['too few pairs', pairs('a=1', 'b=2'), 'none'],
  [
    'answers that repeat',
    pairs('cow=farm', 'hen=Farm', 'pig=farm', 'owl=wood', 'fox=wood', 'elk=wood'),
    'bins farm:cow|hen|pig wood:owl|fox|elk',
  ],
  ['one answer for all, which is nothing to sort', pairs('cow=farm', 'hen=farm', 'pig=farm'), 'none'],
  [
    'an answer that is also a wrong one, or offered twice',
    {
      type: ' Quickfire',
      rounds: [
        round('1', 'a', 'A', 'b', 'B ', 'c'),
        round('2', 'a', ' a'),
        round('3', 'a', 'b'),
        round('3', 'c', 'd'),
        round('4', 'x', 'y'),
      ],
    },
    'quickfire 1:a|b|c 3:a|b 4:x|y',
  ],
  [
    'a thing in two bins, and a name that is free again',
    bins({ A: ['a', 'b', 'c'], B: ['a', 'x'], 'B ': ['d', 'e', 'f'] }),
    'bins A:a|b|c B:d|e|f',
  ],
  ['too few things', bins({ A: ['a', 'b'], B: ['c', 'd'] }), 'none'],
  [
    'equal steps, which both stay',
    { type: 'order', items: ['stir', '', 'wait', 'stir'] },
    'order stir wait stir',
  ],
  ['another type', { type: 'chess' }, 'none'],
  ['no object', ['pairs'], 'none'],
])('reads %s', (_, answer, expected) => {
  expect(shown(readGameSpec(answer))).toBe(expected);
});

it('takes many pairs for pairs even when answers repeat, and drops how pairs are played from bins', () => {
  // The first `FULL_PAIRS` pairs have an answer each, so the two repeats come on top of enough
  // pairs and bins aren't tried.
  const many = pairs(
    ...numbered(FULL_PAIRS).map((a, i) => `${a}=answer ${i}`),
    'more=answer 0',
    'most=answer 0',
  );
  expect(readGameSpec(many)?.type).toBe('pairs');
  // Only `a=x` and `d=y` bring a new answer, too few for pairs, while all six make two bins of
  // three.
  const few = { ...pairs('a=x', 'b=x', 'c=x', 'd=y', 'e=y', 'f=y'), title: 'T', howTo: 'Turn two cards.' };
  expect(readGameSpec(few)).toMatchObject({ type: 'bins', title: 'T', howTo: '' });
});

it('takes things from the fullest bin until the belt can hold them', () => {
  const spec = readGameSpec(
    bins({ A: numbered(4, 'a'), B: numbered(6, 'b'), C: numbered(6, 'c'), D: numbered(3, 'd') }),
  );
  // Once B and C hold five each, the first of equals gives first, so B ends with four and C keeps
  // five.
  expect(spec?.type === 'bins' && spec.bins.map(({ items }) => items.length)).toEqual([4, 4, 5, 3]);
});
