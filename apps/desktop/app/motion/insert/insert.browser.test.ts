/*
 * Runs the insertion of films, pictures and sounds against a fake host and a fake service, then
 * checks the helpers for labels, records, pruning and transcripts. Each test sets the service's
 * replies through answer and reads the requests back from asked; the host made by shell lets it
 * decide when a page becomes editable or moves. Insertion goes on in the background, so many
 * checks poll until the shared stores or the sent commands have settled. Those stores outlive a
 * single test, which is why several tests end by waiting until no film is on its way.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ToolbarAction } from '#shared/frame/toolbar-action.ts';
import { readMotionEmbedPayload } from '#shared/motion/embed-payload.ts';
import { explainerPage } from '#shared/motion/explainer/page-markup.ts';
import type { ExplainerScene } from '#shared/motion/explainer/script.ts';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import {
  choosePage,
  type InsertHost,
  insertVideo,
  pendingChoice,
  stopInsert,
  videoInserts,
} from './insert-into-page.ts';
import { aboutPrefill, pageLabel, selectionText } from './labels.ts';
import { pruneWhenSaved } from './prune.ts';
import { readSavedVideo, VIDEO_RESUME_KEY, VIDEO_RESUME_TTL_MS } from './saved-video.ts';
import { explainerTranscript } from './transcript.ts';

const PAGE = 'harbour/First aid/index.html';
const LOCKED = 'harbour/Rules.html';
/**
 * Called anew for each request, so a test can change what the service says while a film is being
 * made.
 */
let answer: (route: string) => object;
let asked: string[];

beforeEach(() => {
  // A record left by an earlier test would otherwise be read as a film to go on with.
  sessionStorage.clear();
  asked = [];
  vi.stubGlobal('fetch', async (address: string, { method = 'GET' }: RequestInit = {}) => {
    // Origin, query and the /api/v1 prefix fall away, which leaves routes such as "POST
    // /motion/exports/job/cancel" to compare with.
    const route = `${method} ${new URL(address, location.href).pathname.replace('/api/v1', '')}`;
    asked.push(route);
    return Response.json(answer(route));
  });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * A host whose edited page is changed by hand. It starts with none, show makes a page editable and
 * tells the listeners, and move reports a rename. LOCKED is the one page that refuses changes.
 */
function shell() {
  let page: string | null = null;
  const heard = new Set<() => void>();
  const moves = new Set<(from: string, to: string) => void>();
  const sent: ToolbarAction[] = [];
  const host: InsertHost = {
    // Opening does nothing here, so the time between asking for a page and being able to change it
    // lasts until show is called.
    openPage: async () => {},
    editedPage: () => page,
    refusesChanges: (path) => path === LOCKED,
    onEditedPage(hear) {
      heard.add(hear);
      return () => heard.delete(hear);
    },
    onPathMove(hear) {
      moves.add(hear);
      return () => moves.delete(hear);
    },
    send: (action) => void sent.push(action),
  };
  const show = (path: string) => {
    page = path;
    // The listeners are copied first because they may take themselves off, or add others, while
    // they are being told.
    for (const hear of [...heard]) hear();
  };
  const move = (from: string, to: string) => {
    // With a folder as its target this is not yet the path of a page, so a test that moves a
    // folder calls show afterwards.
    page = to;
    for (const hear of [...moves]) hear(from, to);
  };
  return { host, sent, show, move };
}

test('a film waits for its page, and lands in no other', async () => {
  const refs = { src: 'media/heart.0a1b2c3d.landscape.mp4' };
  const embed = { refs, key8: '0a1b2c3d', lang: 'de', title: 'Heart' };
  answer = (route) => (route.startsWith('POST') ? { id: 'job' } : { state: 'done', embed });
  const { host, sent, show } = shell();
  pendingChoice.set({ kind: 'video', explainerPath: 'harbour/Heart/index.html', title: 'x', from: 'drive' });
  // This settles once the page has been asked for and doesn't wait for the film, so the saved
  // record can be read while the film is still on its way.
  await choosePage(host, PAGE);
  expect(readSavedVideo()).toMatchObject({ pagePath: PAGE, from: 'drive' });
  show('harbour/Other/index.html');
  // The film is finished while another page is being edited, so the empty list of commands below
  // shows that it is held back and not merely late.
  await expect.poll(() => videoInserts.get()[0]?.view?.stage).toBe('done');
  expect(sent).toEqual([]);
  show(PAGE);
  await expect.poll(() => sent.length).toBe(1);
  const payload = readMotionEmbedPayload(String(sent[0]!.value));
  // The wish names neither a placeholder nor a film to replace, so the film goes to the caret.
  expect(payload).toMatchObject({ ...embed, langLabel: 'German', useCaret: true });
  await expect.poll(() => videoInserts.get()).toEqual([]);
  expect(readSavedVideo()).toBeNull();
});

test('a picture goes into the chosen page once that can be changed', async () => {
  const { host, sent, show } = shell();
  pendingChoice.set({ kind: 'image', imageKey: 'harbour/media/gull.png' });
  // Not awaited yet: for a picture, choosePage settles only after the page can be changed or the
  // wait is given up.
  const placed = choosePage(host, PAGE);
  show('harbour/Other/index.html');
  expect(sent).toEqual([]);
  show(PAGE);
  await placed;
  expect(sent.map(({ command }) => command)).toEqual(['insertImage']);
  expect(JSON.parse(String(sent[0]!.value)).src).toContain('gull.png');
});

test.each([
  { kind: 'image', imageKey: 'harbour/media/gull.png' } as const,
  { kind: 'video', explainerPath: 'harbour/Heart/index.html', title: 'Heart', from: 'drive' } as const,
])('$kind for a page that may not be changed is kept for another one', async (choice) => {
  // The film stays unfinished, so the list can empty only because the refusal stops it.
  answer = (route) => (route.startsWith('POST') ? { id: 'job' } : { state: 'running' });
  const { host, sent } = shell();
  pendingChoice.set(choice);
  await choosePage(host, LOCKED);
  expect(pendingChoice.get()).toBeNull();
  const told = currentNotices().toasts.at(-1)!;
  expect(told.message).toContain('Rules');
  // The button of the notice puts the same choice back, ready for another page.
  told.action!.onClick();
  expect(pendingChoice.get()).toEqual(choice);
  pendingChoice.set(null);
  await expect.poll(() => videoInserts.get()).toEqual([]);
  expect(sent).toEqual([]);
});

test.each([
  ['before its job is known', true],
  ['later, by somebody who was shown it before', false],
])('a film that is stopped is not made: %s', async (_when, isEarly) => {
  // Two gates hold the request at a known point: asking opens when the film has been requested,
  // begun lets the reply with the job's id through.
  const [asking, begun] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const { fetch } = window;
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    if (address.endsWith('/embeds/prepare')) {
      asking.resolve();
      await begun.promise;
    }
    return fetch(address, init);
  });
  answer = (route) => (route.startsWith('POST') ? { id: 'job' } : { state: 'running' });
  const wish = { pagePath: PAGE, explainerPath: 'harbour/Heart/index.html', title: '', from: 'sheet' };
  const inserted = insertVideo(shell().host, wish);
  // Taken before the job is known, so its jobId is null. Stopping by this old copy works because
  // stopInsert looks up the present entry by id.
  const shown = videoInserts.get().at(-1)!;
  await asking.promise;
  // At this point stopInsert finds no job to cancel. The cancel that is expected below can follow
  // only after the held reply has named it.
  if (isEarly) stopInsert(shown);
  begun.resolve();
  if (!isEarly) {
    await expect.poll(() => videoInserts.get().at(-1)?.jobId).toBe('job');
    stopInsert(shown);
  }
  await inserted;
  expect(asked.filter((route) => route.endsWith('/cancel'))).toEqual(['POST /motion/exports/job/cancel']);
});

