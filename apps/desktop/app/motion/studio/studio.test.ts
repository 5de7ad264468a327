/*
 * Checks the rules of the studio on plain data, without a page or a player: which texts are
 * fields, what removing a scene or changing the voice does to the page, where tiles stand, and how
 * a picture is drawn again. The first tests call pure functions on models built by two small
 * factories. The later ones run the redrawing against a fake host and a stubbed fetch that hands
 * out queued answers in order. Those share the queue, the recorded requests and the notices, which
 * are emptied around the tests so that none sees what another left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isExplainerText } from '#shared/motion/explainer/explainer-text.ts';
import { PALETTES } from '#shared/motion/explainer/themes.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { luminance, roleOf, themeChoices, voiceChangeOps } from './choices.ts';
import { fieldForText, fieldRole } from './fields.ts';
import type { StudioModel, StudioScene } from './read-studio.ts';
import {
  moveRedraw,
  pictureRootOf,
  type RedrawHost,
  type RedrawState,
  redraw,
  resumeRedraw,
} from './redraw.ts';
import { removalOps } from './remove-scene.ts';
import { headX, holdFromDrag, leftEdges, shiftOf, target, tileWidths } from './strip-layout.ts';
import { changedScene } from './use-explainer-studio.ts';

/**
 * A scene with nothing in it; a test names just what it depends on. The index stays 0 wherever the
 * scene stands in the list, unless it is given.
 */
const scene = (id: string, more: Partial<StudioScene> = {}): StudioScene => ({
  id,
  index: 0,
  visualKind: null,
  fields: [],
  narration: null,
  ...more,
});
const modelOf = (scenes: StudioScene[], more: Partial<StudioModel> = {}): StudioModel => ({
  title: null,
  lang: 'en',
  theme: 'paper',
  narration: true,
  voice: 'warm-female',
  scenes,
  ...more,
});

// The attribute counts inside a real tag only: escaped markup and the bare word in running text
// don't make a page an explainer.
test('a page that writes about explainers is none', () => {
  expect(isExplainerText('<main class="a" data-lxm-root data-lxm-voice="x">')).toBe(true);
  expect(isExplainerText('<p>&lt;main data-lxm-root&gt; and data-lxm-root </p>')).toBe(false);
});

// The last part of a path doesn't settle the role: title is a heading at the root, a title in a
// scene, a side under left and a label under director. A point without its text part falls to
// other.
test.each([
  ['title', 'heading'],
  ['director.acts.0.T.title', 'label'],
  ['scenes.3.narration', 'narration'],
  ['scenes.3.title', 'title'],
  ['scenes.3.check.q', 'question'],
  ['scenes.3.check.options.1', 'answer'],
  ['scenes.3.points.0.text', 'point'],
  ['scenes.3.left.title', 'side'],
  ['scenes.3.right.points.2', 'side'],
  ['scenes.3.center', 'center'],
  ['scenes.3.beats.0.text', 'label'],
  ['scenes.3.points.0', 'other'],
])('%s is a %s', (path, role) => expect(fieldRole(path)).toBe(role));

// The first scene that shows the picture inherits it and keeps its own cue; later ones are pointed
// at the heir. The end scene already refers to fan, so it needs no change. These operations come
// before the removal, while the drawing still has its scene.
test('a picture outlasts the scene that it was drawn in, while others show it', () => {
  const drawn = { kind: 'diagram', svg: '<svg/>', model3d: { parts: [] } };
  const use = (ref: string, more = {}) => ({ kind: 'use', ref, ...more });
  const scenes = [
    { id: 'intro', visual: drawn },
    { id: 'steps' },
    { id: 'fan', visual: use('intro', { cue: 'the fan' }) },
    { id: 'burn', visual: use('intro') },
    { id: 'end', visual: use('fan') },
  ];
  const gone = (id: string) => ({ t: 'remove', id });
  expect(removalOps({ scenes }, 'intro')).toEqual([
    { t: 'visual', id: 'fan', visual: { ...drawn, cue: 'the fan' } },
    { t: 'visual', id: 'burn', visual: use('fan') },
    gone('intro'),
  ]);
  // When the removed scene only borrowed the picture, whoever refers to it is passed on to its
  // source: end goes from fan to intro.
  expect(removalOps({ scenes }, 'fan')).toEqual([
    { t: 'visual', id: 'end', visual: use('intro') },
    gone('fan'),
  ]);
  expect(removalOps({ scenes }, 'steps')).toEqual([gone('steps')]);
});

