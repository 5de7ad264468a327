/*
 * Exercises the live preview in a real browser, since scrolling, element sizes and frames need
 * true layout. The first tests morph parsed documents that are not on screen; later ones use the
 * test page's own body, a bare iframe or the whole React component. Smooth movement and scheduled
 * paints finish at no fixed moment, so those tests poll for a result, or wait a short while to
 * show that nothing happens.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { newestPaintedBlock, observeChanges } from './changed-blocks.ts';
import { followScrollTarget, followView } from './follow-view.ts';
import { keySharedBlocks, morphStreamFrame, parseStreamFrame } from './frame-morph.ts';
import { watchMediaRetry } from './media-retry.ts';
import { schedulePaints } from './paint-schedule.ts';
import { applySkeleton, clearSkeleton, revealUnits } from './skeleton.ts';
import { StreamingPageFrame } from './streaming-page-frame.tsx';

// Without real timers again, the `setTimeout` waits in later tests would never end. Only the body
// is emptied, so whatever a test leaves in the head it has to remove itself.
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

const newPage = (html: string) => parseStreamFrame(html);

/**
 * Shared blocks are keyed before the morph, as the viewer does for a text that does not simply
 * continue the last one. The result lists the elements that the morph has added.
 */
function becomes(live: Document, html: string): Element[] {
  const next = newPage(html);
  keySharedBlocks(live, next);
  return morphStreamFrame(live, next);
}

test('what is on the page stays the same elements while the page grows', () => {
  const live = newPage('<html lang="en"><head><style>p { col</style></head><section><p>One</p></section><p>Tw');
  const [section, last] = live.body.children;
  // The heading goes in before the section, so matching by position alone would pair the wrong
  // elements. The section and the half-written paragraph must stay the same objects, or they would
  // flicker and fade in again.
  const added = becomes(
    live,
    '<style>p { color: red }</style><h1>New</h1><section><p>One</p></section><p>Two</p><ul>',
  );
  expect([...live.body.children].map((el) => el.localName)).toEqual(['h1', 'section', 'p', 'ul']);
  expect(live.body.children[1]).toBe(section);
  expect(live.body.children[2]).toBe(last);
  expect(last?.textContent).toBe('Two');
  expect(added.map((el) => el.localName)).toEqual(['h1', 'ul']);
  expect([...live.querySelectorAll('style')].map((el) => el.textContent)).toEqual(['p { color: red }']);
  // A version without an html tag keeps the attributes of the root, while one that brings its own
  // tag replaces them: `lang` goes and `class` comes.
  expect(live.documentElement.lang).toBe('en');
  becomes(live, '<html class="dark"><p>Two</p>');
  expect(live.documentElement.cloneNode(false)).toHaveProperty('outerHTML', '<html class="dark"></html>');
});

// Cutting every 7 characters also splits tags and leaves cells and list items open. The three
// equal cards test that twins are not mixed up. A fresh parse of the same text is the measure,
// once the `lx-kept-` ids are taken out.
test('every version of a page arrives as it was written', () => {
  const card = '<section class="card"><h2>A</h2><p>Same</p></section>';
  const text = `<main>${card}${card}<table><tr><td>1<td>2</table><ul><li>x<li>y</ul>${card}</main><footer>End</footer>`;
  const live = newPage('');
  for (let length = 0; length <= text.length; length += 7) {
    becomes(live, text.slice(0, length));
    const shown = live.body.innerHTML.replace(/ id="lx-kept-[^"]+"/g, '');
    expect(shown).toBe(newPage(text.slice(0, length)).body.innerHTML);
  }
});

// Null leaves the view where it is. Each target here is the block's top minus 250, but not below
// 0: 900 gives 650, 361 gives 111, and -200 would give -450 and so becomes 0.
test.each([
  ['a block in the middle', { top: 300, bottom: 500 }, null],
  ['a block under the edge', { top: 900, bottom: 1000 }, 650],
  ['a tall block that has just begun', { top: 360, bottom: 1500 }, null],
  ['a tall block that begins too low', { top: 361, bottom: 1500 }, 111],
  ['a block above the view', { top: -200, bottom: -100 }, 0],
])('the view follows %s', (_, box, target) => {
  expect(followScrollTarget(1000, box, 100)).toBe(target);
});

