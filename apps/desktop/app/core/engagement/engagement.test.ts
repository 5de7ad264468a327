/*
 * Drives the counters of this folder through a test page and a clock that the tests move by hand,
 * and checks the events that leave. The segments module is imported before each test, and numbers
 * are expected to start at 1 again, so no state may carry over from the test before. A test enters
 * places, lets time pass and acts, then collects the events by name, which moves the clock
 * further. A segment is reported when it ends, so a test enters one more place to close the one it
 * measures.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { closeTestPage, openTestPage, type TestPage } from '../analytics/test-page.ts';

/**
 * Only the type is taken here. The module itself is loaded once the test page is open, so none of
 * its code runs earlier.
 */
type Segments = typeof import('./segments.ts');

const MINUTE = 60_000;

let page: TestPage;
let segments: Segments;

beforeEach(async () => {
  page = openTestPage({ choice: 'all' });
  segments = await import('./segments.ts');
});
afterEach(closeTestPage);

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const act = () => page.dispatchEvent(new Event('keydown'));

/** The properties of what was reported under a name, once everything has left. */
async function reported(name: string) {
  // Ten minutes stay below the cap of thirty, so the place that is still open isn't split and
  // reported by this wait, even when a test collects twice.
  await pass(10 * MINUTE);
  return page.events().flatMap((event) => (event.name === name ? [event.properties] : []));
}

describe('a segment', () => {
  it('goes on at the same place and ends for the reason that it names', async () => {
    const { enterSegment } = segments;
    enterSegment('editor', { pageId: 'p1', entry: 'tree' });
    await pass(2000);
    // An undefined mode is dropped and becomes null, as in the first call, so the segment goes on
    // and reaches 4000 ms.
    enterSegment('editor', { mode: undefined, pageId: 'p1' });
    await pass(2000);
    enterSegment('editor', { pageId: 'p1', dialog: 'share' });
    await pass(2000);
    // Both the mode and the dialog differ now. The mode is compared first, so the reason is "mode"
    // and not "file".
    enterSegment('editor', { mode: 'preview', pageId: 'p1' });
    await pass(2000);
    enterSegment('drive');
    // Under a second, with no pulse and no edit, the stay in "drive" is dropped: three segments
    // are reported, not four.
    await pass(800);
    enterSegment('chat');
    expect(await reported('app_dwell')).toMatchObject([
      { area: 'editor', msOpen: 4000, msVisible: 4000, endReason: 'file', seq: 1, entry: 'tree', dialog: null },
      { dialog: 'share', endReason: 'mode', seq: 2, entry: null },
      { mode: 'preview', endReason: 'area', seq: 3 },
    ]);
  });

  // The start counts as activity, which gives 15 s. The last key comes at 61.9 s and its grace
  // runs to 76.9 s, adding 16.9 s from the tick at 60 s: 31.9 s in all. Without the ticks in
  // between, the quiet time before the first key would count too. The keys are 100 ms apart, so
  // they make one pulse.
  it('counts somebody as active for a while after they did something', async () => {
    segments.enterSegment('editor');
    await pass(MINUTE);
    for (let at = 0; at < 20; at++) {
      act();
      await pass(100);
    }
    await pass(MINUTE);
    segments.enterSegment('drive');
    const [{ msActive, msVisible, pulses }] = await reported('app_dwell');
    expect([msVisible, pulses]).toEqual([2 * MINUTE + 2000, 1]);
    expect(msActive).toBeGreaterThanOrEqual(30_000);
    expect(msActive).toBeLessThan(38_000);
  });

  it('leaves hidden time out, and begins anew at the same place', async () => {
    segments.enterSegment('editor', { pageId: 'p1' });
    await pass(3000);
    page.setHidden(true);
    // Half an hour is far more than the 30 s between ticks that mark a clock jump. Opening a
    // segment sets the tick time anew, so the second one must not be marked.
    await pass(30 * MINUTE);
    page.setHidden(false);
    await pass(5000);
    segments.enterSegment('drive');
    expect(await reported('app_dwell')).toMatchObject([
      { endReason: 'hidden', msVisible: 3000, msOpen: 3000, clockJump: false },
      { endReason: 'area', msVisible: 5000, msOpen: 5000, clockJump: false },
    ]);
  });

  it('is reported with the page that goes away', async () => {
    segments.enterSegment('drive');
    act();
    segments.enterSegment('editor');
    act();
    page.dispatchEvent(new Event('pagehide'));
    // No time passes, so both segments must leave with the page itself and not with a later timer.
    // Neither was open for long; the key press alone makes each worth reporting.
    await pass(0);
    expect(page.events().map(({ properties }) => properties.area)).toEqual([undefined, 'drive', 'editor']);
  });

  it('is split when it was seen for very long, and says when the clock was set', async () => {
    segments.enterSegment('editor');
    await pass(10 * MINUTE);
    // Moves the date but not the steady clock that durations are taken from. The next tick sees
    // the jump, while the visible time still ends at exactly 30 minutes.
    vi.setSystemTime(Date.now() + 3 * 3600 * 1000);
    await pass(21 * MINUTE);
    segments.enterSegment('drive');
    expect(await reported('app_dwell')).toMatchObject([
      { seq: 1, endReason: 'cap', msVisible: 30 * MINUTE, clockJump: true },
      { seq: 2, endReason: 'area', msVisible: MINUTE, clockJump: false },
    ]);
  });

  it('of the editor knows what kind of page it shows', async () => {
    const { enterSegment, setPageKind } = segments;
    // Told before any place is open, the kind is kept until the editor is entered; "drive" reports
    // null all the same.
    setPageKind('doc');
    enterSegment('drive');
    await pass(2000);
    enterSegment('editor');
    await pass(2000);
    setPageKind('slides');
    await pass(2000);
    enterSegment('drive');
    expect((await reported('app_dwell')).map(({ pageKind, endReason }) => [pageKind, endReason])).toEqual([
      [null, 'area'],
      ['doc', 'file'],
      ['slides', 'area'],
    ]);
  });
});