test('a clicked text leads to its field, and a word of the narration to its place', () => {
  const title = { path: 'scenes.0.title', value: 'The moon pulls' };
  const narration = { path: 'scenes.0.narration', value: 'Twice a day the sea rises.' };
  const found = (text: string) => fieldForText({ fields: [title], narration }, text);
  // Case and runs of spaces don't matter. A match in a title answers the field alone, one in the
  // narration also the offset: "the sea" starts after the 12 characters of "Twice a day ". Blank
  // text finds nothing.
  expect(found(' the  MOON pulls ')).toEqual({ field: title });
  expect(found('the sea')).toEqual({ field: narration, at: 12 });
  expect(found('moon')).toEqual({ field: title });
  expect([found('engine'), found(' ')]).toEqual([null, null]);
});

test('what an undo has changed is found wherever it stands, and a new voice is in no scene', () => {
  const said = (id: string, value: string) => scene(id, { fields: [{ path: 'scenes.0.title', value }] });
  const before = modelOf([said('a', 'Sun'), said('b', 'Moon')]);
  // Scenes are compared by id, so swapping a and b is no change, while the new words of a are.
  // Below, c repeats the words of a but counts as new because its id was unknown.
  expect(changedScene(before, modelOf([said('b', 'Moon'), said('a', 'Star')]))).toBe('a');
  expect(changedScene(before, modelOf([said('a', 'Sun'), said('c', 'Sun'), said('b', 'Moon')]))).toBe('c');
  // Clips and the voice are not part of what is compared, so a change of these alone points to no
  // scene.
  const spoken = before.scenes.map((one) => ({ ...one, clip: { isCurrent: true } }));
  expect(changedScene(before, modelOf(spoken, { voice: 'warm-male' }))).toBeUndefined();
});

// Six themes are open while nothing is drawn. With pictures they split by ground: four go with
// paper, two with night.
test('themes on the other kind of ground are refused once pictures are drawn', () => {
  const allowed = (theme: string, drawn: boolean) =>
    themeChoices(PALETTES, theme, drawn).flatMap(({ id, allowed: isAllowed }) => (isAllowed ? id : []));
  expect(allowed('paper', false)).toHaveLength(6);
  expect(allowed('paper', true)).toEqual(['paper', 'sunrise', 'meadow', 'sky']);
  expect(allowed('night', true)).toEqual(['night', 'chalk']);
  // Mid grey is 128 / 255, about 0.502, which the sRGB curve turns into 0.2159 of linear light.
  expect(luminance('#808080')).toBeCloseTo(0.2159, 3);
  // The short form is not read as black but answers 1, whereas six digits are read even without
  // the hash.
  expect([luminance('#000'), luminance('000000')]).toEqual([1, 0]);
});

test('another voice drops the clips of the old one; captions keep them for whoever goes back', () => {
  // Only a has a clip, so a change of voice yields one clips operation and none for b.
  const scenes = [scene('a', { clip: { isCurrent: true } }), scene('b')];
  const clips = { t: 'clips', id: 'a', for: null };
  const root = (key: string, value: string) => ({ t: 'root', key, value });
  const off = modelOf(scenes, { narration: false });
  expect(voiceChangeOps(off, 'captions')).toEqual([]);
  expect(voiceChangeOps(modelOf(scenes), 'captions')).toEqual([root('narration', 'off')]);
  // The model's voice is warm-female already: narration is switched on and the clips stay usable.
  // With warm-male the voice is set too, and the clip of a is dropped.
  expect(voiceChangeOps(off, 'warm-female')).toEqual([root('narration', 'on')]);
  expect(voiceChangeOps(off, 'warm-male')).toEqual([
    root('narration', 'on'),
    root('voice', 'warm-male'),
    clips,
  ]);
  expect(voiceChangeOps(modelOf(scenes), 'warm-male')).toEqual([root('voice', 'warm-male'), clips]);
  // An unknown voice name falls back to warm-female.
  expect(['en-female-2', 'en-male', 'x'].map(roleOf)).toEqual(['warm-female', 'warm-male', 'warm-female']);
});

test('a picture belongs to the diagram at the end of its links, and to nobody in a ring', () => {
  const uses = (id: string, ref: string) => scene(id, { visualKind: 'use', ref });
  const model = modelOf([
    scene('a', { visualKind: 'diagram' }),
    uses('b', 'a'),
    uses('c', 'b'),
    uses('d', 'd'),
  ]);
  // From c the links lead over b to a. The scene d refers to itself and must end in null, not in
  // an endless walk. No scene is called constructor, but plain objects inherit that name, so a
  // lookup by bare key would find something.
  expect(['a', 'c', 'd', 'constructor'].map((id) => pictureRootOf(model, id))).toEqual(['a', 'a', null, null]);
});

