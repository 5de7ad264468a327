/*
 * Pins down the intro's decisions with plain inputs and exact results; no component is rendered
 * and no timer runs. The gate cases each lay a small change over one calm input, so the answer
 * shows which check comes first. The scene cases turn a loop's phases into a lookup from beat to
 * start time and compare milliseconds, and the camera cases compare pixels. The shared constants
 * are copied or read but never changed, so the tests can run in any order.
 */
import { expect, test } from 'vitest';
import { followCamera, type View } from './camera.ts';
import { type IntroAbilities, introCard } from './cards.ts';
import { clampCard, swipeDirection } from './cards-at.ts';
import { editorIntroEventProps } from './events.ts';
import { type IntroKind, introId } from './features.ts';
import { editorIntroGate, INTRO_SETTLE_MS, type IntroGateInput } from './gate.ts';
import { blocksSceneLoop, responsesSceneLoop, suggestSceneLoop } from './timelines.ts';
import { readIntroKinds } from './visit.ts';

const ABILITIES: IntroAbilities = {
  touchOnly: false,
  isGuest: false,
  suggestions: true,
  making: true,
  answers: true,
};
/**
 * Spelled out here and not taken from features.ts, so the order of the cards is checked against a
 * second list.
 */
const ALL = ['suggest', 'blocks', 'responses'] as const;
/**
 * Passes every check of the gate. calmForMs stands exactly at the limit, which is enough, as the
 * gate holds back only what is less: 3000 opens, 2999 is "settling".
 */
const CALM: IntroGateInput = {
  automated: false,
  user: { seenAnnouncements: [] },
  kind: 'deck',
  abilities: ABILITIES,
  locallySeen: [],
  introducedThisVisit: [],
  busy: false,
  coachUp: false,
  visible: true,
  calmForMs: INTRO_SETTLE_MS,
};
/**
 * The remembered names in card order, so SEEN[0] is "editor-intro:suggest".
 */
const SEEN = ALL.map(introId);

/**
 * Cases with two changes fix the order of the checks. An empty user with all seen locally must
 * give "loading-profile", since the account's list is asked for before any card is counted; a
 * visit that is also busy must give "this-visit", since a "never" goes before a "wait".
 */
const CASES: [what: string, change: Partial<IntroGateInput>, answer: string][] = [
  ['a calm moment', {}, 'suggest blocks responses'],
  ['a driven window', { automated: true }, 'automated'],
  ['nobody signed in', { user: null }, 'no-user'],
  ['no editor', { kind: null }, 'no-editor'],
  ['an account on its way, though all is seen here', { user: {}, locallySeen: SEEN }, 'loading-profile'],
  [
    'suggestions of which nothing is known',
    { abilities: { ...ABILITIES, suggestions: null } },
    'loading-abilities',
  ],
  ['all seen, whatever the visit says', { locallySeen: SEEN, introducedThisVisit: ['deck'] }, 'seen'],
  ['one seen on another device', { user: { seenAnnouncements: [SEEN[0]!] } }, 'blocks responses'],
  ['introduced in this visit', { introducedThisVisit: ['deck'], busy: true }, 'this-visit'],
  ['another kind introduced in this visit', { introducedThisVisit: ['doc'] }, 'suggest blocks responses'],
  ['busy', { busy: true }, 'busy'],
  ['a hint on screen', { coachUp: true }, 'coach'],
  ['a hidden window', { visible: false }, 'hidden'],
  ['a moment too early', { calmForMs: INTRO_SETTLE_MS - 1 }, 'settling'],
  ['only a finger, which has no Tab key', { abilities: { ...ABILITIES, touchOnly: true } }, 'blocks responses'],
  [
    'no model on this computer',
    { abilities: { ...ABILITIES, suggestions: false, making: false, answers: false } },
    'seen',
  ],
];

test.each(CASES)('%s: %s', (_what, change, answer) => {
  const gate = editorIntroGate({ ...CALM, ...change });
  // Folds both shapes of the answer into one string: the features of the cards in order when it
  // shows, otherwise the reason. The verdict itself isn't compared, so "never" and "wait" are told
  // apart by their reasons alone.
  expect(gate.verdict === 'show' ? gate.cards.map(({ feature }) => feature).join(' ') : gate.reason).toBe(
    answer,
  );
});

test('a finger and a guest are told what they need to know', () => {
  expect(introCard('deck', 'blocks', 'touch', true)).toMatchObject({
    bodyKey: 'editorIntro.blocks.bodyTouch.deck',
    noteKey: 'editorIntro.blocks.guestNote',
  });
  // Neither a finger nor a guest changes the card for suggestions, so all its fields must equal
  // those for a mouse.
  expect(introCard('deck', 'suggest', 'touch', true)).toEqual(introCard('deck', 'suggest', 'mouse'));
});

test.each<[string | null, IntroKind[]]>([
  ['{"userId":"ada","at":1000,"kinds":["doc","sheet"]}', ['doc']],
  ['{"userId":"ben","at":1000,"kinds":["doc"]}', []],
  ['{"userId":"ada","at":"1000","kinds":["doc"]}', []],
  ['{"userId":"ada","at":-3600000,"kinds":["doc"]}', []],
  ['{"userId":"ada","at":1000,"kinds":"doc"}', []],
  ['null', []],
  ['{', []],
  [null, []],
])('a kept visit %s has introduced %j', (text, kinds) => {
  // Read for "ada" at 2000, a second after the first record was kept. A kind that isn't known is
  // dropped from the list, while another person's record, a time that isn't a number, kinds that
  // aren't a list and broken JSON each give an empty list. The record at -3600000 is 3602000 ms
  // old and counts for nothing.
  expect(readIntroKinds(text, 'ada', 2000)).toEqual(kinds);
});

