/*
 * Checks the planning of a film on small made-up inventories, without opening a page or asking a
 * model. The builders at the top nest into each other, items into boxes and boxes into slides, and
 * planStoryboard() turns the result into scenes whose pictures and words are compared. Finding
 * numbers and cutting a page into views are tested directly. The last part starts from a sound
 * timeline that sits exactly on its limits and changes a little at a time, so each change shows
 * which issues it causes.
 */
import { expect, test } from 'vitest';
import type {
  InventoryBox,
  InventoryItem,
  InventorySlide,
  SourceInventory,
} from '#shared/motion/video/inventory.ts';
import { VIDEO_PROFILE_1080P, type VideoTimeline } from '#shared/motion/video/timeline.ts';
import { unionLength, validateTimeline } from './check-timeline.ts';
import { numbersIn } from './mentions.ts';
import { NO_LIMIT, planStoryboard } from './plan-storyboard.ts';
import { sectionsOf } from './sections.ts';

const rect = { x: 0, y: 0, w: 0.5, h: 0.2 };
/**
 * The text doubles as the id, and all items share one place unless `more` gives another, so only
 * tests about layout need to set a rect.
 */
const item = (kind: InventoryItem['kind'], text: string, more: Partial<InventoryItem> = {}): InventoryItem => {
  return { id: text, kind, text, rect: { x: 100, y: 0, w: 800, h: 40 }, ...more };
};
const box = (items: InventoryItem[]): InventoryBox => {
  return {
    id: items[0]?.text ?? '',
    text: items.map(({ text }) => text).join(' '),
    items,
    rect,
    animated: false,
  };
};
/**
 * The title is the text of the first box, as on a slide that opens with its heading.
 */
const slide = (index: number, boxes: InventoryBox[], more: Partial<InventorySlide> = {}): InventorySlide => {
  return { index, title: boxes[0]?.text ?? '', boxes, groups: [], skipped: false, notes: '', ...more };
};

// In 'B12' and 'v2.0' the digits follow a letter, and the 0 follows a point, so neither counts as
// a number. The 7 has no unit and keeps an empty one.
test.each<[string, [number, string][]]>([
  [
    '1,250 boats and 3.5 million people',
    [
      [1250, ''],
      [3.5, 'million'],
    ],
  ],
  [
    'up 12% to €40 bn',
    [
      [12, 'percent'],
      [40, 'billion'],
    ],
  ],
  ['room B12 and v2.0', []],
  ['constructor 7 toString', [[7, '']]],
])('%s', (text, found) => {
  expect(numbersIn(text).map(({ value, unit }) => [value, unit])).toEqual(found);
});

test('a page is cut into views that fit the frame, each under its heading', () => {
  const at = (y: number, h = 200) => ({ rect: { x: 100, y, w: 800, h } });
  // 'tall' ends at 950 and still fits in 1000, but 'next' would reach 1160 and opens a view of its
  // own. 'Two' starts another as a heading, and the private paragraph shows up nowhere.
  const items = [
    item('heading', 'One', at(0, 40)),
    item('paragraph', 'tall', at(50, 900)),
    item('paragraph', 'next', at(960)),
    item('heading', 'Two', at(1200, 40)),
    item('paragraph', 'secret', { ...at(1250), private: true }),
  ];
  const sections = sectionsOf(items, 1000);
  expect(sections.map((section) => section.items.map(({ text }) => text))).toEqual([
    ['One', 'tall'],
    ['next'],
    ['Two'],
  ]);
  // The heading's rect with 24 added on each side: 100 − 24 = 76 and 40 + 48 = 88. The private
  // paragraph below it does not stretch the view.
  expect(sections[2]?.rect).toEqual({ x: 76, y: 1176, w: 848, h: 88 });
  // Margins alone would make this 58 wide, so a narrow view is widened to 400.
  expect(sectionsOf([item('paragraph', 'x', { rect: { x: 0, y: 0, w: 10, h: 10 } })], 400)[0]?.rect.w).toBe(
    400,
  );
});

