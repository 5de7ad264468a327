/*
 * Checks how slides are matched with narration, and how a model's answers are cut down to what is
 * allowed. No model is asked: replies are literal strings, and slides are built by hand from the
 * small helpers below. The same list and chart serve throughout, first for scoring and aligning,
 * then for suggested and designed builds, and last inside a one-scene storyboard for the two tasks
 * and their readers.
 */
import { expect, test } from 'vitest';
import type {
  InventoryBox,
  InventoryItem,
  InventorySlide,
  SourceInventory,
} from '#shared/motion/video/inventory.ts';
import type { Storyboard } from '#shared/motion/video/storyboard.ts';
import { alignClicks } from './align-clicks.ts';
import { designedBuilds, suggestBuilds } from './builds.ts';
import { matchScore, spokenNumbers } from './match-score.ts';
import { checkDesign, motionDesignTask, readMotionDesign } from './motion-design.ts';
import { checkSpoken, readSpokenScript, spokenScriptTask, withSpokenScript } from './spoken-script.ts';

const items = (kind: InventoryItem['kind'], ...texts: string[]) =>
  texts.map((text): InventoryItem => ({ id: text, kind, text, rect: { x: 0, y: 0, w: 1, h: 1 } }));
const box = (id: string, held: InventoryItem[], more: Partial<InventoryBox> = {}): InventoryBox => {
  // A box's text is put together from its items, so numbers and words found in it agree with them.
  const text = held.map((one) => one.text).join(' ');
  return { id, text, items: held, rect: { x: 0.1, y: 0.2, w: 0.5, h: 0.3 }, animated: false, ...more };
};
const list = box('list', items('list-item', 'Dredge the channel', 'Rebuild the quay', 'Plant reeds'));
const chart = box('chart', items('chart', 'Boats 120'));
const slide = (boxes: InventoryBox[], more: Partial<InventorySlide> = {}): InventorySlide => {
  return { index: 0, title: 'Plans', boxes, groups: [], skipped: false, notes: '', ...more };
};

test('numbers and words that are spoken count, whatever they are called', () => {
  // Digits come first, hence 40 before 25. Twenty-five is the sum of its halves, while well-known
  // has no number in it and is dropped.
  expect(spokenNumbers('Twenty-five of 40 boats, well-known')).toEqual([40, 25]);
  // The label keeps one word, boats: 1 for the word and 4 because the whole label is heard in a
  // run.
  expect(matchScore('a hundred and twenty boats', 'The boats')).toBe(5);
  expect(matchScore('constructor toString', 'constructor')).toBe(5);
  expect(matchScore('of the and', 'the')).toBe(0);
});

test('clicks go with the phrases that speak of them, and never back', () => {
  const phrases = ['First, some history.', 'We dredge the channel.', 'Then reeds are planted.', 'Thank you.'];
  // The first click scores 6 on phrase 1 (two words and the run). The second shares just reeds
  // with phrase 2, which is enough, as it is also the expected place.
  expect(alignClicks(['Dredge the channel', 'Plant reeds'], phrases)).toEqual([1, 2]);
  // The second click's strong match on phrase 1 (60) outweighs the first one's on phrase 2 (20),
  // so the first gives way and moves ahead of it.
  expect(alignClicks(['Plant reeds planted', 'Dredge channel'], phrases)[0]).toBeLessThanOrEqual(2);
  expect(alignClicks(['x', 'y', 'z'], ['only'])).toEqual([0, 0, 0]);
  expect(alignClicks(['x', 'y'], [])).toEqual([0, 0]);
  // Nothing matches, so the expected places decide: 6/4, 12/4 and 18/4, rounded down.
  expect(alignClicks(['x', 'y', 'z'], ['a1', 'b1', 'c1', 'd1', 'e1', 'f1'])).toEqual([1, 3, 4]);
});

test('a list comes in row by row when each row is spoken of in turn', () => {
  const inOrder = [
    'We dredge the channel.',
    'We rebuild the quay.',
    'At last we plant reeds.',
    'That lets 120 boats in.',
  ];
  expect(suggestBuilds(slide([list, chart]), inOrder)).toMatchObject([
    { boxId: 'list', byParagraph: true, phrases: [0, 1, 2] },
    { boxId: 'chart', effect: 'pulse', phrases: [3] },
  ]);
  // The rows are now heard at 3, 2 and 1, which is no reveal, and without numbers the list can't
  // be stressed either.
  expect(suggestBuilds(slide([list]), inOrder.toReversed())).toEqual([]);
  expect(suggestBuilds(slide([list], { groups: [['list']] }), inOrder)).toEqual([]);
  // The chart's phrase is 1, inside the list's reveal from 0 to 3, so just the list remains.
  const between = [inOrder[0]!, '120 boats come.', inOrder[1]!, inOrder[2]!];
  expect(suggestBuilds(slide([list, chart]), between)).toHaveLength(1);
});