test('the newest block is the last change that can be seen', () => {
  document.body.innerHTML =
    '<div style="height:40px"><p style="margin:0;height:10px;font-size:8px;line-height:8px"><b></b></p></div><i></i>';
  const changes = observeChanges(document);
  const [b, i] = [document.querySelector('b'), document.querySelector('i')];
  // The line break added to the body and the `title` attribute must not be reported. The empty
  // `<i>` changed last but takes up no room, so the answer comes from `<b>`, and is its 40px
  // ancestor, not the 10px paragraph.
  b?.append('1');
  document.body.append('\n');
  i?.setAttribute('class', 'a');
  i?.setAttribute('title', 'not watched');
  const changed = changes.takeChanged();
  changes.disconnect();
  expect(changed).toEqual([b, i]);
  expect(newestPaintedBlock(changed)?.localName).toBe('div');
});

test('a skeleton hides the content, and leaves nothing behind', () => {
  const html = '<div><svg></svg></div><p>Text <b> </b></p><script>1</script><img>';
  const page = newPage(html);
  applySkeleton(page);
  const marks = [...page.querySelectorAll('[data-lx-skeleton]')].map((el) => [
    el.localName,
    el.getAttribute('data-lx-skeleton'),
  ]);
  // The div turns grey on behalf of its picture, but the body never does for the `<img>` right
  // inside it. `<b>` holds only a space and gets no bar.
  expect(marks).toEqual([
    ['div', 'media-box'],
    ['svg', 'media'],
    ['p', 'text'],
    ['img', 'media'],
  ]);
  clearSkeleton(page);
  expect(page.body.innerHTML).toBe(html);
  // Level by level, the three children of the body come before the svg and `<b>` inside them; the
  // script is left out.
  expect(revealUnits(page).map((el) => el.localName)).toEqual(['div', 'p', 'img', 'svg', 'b']);
});

test('pictures of the app are tried again as often as there are delays', () => {
  vi.useFakeTimers();
  const page = document.implementation.createHTMLDocument();
  page.body.innerHTML = '<img src="/api/v1/media/raw/a.png?v=1"><img src="https://elsewhere.example/b.png">';
  page.head.innerHTML = `<base href="${location.origin}">`;
  const stop = watchMediaRetry(page, [10, 20]);
  const [own, foreign] = page.querySelectorAll('img');
  // A document made this way loads no pictures, so the errors are sent by hand. Two delays allow
  // two retries, hence the third error leaves the address at `lx_retry=2`; the existing `v=1`
  // stays in front.
  const seen = [1, 2, 3].map(() => {
    own?.dispatchEvent(new Event('error'));
    foreign?.dispatchEvent(new Event('error'));
    vi.runAllTimers();
    return own?.getAttribute('src');
  });
  stop();
  expect(seen.map((address) => address?.split('?')[1])).toEqual([
    'v=1&lx_retry=1',
    'v=1&lx_retry=2',
    'v=1&lx_retry=2',
  ]);
  expect(foreign?.getAttribute('src')).toBe('https://elsewhere.example/b.png');
});

test('texts that arrive together are painted once, and a paint that fails is tried again with the newest', async () => {
  const painted: string[] = [];
  let isReady = false;
  const onFirstPaint = vi.fn();
  const paints = schedulePaints((text) => {
    if (isReady) painted.push(text);
    return isReady;
  }, onFirstPaint);
  for (const text of ['a', 'ab']) paints.take(text);
  // Gives a paint time to be tried and refused. Neither "a" nor "ab" may turn up later, because
  // "abc" has replaced them by the time painting works.
  await new Promise((resolve) => setTimeout(resolve, 50));
  paints.take('abc');
  isReady = true;
  await expect.poll(() => painted).toEqual(['abc']);
  paints.take('abc');
  paints.take('abcd');
  await expect.poll(() => painted).toEqual(['abc', 'abcd']);
  paints.stop();
  expect(onFirstPaint).toHaveBeenCalledTimes(1);
});