test('what is counted of a card lies within the cards there are', () => {
  const event = { action: 'card', editor: 'doc', input: 'mouse', card: '' } as const;
  // 7.6 rounds to 8 and is held at 2, the last index; 0 cards become 1. toEqual also shows that
  // the empty card is left out.
  expect(editorIntroEventProps({ ...event, index: 7.6, cards: 0 })).toEqual({
    action: 'card',
    editor: 'doc',
    input: 'mouse',
    index: 2,
    cards: 1,
  });
  expect(editorIntroEventProps({ ...event, index: -1, cards: 5 })).toMatchObject({ index: 0, cards: 3 });
});

test('cards are turned as the language reads, and end with the last', () => {
  expect([clampCard(-1, 3), clampCard(3, 3)]).toEqual([0, 2]);
  // The same movement to the left goes forward where text runs left to right and back where it
  // runs right to left. With 60 down against 80 across it is no swipe at all.
  expect([
    swipeDirection(-80, 10, false),
    swipeDirection(-80, 10, true),
    swipeDirection(-80, 60, false),
  ]).toEqual([1, -1, 0]);
});

/**
 * A beat that is missing reads as undefined, so a renamed id fails the comparison of times.
 */
const beatsOf = ({ phases }: { phases: readonly { id: string; at: number }[] }) =>
  new Map(phases.map(({ id, at }) => [id, at]));

test('the scenes keep their time, by mouse and by finger', () => {
  const mouse = beatsOf(blocksSceneLoop(7, 5, 'mouse'));
  expect(['aim', 'press', 'caret', 'press-at', 'menu', 'type-1'].map((id) => mouse.get(id))).toEqual([
    250, 870, 1020, 1400, 1540, 1840,
  ]);
  // The second menu waits 255 ms before the first letter, the first one 300 ms (1840 - 1540).
  expect(mouse.get('v-menu')! + 255).toBe(mouse.get('v-type-1'));
  const touch = beatsOf(blocksSceneLoop(7, 5, 'touch'));
  const first = [
    'aim-edit',
    'press-edit',
    'editing',
    'aim',
    'press',
    'keyboard',
    'aim-at',
    'press-at',
    'type-1',
    'type-2',
  ];
  expect(first.map((id) => touch.get(id))).toEqual([250, 850, 1000, 1400, 1920, 2070, 2520, 2950, 3390, 3510]);
  // The button that begins editing is pressed once; the second thing is made while the page can
  // still be written in.
  expect(touch.has('v-aim-edit')).toBe(false);
  const answered = beatsOf(responsesSceneLoop(4, 'touch'));
  expect(answered.get('press-preview')! - answered.get('aim-preview')!).toBe(1000);
  expect(beatsOf(suggestSceneLoop(5, 0)).has('blob-1')).toBe(true);
});

test.each([blocksSceneLoop(1, 30, 'touch'), responsesSceneLoop(9, 'mouse'), suggestSceneLoop(0)])(
  'time never goes back, and the end holds for a moment',
  ({ phases, duration }) => {
    const times = phases.map(({ at }) => at);
    // toSorted gives a copy. Sorting in place would compare the list with itself and pass whatever
    // the order was.
    expect(times).toEqual(times.toSorted((a, b) => a - b));
    expect(phases.at(-1)).toEqual({ id: 'rest', at: duration - 900 });
  },
);

const box = (x: number, y: number, w: number, h: number) => ({ x, y, w, h });
/**
 * At twice its size the home is 800 by 400. In a canvas of 800 by 600 it fills the width and
 * leaves 100 above and below, which gives AT_HOME: x = 0 - 200 and y = 100 - 100.
 */
const HOME = box(100, 50, 400, 200);
const AT_HOME: View = { s: 2, x: -200, y: 0 };

test.each([
  ['nothing', [], AT_HOME],
  ['what lies below and beside', [box(500, 400, 100, 50)], { s: 2, x: -440, y: -330 }],
  ['what just fits across', [box(100, 100, 390, 40)], { s: 2, x: -190, y: 0 }],
  ['what is too tall: its end', [box(150, 100, 100, 350)], { s: 2, x: -200, y: -330 }],
  ['what is in view already', [box(200, 100, 50, 50)], AT_HOME],
  ['what isn’t there', [null, box(900, 900, 0, 0)], AT_HOME],
])('from its home, the camera looks at %s', (_what, targets, view) => {
  // A target's place on the canvas is its page position times s, plus the offset. The box that
  // ends at 600, 450 lands at 1200 - 440 = 760 and 900 - 330 = 570, so 40 stay free beside it and
  // 30 below. The one 390 wide becomes 780, too wide for those margins, and is centred with 10 on
  // each side.
  expect(followCamera(800, 600, 2, HOME, targets)).toEqual(view);
});

test('the camera goes on from where it is, never comes closer than the page, and waits for a canvas', () => {
  const there: View = { s: 2, x: -440, y: -330 };
  // Starting from `there`, the box would begin at -140, -90; the new view brings it to 40, 30, so
  // the margins hold at the near edges too.
  expect(followCamera(800, 600, 2, null, [box(150, 120, 100, 50)], 600, there)).toEqual({
    s: 2,
    x: -260,
    y: -210,
  });
  expect(followCamera(800, 600, 0.5, HOME, [])).toEqual({ s: 1, x: 0, y: 0 });
  // A canvas without width gives no offset to work out, yet the asked scale is kept.
  expect(followCamera(0, 600, 2, HOME, [])).toEqual({ s: 2, x: 0, y: 0 });
});
