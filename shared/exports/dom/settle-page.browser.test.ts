/*
 * Lays out small pages in a real browser, settles them and checks what is then visible, how large
 * it is and what the report counts. Most tests go through `settle`, which replaces the whole body,
 * so none sees the elements of the one before. The last test waits for `settleMedia` instead,
 * since a film's picture takes time.
 */
import { expect, onTestFinished, test } from 'vitest';
import { isRed, redFilm } from '../../page/dom/test-film.ts';
import { settleForPrintInPage, settleMedia } from './settle-page.ts';

const settle = (html: string) => {
  document.body.innerHTML = `<main style="width:600px">${html}</main>`;
  return settleForPrintInPage({
    expandSelector: 'details:not([open]), [aria-expanded="false"][aria-controls]',
    tabPanelSelector: '[role="tabpanel"]',
    stripSelector: '[data-lx-skip]',
    unpin: true,
  });
};
/**
 * Opacity 0 and `visibility: hidden` count as not shown, besides `display: none`. The element must
 * exist: a stripped one would throw here.
 */
const isShown = (id: string) =>
  document.getElementById(id)!.checkVisibility({ opacityProperty: true, visibilityProperty: true });

/**
 * Four cards of 250 pixels that may not shrink need 1000, and `main` has 600, so they fit only if
 * the row wraps.
 */
const CARDS = '<i style="flex:0 0 250px;height:50px">card</i>'.repeat(4);

test('what is kept folded, scrolled away or faded out is shown; what is hidden for a reason stays so', () => {
  const report = settle(`
    <button aria-expanded="false" aria-controls="folded">More</button><div id="folded" hidden>More</div>
    <div role="tabpanel" id="tab" style="display:none">Second tab</div>
    <div id="late" class="fade-in" style="opacity:0">Late</div>
 <div style="position:relative;height:50px"><b class="fade" style="position:absolute">First</b>
      <b class="fade" id="next" style="position:absolute;opacity:0">Next</b></div><i class="tooltip fade" id="tip" style="opacity:0">Tip</i>
    <p id="answer" style="visibility:hidden">Answer</p><p id="filtered" hidden>Row</p><p data-lx-skip>Skipped</p>
    <div id="log" style="height:20px;overflow:auto">one<br>two<br>three</div>`);
  // The two expanded are the button's content and the tab panel. Only `late` is forced: `next`
  // lies over a picture that is shown, and `tip` is named a tooltip.
  expect(report).toMatchObject({ stripped: 1, expanded: 2, unclipped: 1, forced: 1 });
  expect(['folded', 'tab', 'late', 'next', 'tip', 'answer', 'filtered'].filter(isShown)).toEqual([
    'folded',
    'tab',
    'late',
  ]);
  expect(document.getElementById('log')!.clientHeight).toBeGreaterThan(40);
});

test('a page that scrolls in a frame as high as the window is shown whole', () => {
  settle(`<div id="frame" style="display:flex;height:100px;overflow:hidden">
    <div style="overflow:auto"><p style="height:900px">Long</p></div></div>`);
  // Opening the inner scroller alone is not enough: the frame around it would still cut it off at
  // 100 pixels.
  expect(document.getElementById('frame')!.offsetHeight).toBeGreaterThan(900);
});

test('a row that is scrolled sideways ends within the page', () => {
  settle(`<div style="display:flex;overflow-x:auto">${CARDS}</div><pre style="overflow:auto">${'word '.repeat(200)}</pre>
    <div style="overflow:auto"><table><tr>${'<td>column_of_a_table</td>'.repeat(12)}</table></div>`);
  // The cards and the code wrap, while the table is zoomed. 620 is the width of `main` with a
  // little room for where it begins.
  for (const part of document.querySelectorAll('i, pre, table'))
    expect(part.getBoundingClientRect().right).toBeLessThan(620);
});

test('an address that is longer than a line goes on in the next one', () => {
  settle(`<p id="long">https://example.org/${'harbour-'.repeat(40)}</p>`);
  const long = document.getElementById('long')!;
  // Equal widths mean that nothing sticks out sideways.
  expect(long.scrollWidth).toBe(long.clientWidth);
});

test('a bar goes back to its place, and a round button goes away', () => {
  const report = settle(`<nav id="bar" style="position:fixed;bottom:0">Home</nav>
    <button id="up" style="position:fixed;right:0;width:40px">↑</button><a id="chat" style="position:fixed;right:0;width:40px;height:40px"></a>`);
  // Each pinned element counts, whether it is put back into the flow or hidden.
  expect(report.unpinned).toBe(3);
  expect(getComputedStyle(document.getElementById('bar')!).position).toBe('relative');
  // `chat` has neither words nor a picture, so it gets `display: none`.
  expect(['bar', 'chat'].filter(isShown)).toEqual(['bar']);
});

test('a form whose fields are called like parts of every element is settled as others are', () => {
  settle(
    `<form class="fade-in" style="opacity:0" id="order"><input name="style"><input id="children">Words</form>`,
  );
  // With the field still in the form, `form.style` would be the input, and the opacity could not
  // be set through it.
  expect(isShown('order')).toBe(true);
});

test('a film without a poster is printed with its first picture', async () => {
  const src = await redFilm();
  // Registered before anything can fail, so the address is released either way.
  onTestFinished(() => URL.revokeObjectURL(src));
  document.body.innerHTML = `<video src="${src}"></video>`;
  await settleMedia();
  expect(await isRed(document.querySelector('video')!.poster)).toBe(true);
});
