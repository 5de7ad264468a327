// Which chips are offered, to whom, and in which order.
import { expect, test } from 'vitest';
import { greetingName } from './greeting.ts';
import { modeChoicesOf } from './mode-choice.tsx';
import { cleanReplies, type FinishedTurn, pickNextSteps } from './next-steps.ts';
import { FIRST_STARTERS, pickStarters, STARTERS, type StarterWishes, startersBeyond } from './starters.ts';
import { parseTried, type TriedKinds, triedKindOf } from './tried.ts';

/**
 * Seed 1 unless the wishes bring their own, so that a test without a seed still gets a fixed
 * choice.
 */
const ids = (wishes: Partial<StarterWishes>) => pickStarters({ seed: 1, ...wishes }).map(({ id }) => id);
const seeds = Array.from({ length: 200 }, (_, seed) => seed);
/**
 * Marks each kind among the starters as tried; the time itself doesn't matter to the choice, only
 * that there is one.
 */
const all = Object.fromEntries(STARTERS.map(({ kind }) => [kind, 1])) as TriedKinds;

test('every day brings other starters, and each choice is a fair one', () => {
  // Counts different sets of starters over 200 seeds, so some seeds may share one.
  expect(new Set(seeds.map((seed) => ids({ seed }).join())).size).toBeGreaterThan(50);
  const order = STARTERS.map(({ id }) => id);
  for (const seed of seeds) {
    for (const wishes of [
      {},
      { first: true },
      { tried: all },
      { tried: { page: 1 } },
    ] as Partial<StarterWishes>[]) {
      const picked = pickStarters({ seed, ...wishes });
      // Asking twice with the same wishes must give the same chips, which fails as soon as some
      // chance doesn't come from the seed.
      expect(ids({ seed, ...wishes })).toEqual(picked.map(({ id }) => id));
      expect(picked).toHaveLength(4);
      expect(picked.map(({ id }) => order.indexOf(id))).toEqual(
        picked.map(({ id }) => order.indexOf(id)).sort((a, b) => a - b),
      );
      const kinds = picked.map(({ kind }) => kind);
      const most = Math.max(...kinds.map((kind) => kinds.filter((one) => one === kind).length));
      // The limit for one kind holds here because the other kinds are enough to fill four places;
      // with fewer kinds it would be lifted.
      expect(most).toBeLessThanOrEqual(wishes.first ? 1 : 2);
      expect(kinds).not.toContain('video');
      if (wishes.first) expect(picked.every(({ id }) => FIRST_STARTERS.includes(id))).toBe(true);
      // With only pages tried, the untried rest fills all four places: one upload, two docs, a
      // picture, a plan and a sheet would make six. Once everything is tried, pages may return.
      if (wishes.tried && wishes.tried !== all) expect(kinds).not.toContain('page');
    }
  }
});

test('what is new stands first, if it can be had', () => {
  expect(ids({ newKinds: ['video'] })).not.toContain('video');
  // The new starter is looked for among all that are offered, so it leads even though video isn't
  // one of the first starters.
  expect(ids({ newKinds: ['video'], available: ['video'], first: true })[0]).toBe('video');
  // Of two new kinds, the one that stands earlier in STARTERS wins, not the one named first in
  // `newKinds`.
  expect(ids({ newKinds: ['image', 'doc'], first: true })[0]).toBe('letter');
});

test('places that one kind leaves free are filled, also when little can be made', () => {
  // One of each kind makes five; the second pass without a limit adds the two pages left over,
  // which gives all seven.
  expect(ids({ max: 7, first: true })).toEqual(FIRST_STARTERS);
  // Nine are wanted but five remain. The third doc gets in only through the pass without a limit.
  const onlyText = ids({ exclude: startersBeyond(['doc']), max: 9 });
  expect(onlyText).toEqual(['fromFile', 'letter', 'plan', 'rubric', 'newsletter']);
  // Slides have the kind "page" but depend on presentations, so allowing webpages isn't enough for
  // them.
  expect(startersBeyond(['webpage', 'doc', 'sheet', 'image'])).toEqual(['slides']);
});

// An error hides replies and saving alike, and at the usage limit not even a retry is left. A
// video is offered only after a page or slides, where it is available and the thread has none.
test.each<[turn: FinishedTurn, ...steps: string[]]>([
  [{ error: true, limit: true, replies: ['a'] }],
  [{ error: true, replies: ['a'], unsavedFile: true }, 'retry'],
  [{ replies: ['a', 'b'], unsavedFile: true }, 'a', 'b', 'save'],
  [{ made: 'slides', available: ['video'] }, 'toVideo'],
  [{ made: 'slides', available: ['video'], videoInThread: true }],
  [{ made: 'page' }],
  [{ made: 'sheet', available: ['video'] }],
])('after %j', (turn, ...steps) => {
  expect(pickNextSteps(turn).map(({ id, text }) => text ?? id)).toEqual(steps);
});

