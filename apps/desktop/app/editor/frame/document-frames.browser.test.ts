// The pane's frames, with small pages in place of the page runtime.
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { frameEnvelope } from '#shared/frame/frame-envelope.ts';
import { holdKeyboard } from '../../core/kit/dialogs/dialog-a11y.ts';
import { createDocumentFrames, type DocumentFrames } from './document-frames.ts';
import {
  addressFromPage,
  previewAddress,
  previewUrlToFilePath,
  rootAppShell,
  slideQuery,
} from './frame-address.ts';
import { createFrameRequests, resolveAutoLoop } from './frame-requests.ts';
import { editorFrame, type FrameTarget } from './frame-target.ts';
import { createHtmlViewerHandle } from './html-viewer-handle.ts';
import { attemptNavHeal, newHealRecord } from './navigation-heal.ts';
import { type FrameReadiness, replayPaint } from './pending-paint.ts';
import { isUntouched } from './touched-page.ts';

/** A page that says it is ready and sends back what it is sent. */
const PAGE = `<script>
  const say = (channel, ...args) => parent.postMessage({ type: 'veskarune-ipc', channel, args }, '*');
  addEventListener('message', ({ data }) => say('echo', data));
  say('frame:ready');
</script>`;

let frames: DocumentFrames;
/**
 * What the frames have told, as pairs of channel and payload in the order of arrival. Events
 * without a payload carry undefined, so that one matcher fits them all.
 */
let heard: [string, unknown][];
let holder: HTMLElement;

// The holder has to stand in the document, since an iframe loads nothing before it is attached.
beforeEach(() => {
  heard = [];
  holder = document.createElement('div');
  document.body.append(holder);
  frames = createDocumentFrames(holder, {
    // Keeps the frame itself, so that a test can compare it with the one that counts at that
    // moment.
    begun: (frame) => heard.push(['begun', frame]),
    ready: () => heard.push(['ready', undefined]),
    shown: () => heard.push(['shown', undefined]),
    drawn: () => heard.push(['drawn', undefined]),
    missing: () => heard.push(['missing', undefined]),
    failed: () => heard.push(['failed', undefined]),
    loaded: () => {},
    message: (channel, payload) => heard.push([channel, payload]),
  });
});
afterEach(() => {
  // Closed before the body is emptied: this takes the listeners off the window, which outlives
  // each test.
  frames.close();
  document.body.replaceChildren();
  vi.useRealTimers();
});

const pageAt = (text = PAGE) => URL.createObjectURL(new Blob([text], { type: 'text/html' }));