// The film is stored beside its page, so one prepared for the old folder is of no use after the
// move. The page path turns from harbour/First aid/index.html into harbour/Help/index.html, and
// the film is prepared a second time for it.
test('a film follows its page to another name', async () => {
  const embed = { refs: { src: 'media/a.mp4' }, key8: '0a1b2c3d', lang: 'de', title: 'Heart' };
  let isDone = false;
  answer = (route) =>
    route.startsWith('POST') ? { id: 'job' } : isDone ? { state: 'done', embed } : { state: 'running' };
  const { host, sent, show, move } = shell();
  show(PAGE);
  void insertVideo(host, {
    pagePath: PAGE,
    explainerPath: 'harbour/Heart/index.html',
    title: '',
    from: 'sheet',
  });
  // The move must come after the first preparation has begun, or one request would do and the
  // count of two would fail.
  await expect.poll(() => asked.length).toBeGreaterThan(1);
  move('harbour/First aid', 'harbour/Help');
  show('harbour/Help/index.html');
  isDone = true;
  await expect.poll(() => sent.length).toBe(1);
  expect(asked.filter((route) => route.endsWith('/prepare'))).toHaveLength(2);
  await expect.poll(() => videoInserts.get()).toEqual([]);
});

test('a film whose placeholder has gone is put nowhere; that says itself when there is no explainer', async () => {
  const embed = { refs: { src: 'media/a.mp4' }, key8: '0a1b2c3d', lang: 'de', title: 'Heart' };
  let made: object = { status: 'COMPLETED', filePath: 'harbour/Heart/index.html' };
  answer = (route) =>
    route.startsWith('POST') ? { id: 'job' } : route.includes('explainers') ? made : { state: 'done', embed };
  const { host, sent, show } = shell();
  show(PAGE);
  let placeholder: string | undefined = 'p1';
  const wish = { pagePath: PAGE, explainerPath: '', title: '', from: 'block', explainerId: 'e1' };
  // The placeholder is looked up when the film is about to be placed, so each run sees the value
  // of that moment.
  const insert = () => insertVideo(host, { ...wish, anchor: () => placeholder });
  await insert();
  expect(readMotionEmbedPayload(String(sent[0]?.value))).toMatchObject({ anchorEleId: 'p1' });
  placeholder = undefined;
  await insert();
  // With no explainer there is no path for a film, and a wish with a placeholder then ends without
  // a notice.
  made = { status: 'FAILED' };
  const before = currentNotices().toasts.length;
  await insert();
  // The one command is from the first run; neither the lost placeholder nor the failed explainer
  // added a command or a notice.
  expect([sent.length, currentNotices().toasts.length]).toEqual([1, before]);
});

