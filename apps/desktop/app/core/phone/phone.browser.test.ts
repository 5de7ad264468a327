// The phone program's side is a stand-in: a bridge that answers as each test says.
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { OPEN_CHAT_EVENT, takeChatRequest } from '../chat-prefill.ts';
import { setAuthToken } from '../session/auth-token.ts';
import { LIVE_ASKS_KEY } from '../session/kept-of-person.ts';
import { type AgeOutcome, type AgeSignal, ageOutcome, shouldAskStore } from './age.ts';
import { appPathFromNativeUrl } from './app-path.ts';
import {
  claimNativeBridge,
  disableNativeCaps,
  hasNativeCap,
  nativeCall,
  nativeInfo,
  onNativeEvent,
} from './bridge.ts';
import { colorAt, parseCssColor } from './chrome-tint.ts';
import { clearPhoneScreens } from './clear-screens.ts';
import { settleDocumentScroll } from './document-hold.ts';
import { installAppTyping, TYPING_ATTR } from './keyboard.ts';
import { readLeft, recordLeft } from './left-record.ts';
import { applyMobileConfig } from './mobile-config.ts';
import { ensureNativePushIfGranted, followPushPerson, registerNativePush } from './push.ts';
import { receiveShared } from './share-target.ts';
import { isTextEntry } from './typing.ts';
import { applyAppViewport } from './viewport.ts';

/**
 * Keyed by capability name: a test puts in a function, and what it returns or rejects with is the
 * phone's answer. A capability without one answers undefined.
 */
const answers: Record<string, (args: unknown) => unknown> = {};
const events: unknown[] = [];
/**
 * `auth.apple` is not among the caps, which the test of lacking capabilities relies on. The
 * platform is one that the app doesn't know, and there is no `build`.
 */
const info = {
  protocol: 1,
  shell: '1.9.2',
  platform: 'windows',
  caps: [
    'events.wait',
    'push.status',
    'push.register',
    'chrome.tint',
    'scan.document',
    'liveActivity.end',
    'widget.update',
    'people.remember',
  ],
};
/**
 * The bridge is handed out once. A second claim gets an object without `call`.
 */
let isClaimed = false;

/**
 * With `isTop` false the view's `top` stays null, as for a view that isn't the outermost one, and
 * claiming must fail.
 */
function phone(isTop = true) {
  const view = {
    top: null as unknown,
    LXNative: {
      info,
      claim() {
        if (isClaimed) return {};
        isClaimed = true;
        return {
          async call(name: string, args: unknown) {
            if (name !== 'events.wait') return answers[name]?.(args);
            // The call stays open until a test pushes an event, and looks again every 5 ms.
            while (events.length === 0) await new Promise((resolve) => setTimeout(resolve, 5));
            return events.shift();
          },
        };
      },
    },
  };
  if (isTop) view.top = view;
  return view as unknown as Window;
}

// The bridge is claimed once and serves every test here. The two failing claims go first: had the
// view that isn't on top been claimed, `isClaimed` would be set and the last claim would get
// nothing to call.
beforeAll(() => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  expect([claimNativeBridge(), claimNativeBridge(phone(false))]).toEqual([false, false]);
  expect(claimNativeBridge(phone())).toBe(true);
});
beforeEach(() => {
  // Emptied in place, because the claimed bridge keeps reading this same object.
  for (const name of Object.keys(answers)) delete answers[name];
});
afterEach(() => {
  vi.restoreAllMocks();
  document.body.replaceChildren();
});

test('an unknown phone counts as an iPhone', () => {
  expect(nativeInfo()).toEqual({ ...info, platform: 'ios', build: '' });
  expect(document.documentElement.getAttribute('data-native-shell')).toBe('ios');
});

test('once a person has left, the phone shows nothing of them on its lock and home screen', () => {
  const told: unknown[] = [];
  // Nothing is awaited before the check below, so all three calls must go out while
  // `clearPhoneScreens` runs.
  for (const name of ['liveActivity.end', 'widget.update', 'people.remember'])
    answers[name] = (args) => told.push(args);
  // The ids of the asks to end come from this key, so it has to be there until the screens have
  // been cleared.
  localStorage.setItem(LIVE_ASKS_KEY, '{"ask-1":"looking"}');
  clearPhoneScreens();
  localStorage.removeItem(LIVE_ASKS_KEY);
  expect(told).toEqual([{ id: 'ask-1', phase: 'ended' }, { needsYou: 0, arrived: 0 }, { people: [] }]);
});