describe('document frames', () => {
  it.each([
    ['an error in place of the page', '{"statusCode":404}', false, true],
    ['a page that tells of itself', PAGE, false, false],
    ['a page that is only looked at', '<p>Plan</p>', true, false],
  ])('tell of %s', async (_, text, isPreview, isTold) => {
    // Only the timeouts are faked. Loading and messages go on by themselves, while the 1000 ms
    // that a page has to tell of itself pass when the test says so.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    // Listens before the frame is shown, so the message can't be missed. The frames' own listener
    // is older and runs first, so they know the page's origin once this resolves.
    const said = new Promise((resolve) => window.addEventListener('message', resolve, { once: true }));
    frames.show(pageAt(text), 'Plan', isPreview);
    await new Promise((resolve) => editorFrame()!.addEventListener('load', resolve));
    // The other two pages never send a message, and waiting for one would not end.
    if (text === PAGE) await said;
    vi.runAllTimers();
    // Only the first row is told of: it has sent nothing and is to be edited. For a preview, no
    // such timeout is set at all.
    expect(heard.some(([channel]) => channel === 'failed')).toBe(isTold);
  });

  it('talk with the newest frame and with nobody else', async () => {
    frames.show(pageAt(), 'Plan');
    // Lost, not kept for later: before the frame's first message there is no origin to post to,
    // and `send` returns at once.
    editorFrame()?.send('toolbar:undo');
    await vi.waitFor(() => expect(heard).toContainEqual(['frame:ready', undefined]));
    editorFrame()?.send('toolbar:redo');
    await vi.waitFor(() => expect(heard).toContainEqual(['echo', frameEnvelope('toolbar:redo', [])]));
    heard = [];
    // The envelope has the right shape, but its source is this window and not the newest frame's.
    window.postMessage(frameEnvelope('operation', ['forged']), '*');
    const first = editorFrame()!.contentWindow!;
    frames.show(pageAt(), 'Another');
    // The first page still sends this back, but it stopped being the current one as soon as `show`
    // was called, so its echo is dropped.
    first.postMessage('late', '*');
    await vi.waitFor(() => expect(heard).toContainEqual(['frame:ready', undefined]));
    expect(heard.map(([channel]) => channel)).not.toContain('operation');
    expect(heard).not.toContainEqual(['echo', 'late']);
  });

  it('get commands as they were pressed, also after a picture of which the program hears first', async () => {
    // Left open by the test, so that the picture's command has to wait while the later ones are
    // sent.
    const hears = Promise.withResolvers<Response>();
    vi.spyOn(window, 'fetch').mockReturnValueOnce(hears.promise);
    frames.show(pageAt(), 'Plan');
    await vi.waitFor(() => expect(heard).toContainEqual(['frame:ready', undefined]));
    const value = '/api/v1/media/raw/harbour/Pictures/quay.png';
    editorFrame()!.send('toolbar:action', { command: 'insertImage', value });
    editorFrame()!.send('toolbar:undo');
    editorFrame()!.send('keyboard:offered', 1);
    // Sent last but not held back: it is no command or key that was pressed, so it passes the
    // three that wait.
    editorFrame()!.send('selection:clear');
    const echoes = () =>
      heard.flatMap(([channel, data]) => (channel === 'echo' ? [(data as { channel: string }).channel] : []));
    // The frames themselves have sent `frame:draw` when the page said that it was ready, so it
    // comes before anything from here.
    await vi.waitFor(() => expect(echoes()).toEqual(['frame:draw', 'selection:clear']));
    hears.resolve(Response.json({}));
    // Past the two that are already there, the rest must come in the order in which it was sent,
    // each behind the one before.
    await vi.waitFor(() =>
      expect(echoes().slice(2)).toEqual(['toolbar:action', 'toolbar:undo', 'keyboard:offered']),
    );
  });

  it.each([
    ['what its person has written', false],
    ['what others have written', true],
  ])('let %s listen to the room: not %s, nor what it loads in its own place', async (_, isByOthers) => {
    const asks = "parent.postMessage({ type: 'veskarune-ipc', channel: 'hears', args: [allows()] }, '*')";
    const allows = "<script>const allows = () => document.featurePolicy.allowsFeature('microphone');";
    const next = pageAt(`${allows}${asks}</script>`);
    // The first page answers and then replaces itself with the next, which answers again. What is
    // allowed belongs to the iframe element, so both answers must be the same.
    frames.show(pageAt(`${allows}${asks};location = '${next}'</script>`), 'Plan', false, isByOthers);
    const hears = () => heard.flatMap(([channel, answer]) => (channel === 'hears' ? [answer] : []));
    await vi.waitFor(() => expect(hears()).toEqual([!isByOthers, !isByOthers]));
  });

  it('are untouched until their person has pressed something for the page', async () => {
    const press = () => window.dispatchEvent(new PointerEvent('pointerdown'));
    // A press from before the page is shown must not count for it.
    press();
    frames.show(pageAt(), 'Plan');
    await vi.waitFor(() => expect(heard).toContainEqual(['frame:ready', undefined]));
    // The app says this to each page.
    editorFrame()!.send('toolbar:action', { command: 'docSuggesting' });
    expect(isUntouched()).toBe(true);
    // Neither a press nor a message is enough alone: texts sent after a press leave the page
    // untouched, a command sent after it does not.
    press();
    editorFrame()!.send('set-i18n', {});
    expect(isUntouched()).toBe(true);
    editorFrame()!.send('toolbar:action', { command: 'bold' });
    expect(isUntouched()).toBe(false);
    frames.show(pageAt(), 'Another');
    expect(isUntouched()).toBe(true);
  });

  it('can be told of as soon as they begin, and answered', async () => {
    const page = PAGE.replace("say('frame:ready')", "say('frame:begun')");
    frames.show(URL.createObjectURL(new Blob([page], { type: 'text/html' })), 'Plan');
    await vi.waitFor(() => expect(heard).toContainEqual(['begun', editorFrame()]));
    // Not ready, yet it can be answered: any message from the current frame tells its origin, and
    // that is all `send` waits for.
    expect(editorFrame()!.isReady).toBe(false);
    editorFrame()!.send('toolbar:redo');
    await vi.waitFor(() => expect(heard).toContainEqual(['echo', frameEnvelope('toolbar:redo', [])]));
  });

  it('get no keys of a dialog', async () => {
    frames.show(pageAt(), 'Plan');
    await vi.waitFor(() => expect(heard).toContainEqual(['frame:ready', undefined]));
    const page = editorFrame()!;
    // A hidden frame can't take the focus, and the page is still hidden until it is revealed.
    page.style.visibility = '';
    const dialog = document.body.appendChild(document.createElement('div'));
    const field = dialog.appendChild(document.createElement('input'));
    field.focus();
    dialog.setAttribute('aria-modal', 'true');
    const endHolding = holdKeyboard(dialog, { onClose() {} });
    // Each time the page takes the focus, the dialog's field must get it back. After the third
    // time, the holder is no longer drawn.
    for (let time = 0; time < 3; time++) {
      page.contentWindow!.focus();
      await vi.waitFor(() => expect(document.activeElement).toBe(field));
    }
    await vi.waitFor(() => expect(holder.style.display).toBe('none'));
    // The window of a page that isn't drawn can still take it.
    page.contentWindow!.focus();
    await vi.waitFor(() => expect(holder.childElementCount).toBe(0));
    // The page is gone by now, but is not asked for again while the dialog is still open.
    expect(heard).not.toContainEqual(['missing', undefined]);
    endHolding();
    dialog.remove();
    await vi.waitFor(() => expect(heard).toContainEqual(['missing', undefined]));
    expect(holder.style.display).toBe('');
  });

  it('keep the old page in sight until the new one can be looked at', async () => {
    frames.show(pageAt(), 'Plan');
    const old = editorFrame()!;
    expect(old.style.visibility).toBe('hidden');
    vi.useFakeTimers();
    // A blank document doesn't count as loaded and sends nothing, so only the passing of time can
    // bring this frame into sight.
    frames.show('about:blank', 'Another');
    expect([holder.contains(old), editorFrame()!.style.visibility]).toEqual([true, 'hidden']);
    await vi.advanceTimersByTimeAsync(4000);
    expect([holder.contains(old), editorFrame()!.style.visibility]).toEqual([false, '']);
  });

  it('count as empty until their page says that it is drawn', async () => {
    const channels = () => heard.map(([channel]) => channel);
    frames.show(pageAt(), 'Plan');
    await vi.waitFor(() => expect(heard).toContainEqual(['echo', frameEnvelope('frame:draw', [])]));
    expect(channels()).not.toContain('drawn');
    // `say` is a constant of the page's script and no property of its window, so it is called by
    // evaluating in the page. The message then also has the frame as its source.
    const { eval: run } = editorFrame()!.contentWindow as typeof globalThis & Window;
    run("say('frame:drawn')");
    await vi.waitFor(() => expect(channels()).toContain('drawn'));
  });

  it('have no keyboard behind a preview, before anything in that can be pressed', async () => {
    frames.show(pageAt(), 'Plan');
    const editor = editorFrame()!;
    // Only a frame that is ready is set aside for a preview; another would be removed once the
    // preview is shown.
    await vi.waitFor(() => expect(editor.isReady).toBe(true));
    editor.style.visibility = '';
    editor.focus();
    expect(document.activeElement).toBe(editor);
    frames.show(pageAt(), 'Plan', true);
    // Looked at without waiting, since `show` takes the focus away before it returns. The editor
    // stays in the holder.
    expect([holder.contains(editor), document.activeElement]).toEqual([true, document.body]);
  });
});