test('tiles are as wide as their scenes are long, and never too small', () => {
  // Room is 300 less two gaps of 6, so 288. By length the tiles would get 24, 24 and 240; the two
  // small ones are raised to 76, and 136 is left for the third.
  expect(tileWidths([1, 1, 10], 300)).toEqual([76, 76, 136]);
  // Two minimum tiles need more than 100 pixels, so the strip grows wider than its space rather
  // than shrinking them.
  expect(tileWidths([3, 3], 100)).toEqual([76, 76]);
  const plan = ['a', 'b'].map((id, at) => ({ id, start: at * 4, dur: 4, lead: 0.5, speech: 2 }));
  // The tiles stand in the order b, a, against the plan, so the playhead has to find its tile by
  // id. At 5 seconds b has played a quarter, hence 25; at 8 and 99 the last scene of the plan
  // holds it at its end, 100.
  const tiles = leftEdges([100, 100]).map((left, at) => ({ id: 'ba'[at]!, left, width: 100 }));
  expect([0, 5, 8, 99].map((seconds) => headX(plan, tiles, seconds))).toEqual([106, 25, 100, 100]);
});

test('a dragged tile lands among those that make room for it', () => {
  const centres = [50, 150, 250, 350];
  // The dragged centre starts at 150. Moved by 60 it is at 210 and has passed only 50; by 120 it
  // is at 270 and has passed 250 as well.
  expect([-40, 60, 120, 900].map((dx) => target(centres, 1, dx))).toEqual([1, 1, 2, 3]);
  const room = (from: number, to: number) =>
    [0, 1, 2, 3].map((at) => (at === from ? 0 : shiftOf(at, from, to, 9)));
  // Dragging from 0 to 2 moves tiles 1 and 2 left by a step, from 3 to 1 moves the same two right.
  // This has to agree with target, or the gap would open elsewhere than the tile lands.
  expect([room(0, 2), room(3, 1)]).toEqual([
    [0, -9, -9, 0],
    [0, 9, 9, 0],
  ]);
  // At 4 seconds per 100 pixels, 8 pixels make 1.32, rounded to the quarter 1.25, and 30 make 2.2,
  // rounded to 2.25. The far drags stop at 6 and 0.
  expect([0, 8, 30, 9999, -9999].map((dx) => holdFromDrag(1, dx, 4, 100))).toEqual([1, 1.25, 2.25, 6, 0]);
});

const answers: (Response | Error)[] = [];
const asked = vi.fn();
const json = (body: object, status = 200) =>
  new Response(JSON.stringify(body), { status, headers: { 'content-type': 'application/json' } });

/**
 * Stands in for the studio. Scene b shows the picture of a, so both must be reported as landed. In
 * drawn, the operations and the list of landed ids share one record, which makes their order
 * testable. The path can be changed to play a rename or a move to another page.
 */
function hostOf(): RedrawHost & { drawn: unknown[]; path: string | null } {
  let redrawing: RedrawState | null = null;
  const model = modelOf([scene('a', { visualKind: 'diagram' }), scene('b', { visualKind: 'use', ref: 'a' })]);
  const host = {
    path: 'w/Tides.html' as string | null,
    drawn: [] as unknown[],
    t: (key: string) => key,
    filePath: () => host.path,
    model: () => model,
    redrawing: () => redrawing,
    setRedrawing(state: RedrawState | null) {
      redrawing = state;
    },
    setLanded: ({ ids }: { ids: readonly string[] }) => host.drawn.push(ids),
    flushText: async () => {},
    flushSave: async () => true,
    async ops(list: unknown[]) {
      host.drawn.push(...list);
      return true;
    },
    showScene: () => {},
    // Resolves at once, so polling takes no real time; tests replace it to act between two
    // questions.
    pause: async () => {},
  };
  return host;
}

