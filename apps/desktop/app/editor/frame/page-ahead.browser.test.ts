// What the start page begins, and who gets it. Small pages stand in for the page runtime.
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { FRAME_ADDRESS_HEADER } from '#shared/shell/local-hosts.ts';
import { markLoggedOutInThisTab, SESSION_HINT_KEY } from '../../core/session/auth-token.ts';
import { writeIndex } from '../../drive/files/drafts/draft-index.ts';
import { beginPage } from './begin-page.ts';
import { createDocumentFrames } from './document-frames.ts';
import { FEATURES, SANDBOX } from './frame-rights.ts';
import { editorFrame } from './frame-target.ts';
import { dropPageAhead, takeKeysAhead, takeTextAhead } from './page-ahead.ts';

const PATH = 'harbour/Spring fair/Plan.html';
const ADDRESS = '/app/harbour/Spring%20fair/Plan.html';
const here = location.href;
const FILE = { content: '<p>Plan</p>', permissions: { write: true } };
const asked = vi.fn(async (_address: string) => Response.json(FILE));
const frame = () => window.lxPageAhead?.frame;

beforeEach(() => {
  vi.stubGlobal('fetch', asked);
  localStorage.setItem(SESSION_HINT_KEY, '1');
});
afterEach(() => {
  dropPageAhead();
  vi.unstubAllGlobals();
  asked.mockClear();
  localStorage.clear();
  sessionStorage.clear();
  history.replaceState(null, '', here);
});

function openAt(address: string): void {
  history.replaceState(null, '', address);
  beginPage(SANDBOX, FEATURES, FRAME_ADDRESS_HEADER);
}

describe('the start page', () => {
  it('asks for the file, and begins its frame only then', async () => {
    const answer = Promise.withResolvers<Response>();
    asked.mockReturnValueOnce(answer.promise);
    openAt(ADDRESS);
    expect(asked.mock.calls[0]![0]).toBe(`/api/v1/files/${encodeURIComponent(PATH)}`);
    expect(frame()!.isConnected).toBe(false);
    answer.resolve(Response.json(FILE));
    await vi.waitFor(() => expect(frame()!.isConnected).toBe(true));
    expect(frame()!.style.visibility).toBe('hidden');
  });

  it.each([
    ['', '/api/v1/preview/harbour/Spring%20fair/Plan.html?mode=edit'],
    ['about:blank?mode=edit', 'about:blank?mode=edit'],
  ])('loads the page from the host that the answer names: "%s"', async (named, address) => {
    const headers = named ? { [FRAME_ADDRESS_HEADER]: named } : undefined;
    asked.mockResolvedValueOnce(Response.json(FILE, { headers }));
    openAt(ADDRESS);
    await vi.waitFor(() => expect(frame()!.getAttribute('src')).toBe(address));
  });

  it('has the browser begin the process of the page’s host while the file is asked for', async () => {
    const told = document.head.appendChild(document.createElement('meta'));
    onTestFinished(() => told.remove());
    Object.assign(told, { name: 'lx-frame', content: 'about:blank?early' });
    openAt(ADDRESS);
    const early = document.querySelector('iframe[src="about:blank?early"]')!;
    expect(early.getAttribute('sandbox')).toBe(SANDBOX);
    await vi.waitFor(() => expect(frame()!.isConnected).toBe(true));
    await vi.waitFor(() => expect(early.isConnected).toBe(false));
  });

  it.each([
    ['a folder', '/app/harbour/Spring%20fair', () => {}],
    ['a preview', '/app/harbour/preview/Plan.html', () => {}],
    ['a slide', `${ADDRESS}?slide=3`, () => {}],
    ['a visitor', ADDRESS, () => localStorage.removeItem(SESSION_HINT_KEY)],
    ['a tab that has signed out', ADDRESS, markLoggedOutInThisTab],
  ])('begins nothing for %s', (_who, address, prepare) => {
    prepare();
    openAt(address);
    expect([window.lxPageAhead, asked.mock.calls]).toEqual([undefined, []]);
  });

  it('gives no microphone to a page that others have written', async () => {
    for (const isByOthers of [false, true]) {
      asked.mockResolvedValueOnce(Response.json({ ...FILE, isByOthers }));
      openAt(ADDRESS);
      await vi.waitFor(() => expect(frame()!.isConnected).toBe(true));
      expect(frame()!.allow.includes('microphone *')).toBe(!isByOthers);
      dropPageAhead();
    }
  });

  it.each([
    ['may only read', { effectiveRole: 'VIEWER' }],
    ['has no right to write', { permissions: { read: true } }],
    ['reads what the program has made', { isSystemGenerated: true }],
  ])('runs no page for somebody who %s, but has its text ready', async (_who, rights) => {
    asked.mockResolvedValueOnce(Response.json({ ...FILE, ...rights }));
    openAt(ADDRESS);
    const begun = frame()!;
    expect(await takeTextAhead(PATH)).toMatchObject({ content: FILE.content });
    expect(begun.isConnected).toBe(false);
  });

  it('only hears what is typed for a page with a draft', async () => {
    writeIndex(['other.html', PATH]);
    openAt(ADDRESS);
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
    expect(takeKeysAhead(PATH)).toHaveLength(1);
    expect(await takeTextAhead(PATH)).toBeNull();
    expect([window.lxPageAhead, asked.mock.calls]).toEqual([undefined, []]);
  });

  it('hears what is typed for the page before the app can, but nothing once somebody is in a field', () => {
    const type = (key: string) =>
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    openAt(ADDRESS);
    type('a');
    const search = new KeyboardEvent('keydown', { key: 'f', ctrlKey: true, bubbles: true, cancelable: true });
    // The page has a search of its own, the browser's stays away.
    expect(document.body.dispatchEvent(search)).toBe(false);
    expect(takeKeysAhead('harbour/Other.html')).toEqual([]);
    expect(takeKeysAhead(PATH).map(({ key }) => key)).toEqual(['a', 'f']);
    expect(takeKeysAhead(PATH)).toEqual([]);
    dropPageAhead();

    openAt(ADDRESS);
    type('a');
    const password = document.body.appendChild(document.createElement('input'));
    onTestFinished(() => password.remove());
    password.focus();
    type('b');
    expect(takeKeysAhead(PATH)).toEqual([]);
  });

  it('begins no frame for a file that is refused', async () => {
    asked.mockResolvedValueOnce(Response.json({ message: 'No' }, { status: 403 }));
    openAt(ADDRESS);
    const begun = frame()!;
    expect(await takeTextAhead(PATH)).toBeNull();
    expect([begun.isConnected, window.lxPageAhead]).toEqual([false, undefined]);
  });
});

