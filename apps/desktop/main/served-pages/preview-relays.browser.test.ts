// The relays run in a frame, as they do in a page that is looked at.
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  previewErrorRelayScript,
  previewEscapeRelayScript,
  previewLinkRelayScript,
  previewPlaceRelayScript,
  previewReadingRelayScript,
  previewScrollRelayScript,
} from './preview-relays.ts';

/**
 * What the relays in the frame have told the test window, in the order of arrival. Each test
 * starts with an empty list.
 */
let posted: { channel: string; args: unknown[] }[];
const hear = ({ data }: MessageEvent) => {
  if (data?.type === 'veskarune-ipc') posted.push(data);
};

beforeEach(() => {
  posted = [];
  addEventListener('message', hear);
});
afterEach(() => {
  removeEventListener('message', hear);
  // A frame left standing would go on posting into the next test, and `querySelector('iframe')`
  // would find it ahead of the new one.
  document.querySelector('iframe')?.remove();
});

async function open(body: string): Promise<Window & typeof globalThis> {
  const frame = document.createElement('iframe');
  // The error and link relays stand ahead of the body, so they already listen when its markup is
  // read. The quote in the nonce takes `relay` through its escaping, to `&quot;`.
  frame.srcdoc = `${previewErrorRelayScript('')}${previewLinkRelayScript('a"b')}${body}`;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  await loaded;
  return frame.contentWindow as Window & typeof globalThis;
}

/**
 * Messages arrive in a later task. Where a test expects silence there is nothing to poll for, so
 * it waits a while and then looks.
 */
const settle = (ms = 50) => new Promise((resolve) => setTimeout(resolve, ms));

test('a followed link goes to the shell as it is written; what the page handles itself stays in the page', async () => {
  const page = await open(`
    <a href="../next.html?a=1#b"><b>next</b></a>
    <a href="#here">here</a> <a href="MAILTO:a@b.example">write</a> <a>nothing</a>
    <a href="a.zip" download>load</a> <a href="https://example.org" target="_blank">out</a>`);
  const left: string[] = [];
  // The relay listens on the same window but in the capture phase, so it has decided before this
  // bubbling listener runs. Preventing the rest keeps the frame from really navigating or
  // downloading.
  page.addEventListener('click', (event) => {
    if (!event.defaultPrevented) left.push((event.target as Element).textContent!);
    event.preventDefault();
  });
  // For the first link the click lands on the `<b>` inside it, so the relay has to climb to the
  // link with `closest`.
  for (const link of page.document.querySelectorAll<HTMLElement>('b, a:not(:has(b))')) link.click();
  await settle();
  expect(posted.map(({ channel, args }) => [channel, ...args])).toEqual([
    ['link-navigate', '../next.html?a=1#b'],
  ]);
  expect(left).toEqual(['here', 'write', 'nothing', 'load', 'out']);
});

test('a page says where it stands, so that one which came in the place of another is noticed', async () => {
  const frame = document.createElement('iframe');
  frame.srcdoc = previewPlaceRelayScript('');
  document.body.append(frame);
  // The address of such a frame is `about:srcdoc`: its pathname is `srcdoc` and its search is
  // empty. The relay posts as soon as it runs, without being asked.
  await expect
    .poll(() => posted.map(({ channel, args }) => [channel, ...args]))
    .toEqual([['frame:went', 'srcdoc']]);
});

test('Escape reaches the shell unless the page has a use for it', async () => {
  // A deck that merely stands in the page doesn't silence the relay; only `data-lxp-playing` on
  // the root element does.
  const page = await open(`${previewEscapeRelayScript('')}<div data-lumivex-presentation></div>`);
  const press = () =>
    page.document.body.dispatchEvent(
      new page.KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }),
    );
  press();
  // This listener sits on the body, so it runs before the relay's on the window, which then finds
  // the event already prevented. The event must be cancelable for that.
  page.document.body.addEventListener('keydown', (event) => event.preventDefault());
  press();
  await settle();
  expect(posted.map(({ channel }) => channel)).toEqual(['preview:escape']);
});

test('the key that prints opens the export, in place of printing the program; whatever the keyboard writes', async () => {
  const page = await open(previewEscapeRelayScript(''));
  const press = (more: KeyboardEventInit) => {
    const event = new page.KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...more });
    page.document.body.dispatchEvent(event);
    return event.defaultPrevented;
  };
  expect(press({ key: 'p', code: 'KeyP', ctrlKey: true })).toBe(true);
  // The Cyrillic letter lies outside the range from space to `}`, so the relay goes by the key's
  // place, `KeyP`. Without Ctrl or Meta, as in the next press, P stays an ordinary letter.
  expect(press({ key: 'з', code: 'KeyP', metaKey: true })).toBe(true);
  expect(press({ key: 'p', code: 'KeyP' })).toBe(false);
  await settle();
  expect(posted.map(({ channel, args }) => [channel, ...args])).toEqual(
    Array(2).fill(['doc:ui', { open: 'print' }]),
  );
});