test('a deck is moved to the slide that is written until the reader takes over', async () => {
  const slides = '<section data-lumivex-slide style="height:300px"></section>'.repeat(5);
  document.body.innerHTML = `<p>Above</p><div data-lumivex-presentation style="height:400px;overflow:auto">${slides}</div>`;
  const deck = document.querySelector('div') as HTMLElement;
  const follower = followView(window, true, false);
  follower.follow(deck.children[3] as Element);
  // The fourth slide begins at 3 × 300 = 900px, so a scroll position of 848 or more leaves its
  // start at most 52px below the deck's upper edge.
  await expect.poll(() => Math.round(deck.scrollTop)).toBeGreaterThanOrEqual(848);
  window.dispatchEvent(new KeyboardEvent('keydown'));
  expect(follower.following).toBe(false);
  // After the key press this call must do nothing; otherwise the deck would glide back towards 0
  // during the wait.
  follower.follow(deck.children[0] as Element);
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(deck.scrollTop).toBeGreaterThanOrEqual(848);
  follower.stop();
  document.getElementById('lx-gliding-decks')?.remove();
});

/**
 * Each paragraph takes 90 + 10 = 100px, which makes the scroll positions below easy to work out.
 */
const paragraphs = (count: number) =>
  `<style>p{height:90px;margin:0 0 10px}</style>${Array.from({ length: count }, (_, i) => `<p>${i}</p>`).join('')}`;

test('the view follows the page that is written until the reader scrolls, and again from its end', async () => {
  const onFirstPaint = vi.fn();
  // The link closes every version, so a longer page never starts with the text of the shorter one,
  // and the viewer has to match its blocks by key.
  const at = (count: number) => (
    <div style={{ height: 400 }}>
      <StreamingPageFrame
        title="Page"
        html={count ? `${paragraphs(count)}<a href="/away" onclick="parent.ran = true">Away</a>` : ''}
        onFirstPaint={onFirstPaint}
      />
    </div>
  );
  const screen = await render(at(0));
  const frame = screen.getByTitle('Page').element() as HTMLIFrameElement;
  const view = () => frame.contentWindow as Window;
  const shows = (count: number) =>
    expect.poll(() => frame.contentDocument?.querySelectorAll('p').length).toBe(count);
  // The first version is shown from its top without being followed, so a short page has to come
  // before the one that makes the view move.
  await screen.rerender(at(3));
  await shows(3);
  const first = frame.contentDocument?.querySelector('p');
  await screen.rerender(at(12));
  await expect.poll(() => view().scrollY).toBeGreaterThan(700);
  expect(frame.contentDocument?.querySelector('p')).toBe(first);

  // A wheel event alone hands the view to the reader. The 450ms below give an unwanted scroll time
  // to show.
  view().dispatchEvent(new WheelEvent('wheel'));
  const held = view().scrollY;
  await screen.rerender(at(30));
  await shows(30);
  await new Promise((resolve) => setTimeout(resolve, 450));
  expect(view().scrollY).toBe(held);

  // The browser limits this to the end of the page, where following starts again. With 40
  // paragraphs and a height of 400, that end lies at about 3600.
  view().scrollTo(0, 1e6);
  await new Promise((resolve) => view().addEventListener('scroll', resolve, { once: true }));
  await screen.rerender(at(40));
  await expect.poll(() => view().scrollY).toBeGreaterThan(3400);

  frame.contentDocument?.querySelector('a')?.click();
  expect(frame.contentDocument?.URL).toBe('about:srcdoc');
  expect(window).not.toHaveProperty('ran');
  expect(onFirstPaint).toHaveBeenCalledTimes(1);
});

test('a table that has no rows yet does not throw the view back to the top of its section', async () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const [view, doc] = [frame.contentWindow!, frame.contentDocument!];
  doc.body.innerHTML = `<section>${paragraphs(12)}<table></table></section>`;
  view.scrollTo(0, 600);
  const follower = followView(view, true, true);
  // The empty table has no height, so a larger block stands in for it. The section begins far
  // above the view at 600, and following its top would lose the reader's place.
  follower.follow(newestPaintedBlock([doc.querySelector('table')!])!);
  follower.stop();
  expect(view.scrollY).toBe(600);
});