describe('a frame that has begun', () => {
  const PAGE = `<script>
    const say = (channel, ...args) => parent.postMessage({ type: 'veskarune-ipc', channel, args }, '*');
    addEventListener('message', ({ data }) => say('echo', data.channel));
    say('frame:ready');
    say('page:said', 'early');
  </script>`;
  let address: string;
  let heard: unknown[];
  let holder: HTMLElement;
  let frames: ReturnType<typeof createDocumentFrames>;

  beforeEach(async () => {
    address = URL.createObjectURL(new Blob([PAGE], { type: 'text/html' }));
    asked.mockResolvedValueOnce(Response.json(FILE, { headers: { [FRAME_ADDRESS_HEADER]: address } }));
    openAt(ADDRESS);
    heard = [];
    holder = document.body.appendChild(document.createElement('div'));
    frames = createDocumentFrames(holder, {
      ready: () => heard.push('ready'),
      shown: () => heard.push('shown'),
      loaded: () => heard.push('loaded'),
      message: (channel, payload) => heard.push([channel, payload]),
    });
    await vi.waitFor(() => expect(window.lxPageAhead!.heard).toHaveLength(3));
  });
  afterEach(() => {
    frames.close();
    holder.remove();
  });

  it('goes on where the page is shown, and all that it has said is heard there', async () => {
    const begun = frame()!;
    Object.assign(begun.contentWindow!, { isSame: true });
    frames.show(address, 'Plan');
    expect([editorFrame(), begun.parentElement, begun.title]).toEqual([begun, holder, 'Plan']);
    // Those who are drawn with the page listen by now.
    expect(heard).toEqual([]);
    await Promise.resolve();
    const said = ['ready', ['frame:ready', undefined], ['page:said', 'early']];
    expect(heard.filter((one) => one !== 'loaded')).toEqual(said);
    expect(heard).toContain('loaded');
    expect((begun.contentWindow as Window & { isSame?: boolean }).isSame).toBe(true);
    editorFrame()!.send('toolbar:undo');
    await vi.waitFor(() => expect(heard).toContainEqual(['echo', 'toolbar:undo']));
  });

  it('goes when another page is shown, or when the file is read anew', async () => {
    const begun = frame()!;
    frames.show('about:blank', 'Another');
    expect([begun.isConnected, editorFrame() === begun]).toEqual([false, false]);

    openAt(ADDRESS);
    await vi.waitFor(() => expect(frame()!.isConnected).toBe(true));
    const next = frame()!;
    expect(await takeTextAhead('harbour/Other.html')).toBeNull();
    expect(next.isConnected).toBe(false);
  });

  it('goes as soon as somebody is about to type elsewhere, and comes to nothing where they already do', async () => {
    const begun = frame()!;
    const password = document.body.appendChild(document.createElement('input'));
    onTestFinished(() => password.remove());
    password.focus();
    expect(begun.isConnected).toBe(false);
    frames.show(address, 'Plan');
    await vi.waitFor(() => expect(heard).toContain('ready'));

    password.blur();
    const answer = Promise.withResolvers<Response>();
    asked.mockReturnValueOnce(answer.promise);
    openAt(ADDRESS);
    const next = frame()!;
    password.focus();
    answer.resolve(Response.json(FILE));
    expect(await takeTextAhead(PATH)).toMatchObject(FILE);
    expect(next.isConnected).toBe(false);
  });

  it('that came to nothing is loaded anew', async () => {
    const begun = frame()!;
    window.lxPageAhead!.heard = [{ type: 'load', timeStamp: performance.now() - 2000 } as Event];
    frames.show(address, 'Plan');
    expect(editorFrame()).not.toBe(begun);
    await vi.waitFor(() => expect(heard).toContain('ready'));
  });
});