test('of a design only what the slide can do is kept', () => {
  // Two steps survive. The second entrance for the list turns the first into one by paragraph, and
  // the third changes nothing more. The others fall away for a box that covers 0.9 of the slide,
  // an unknown box, an effect name that isn't in the map, and an exit.
  const design = checkDesign(
    {
      transition: 'wipe',
      steps: [
        { box: 'list', effect: 'rise-in', cue: ' dredge\n the ' },
        { box: 'list', effect: 'fade-in' },
        { box: 'list', effect: 'count-up' },
        { box: 'chart', effect: 'typewriter', byParagraph: true },
        { box: 'ground', effect: 'zoom-in' },
        { box: 'none', effect: 'fade-in' },
        { box: 'chart', effect: '__proto__' },
        { box: 'chart', effect: 'fade-out' },
      ],
    },
    slide([list, chart, box('ground', [], { rect: { x: 0, y: 0, w: 1, h: 0.9 } })]),
  );
  expect(design).toEqual({
    transition: 'wipe',
    steps: [
      { box: 'list', effect: 'rise-in', byParagraph: true, cue: 'dredge the' },
      { box: 'chart', effect: 'typewriter', byParagraph: false, cue: '' },
    ],
  });
  expect(checkDesign({ transition: 'cube' }, slide([list]))).toBeNull();
  // The slide's own transition wins, and with no steps left there is no design.
  expect(checkDesign({ transition: 'fade' }, slide([list], { transition: 'zoom' }))).toBeNull();
  const builds = designedBuilds(slide([list, chart]), design!, [
    'We dredge the channel.',
    'The quay is next.',
    'Reeds, too.',
    '120 boats.',
  ]);
  expect(builds.map(({ phrases }) => phrases)).toEqual([[0, 1, 2], [3]]);
});

/**
 * The one scene is both a draft and of suggested motion, so the motion task and the script task
 * each take it up.
 */
const storyboard: Storyboard = {
  version: 1,
  title: 'Harbour',
  lang: 'en',
  brief: 'For the council',
  sources: [],
  scenes: [
    {
      id: 'c1',
      sourceId: 's1',
      include: true,
      motion: 'suggested',
      visual: { kind: 'slide', slide: 0 },
      narration: { mode: 'draft', text: 'Dredge the channel. Boats 120.' },
    },
  ],
  voice: { role: 'woman-1', lang: 'en' },
};
const inventories = new Map([['s1', { slides: [slide([list, chart])] } as unknown as SourceInventory]]);

test('a model is asked about the slides that rest, and its words are checked against the screen', () => {
  const task = motionDesignTask(storyboard, inventories);
  expect(task?.scenes).toEqual(['c1']);
  expect(task?.task).toContain(
    '- chart chart, has numbers at left 10%, top 20%, 50% wide, 30% tall: "Boats 120"',
  );
  expect(task?.task).toContain('- count-up (entrance, needs a number): counts up to its number');
  // The first entry for c1 holds nothing usable and so doesn't block the second; c2 was not asked
  // about.
  const reply =
    'Here: {"slides":[{"scene":"c1","steps":[]},{"scene":"c1","transition":"fade"},{"scene":"c2","transition":"fade"}]}';
  expect([...readMotionDesign(reply, storyboard, inventories)]).toEqual([
    ['c1', { steps: [], transition: 'fade' }],
  ]);
  expect(spokenScriptTask(storyboard, inventories)?.task).toContain('- (list) Dredge the channel');
  // 900 stands neither on the slide nor in the draft, so that line is refused and the next one for
  // c1 is taken.
  const spoken = readSpokenScript(
    '{"scenes":[{"scene":"c1","narration":"All 900 boats!"},{"scene":"c1","narration":"We dredge the channel for 120 boats."}]}',
    storyboard,
    inventories,
  );
  expect(withSpokenScript(storyboard, spoken).scenes[0]?.narration.text).toBe(
    'We dredge the channel for 120 boats.',
  );
  // In turn: too short, markup, no two letters together, not a string, and longer than 1200
  // characters.
  expect(['x', '<b>Hi there</b>', '12 12', 5, 'a'.repeat(1300)].map((text) => checkSpoken(text, '12'))).toEqual(
    [null, null, null, null, null],
  );
  expect(checkSpoken('港は朝早く', '')).toBe('港は朝早く');
  expect(readSpokenScript('no JSON', storyboard, inventories).size).toBe(0);
});
