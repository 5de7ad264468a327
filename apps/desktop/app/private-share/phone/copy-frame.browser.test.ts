/*
 * Builds real sandboxed frames from small packages and checks what a reader sees in them, what a
 * page is kept from doing and what a tap picks. `shown` encodes the files, sends them through
 * `framedPage` and hands back the live document once it has loaded. The tests then read that
 * document or attach `listenForPicks` to it and click. The table at the end needs no frame and
 * asks `mimeOf` directly.
 */
import { afterEach, expect, test } from 'vitest';
import { ensureElementIds } from '#shared/page/dom/ensure-element-ids.ts';
import {
  clearPicks,
  FRAME_SANDBOX,
  framedPage,
  listenForPicks,
  mimeOf,
  type PickedElement,
} from './copy-frame.ts';

const ID = 'data-lumivex-ele-id';
const PIXEL =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

afterEach(() => {
  document.body.replaceChildren();
});

async function shown(files: Record<string, string | Uint8Array>, page = 'index.html'): Promise<Document> {
  const encoded = Object.entries(files).map(
    ([path, content]) =>
      [path, typeof content === 'string' ? new TextEncoder().encode(content) : content] as const,
  );
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', FRAME_SANDBOX);
  frame.srcdoc = framedPage(new Map(encoded), page).html;
  // The listener is in place before the frame is attached, because attaching starts the load.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  await loaded;
  // Without `allow-same-origin` in the sandbox this would be null, and `listenForPicks` would have
  // no document to listen on.
  return frame.contentDocument!;
}

// `boat%20%232.PNG` is first looked up as written, in vain, then decoded as `trip/boat #2.PNG`.
// The two style sheets import each other, so `addressOf` must end the circle.
test('a page shows the pictures and styles of its package, however it names them', async () => {
  const picture = Uint8Array.from(atob(PIXEL), (letter) => letter.charCodeAt(0));
  const page = await shown(
    {
      'trip/index.html':
        '<link rel="stylesheet" href="../look/page.css"><img src="lxcopy:_included/sea (1).png"><img src="boat%20%232.PNG"><img src="mark.svg"><p>Words</p>',
      'look/page.css': '@import url("more.css"); p { background: url(../_included/sea%20\\(1\\).png) }',
      'look/more.css': '@import url("page.css"); p { color: rgb(1, 2, 3) }',
      '_included/sea (1).png': picture,
      'trip/boat #2.PNG': picture,
      'trip/mark.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="5" height="5"/>',
    },
    'trip/index.html',
  );
  expect([...page.images].map(({ naturalWidth }) => naturalWidth)).toEqual([1, 1, 5]);
  expect(page.images[2]!.src).toMatch(/^data:image\/svg/);
  // This colour stands only in `more.css`, so it shows that the import inside `page.css` was
  // followed.
  expect(getComputedStyle(page.querySelector('p')!).color).toBe('rgb(1, 2, 3)');
});

test('a stranger’s page runs nothing, asks nobody and leads nowhere', async () => {
  // The address lies on the test's own origin, since the status of an answer from elsewhere can be
  // hidden as 0 and would then look like a request held back.
  const outside = `${location.origin}/stranger`;
  const page = await shown({
    'index.html': `<head><meta http-equiv="refresh" content="0;url=${outside}"><base href="${outside}/">
      <link rel="stylesheet preconnect" href="${outside}.css"><link rel="prefetch" href="${outside}"></head>
      <body onload="document.title='ran'"><script>document.title='ran'</script>
      <img src="${outside}.png" onerror="document.title='ran'"><iframe src="${outside}"></iframe>
      <template shadowrootmode="open"><link rel="preconnect" href="${outside}"></template>
      <p style="background:url(${outside}.png)">Words</p>
      <a ${ID}="link" href="${outside}" target="_top">Away</a>
      <form action="${outside}"><input ${ID}="field" name="word"><button ${ID}="send">Send</button></form>`,
  });
  // Gives the refresh after 0 seconds and the handlers time to act, if they could. A script that
  // ran would have set the title.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(page.title).toBe('');
  const asked = page.defaultView!.performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // Those that the policy has held back are listed, too, without an answer.
  const answered = asked.filter(({ name, responseStatus }) => name.includes('stranger') && responseStatus);
  expect(answered).toEqual([]);
  const [before, picked] = [location.href, [] as unknown[]];
  listenForPicks(page, (one) => picked.push(one?.id));
  for (const element of page.querySelectorAll<HTMLElement>('a, button')) element.click();
  // Three things hold the form back: the sandbox grants no `allow-forms`, the policy has
  // `form-action 'none'`, and `listenForPicks` cancels the submit event.
  page.querySelector('form')!.requestSubmit();
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([location.href, page.defaultView?.location.href]).toEqual([before, 'about:srcdoc']);
  expect(picked).toEqual(['link', 'send']);
});

test('a tap picks the nearest part that has a name, and only that', async () => {
  // Since some parts have names here, `harmless` adds none, and `b` and `i` stay nameless. The
  // paragraph comes to 408 characters on one line, of which 300 are kept.
  const page = await shown({
    'index.html': `<body ${ID}="top"><p ${ID}="a">One\n  <b>two</b> ${'x'.repeat(400)}</p><h2 ${ID}="b">Head</h2><i>Nothing</i>`,
  });
  let picked: PickedElement | null = null;
  listenForPicks(page, (one) => {
    picked = one;
  });
  const marks = () => [...page.querySelectorAll('[data-lx-picked]')].map((one) => one.getAttribute(ID));
  page.querySelector('b')!.click();
  expect(picked).toMatchObject({ id: 'a', label: 'p' });
  // TypeScript doesn't see the assignment in the callback and takes `picked` for null, hence the
  // cast by way of `unknown`.
  const { text } = picked as unknown as PickedElement;
  expect([text.slice(0, 9), text.length]).toEqual(['One two x', 300]);
  page.querySelector('h2')!.click();
  expect([marks(), picked]).toEqual([['b'], { id: 'b', text: 'Head', label: 'h2' }]);
  // The search upwards ends at the body, whose own name "top" doesn't count. The former mark goes
  // all the same.
  page.querySelector('i')!.click();
  expect([marks(), picked]).toEqual([[], null]);
  page.querySelector('h2')!.click();
  clearPicks(page);
  expect(marks()).toEqual([]);
});

test('in a page that nobody has edited, a tap picks by the name that the part gets on the computer', async () => {
  const html = '<meta http-equiv="refresh" content="9"><script>0</script><h1>Plan</h1><p>One <b>two</b></p>';
  const onComputer = new DOMParser().parseFromString(html, 'text/html');
  // Names are given while the meta and script elements are still there. `harmless` must also name
  // first and remove afterwards, or names that depend on what the page holds could differ.
  ensureElementIds(onComputer);
  const page = await shown({ 'index.html': html });
  const picked: unknown[] = [];
  listenForPicks(page, (one) => picked.push(one?.id));
  page.querySelector('p')!.click();
  expect(picked).toEqual([onComputer.querySelector('p')!.getAttribute(ID)]);
});

// Only the last part of the path counts, so the folder `v1.png` gives no type. `constructor` has
// no dot and thus an empty extension.
test.each([
  ['a/Sea.JPG', 'image/jpeg'],
  ['x.woff2', 'font/woff2'],
  ['page.html', 'application/octet-stream'],
  ['v1.png/file', 'application/octet-stream'],
  ['constructor', 'application/octet-stream'],
])('%s is %s', (path, type) => expect(mimeOf(path)).toBe(type));