// The numbers are the expected prunes and reads. A page that still contains the old key is read 12
// times and nothing is pruned; one without it is pruned after the first read.
test.each([
  ['still names them', 'a.0a1b2c3d.mp4', 0, 12],
  ['is saved without them', 'b', 1, 1],
])('old copies go when the page %s: %s', async (_, content, pruned, reads) => {
  answer = () => ({ content, removed: 3 });
  await pruneWhenSaved(PAGE, '0a1b2c3d', async () => {});
  expect(asked.filter((route) => route.endsWith('/prune'))).toHaveLength(pruned);
  expect(asked.filter((route) => route.startsWith('GET'))).toHaveLength(reads);
});

// The limit itself still counts: a record from 1000 is good at 1000 plus the lifetime and void one
// millisecond later. A path that isn't text voids it too, and the last read leaves the storage
// empty.
test('a record that is too old, or none, is nothing to go on with', () => {
  const record = { pagePath: PAGE, explainerPath: 'x.html', at: 1000 };
  sessionStorage.setItem(VIDEO_RESUME_KEY, JSON.stringify({ ...record, pagePath: 7 }));
  expect(readSavedVideo(1000)).toBeNull();
  sessionStorage.setItem(VIDEO_RESUME_KEY, JSON.stringify(record));
  expect(readSavedVideo(1000 + VIDEO_RESUME_TTL_MS)).toMatchObject(record);
  expect(readSavedVideo(1001 + VIDEO_RESUME_TTL_MS)).toBeNull();
  expect(sessionStorage).toHaveLength(0);
});

// An index page takes the name of its folder if it has one. Dashes and underscores become spaces,
// unless nothing else would be left of the name.
test.each([
  ['ws/biology/index.html', 'biology'],
  ['notes/my_first-page.htm', 'my first page'],
  ['index.html', 'index'],
  ['ws/__.html', '__'],
])('%s is called %s', (path, label) => {
  expect(pageLabel(path)).toBe(label);
});

test('what is selected, as plain text and as a topic', () => {
  // Blank text makes the markup the source. Entities are decoded once, so &amp;lt; gives &lt; and
  // not a bare sign; the script goes with its content, and tags leave a space.
  const outerHTML = '<p>5 &amp;lt; 6<script>evil()</script><b>!</b></p>';
  expect(selectionText({ textContent: '  ', outerHTML })).toBe('5 &lt; 6 !');
  const html = '<h1>Salt</h1><h2>In the sea</h2><p>It is <i>old</i>.</p>';
  // A selected heading brings the text below it along as the topic; with nothing selected, the
  // page's main heading is used.
  expect(aboutPrefill('In the sea', 'H2', html)).toBe('In the sea: It is old .');
  expect(aboutPrefill('', '', html)).toBe('Salt');
});

test('an explainer reads as a text', () => {
  const page = (scenes: ExplainerScene[]) =>
    explainerPage({ v: 1, title: 'Salt', lang: 'en', theme: 'paper', scenes });
  const scenes = [
    { id: 'a', title: 'Sea', narration: 'It is  old.' },
    { id: 'b' },
    { id: 'c', points: ['One'] },
  ];
  // The scene without words is left out and not counted, so the third one becomes number 2. Double
  // spaces shrink to one.
  expect(explainerTranscript(page(scenes))).toEqual({
    title: 'Salt',
    lang: 'en',
    scenes: 2,
    text: 'Salt\n\n1. Sea\nIt is old.\n\n2.\n- One\n',
  });
  // No words in any scene, or a page that is no explainer, gives null instead of an empty text.
  expect(explainerTranscript(page([{ id: 'b' }]))).toBeNull();
  expect(explainerTranscript('<p>Salt</p>')).toBeNull();
});