describe('the frame’s handle', () => {
  const sent = vi.fn();
  const frame = {
    send: sent,
    contentWindow: {},
    contentDocument: null,
    isReady: true,
  } as unknown as FrameTarget;
  let readiness: FrameReadiness;
  const handleFor = (target: FrameTarget | null, requests = createFrameRequests()) =>
    createHtmlViewerHandle({ frame: () => target, readiness, contentVersion: () => 3, requests });

  beforeEach(() => {
    readiness = { ready: false, paint: null };
    sent.mockClear();
  });

  it('keeps the newest paint until the frame is ready', () => {
    const handle = handleFor(frame);
    handle.applyEdit('p', '<p>1</p>', 's');
    // Replaces the paint before it, which is never sent. Both were kept at content version 3, the
    // version at which they are replayed.
    handle.applyMultiEdits([{ cssSelector: 'p', newHtml: '<p>2</p>' }], 's');
    replayPaint(frame, readiness, { streaming: false, currentVersion: 3 });
    expect(sent.mock.calls).toEqual([
      ['apply-ai-edit-multi', { edits: [{ selector: 'p', newHtml: '<p>2</p>' }], sessionId: 's' }],
    ]);
    readiness.ready = false;
    // Without a frame the patch still counts as taken, because it is kept. Replayed at version 4
    // instead of 3, it is not sent, and the count stays at one.
    expect(handleFor(null).streamPatch('<p>3</p>')).toBe(true);
    replayPaint(frame, readiness, { streaming: true, currentVersion: 4 });
    expect(sent).toHaveBeenCalledOnce();
  });

  it('fails a question that is not answered in time, and gives a late lock back', async () => {
    vi.useFakeTimers();
    const requests = createFrameRequests();
    const handle = handleFor(frame, requests);
    // The rejection is caught right here: it comes while the clock is being moved on, before
    // anything awaits it.
    const lock = handle.acquireLock('p', 's').catch((error: Error) => error.message);
    const loop = handle.autoLoop('inspect').catch((error: Error) => error.message);
    await vi.advanceTimersByTimeAsync(120_000);
    expect([await lock, await loop]).toEqual(['Lock acquisition timed out', 'Auto-loop "inspect" timed out']);
    expect(sent).toHaveBeenCalledWith('ai-lock:release', { sessionId: 's' });

    const answered = handle.autoLoop('status');
    // The answer finds its question by the id that was sent along with it.
    const { requestId } = sent.mock.lastCall![1];
    resolveAutoLoop(requests, { requestId, result: null, error: '' });
    expect(await answered).toBeNull();
    await expect(handleFor(null).requestFreshContext('p')).rejects.toThrow('No webview');
  });
});