describe('a call that fails', () => {
  // A plain string gives its first word as the code, an object without a code counts as "failed",
  // and a missing message falls back to the code. Only "cancelled" stays out of the log.
  test.each<[unknown, string, string, boolean]>([
    ['denied by the person', 'denied', 'denied by the person', true],
    [{ message: 'timeout' }, 'failed', 'timeout', true],
    [{ code: 'cancelled' }, 'cancelled', 'cancelled', false],
    [{ code: 'bad_args', message: 'no url' }, 'bad_args', 'no url', true],
  ])('%j is "%s"', async (reason, code, message, isLogged) => {
    const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
    answers['scan.document'] = () => Promise.reject(reason);
    await expect(nativeCall('scan.document')).rejects.toMatchObject({ code, message });
    expect(warn).toHaveBeenCalledTimes(isLogged ? 1 : 0);
  });

  test('what the phone lacks, or the service switched off, is never asked for', async () => {
    // With an answer ready, a call that slipped through would give "done" instead of failing.
    answers['chrome.tint'] = () => 'done';
    await expect(nativeCall('auth.apple')).rejects.toMatchObject({
      code: 'unavailable',
      message: 'no capability auth.apple',
    });
    disableNativeCaps(['chrome.tint']);
    expect(hasNativeCap('chrome.tint')).toBe(false);
    await expect(nativeCall('chrome.tint')).rejects.toMatchObject({ code: 'unavailable' });
    // Each list replaces the one before, so an empty one switches everything on again, for the
    // tests after this one too.
    disableNativeCaps([]);
    expect(await nativeCall('chrome.tint')).toBe('done');
  });
});

test('events reach everybody who hears them, whoever throws', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard = vi.fn();
  // The listener that throws is registered first, so the second hears an event only if the error
  // of the first is caught.
  const ends = [
    onNativeEvent('link.opened', () => {
      throw new Error('x');
    }),
    onNativeEvent('link.opened', heard),
  ];
  // The first event has no name and reaches nobody. The second has no data and is heard as an
  // empty object. The two named ones make the throwing listener fail twice, hence two logged
  // errors.
  events.push({ data: 1 }, { name: 'link.opened' }, { name: 'link.opened', data: { url: '/app' } });
  await expect.poll(() => heard.mock.calls).toEqual([[{}], [{ url: '/app' }]]);
  expect(error).toHaveBeenCalledTimes(2);
  for (const end of ends) end();
});

// Versions are compared number by number: 1.10 is above 1.9.2 because 10 is more than 9, though as
// text it would sort below. Without a floor nothing is too old.
test.each([
  ['1.10', true],
  ['1.9.2', false],
  ['1.9', false],
  [undefined, false],
])('with the floor %s, 1.9.2 is too old: %s', (minShell, belowFloor) => {
  // `disabledCaps` is no list here, and the floor and the store address must still be read.
  const config = { ios: { minShell, storeUrl: 'https://store.test' }, disabledCaps: 'none' };
  expect(applyMobileConfig(config)).toEqual({ belowFloor, storeUrl: 'https://store.test' });
});

// With an age range the upper end decides: 13 to 17 gives "adults-only", while 16 to 20 passes
// because it reaches past 17. "declined" matters only where an age is required, and a status that
// the app doesn't know passes even then.
test.each<[AgeSignal, AgeOutcome]>([
  [{ status: 'not-required', required: true }, 'pass'],
  [{ status: 'verification-required' }, 'verify-in-store'],
  [{ status: 'declined', required: true }, 'share-age'],
  [{ status: 'declined' }, 'pass'],
  [{ status: 'shared', required: true, lower: null, upper: null }, 'share-age'],
  [{ status: 'shared', lower: 13, upper: 17 }, 'adults-only'],
  [{ status: 'shared', lower: 16, upper: 20 }, 'pass'],
  [{ status: 'shared', lower: 18, upper: null }, 'pass'],
  [{ status: 'new', required: true }, 'pass'],
])('%j: %s', (signal, outcome) => expect(ageOutcome(signal)).toBe(outcome));

// The country counts in small letters too. The language's region stands in only when the country
// is null, so "SE" with "en-US" isn't asked.
test('the store is asked where the law wants it', () => {
  expect([shouldAskStore('br', 'en-GB'), shouldAskStore(null, 'en-US'), shouldAskStore('SE', 'en-US')]).toEqual(
    [true, true, false],
  );
});