describe('an edit burst', () => {
  it('counts edits by kind, elements and undos, and joins the dwell by its number', async () => {
    const { enterSegment, noteEditKind, noteElementChanged } = segments;
    enterSegment('editor', { pageId: 'p1' });
    segments.setGenerationWriting(true);
    await pass(4000);
    segments.setGenerationWriting(false);
    await pass(1000);
    // An unknown kind such as "paste" is counted as an insert.
    for (const kind of ['text', 'text', 'format', 'paste']) noteEditKind(kind);
    noteElementChanged({ eleId: 'a', beforeLen: 10, afterLen: 4 });
    noteElementChanged({ eleId: 'a', beforeLen: 4, afterLen: 14.6 });
    // A length that isn't a number counts as 0. The sum is -6 + 10.6 + 1 = 5.6, sent as 6. Without
    // an id, the change is a commit but touches no element.
    noteElementChanged({ beforeLen: Number.NaN, afterLen: 1 });
    // Comes after the last change, so an edit is pending again when the burst is looked at.
    noteEditKind('delete');
    segments.noteElementsOnPage(12);
    segments.noteAiEdit();
    segments.noteUndo({ ai: true, depth: 3 });
    segments.noteUndo({ ai: false, depth: 1 });
    const burst = {
      seq: 1,
      elementsTouched: 1,
      elementsOnPage: 12,
      commits: 3,
      kindText: 2,
      kindFormat: 1,
      kindStructure: 0,
      kindDelete: 1,
      kindInsert: 1,
      netCharDelta: 6,
      undos: 2,
      undoMaxDepth: 3,
      aiUndos: 1,
      msToFirstEdit: 5000,
      msSinceGen: 1000,
      aiEdits: 1,
    };
    expect(segments.__peekBurstForTest()).toEqual({ ...burst, interacted: true, pendingChange: true });
    enterSegment('drive');
    expect(await reported('edit_burst')).toEqual([burst]);
    expect(await reported('app_dwell')).toMatchObject([{ seq: 1, edits: 5, msGen: 4000 }]);
  });

  it('without a change that reached the page is not reported', async () => {
    segments.noteEditKind('text');
    expect(segments.__peekBurstForTest()).toBeNull();
    segments.enterSegment('editor');
    segments.noteEditKind('text');
    segments.enterSegment('drive');
    expect(await reported('edit_burst')).toEqual([]);
    // The single edit is enough for the dwell to be reported, though no time was spent there.
    expect((await reported('app_dwell')).length).toBe(1);
  });
});

