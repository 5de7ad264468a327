import { expect, test, vi } from 'vitest';
import { cleanEditorChromeFrom, stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { openFrame } from '../test-frame.ts';
import { installEventAttributeStrip, stripOnAttrsFrom } from './event-attributes.ts';
import { __pinHoverFor, installHoverRules, rewriteHover } from './hover-rules.ts';
import { __lxInsideClickable, findInteractiveElement, pictureTakesClickFrom } from './interactive-elements.ts';
import { callersIn, installPageListenerWatch } from './page-listeners.ts';
import { attachImgFallback, installPictureFallback } from './picture-fallback.ts';

// The wrappers of `addEventListener` and `insertRule` catch only calls made after them, so they
// have to be in place before a test puts up its page.
installPageListenerWatch();
installEventAttributeStrip();
installPictureFallback();
installHoverRules();

/**
 * Mutation observers report in a microtask, so they have had their turn when this timer fires.
 */
const settled = () => new Promise((done) => setTimeout(done, 30));

test('event attributes go, controls go on working, and what leaves the frame has them all', async () => {
  const { at } = openFrame('');
  const authored = '<p onmouseover="x()" onclick="y()">a</p>';
  document.body.innerHTML = `<div>${authored}</div><b data-veskarune-overlay="x" onmouseover="z()"></b>`;
  await settled();
  expect(at('p').getAttributeNames()).not.toContain('onmouseover');
  expect(at('p').onmouseover).toBeNull();
  // `onclick` has to stay readable on the element: `findInteractiveElement` goes by it.
  expect(at('p').getAttribute('onclick')).toBe('y()');
  expect(at('b').hasAttribute('onmouseover')).toBe(true);
  at('p').setAttribute('onwheel', 'w()');
  await settled();
  expect(at('p').hasAttribute('onwheel')).toBe(false);
  const left = stripTransientEditorChrome(at('p').outerHTML);
  for (const handler of ['onmouseover="x()"', 'onclick="y()"', 'onwheel="w()"'])
    expect(left).toContain(handler);
  // The paragraph still has its `onclick` and the overlay its `onmouseover`; neither counts as
  // something left to strip.
  expect(stripOnAttrsFrom(document)).toBe(0);
});

test('a picture that fails shows its description in its own size, and keeps its own address', async () => {
  const { at } = openFrame(
    '<img src="/no-such.jpg" alt="The <old> press" width="50"><img id="b" src="/no-such-2.jpg" width="320" height="180">',
  );
  await vi.waitFor(() => expect(document.querySelectorAll('img[data-veskarune-img-fallback]')).toHaveLength(2));
  const drawn = decodeURIComponent(at('img').getAttribute('src')!);
  // The width attribute, 50, is below the least of 100, so 800 is taken. There is no height
  // attribute, and the height shown is below 60, which gives 500.
  expect(drawn).toContain('width="800" height="500"');
  expect(drawn).toContain('The &#60;old&#62; press');
  expect(decodeURIComponent(at('#b').getAttribute('src')!)).toContain('width="320" height="180"');
  expect(stripTransientEditorChrome(at('img').outerHTML)).toBe(
    '<img src="/no-such.jpg" alt="The &lt;old&gt; press" width="50">',
  );

  at('img').setAttribute('src', '/another.jpg');
  await vi.waitFor(() => expect(at('img').getAttribute('data-lxp-authored-src')).toBe('/another.jpg'));
});

test('a picture that had failed before it was watched gets its stand-in at once', async () => {
  const img = new Image();
  img.src = '/no-such-3.jpg';
  await new Promise((failed) => img.addEventListener('error', failed));
  // The picture is not in the document and its `error` event is over, so only the check of
  // `complete` and `naturalWidth` can find the failure.
  attachImgFallback(img);
  expect(img.hasAttribute('data-veskarune-img-fallback')).toBe(true);
});

// The last row holds what may not follow `:hover` for it to be replaced: a hyphen, a letter or an
// underscore.
test.each([
  ['a:hover', 'a[data-lxp-hover]'],
  ['a:hover>b, i:hover b', 'a[data-lxp-hover]>b, i[data-lxp-hover] b'],
  ['a:hover-card, a:hovered, a:hover_x', 'a:hover-card, a:hovered, a:hover_x'],
])('%s is rewritten to %s', (selector, rewritten) => {
  expect(rewriteHover(selector)).toBe(rewritten);
});

test('hover styles follow the pinned element, in media rules, nested rules and rules that a script inserts', async () => {
  const { at } = openFrame(
    '<style>@media all { p:hover { color: rgb(1, 2, 3); } } p { &:hover { top: 4px; } b { left: 5px; } }</style><p>a <b>b</b></p><i>c</i>',
  );
  await settled();
  // This sheet is already marked as done and no later pass opens it again, so the wrapped
  // `insertRule` has to rewrite the rule itself.
  at<HTMLStyleElement>('style').sheet!.insertRule('p:hover { right: 6px; }');
  const look = () => {
    // The paragraph is not positioned, so `top` and `right` read as the rules give them, or
    // `auto`.
    const { color, top, right } = getComputedStyle(at('p'));
    return [color, top, right];
  };
  expect(look()).not.toContain('rgb(1, 2, 3)');
  // Only `b` is pinned, but its ancestors get the attribute too, which is why the rules for `p`
  // apply.
  __pinHoverFor(at('b'));
  expect(look()).toEqual(['rgb(1, 2, 3)', '4px', '6px']);
  expect(getComputedStyle(at('b')).left).toBe('5px');
  __pinHoverFor(at('i'));
  expect(look()[1]).toBe('auto');
  __pinHoverFor(null);
  expect(document.querySelector('[data-lxp-hover]')).toBeNull();
});

// The `^` marks where the search starts. A disabled button is passed over and the search goes on
// above it; a label counts only with a control; an element being edited is not there to be used.
test.each([
  ['<a href="x"><b>^</b></a>', 'a'],
  ['<div onclick="x()"><button disabled><b>^</b></button></div>', 'div'],
  ['<label>^</label>', null],
  ['<label><input><b>^</b></label>', 'label'],
  ['<label for="f">^</label><input id="f">', 'label'],
  ['<my-card><b>^</b></my-card>', 'my-card'],
  ['<div role="TAB">^</div>', 'div'],
  ['<div contenteditable="">^</div>', 'div'],
  ['<div contenteditable="true" class="editing-active">^</div>', null],
  ['<div class="veskarune-interactive">^</div>', 'div'],
  ['<p>^</p>', null],
  ['<button data-veskarune-overlay="x">^</button>', null],
])('what is there to be used in %s: %s', (page, tag) => {
  openFrame(page);
  const el = [...document.body.querySelectorAll('*')].find((e) => e.firstChild?.nodeValue === '^')!;
  expect(findInteractiveElement(el)?.localName ?? null).toBe(tag);
});

test('a click listener of the page makes an element clickable, for what lies a few levels below it', () => {
  const { at } = openFrame('<main><section><p><b><i><u><s>x</s></u></i></b></p></section></main>');
  expect(findInteractiveElement(at('s'))).toBeNull();
  at('p').addEventListener('click', () => {});
  at('main').addEventListener('click', () => {});
  // Counted from `s` at 0, `p` is at level 4, the last at which a page listener counts. `main`
  // would be at 6, but is only one above `section`.
  expect(findInteractiveElement(at('s'))).toBe(at('p'));
  expect(findInteractiveElement(at('section'))).toBe(at('main'));
});

test("the runtime's own listeners are told by the script that adds them", () => {
  const stack = [
    'Error',
    '    at note (https://x/static/iframe-preload.js:1:10)',
    '    at HTMLElement.addEventListener (https://x/static/iframe-preload.js:1:20)',
    '    at page (https://x/page.js:3:1)',
  ].join('\n');
  // The wrapper's own frames name the runtime script as well. Were they kept, every listener would
  // pass for the runtime's.
  expect(callersIn(stack)).toEqual(['    at page (https://x/page.js:3:1)']);
  // With no registration line to go by, the two innermost frames are dropped, and the `Error`
  // heading if there is one.
  expect(callersIn('Error\n1\n2\n3')).toEqual(['3']);
  expect(callersIn('1\n2\n3')).toEqual(['3']);
});

test('a large picture in a clickable card is selected; a small one, or one in a link, is not', () => {
  const { at } = openFrame(
    `<div><img id="big" width="60" height="60"><img id="small" width="40" height="40"></div>
     <a href="x"><span><img id="linked" width="60" height="60"></span></a>`,
  );
  expect(pictureTakesClickFrom(at('#big'), at('div'))).toBe(true);
  expect(pictureTakesClickFrom(at('#small'), at('div'))).toBe(false);
  // The size would do, but the wrapper lies in a link, and that is asked first.
  expect(pictureTakesClickFrom(at('#linked'), at('span'))).toBe(false);
});

test('whether something lies in something clickable is asked up to the object it belongs to', () => {
  const { at } = openFrame(
    '<div style="cursor: pointer"><p>a</p><figure data-lx-object><b>x</b></figure></div>',
  );
  expect(__lxInsideClickable(at('p'))).toBe(true);
  expect(__lxInsideClickable(at('b'))).toBe(true);
  at('figure').style.cursor = 'default';
  // `b` now inherits `default`, and the climb ends at the figure before it reaches the `div` with
  // the pointer. Asked about the figure itself, it ends at once.
  expect(__lxInsideClickable(at('b'))).toBe(false);
  expect(__lxInsideClickable(at('figure'))).toBe(false);
});

test('cleaning one element in place gives its handlers back too', () => {
  const { at } = openFrame('<p onmouseover="x()">a</p>');
  // Called directly and read without a wait, so that no observer runs between stripping, cleaning
  // and the comparison.
  stripOnAttrsFrom(at('p'));
  cleanEditorChromeFrom(at('p'));
  expect(at('p').outerHTML).toBe('<p onmouseover="x()">a</p>');
});