// An address of the app's own origin loses the origin but keeps its query and hash. `/apple`
// begins with `/app` and is still refused, so whole path segments have to match.
test.each([
  ['/app', '/app'],
  ['https://a.test/share/abc?x=1#c', '/share/abc?x=1#c'],
  ['/feed?x=1', '/feed?x=1'],
  ['/apple', null],
  ['/open-source', null],
  ['/', null],
  ['https://b.test/app', null],
  ['', null],
])('the phone opens %j as %s', (address, path) => {
  expect(appPathFromNativeUrl(address, 'https://a.test')).toBe(path);
});

test('where the person left', () => {
  expect(readLeft()).toBeNull();
  recordLeft({ at: 5, ws: 'w', thread: null });
  expect(readLeft()).toEqual({ at: 5, ws: 'w', thread: null });
  localStorage.clear();
});

describe('push', () => {
  const posts: unknown[] = [];
  beforeEach(() => {
    posts.length = 0;
    answers['push.status'] = () => ({ permission: 'provisional' });
    answers['push.register'] = () => ({ token: 'p1', platform: 'ios', environment: 'prod', bundle: 'b' });
    vi.spyOn(window, 'fetch').mockImplementation(async (_url, options) => {
      posts.push(JSON.parse(String(options?.body)));
      // The post has already been added when this is read, so the first one gets 500 and every
      // later one 200.
      return new Response(null, { status: posts.length === 1 ? 500 : 200 });
    });
    vi.spyOn(console, 'warn').mockImplementation(() => {});
  });

  // The first post fails, so the token isn't kept and the next call posts again. That one
  // succeeds, and the third call finds "p1" registered and posts nothing, which leaves two. A new
  // auth token forgets the registration and brings the third post.
  test('a device is registered until the service has taken it, and anew for the next person', async () => {
    const end = followPushPerson();
    // "provisional" counts as granted, otherwise nothing would be posted here.
    await ensureNativePushIfGranted();
    expect(await registerNativePush()).toBe('granted');
    await registerNativePush();
    const device = { token: 'p1', platform: 'ios', environment: 'prod', bundle: 'b', shellVersion: '1.9.2' };
    expect(posts).toEqual([device, device]);
    setAuthToken('somebody else');
    await expect.poll(() => posts.length).toBe(3);
    // Stopped before the token is cleared, so that signing out isn't followed any more.
    end();
    setAuthToken(null);
  });

  test('a refusal is remembered and is no failure', async () => {
    // A plain object is rejected, yet `registerNativePush` looks for a `NativeCallError`, so
    // `nativeCall` has to wrap it first.
    answers['push.register'] = () => Promise.reject({ code: 'denied' });
    expect(await registerNativePush()).toBe('denied');
  });
});

test('what is shared into the app begins a chat that the person goes on with', () => {
  const opened = vi.fn();
  window.addEventListener(OPEN_CHAT_EVENT, opened);
  // Taking the request also removes it, so each share is judged by what it left itself.
  const share = (item: Parameters<typeof receiveShared>[0]) => {
    receiveShared(item);
    return takeChatRequest();
  };
  expect(share({ text: ' A poem ' })).toMatchObject({ text: 'Make something with this: A poem', send: false });
  // Beside a link the text is dropped from the draft. The scheme may be in capitals, and the
  // address is passed on as it came.
  expect(share({ text: 'x', url: 'HTTPS://a.test' })).toMatchObject({
    text: 'Make something with this',
    links: ['HTTPS://a.test'],
  });
  // "hi" decodes to 2 bytes. "§" is no base64, so `atob` throws and that file is left out. An
  // empty string decodes to 0 bytes and stays, with the default name and type.
  const files = [
    { name: 'a.txt', mime: 'text/plain', dataBase64: btoa('hi') },
    { dataBase64: '§' },
    { dataBase64: '' },
  ];
  expect(share({ files })?.files.map(({ name, type, size }) => [name, type, size])).toEqual([
    ['a.txt', 'text/plain', 2],
    ['Shared file', 'application/octet-stream', 0],
  ]);
  // The scheme isn't http or https and the text is blank once trimmed, so nothing is requested:
  // four shares, three openings.
  expect(share({ url: 'ftp://a.test', text: ' ' })).toBeNull();
  expect(opened).toHaveBeenCalledTimes(3);
  window.removeEventListener(OPEN_CHAT_EVENT, opened);
});

