// What is left of somebody's markup before it may stand in the app's own page.
import { expect, test } from 'vitest';
import { inertTemplate } from '#shared/page/dom/inert-markup.ts';
import { drawnCopy } from './drawn-copy.ts';

// Each row holds markup and what must be left of its first element. A forbidden child is dropped
// and the rest stays; null means that the element itself is forbidden, whatever marker attribute
// it carries. Browsers ignore the leading space and the tab in the script link, so it has to be
// recognised in spite of them. The SVG "set" goes because it could give the link a new target
// later.
test.each([
  // What people see stays.
  [
    '<section class="dark" id="title" style="color: red" data-lumivex-slide="">One <b>two</b></section>',
    'the same',
  ],
  ['<p>a &lt;b&gt; c<img src="a.png" srcset="data:image/png;base64,x 1x"></p>', 'the same'],
  ['<div><x-card class="a">words</x-card><video poster="data:,x" muted=""></video></div>', 'the same'],
  [
    '<svg viewBox="0 0 9 9"><defs><path id="p" d="M0 0h9"></path></defs><use href="#p"></use><foreignObject><p>in it</p></foreignObject></svg>',
    'the same',
  ],
  [
    '<math><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math>',
    'the same',
  ],
  // What runs, loads a page or leads to a script doesn't.
  ['<p onclick="x()"><script>x()</script><img src="a.png" onerror="x()"></p>', '<p><img src="a.png"></p>'],
  [
    '<p><a href=" java\tscript:x()">l</a><a href="https://a.test/">m</a></p>',
    '<p><a>l</a><a href="https://a.test/">m</a></p>',
  ],
  ['<p><iframe srcdoc="x"></iframe><object data="x"></object><embed src="x"></p>', '<p></p>'],
  [
    '<svg><a href="#"><set attributeName="href" to="javascript:x()"></set></a><script>x()</script></svg>',
    '<svg><a href="#"></a></svg>',
  ],
  [
    '<div><link rel="stylesheet" href="x"><meta http-equiv="refresh" content="0"><base href="x"></div>',
    '<div></div>',
  ],
  ['<iframe data-lumivex-slide="" src="javascript:x()"></iframe>', null],
  ['<object data-lumivex-slide="" data="x"><p>instead</p></object>', null],
  ['<script data-lx-visual="" src="data:,x()"></script>', null],
])('%s', (html, drawn) => {
  const copy = drawnCopy(inertTemplate(html).content.firstElementChild!);
  // Compares the whole text, so a lost attribute or a changed escape fails as well.
  expect(copy?.outerHTML ?? null).toBe(drawn === 'the same' ? html : drawn);
  // A document without a window runs no scripts, so the copy must still belong to one. Where
  // nothing was copied, this holds trivially.
  expect(copy?.ownerDocument.defaultView ?? null).toBeNull();
});
