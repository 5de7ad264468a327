/*
 * Drives the pure functions behind the watched cards and their pages with plain values, without
 * drawing anything. Cards are checked by folding a list of actions through the reducer from the
 * empty state and comparing a short printed line for each card. Where nothing changes, the tests
 * compare by identity, since React skips drawing when a reducer answers the same object. Page
 * order is checked on indices and paths, with a list that the calls share and extend.
 */
import { expect, test } from 'vitest';
import { emptyGenStream, type GenStreamAction, genStreamReducer, primitivesOf } from './card-state.ts';
import { newPagesFirst, type StreamPage, stableDomOrder } from './page-order.ts';

const after = (...actions: GenStreamAction[]) => actions.reduce(genStreamReducer, emptyGenStream);
/**
 * An undefined summary is left out, but an empty one still joins and leaves a space at the end, as
 * in 'a-1 done {"n":3} '.
 */
const said = (...actions: GenStreamAction[]) =>
  after(...actions).events.map(({ id, status, data, summary }) =>
    [id, status, JSON.stringify(data), summary].filter((part) => part !== undefined).join(' '),
  );
const open = (kind: string, data?: object): GenStreamAction => ({ type: 'open', kind, data: data as never });

// Numbers in the ids run across kinds and are not given again: in the last case three openings of
// `a` take 1 to 3, so `b` is `b-4`.
test.each<[name: string, actions: GenStreamAction[], cards: string[]]>([
  [
    'one card of a kind is open at a time',
    [open('a', { x: 1 }), open('a'), open('a', { y: 2 })],
    ['a-1 active {"x":1,"y":2}'],
  ],
  [
    'a card that has ended stays, and another opens',
    [open('a'), { type: 'settle', kind: 'a', summary: '', data: { n: 3 } }, open('a')],
    ['a-1 done {"n":3} ', 'a-2 active {}'],
  ],
  [
    'only the active card changes',
    [open('a'), { type: 'cancel', kind: 'a' }, { type: 'patch', kind: 'a', data: { x: 1 } }],
    ['a-1 cancelled {}'],
  ],
  [
    'what is superseded goes, what was cancelled stays',
    [
      open('a'),
      { type: 'cancel', kind: 'a' },
      open('a'),
      { type: 'settle', kind: 'a' },
      open('a'),
      open('b'),
      { type: 'drop', kind: 'a', superseded: true },
    ],
    ['a-1 cancelled {}', 'b-4 active {}'],
  ],
])('%s', (_, actions, cards) => {
  expect(said(...actions)).toEqual(cards);
});

test('what changes nothing answers the same state, so that nothing is drawn again', () => {
  // Leaves `a-1` done and `b-2` active, so a plain drop of `a` finds no active card to take away.
  const state = after(open('a'), { type: 'settle', kind: 'a' }, open('b'));
  for (const action of [
    open('b'),
    { type: 'drop', kind: 'a' },
    { type: 'settle', kind: 'c' },
    { type: 'other' } as never,
  ] satisfies GenStreamAction[])
    expect(genStreamReducer(state, action)).toBe(state);
});

test('only plain, short values of a card are logged', () => {
  // The long string and the object are sifted out before the cut to 16, so they use up no places.
  const many = Object.fromEntries(Array.from({ length: 20 }, (_, at) => [`k${at}`, at]));
  expect(Object.keys(primitivesOf({ long: 'x'.repeat(501), nested: {}, ...many }) ?? {})).toHaveLength(16);
  expect(primitivesOf({ nested: {} })).toBeUndefined();
});

test('tiles keep their place in the document, also when a page goes and comes back', () => {
  const seen = ['a', 'b'];
  expect(stableDomOrder(seen, ['b', 'a', 'b'])).toEqual([1, 0]);
  expect(stableDomOrder(seen, ['b', 'c'])).toEqual([0, 1]);
  // `c` joined the list in the call before, so `a` still stands ahead of it: `a` is at index 1 of
  // these paths, `c` at 0.
  expect(stableDomOrder(seen, ['c', 'a'])).toEqual([1, 0]);
  expect(seen).toEqual(['a', 'b', 'c']);
});

test('new pages come first, then changed ones; the main page leads the rest', () => {
  const page = (path: string, kind?: StreamPage['kind']): StreamPage => ({ path, kind, length: 0, lastAt: 0 });
  const pages = [page('about.html'), page('index.html'), page('old.html', 'edit'), page('new.html', 'create')];
  expect(newPagesFirst(pages).map(({ path }) => path)).toEqual([
    'new.html',
    'old.html',
    'index.html',
    'about.html',
  ]);
  const inOrder = [page('new.html', 'create'), page('b.html')];
  expect(newPagesFirst(inOrder)).toBe(inOrder);
});