describe('addresses', () => {
  // The third address names another host in spite of its leading slash, and `/application` merely
  // begins with the same letters as `/app`.
  it.each([
    ['/app/ws/?view=files', '/app/ws/?view=files'],
    ['/', '/'],
    ['//elsewhere.test/app', null],
    ['/api/v1/files', null],
    ['/application', null],
    ['app/x', null],
  ])('%s leads into the application: %s', (address, inApp) => expect(rootAppShell(address)).toBe(inApp));

  // Percent signs, blanks, `#` and `?` in a file's name must survive the way there and back. The
  // same path on another origin is no page of ours.
  it.each(['ws/50% off/a b#c?.html', 'ws/ü.html'])('of the page %s leads back to it', (path) => {
    expect(previewUrlToFilePath(previewAddress(path, true))).toBe(path);
    expect(previewUrlToFilePath(`https://elsewhere.test${previewAddress(path, true)}`)).toBeNull();
  });

  it('are read from the page that they stand in', () => {
    const from = (href: string) => addressFromPage(href, 'ws/Notes/plan.html')!;
    expect(previewUrlToFilePath(from('../other.html').href)).toBe('ws/other.html');
    expect(from('https://elsewhere.test/x').origin).toBe('https://elsewhere.test');
  });

  // The deck has four slides, of which the second and the fourth are skipped. A reader doesn't
  // count those, so slide 3 becomes 2 for a reader and stays 3 in the editor. The first slide
  // needs no query.
  it.each([
    ['?slide=3', false, '&slide=3'],
    ['?slide=3', true, '&slide=2'],
    ['?slide=1', true, ''],
    ['?slide=x', true, ''],
  ])('begin a deck at %s (as a reader: %s) with "%s"', (search, previewMode, query) => {
    const before = location.href;
    history.replaceState(null, '', search);
    // The `>` within the title would end the tag too early for a search that ignores quotes.
    const deck =
      '<section data-lumivex-slide></section><section data-lumivex-slide data-lx-skip title=">"></section>';
    expect(slideQuery(previewMode, deck + deck)).toBe(query);
    // The address belongs to the whole test page, so it is put back for the tests that follow.
    history.replaceState(null, '', before);
  });
});

it('follows a page that goes elsewhere by itself, but not round and round', () => {
  vi.useFakeTimers();
  const navigate = vi.fn();
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const record = newHealRecord();
  const deps = {
    isCurrent: () => true,
    aiStreaming: () => false,
    filePath: () => 'ws/a.html',
    framePath: () => null,
    navigate,
  };
  // All six come at the same moment, as the clock stands still. The second `b` is not followed
  // again, `c` and `d` are, and `e` and `f` are over the limit, with one warning for both.
  for (const target of ['b', 'b', 'c', 'd', 'e', 'f']) attemptNavHeal(record, deps, target);
  expect(navigate.mock.calls.flat()).toEqual(['b', 'c', 'd']);
  expect(warn.mock.calls.filter((call) => String(call).includes('rate-limit'))).toHaveLength(1);
  warn.mockRestore();
});