it('a wait for an AI ends once, with what came of it', async () => {
  const { beginGenWait, settleGenWait } = await import('./generation-wait.ts');
  const now = Date.now();
  beginGenWait('', 'page');
  beginGenWait('a', 'page');
  // Moves the start 3 s back but leaves the kind "page". The later start on the next line changes
  // nothing, so the wait is 3000 + 1000 = 4000 ms.
  beginGenWait('a', 'deck', { startedAt: now - 3000 });
  beginGenWait('a', 'deck', { startedAt: now + 3000 });
  await pass(1000);
  page.setHidden(true);
  // Starts 4 s in the future, so its wait would be negative and is reported as 0. It begins on a
  // hidden page and counts as backgrounded at once.
  beginGenWait('b', 'image', { startedAt: now + 5000, attempt: 2 });
  settleGenWait('a', 'failed', 'network');
  settleGenWait('a', 'succeeded');
  settleGenWait('b', 'failed');
  // The settled run was removed, so the same key begins a new wait. An error kind is kept for
  // failures only, hence null for the cancelled one.
  beginGenWait('a', 'page');
  settleGenWait('a', 'cancelled', 'network');
  expect(await reported('gen_outcome')).toEqual([
    {
      outcome: 'failed',
      errorKind: 'network',
      kind: 'page',
      waitMs: 4000,
      attemptOrdinal: 1,
      wasBackgrounded: true,
    },
    {
      outcome: 'failed',
      errorKind: 'unknown',
      kind: 'image',
      waitMs: 0,
      attemptOrdinal: 2,
      wasBackgrounded: true,
    },
    {
      outcome: 'cancelled',
      errorKind: null,
      kind: 'page',
      waitMs: 0,
      attemptOrdinal: 1,
      wasBackgrounded: true,
    },
  ]);
});

it('a failure that the person got past is told once, and not for ever', async () => {
  const { noteFriction, openFriction } = await import('./friction.ts');
  segments.enterSegment('editor');
  noteFriction({ kind: 'save', msToResolve: -5, resolution: 'rerun' });
  const failure = openFriction({ kind: 'generation', code: 'parse', area: 'chat' });
  // Never resolved, so never reported, though it takes a slot of the code "untagged".
  openFriction({ kind: 'generation' });
  await pass(1500);
  failure.resolve('dismissed');
  failure.resolve('rerun');
  for (let at = 0; at < 30; at++)
    noteFriction({ kind: 'save', code: 'x', msToResolve: 1, resolution: 'rerun' });
  const told = await reported('friction');
  expect(told.slice(0, 2)).toEqual([
    {
      kind: 'save',
      code: 'untagged',
      area: 'editor',
      repeat: 1,
      resolution: 'rerun',
      msToResolve: 0,
      hadAction: true,
    },
    {
      kind: 'generation',
      code: 'parse',
      area: 'chat',
      repeat: 1,
      resolution: 'dismissed',
      msToResolve: 1500,
      hadAction: false,
    },
  ]);
  // Two from above and 20 of the 30 with code "x", where the limit for one code is reached.
  expect(told.length).toBe(22);
});