test.each([
  ['<textarea></textarea>', true],
  ['<textarea readonly></textarea>', false],
  ['<input>', true],
  ['<input type="checkbox">', false],
  ['<input disabled>', false],
  ['<div contenteditable="true"></div>', true],
  ['<button></button>', false],
])('%s takes typed text: %s', (html, isTyped) => {
  document.body.innerHTML = html;
  expect(isTextEntry(document.body.firstElementChild)).toBe(isTyped);
});

test('the page is marked while the keyboard is up, and a button leaves the mark alone', () => {
  document.body.innerHTML = '<input><button></button><iframe></iframe>';
  const [field, button, frame] = [...document.body.children] as HTMLElement[];
  // Focus happens in the real document, while the size is whatever the test sets.
  const view = Object.assign(new EventTarget(), { document, innerWidth: 400, innerHeight: 800 });
  installAppTyping(view as unknown as Window);
  const mark = () => document.documentElement.getAttribute(TYPING_ATTR);
  const resize = (width: number, height: number) => {
    Object.assign(view, { innerWidth: width, innerHeight: height });
    view.dispatchEvent(new Event('resize'));
    return mark();
  };
  field!.focus();
  // From 800, a loss of 40 px is no keyboard, and a loss of 350 px is one.
  expect([resize(400, 760), resize(400, 450)]).toEqual([null, 'app']);
  button!.focus();
  expect(resize(400, 451)).toBe('app');
  // Turned on its side, the phone is as tall as it is now.
  field!.focus();
  // A new width starts a new full height. Measured against the old 800, the 300 px of the turned
  // phone would pass for a keyboard.
  expect([resize(800, 300), resize(400, 800), resize(400, 450)]).toEqual([null, null, 'app']);
  // The paragraph belongs to the frame's window and is no instance of this window's classes, but
  // must count as a field.
  (frame as HTMLIFrameElement).contentDocument!.body.innerHTML = '<p contenteditable="true">a</p>';
  (frame as HTMLIFrameElement).contentDocument!.querySelector('p')!.focus();
  expect(resize(400, 450)).toBe('page');
  expect(resize(400, 800)).toBeNull();
});

test('a document that was scrolled goes back, and the screen inside moves instead', () => {
  document.body.innerHTML = `<div style="height:200px;overflow:auto"><div style="height:900px">
    <input style="margin-top:150px"></div></div><div style="height:5000px"></div>`;
  const scroller = document.body.firstElementChild!;
  expect(settleDocumentScroll(window)).toBe(false);
  // Without `preventScroll` the browser might scroll by itself, and the 60 px below would no
  // longer be the only movement.
  document.querySelector('input')!.focus({ preventScroll: true });
  window.scrollTo(0, 60);
  expect(settleDocumentScroll(window)).toBe(true);
  expect([window.scrollY, scroller.scrollTop]).toEqual([0, 60]);
});

test('the app fills the whole screen and is never zoomed', () => {
  const page = document.implementation.createHTMLDocument();
  // The old `maximum-scale` and `viewport-fit` go, as does the empty entry between the two commas.
  // The rest keeps its order, and the app's own entries follow it.
  page.head.innerHTML =
    '<meta name="viewport" content="width=device-width, maximum-scale=5,, initial-scale=1, viewport-fit=auto">';
  applyAppViewport(page);
  expect(page.querySelector('meta')!.content).toBe(
    'width=device-width, initial-scale=1, viewport-fit=cover, maximum-scale=1, user-scalable=no',
  );
});

// Both ways of writing `rgb` are read, 50% becomes 0.5, and a missing alpha is 1. Anything else
// gives null.
test.each([
  ['rgb(1 2 3 / 50%)', [1, 2, 3, 0.5]],
  ['rgba(1, 2, 3, 0.25)', [1, 2, 3, 0.25]],
  ['rgb(1, 2, 3)', [1, 2, 3, 1]],
  ['transparent', null],
  ['#123456', null],
])('%s is %j', (text, colour) => expect(parseCssColor(text)).toEqual(colour));

test('the colour at a point is what shines through', () => {
  const layer = 'position:fixed;inset:0;';
  // Later layers lie on top. Half of black over red leaves 255 × 0.5 = 127.5, rounded to 128,
  // which is 80 in hex. The last layer has no background and changes nothing.
  document.body.innerHTML = `<div style="${layer}background:#f00"></div>
    <div style="${layer}background:#000;opacity:.5"></div><div style="${layer}"></div>`;
  expect(colorAt(5, 5)).toBe('#800000');
});
