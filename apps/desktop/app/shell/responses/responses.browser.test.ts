// The ways to a page's answers: what is asked, and what opens for each thing that the service may say.
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { installOverlayScreens } from '../../core/overlays/known-screens.ts';
import { type FrameTarget, setEditorFrame } from '../../editor/frame/frame-target.ts';
import { intake } from '../creating/flow/intake.ts';
import { setPlace } from '../place/place.ts';
import {
  openedOverlays,
  serviceAnswers,
  showPage,
  startInWorkspace,
  toastTexts,
} from '../sharing/test-answers.ts';
import {
  bookingDashboard,
  bookingDatasetPicker,
  openBookingDashboard,
  openBookingDatasetPicker,
} from './booking-doors.ts';
import { checkCollectedDataNow } from './collected-data.ts';
import { datasetViewFilePath } from './dataset-view.ts';
import {
  onViewData,
  onViewDataFolder,
  openResponsesForFolder,
  openResponsesFromTree,
  openResponsesView,
} from './open-responses.ts';
import { onCreatePages } from './pages-from-answers.ts';
import { followAddressedResponses } from './reopen-responses.ts';
import { responsesOverlay, showResponses, warmPublishAnalyticsChunk } from './responses-view.ts';
import { resolveSourcePage } from './source-page.ts';

const PAGE = 'ws/Class/quiz.html';
const RESOLVE = { [`GET /pages/resolve?filePath=${PAGE}`]: { id: 'p1', publicId: 'pub', title: 'Quiz' } };
const CHECK = 'POST /pages/p1/responses/collected-data';
const loadScreen = vi.fn(async () => ({ Screen: () => null }));

beforeEach(() => {
  installOverlayScreens({ responses: lazyNamed(loadScreen, 'Screen') });
  startInWorkspace([
    { id: 'f1', name: 'Art', slug: 'Art' },
    { id: 'f2', name: 'Class', slug: 'Class' },
  ]);
});
afterEach(() => vi.unstubAllGlobals());

it('a data view stands for the page whose answers it shows', async () => {
  serviceAnswers({
    'GET /files/ws/.data/a.html': { content: "<meta content='pub' name='veska-rune-data-view'>" },
    'GET /files/ws/.data/b.html': { content: '<meta name="viewport" content="pub">' },
    'GET /pages/by-public-id/pub': { id: 'p1', publicId: 'pub', title: 'Quiz' },
  });
  expect((await resolveSourcePage('ws/.data/a.html'))?.id).toBe('p1');
  expect(await resolveSourcePage('ws/.data/b.html')).toBeNull();
});

it('the keys in the open page go with that page, and with no other', async () => {
  const sent = serviceAnswers({ ...RESOLVE, [CHECK]: { hasData: true, folder: { id: 7 } } });
  const keys = `writeKey:"12345678", writeKey : 'seven77', writeKey: 'second_key-2'`;
  showPage(PAGE, keys);
  expect(await checkCollectedDataNow(PAGE)).toMatchObject({ ok: true, canCollect: true, folder: null });
  showPage('ws/Art/other.html', keys);
  await checkCollectedDataNow(PAGE, { withFolderFallback: true });
  expect(sent.filter(({ route }) => route === CHECK).map(({ body }) => body)).toEqual([
    { writeKeys: ['12345678', 'second_key-2'] },
    { writeKeys: [], withFolderFallback: true },
  ]);
});

describe.each([
  ['the open page', () => openResponsesView()],
  ['a page in the drive', () => openResponsesFromTree(PAGE)],
])('the answers of %s', (_door, open) => {
  it.each([
    [{ hasData: true }, { type: 'page', id: 'p1', filePath: PAGE, folderPath: 'ws/Class' }],
    [{ folder: { id: 'f2', publicId: 'class' } }, { type: 'folder', id: 'class', folderPath: 'ws/Class' }],
    [{ canCollect: true }, { responsesEmpty: 'no-answers' }],
    [{}, { responsesEmpty: 'no-form' }],
    [403, { responsesEmpty: 'no-access' }],
  ])('when the service says %j', async (answer, view) => {
    serviceAnswers({ ...RESOLVE, [CHECK]: answer });
    showPage(PAGE);
    await open();
    expect([responsesOverlay.get(), toastTexts()]).toMatchObject([view, []]);
  });

  it('when it fails', async () => {
    serviceAnswers({ ...RESOLVE, [CHECK]: 500 });
    showPage(PAGE);
    await open();
    expect([openedOverlays(), toastTexts()]).toEqual([{}, [expect.stringContaining('Could not check')]]);
  });
});

it.each([
  [404, 'No responses found'],
  [500, 'Could not open'],
])('when the service answers %i to the question which page it is: “%s”', async (status, words) => {
  serviceAnswers({ [`GET /pages/resolve?filePath=${PAGE}`]: status });
  await openResponsesFromTree(PAGE);
  expect(toastTexts()).toEqual([expect.stringContaining(words)]);
});