beforeEach(() => {
  answers.length = 0;
  asked.mockClear();
  // Answers leave the queue in the order of the requests, and an Error is thrown as a lost
  // connection. An empty queue counts as offline too, so a request too many never gets a made-up
  // success.
  vi.stubGlobal('fetch', async (address: string, { method, body }: RequestInit) => {
    asked(method, address.replace(/^.*\/motion/, '/motion'), body);
    const answer = answers.shift() ?? new Error('offline');
    if (answer instanceof Error) throw answer;
    return answer;
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  for (const { id } of currentNotices().toasts) dismissToast(id);
});

const told = () => currentNotices().toasts.map(({ message }) => message);

test('a picture is drawn again, through lost answers, for every scene that shows it', async () => {
  const host = hostOf();
  // The first answer starts the job, the others meet its polling. There are three 404s in all, but
  // other answers come before the third; three in a row would end the job, as the table below
  // shows.
  answers.push(json({ id: 'j1' }), json({}, 404), json({}, 404), new Error('offline'));
  answers.push(
    json({ state: 'running', stage: 'checking' }),
    json({}, 404),
    json({ state: 'done', svg: '<svg/>' }),
  );
  expect(await redraw(host, 'b', ' from the side ')).toBe(true);
  // While one picture is being drawn, a second request is refused.
  expect(await redraw(host, 'b', 'again')).toBe(false);
  await vi.waitFor(() => expect(host.redrawing()).toBeNull());
  // Asked for b, the service is told a, whose picture b shows, and the note arrives trimmed.
  expect(await new Response(asked.mock.calls[0]![2]).json()).toEqual({
    filePath: 'w/Tides.html',
    sceneId: 'a',
    note: 'from the side',
  });
  expect(host.drawn).toEqual([{ t: 'art', id: 'a', svg: '<svg/>', model3d: null }, ['a', 'b']]);
  expect(told()).toEqual(['motion.studio.redrawDone']);
});

// A refusal at the start and a failure during the job end alike: one notice, no redrawing left and
// nothing put into the page. A job that fails with the code limit gets the same words as status
// 429.
test.each([
  ['too many today', [json({}, 429)], 'redrawLimit'],
  ['another is being drawn', [json({}, 409)], 'redrawBusy'],
  ['the job is gone', [json({ id: 'j' }), json({}, 404), json({}, 404), json({}, 404)], 'redrawFailed'],
  ['the job fails', [json({ id: 'j' }), json({ state: 'failed', code: 'limit' })], 'redrawLimit'],
])('nothing changes when %s, and the person is told', async (_, given, text) => {
  const host = hostOf();
  answers.push(...given);
  await redraw(host, 'a', '');
  await vi.waitFor(() => expect(told()).toEqual([`motion.studio.${text}`]));
  await vi.waitFor(() => expect(host.redrawing()).toBeNull());
  expect(host.drawn).toEqual([]);
});

test('a page that is renamed meanwhile gets its picture', async () => {
  const host = hostOf();
  answers.push(json({ id: 'j' }), json({ state: 'done', svg: '<svg/>' }));
  const renamed = Promise.withResolvers<void>();
  // Holds the polling back until the rename is through.
  host.pause = () => renamed.promise;
  await redraw(host, 'a', '');
  moveRedraw('w/Tides.html', 'w/Sea.html');
  // The host now looks as it does when the studio opens a page: a new path and no redrawing, until
  // resumeRedraw takes the moved job up again.
  Object.assign(host, { path: 'w/Sea.html' }).setRedrawing(null);
  resumeRedraw(host);
  renamed.resolve();
  await vi.waitFor(() => expect(told()).toEqual(['motion.studio.redrawDone']));
  expect(host.drawn).toEqual([{ t: 'art', id: 'a', svg: '<svg/>', model3d: null }, ['a', 'b']]);
});

test('a picture that comes after the page was left waits for whoever comes back, and is not put into the next one', async () => {
  const host = hostOf();
  answers.push(json({ id: 'j' }), json({ state: 'done', svg: '<svg/>' }));
  // The page is left during the first pause, so the finished picture arrives while another page is
  // open.
  host.pause = async () => {
    host.path = 'w/Other.html';
  };
  await redraw(host, 'a', '');
  // Gives the job time to finish in the background before checking that the other page got
  // nothing.
  await new Promise((resolve) => setTimeout(resolve, 20));
  resumeRedraw(host);
  expect(host.drawn).toEqual([]);
  // A new host with the old path receives the picture, so it waits outside any host.
  const back = hostOf();
  resumeRedraw(back);
  await vi.waitFor(() => expect(told()).toEqual(['motion.studio.redrawDone']));
  expect(back.drawn).toEqual([{ t: 'art', id: 'a', svg: '<svg/>', model3d: null }, ['a', 'b']]);
  // Once delivered, the job is forgotten: resuming again starts nothing.
  resumeRedraw(back);
  expect(back.redrawing()).toBeNull();
});