test('replies are cleaned', () => {
  // The second entry repeats the first but for its case, 7 is no string, and 81 characters are one
  // too many. "d" falls away because three are kept by then.
  expect(cleanReplies([' Yes,\n please ', 'yes, please', 7, '', 'x'.repeat(81), 'b', 'c', 'd'])).toEqual([
    ...['Yes, please', 'b', 'c'],
  ]);
  expect(cleanReplies('Yes')).toEqual([]);
});

// A reply that names both counts for neither side, "Automatic" isn't the word "Auto", and two
// replies for Vyr leave no clear choice.
test.each<[replies: string[], ...choices: string[]]>([
  [
    ['AUTO: build it', 'Write it with Vyr', 'Vyr or Auto?'],
    'cowrite Write it with Vyr',
    'build AUTO: build it',
  ],
  [['With Vyr', 'Only Vyr']],
  [['With Vyr', 'Automatic']],
  [['With Vyr', 'Vyr again', 'Auto']],
])('a choice between Vyr and Auto: %j', (replies, ...choices) => {
  expect((modeChoicesOf(replies) ?? []).map(({ mode, text }) => `${mode} ${text}`)).toEqual(choices);
});

// A title stays only if a single word follows it: "Dr. rer. nat. Haas" gives "Dr. Haas", while
// "Dr. Ada Lindqvist" gives "Ada". Names of 24 characters pass and 25 don't. "jo.smith" is refused
// as an account name, being one lower-case word with a full stop in it.
test.each([
  ['ada lindqvist', 'Ada'],
  ['  McKenna  Jones ', 'McKenna'],
  ['Ms. Okafor', 'Ms. Okafor'],
  ['Dr. Ada Lindqvist', 'Ada'],
  ['Lindqvist, Ada', 'Ada'],
  ['Ada Lindqvist, PhD', 'Ada'],
  ['Ben Okafor, Jr.', 'Ben'],
  ['Li, Ma', 'Ma'],
  ['Dr. med. Emil Haas', 'Emil'],
  ['Dr. rer. nat. Haas', 'Dr. Haas'],
  ['Dr. phil. habil. Ada Haas', 'Ada'],
  ['Dipl.-Ing. Ben Maier', 'Ben'],
  ['Mag. Eva Huber', 'Eva'],
  ['RNDr. Jan Novák, CSc.', 'Jan'],
  ['Ada Lindqvist, CEO', 'Ada'],
  ['LINDQVIST, ADA', 'ADA'],
  ['Okafor, B.', undefined],
  ['Dr. Müller, Zahnarztpraxis', 'Dr. Müller'],
  ['Anne-Marie', 'Anne-Marie'],
  ['anne-marie dupont', 'Anne-marie'],
  ['O’Neill', 'O’Neill'],
  ['नेहा शर्मा', 'नेहा'],
  ['李小龙', '李小龙'],
  ['Nguyễn Văn An', 'An'],
  ['Mai Schmidt', 'Mai'],
  ['김 민수', undefined],
  ['J. Smith', undefined],
  ['The Smith Family', undefined],
  ['Familie Schmidt', undefined],
  ['J.R. Smith', undefined],
  ['Dr. Nguyễn Văn An', 'An'],
  ['jo.smith', undefined],
  ['ada99', undefined],
  ['ada@example.com', undefined],
  ['qa_team', undefined],
  ['Dr.', undefined],
  ['x'.repeat(24), `X${'x'.repeat(23)}`],
  ['x'.repeat(25), undefined],
  ['🦆 Duck', undefined],
  ['', undefined],
  [null, undefined],
])('%j is greeted as %j', (displayName, name) => expect(greetingName(displayName)).toBe(name));

test('the record of what was tried holds kinds that there are, with their times', () => {
  // JSON.parse makes "__proto__" an ordinary key of the object, so it has to be dropped like the
  // unknown "pony"; "5" goes because it is a string.
  expect(parseTried('{"page":5,"doc":"5","pony":5,"__proto__":{"sheet":1}}')).toEqual({ page: 5 });
  for (const text of [null, undefined, '', 'x', '7', 'null', '[1]']) expect(parseTried(text)).toEqual({});
});

// An upload stays an upload whatever it holds, and a page counts by what its message set out to
// make. "constructor" is a name that plain objects inherit, and it must end up as "code" like an
// unknown kind.
test.each([
  ['upload', 'doc', null, 'upload'],
  ['page', 'page', 'presentation', 'slides'],
  ['page', 'page', 'video', 'video'],
  ['page', 'page', 'document', 'page'],
  ['file', 'sheet-data', null, 'sheet'],
  ['file', 'slides', null, 'slides'],
  ['file', 'constructor', null, 'code'],
] as const)('a %s of the kind %s that says it is %s was a try at: %s', (kind, fileKind, pageType, tried) => {
  expect(triedKindOf({ kind, fileKind }, pageType)).toBe(tried);
});
