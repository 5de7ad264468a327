/*
 * Checks how a page pushed from the shell reaches its frame without undoing what was typed there,
 * along with two helpers for stylesheets and the comment widget. The numbering and body swap run
 * on plain objects and parsed documents, while the fallback needs real iframes, whose windows
 * carry the applied numbers that both sides read. Steps within a test build on the state left by
 * earlier ones, so their order matters.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { FRAME_APPLIED_SEQ_KEY, HOST_APPLIED_SEQ_KEY } from '#shared/frame/report-stamp.ts';
import { swapBody } from './body-swap.ts';
import { createCommentWidgetMountGate } from './comment-widget-gate.ts';
import { FrameDocSeq } from './document-sequence.ts';
import { createRemoteBodyFallback } from './remote-body-fallback.ts';
import { viewSheetHref } from './stylesheet-address.ts';

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html');

describe('documents pushed into the frame', () => {
  it('are numbered, and reports from before the latest are stale', () => {
    const seq = new FrameDocSeq();
    // The cast lets malformed stamps through, such as a `seen` that is a string.
    const report = (frame: unknown, seen: unknown, reportId = 'r') =>
      seq.noteReport({ frame, seen, reportId } as never);
    expect([seq.next(), seq.next(), seq.next()]).toEqual([1, 2, 3].map((n) => ({ seq: n, ack: null })));
    // A newly loaded frame shows at least the latest.
    expect(report('f', 0, 'f:1')).toBe('current');
    // The first report said it had seen 0, but a new frame raises the floor to 3, so it was
    // current and its id travels with page 4.
    expect(seq.next()).toEqual({ seq: 4, ack: 'f:1' });
    // The frame is known by now, so the floor stays at 3: max(3, 3) is below page 4.
    expect(report('f', 3, 'f:2')).toBe('stale');
    expect(report('f', '4', 'f:3')).toBe('current');
    expect(seq.noteReport()).toBe('current');
    // Neither the stale report nor the two without a proper stamp may move the acknowledgement.
    expect(seq.ack).toBe('f:1');
    expect(report('f', 4, 'f:4')).toBe('current');
    expect(seq.ack).toBe('f:4');
  });

  it('take the body’s place only for a difference that a reader sees', () => {
    const page = parse(
      '<i data-veskarune-overlay="a"><b data-veskarune-overlay="b"></b></i><p contenteditable="true">one</p>',
    );
    // An editing attribute and overlays are no difference to a reader.
    expect(swapBody(page, parse('<p>one</p>'))).toBe('unchanged');
    expect(swapBody(page, parse('<p>two</p>'))).toBe('swapped');
    // Overlays outlive the swap behind the new content, and the nested one stays inside its parent
    // instead of being moved separately.
    expect(page.body.innerHTML).toBe(
      '<p>two</p><i data-veskarune-overlay="a"><b data-veskarune-overlay="b"></b></i>',
    );
  });
});

describe('the fallback', () => {
  afterEach(() => document.body.replaceChildren());

  it('puts in the last page of several', async () => {
    const frame = document.createElement('iframe');
    document.body.append(frame);
    // An iframe has a window only once it is attached, and without an address it shares the test's
    // origin, so marks can be set on it.
    const inside = frame.contentWindow as Window & Record<string, unknown>;
    const hydrate = (inside.__veskaruneHydrateCards = vi.fn());
    const fallback = createRemoteBodyFallback(20);
    fallback.schedule(frame, '<p>one</p>', 1);
    fallback.schedule(frame, '<p>two</p>', 2);
    await vi.waitFor(() => expect(hydrate).toHaveBeenCalledOnce());
    expect(frame.contentDocument!.body.innerHTML).toBe('<p>two</p>');
    expect(inside[HOST_APPLIED_SEQ_KEY]).toBe(2);
  });

  it.each([
    ['is still waiting for the page', 0],
    ['has had it', 3],
  ])('leaves a frame alone whose runtime %s', (_when, applied) => {
    // Fake timers must be in place before the fallback schedules anything; they are given back
    // before the assertion, so a failure cannot leak them.
    vi.useFakeTimers();
    const frame = document.createElement('iframe');
    document.body.append(frame);
    const inside = frame.contentWindow as Window & Record<string, unknown>;
    inside[FRAME_APPLIED_SEQ_KEY] = applied;
    inside.document.body.innerHTML = '<p>two, typed since</p>';
    createRemoteBodyFallback().schedule(frame, '<p>two</p>', 3);
    vi.runAllTimers();
    vi.useRealTimers();
    // The missing host mark shows that the fallback did not write at all, for 0 as well as for 3.
    expect([inside.document.body.textContent, inside[HOST_APPLIED_SEQ_KEY]]).toEqual([
      'two, typed since',
      undefined,
    ]);
  });
});

const CAP = `d-${'a1'.repeat(16)}`;

// A document host's address moves to the app's origin, and a preview path becomes a raw media path
// without its query. Another port, an outside host or a custom-scheme path beyond the static ones
// gives null.
it.each([
  ['http://app.lxlocal.localhost:1/x.css?v=1', 'http://app.lxlocal.localhost:1/x.css?v=1'],
  [
    `http://${CAP}.lxlocal.localhost:1/static/doc/a.css?v=1`,
    'http://app.lxlocal.localhost:1/static/doc/a.css?v=1',
  ],
  [
    `http://${CAP}.lxlocal.localhost:1/api/v1/preview/w/a.css?v=1`,
    'http://app.lxlocal.localhost:1/api/v1/media/raw/w/a.css',
  ],
  [`lxlocal://${CAP}/static/a.css`, 'http://app.lxlocal.localhost:1/static/a.css'],
  [`lxlocal://${CAP}/other/a.css`, null],
  ['lxlocal://app/static/a.css', null],
  [`http://${CAP}.lxlocal.localhost:2/static/a.css`, null],
  ['https://example.com/static/a.css', null],
  ['not an address', null],
])('reads the stylesheet %s from %s', (address, href) => {
  expect(viewSheetHref(address, 'http://app.lxlocal.localhost:1')).toBe(href);
});

it('mounts the comment widget once for each load and each page', () => {
  const mounted: string[] = [];
  const gate = createCommentWidgetMountGate((id) => mounted.push(id));
  // Each number is the running total after its step: a reload mounts again, while the same page or
  // null adds nothing.
  const steps: [() => void, number][] = [
    [() => gate.pageKnown('a'), 0],
    [() => gate.frameReady(), 1],
    [() => gate.frameReady(), 2],
    [() => gate.pageKnown('a'), 2],
    [() => gate.pageKnown(null), 2],
    [() => gate.pageKnown('b'), 3],
  ];
  for (const [step, count] of steps) {
    step();
    expect(mounted).toHaveLength(count);
  }
});