test('a deck that is played tells of Escape by itself, once only', async () => {
  const page = await open(previewEscapeRelayScript(''));
  page.document.documentElement.setAttribute('data-lxp-playing', '');
  page.dispatchEvent(new page.KeyboardEvent('keydown', { key: 'Escape' }));
  await settle();
  expect(posted).toEqual([]);
});

test('a burst of failures is one report; the next one says how many were left out', async () => {
  // The broken picture raises an error event with neither message nor error. The capturing
  // listener hears it and must pass over it, or it would use up the first report.
  const page = await open(`<img src="data:,nothing">`);
  const fail = (message: string, error?: Error) =>
    page.dispatchEvent(
      new page.ErrorEvent('error', { message, error, filename: `/${'x'.repeat(200)}.js`, lineno: 3 }),
    );
  fail('ResizeObserver loop completed with undelivered notifications.');
  // The first failure is reported and the other nine fall within 800 ms of it, hence `dropped: 9`
  // below. Its message of 601 characters is cut to 500, and the file name of 204 to its last 160.
  for (let i = 0; i < 10; i++) fail(`${i}${'!'.repeat(600)}`, new Error('inside'));
  await settle(900);
  page.eval('Promise.reject("no luck")');
  await expect
    .poll(() => posted.map(({ channel }) => channel))
    .toEqual(['page-script-error', 'page-script-error']);
  const [first, second] = posted.map(({ args }) => args[0] as Record<string, unknown>);
  expect(first).toMatchObject({ kind: 'error', message: `0${'!'.repeat(499)}`, line: 3 });
  expect(first?.source).toHaveLength(160);
  expect(first?.stack).toContain('inside');
  expect(second).toEqual({ kind: 'unhandledrejection', message: 'no luck', dropped: 9 });
});

test('a page that is drawn on tells how far it is scrolled, and takes the wheel from above', async () => {
  const page = await open(`${previewScrollRelayScript('')}<p style="height: 4000px">long</p>`);
  const scroll = { x: 0, y: 120 };
  page.postMessage({ type: 'veskarune-ipc', channel: 'deck:drive', args: [{ scroll }] }, '*');
  // The relay answers at once and may tell again on the scroll event, so the position is looked
  // for among the messages instead of being compared with the whole list.
  await expect.poll(() => posted.map(({ args }) => args[0])).toContainEqual(scroll);
  expect(page.scrollY).toBe(120);
});

test('a page that is loaded anew shows its reader the paragraph that they were reading', async () => {
  const text = (from: number) =>
    Array.from({ length: 60 }, (_, n) => `<p style="height: 40px; margin: 0">Line ${from + n}</p>`).join('');
  // The frame is looked up at each call, so after the reload the messages go to the new one.
  const send = (channel: string, ...args: unknown[]) =>
    document.querySelector('iframe')!.contentWindow!.postMessage({ type: 'veskarune-ipc', channel, args }, '*');
  const before = await open(`<body style="margin: 0">${text(0)}${previewReadingRelayScript('')}`);
  before.scrollTo(0, 1010);
  send('page:where');
  await expect.poll(() => posted.map(({ channel }) => channel)).toContain('page:reading-at');
  const [place] = posted.find(({ channel }) => channel === 'page:reading-at')!.args;
  document.querySelector('iframe')!.remove();
  // Ten lines were put in at its top, and the one that stood first in sight is gone.
  const changed = text(-10).replace('Line 25<', 'Another<');
  const after = await open(`<body style="margin: 0">${changed}${previewReadingRelayScript('')}`);
  send('page:read-on', place);
  await expect.poll(() => after.scrollY).toBe(1410);
  // Whoever rests there is brought back there the next time.
  await expect.poll(() => posted.at(-1)).toMatchObject({ channel: 'page:reading-at', args: [{ y: 1410 }] });
  after.scrollTo(0, 300);
  // From here on the reader counts as at work, so the `page:read-on` sent at the end must leave
  // them at 300 instead of taking them to 1410.
  after.dispatchEvent(new WheelEvent('wheel'));
  await expect.poll(() => posted.at(-1)).toMatchObject({ args: [{ y: 300, isAtEnd: false }] });
  after.scrollTo(0, 9999);
  await expect.poll(() => posted.at(-1)).toMatchObject({ args: [{ isAtEnd: true }] });
  after.scrollTo(0, 300);
  send('page:read-on', place);
  await expect.poll(() => posted.at(-1)).toMatchObject({ args: [{ y: 300 }] });
});
