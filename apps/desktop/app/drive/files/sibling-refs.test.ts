/*
 * Checks which addresses in a page count as files beside it, and that opening the comments is
 * reported to the service. The first two tables are pure input and output, while the last test
 * replaces `fetch` and `console.warn`.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { reportToolbarCommentsOpen } from './comments-open-report.ts';
import { findLocalSiblingRefs, isLocalRef } from './sibling-refs.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  [
    // biome-ignore lint/suspicious/noTemplateCurlyInString: pages hold such placeholders.
    '#top ?v=2 /assets/a.png //host/a.png data:image/png;base64,AA mailto:a C:\\a.png {{image}} ${name}.png',
    false,
  ],
  ['img/a.png ../b.css c.html ./d.js', true],
])('%s: relative addresses of files: %s', (refs, isLocal) => {
  expect(refs.split(' ').map(isLocalRef)).toEqual(refs.split(' ').map(() => isLocal));
});

test.each([
  ['<img src="Logo.PNG?v=2"><img src=\'logo.png\'><a href="Index.HTML#top">', ['Logo.PNG']],
  ['<img srcset="data:image/png;base64,AA,BB 1x, small.png 1x,\n large.png 2x">', ['small.png', 'large.png']],
  ['<img srcset="data:image/png;base64,AA">', []],
  [
    '<p style="background: url(&quot;c.png&quot;)"><i srcset="b.png 2x"></i><img src=" a.png ">',
    ['a.png', 'b.png', 'c.png'],
  ],
  ["<style>a{background:url( 'x y.png' )} b{background:url(z.png)}</style>", ['x y.png', 'z.png']],
  [
    `@import "base.css"; @import url(more.css); @import'print.css' print;`,
    ['more.css', 'base.css', 'print.css'],
  ],
  ['<p data-src="no.png">plain src="no.png</p>', []],
  [
    '<img alt="a > b" src=a.png srcset=b.png><link href=c.css><script>x.src=photo</script>',
    ['a.png', 'c.css', 'b.png'],
  ],
])('%s refers to %j', (html, refs) => {
  expect(findLocalSiblingRefs(html, 'index.html')).toEqual(refs);
});

test('opening the comments is reported once, for the controls of the toolbar alone', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The 503 answer brings about the warning, which the test waits for as the sign that the request
  // is over.
  const send = vi.fn(async (..._request: Parameters<typeof fetch>) => new Response('', { status: 503 }));
  vi.stubGlobal('fetch', send);
  // `toString` exists on every plain object, so it shows that inherited names are not taken for
  // controls. Of these four and the empty page id below, only `commentButton` with `p 1` sends a
  // request.
  for (const control of ['commentButton', 'toString', 'other', 7]) reportToolbarCommentsOpen('p 1', control);
  reportToolbarCommentsOpen('', 'commentButton');
  await vi.waitFor(() => expect(warn).toHaveBeenCalled());
  expect(send.mock.calls.map(([address]) => address)).toEqual(['/api/v1/pages/p%201/comments/opens']);
  expect(warn.mock.lastCall?.slice(1)).toEqual(['[comment-ui] toolbar open not recorded', { status: 503 }]);
  warn.mockRestore();
});