test('a film begins with every slide that is shown, and says its title once', () => {
  const source = { id: 's1', path: 'a', name: 'a', kind: 'deck' };
  const slides = [
    slide(0, [box([item('heading', 'Harbour')])]),
    slide(1, [box([item('heading', 'Left out')])], { skipped: true }),
    slide(2, [
      box([item('heading', 'Plans')]),
      box([item('list-item', 'Dredge'), item('list-item', 'Build')]),
      box([item('paragraph', '3')]),
    ]),
  ];
  const deck: SourceInventory = {
    source,
    title: 'Harbour',
    lang: 'en',
    width: 1920,
    height: 1080,
    digest: '',
    slides,
  };
  const { scenes } = planStoryboard([deck], '', { role: 'woman-1', lang: 'en' }, NO_LIMIT);
  // The visual keeps the slide's own index, 2, although slide 1 was skipped. The lone '3' on the
  // last slide is not spoken.
  expect(scenes.map(({ visual, narration }) => [visual, narration.text])).toEqual([
    [{ kind: 'slide', slide: 0 }, 'Harbour.'],
    [{ kind: 'slide', slide: 2 }, 'Plans. Dredge. Build.'],
  ]);
});

test('the rows of a table are said without the signs between their cells', () => {
  const source = { id: 's1', path: 'a', name: 'a', kind: 'page' };
  // Rows are parted by ';' and cells by '|'. The empty first cell of the top row is dropped, which
  // leaves '2025.' without a comma.
  const items = [item('heading', 'Costs'), item('table', ' | 2025 ; Seeds | 40 ; Left over | 7')];
  const page = { source, title: '', lang: 'en', width: 1920, height: 1080, digest: '', items };
  const { scenes } = planStoryboard([page], '', { role: 'woman-1', lang: 'en' }, NO_LIMIT);
  expect(scenes[0]?.narration.text).toBe('Costs. 2025. Seeds, 40. Left over, 7.');
  const slides = [slide(0, [box([items[0]!]), box([items[1]!])])];
  // The same heading and table once more as a slide, since a deck's words come from its boxes and
  // must read the same.
  const deck = { ...page, source: { ...source, kind: 'deck' }, items: undefined, slides };
  const onSlide = planStoryboard([deck], '', { role: 'woman-1', lang: 'en' }, NO_LIMIT).scenes[0];
  expect(onSlide?.narration.text).toBe('Costs. 2025. Seeds, 40. Left over, 7.');
});

/**
 * Two scenes of 150 frames that meet at frame 150, each with an event on its very first frame.
 */
const timeline = (change: Partial<VideoTimeline> = {}): VideoTimeline => ({
  version: 1,
  profile: VIDEO_PROFILE_1080P,
  totalFrames: 300,
  movingFrames: 30,
  scenes: [0, 1].map((index) => ({
    id: `c${index}`,
    startFrame: index * 150,
    endFrame: (index + 1) * 150,
    endSample: (index + 1) * 240_000,
    events: [{ frame: index * 150, command: { cmd: 'deck-step' } }],
    phrases: [{ id: 'p', endSample: 1000 }],
  })),
  ...change,
});
/**
 * Just met by the timeline above, 300 frames in 10 seconds and 30 moving frames in 1, so one frame
 * more is too much.
 */
const limits = { maxSeconds: 10, maxScenes: 2, maxMovingSeconds: 1 };

test('a sound timeline passes, and each fault is named', () => {
  const [first, second] = timeline().scenes as [VideoTimeline['scenes'][0], VideoTimeline['scenes'][0]];
  const codes = (change: Partial<VideoTimeline>) =>
    validateTimeline(timeline(change), limits).map(({ code }) => code);
  expect(codes({})).toEqual([]);
  expect(codes({ totalFrames: 301 })).toEqual(['too_long', 'coverage']);
  expect(codes({ movingFrames: 31, version: 2 })).toEqual(['version', 'too_much_motion']);
  expect(codes({ scenes: [], totalFrames: 0 })).toEqual(['no_scenes']);
  // Starting at 151 leaves a gap after 150 and also puts the scene's own event, still at 150,
  // before its start.
  expect(codes({ scenes: [first, { ...second, id: first.id, startFrame: 151 }] })).toEqual([
    'duplicate_id',
    'gap',
    'event_outside',
  ]);
  // The phrase ends at sample 1000, past a scene that now ends at 5.
  expect(codes({ scenes: [first, { ...second, endSample: 5 }] })).toEqual(['phrase_outside']);
  expect([
    unionLength([
      [0, 10],
      [10, 20],
    ]),
    unionLength([
      [5, 8],
      [0, 10],
    ]),
    unionLength([]),
  ]).toEqual([20, 10, 0]);
});