it('a second wish is dropped while the first is checked; a page that has answers is not checked again', async () => {
  const sent = serviceAnswers({ ...RESOLVE, [CHECK]: { hasData: true } });
  const checks = () => sent.filter(({ route }) => route === CHECK).length;
  showPage(PAGE);
  await Promise.all([onViewData(), onViewData(), openResponsesForFolder('ws/Art')]);
  expect([checks(), toastTexts(), location.search]).toEqual([1, [], expect.stringContaining('responses=1')]);
  responsesOverlay.close();
  expect(location.search).not.toContain('responses=');
  await openResponsesView();
  expect([checks(), responsesOverlay.get()?.type]).toEqual([1, 'page']);
  showPage(PAGE);
  await openResponsesView();
  expect(checks()).toBe(2);
});

it.each([
  ['an address with answers', 'responses=1', 1],
  ['the data place, which has its own', 'view=data&responses=1', 0],
])('after %s (%s), the next page opens %d answers', async (_address, query, checks) => {
  const sent = serviceAnswers({ ...RESOLVE, [CHECK]: { hasData: true } });
  const before = location.href;
  history.replaceState(null, '', `${location.pathname}?${query}`);
  const stop = followAddressedResponses();
  history.replaceState(null, '', before);
  showPage(PAGE);
  await new Promise((resolve) => setTimeout(resolve, 50));
  await expect.poll(() => sent.filter(({ route }) => route === CHECK)).toHaveLength(checks);
  responsesOverlay.close();
  stop();
});

it('“in this folder” means the folder of the open page, whatever is selected in the tree beside it', async () => {
  const resolve = (path: string) => `GET /workspaces/w1/folders/resolve-path?q=${path}`;
  serviceAnswers({
    [resolve('ws/Class')]: { found: true, folder: { id: 'f2' } },
    [resolve('ws/Art')]: { found: true, folder: { id: 'f1' } },
  });
  showPage(PAGE);
  setPlace({ selectedFolderPath: 'ws/Art' });
  await onViewDataFolder()!();
  expect(responsesOverlay.get()).toMatchObject({ type: 'folder', folderPath: 'ws/Class' });
});

it('a message for an empty page is said in place of going to its folder', async () => {
  serviceAnswers({ ...RESOLVE, [CHECK]: { folder: { id: 'f2' } } });
  showPage(PAGE);
  await openResponsesView({ emptyMessage: 'Nobody yet' });
  expect([openedOverlays(), toastTexts()]).toEqual([{}, ['Nobody yet']]);
});

it('pages from an analysis are made in the folder that the service names, or not at all', async () => {
  serviceAnswers({ 'GET /pages/p1': { filePath: `~/veskarune/${PAGE}` } });
  showResponses({ type: 'page', id: 'unknown' });
  await onCreatePages('Fractions are hard');
  expect([intake.get().prompt, toastTexts()]).toEqual([
    null,
    ['Could not resolve a folder to create pages in'],
  ]);
  showResponses({ type: 'page', id: 'p1' });
  await onCreatePages('Fractions are hard');
  expect(openedOverlays()).toEqual({});
  expect(intake.get().agentContext).toMatchObject({
    path: 'ws/Class',
    responsesInsightsGrounding: 'Fractions are hard',
  });
});

it.each([
  [' pageId:p1 ', PAGE],
  ['p1', PAGE],
  ['ensure:w1:d1', PAGE],
  ['ensure:w1', null],
  ['p2', null],
  ['', null],
])('the view of the dataset "%s"', async (value, path) => {
  serviceAnswers({
    'POST /workspaces/w1/booking-datasets/d1/ensure-view': { rawViewPageId: 'p1' },
    'GET /pages/p1': { filePath: `~/veskarune/${PAGE}` },
  });
  expect(await datasetViewFilePath(value)).toBe(path);
});

it('a booking widget goes into the page with the dataset that was picked or made', () => {
  const send = vi.fn();
  const frame = Object.assign(document.createElement('iframe'), { send, isReady: true }) as FrameTarget;
  setEditorFrame(document.body.appendChild(frame));
  showPage('ws/Class/Week/quiz.html');
  openBookingDatasetPicker();
  expect(bookingDatasetPicker.get()?.defaultFolderId).toBe('f2');
  bookingDatasetPicker.get()!.onPickExisting({ publicId: 'old' });
  openBookingDatasetPicker();
  bookingDatasetPicker.get()!.onCreated({ id: 'd1', publicId: 'new' });
  expect(openedOverlays()).toMatchObject({ bookingDashboard: { intent: 'insert', datasetId: 'd1' } });
  bookingDashboard.get()!.onClose();
  openBookingDashboard({ intent: 'manage' });
  bookingDashboard.get()!.onClose();
  frame.remove();
  expect([openedOverlays(), send.mock.calls.map(([, action]) => action)]).toEqual([
    {},
    [
      { command: 'insertBookingWidget', value: 'ws|old' },
      { command: 'insertBookingWidget', value: 'ws|new' },
      { command: 'rehydrateBookingWidgets', value: '' },
    ],
  ]);
});

it('the screen is fetched ahead once, and again after a failure', async () => {
  vi.stubGlobal('requestIdleCallback', (run: () => void) => run());
  loadScreen.mockRejectedValueOnce(new Error('offline'));
  await vi.waitFor(() => {
    warmPublishAnalyticsChunk();
    expect(loadScreen).toHaveBeenCalledTimes(2);
  });
  warmPublishAnalyticsChunk();
  expect(loadScreen).toHaveBeenCalledTimes(2);
});
