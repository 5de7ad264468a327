// Comments beside a document of pages, in a window that has no room for both.
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { caretRect } from '../editing/caret/caret-clearance.ts';
import { openPage } from '../editing/written-page.ts';
import css from '../page-styles/doc/doc-widget.css?raw';
import { type CommentPanelOptions, createCommentPanel, PANEL_ROOM } from './panel.ts';
import { createThreadStore } from './thread-store.ts';

const styles = new CSSStyleSheet();
beforeEach(async () => {
  await page.viewport(900, 700);
  styles.replaceSync(css.replaceAll(/@import[^;]+;/g, ''));
  document.adoptedStyleSheets.push(styles);
});
afterEach(() => {
  document.adoptedStyleSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== styles);
});

function openComments(): void {
  // Every request fails, so the panel opens without threads. These tests need only the room that
  // it takes.
  const store = createThreadStore(async () => ({ ok: false, status: 0, data: null }));
  const hear = { placeOf: () => 0, onClose() {}, onLeave() {} };
  createCommentPanel({ store, ...hear } as unknown as CommentPanelOptions).setOpen(true);
}

test('paper can be scrolled out from under the comments, and the line that is written comes out by itself', async () => {
  const { tab } = openPage(`<p>${'one two three '.repeat(40)}</p><p>x^</p>`);
  tab.parentElement!.setAttribute('data-lx-doc-mode', 'paged');
  openComments();
  // Where the comments begin, counted from the left of the window: 900 less the panel's room.
  const clear = innerWidth - PANEL_ROOM;
  // These are 84 characters, enough to run on under the comments unless the window scrolls along
  // with the caret.
  await userEvent.keyboard('one two three '.repeat(6));
  expect(scrollX).toBeGreaterThan(0);
  expect(caretRect(getSelection())!.left).toBeLessThanOrEqual(clear);
  // 9999 is more than there is to scroll, so the browser stops at the furthest point.
  scrollTo(9999, 0);
  expect(tab.querySelector('p')!.getBoundingClientRect().right).toBeLessThanOrEqual(clear);
});

test('where a text makes room for the comments, the words of its drawings stay whole', async () => {
  // Wider than the 1000px from which a page moves aside for the list, so here the text gets
  // narrower and is not covered.
  await page.viewport(1040, 700);
  const box = 'position:absolute;display:flex;align-items:center;text-align:center';
  const { tab } = openPage(`<div data-lx-draw style="aspect-ratio:16/7;position:relative">
    <div data-lx-shape style="${box};left:24%;top:38%;width:16%;height:24%">
      <div data-lx-shape-text style="${box};inset:8%;overflow:hidden;font-size:13px">Ben looks at the stall map</div>
    </div></div>`);
  const isWhole = () => {
    // The element cuts off what overflows, so its own box would hide the fault. A range around its
    // contents measures the words themselves.
    const shown = document.createRange();
    shown.selectNodeContents(tab.querySelector('[data-lx-shape-text]')!);
    const [words, shape] = [shown, tab.querySelector('[data-lx-shape]')!].map((each) =>
      each.getBoundingClientRect(),
    );
    return words!.height <= shape!.height && words!.width <= shape!.width;
  };
  // Measured before the panel opens as well, so that a failure below can only come from the room
  // made for it.
  expect(isWhole()).toBe(true);
  openComments();
  expect(isWhole()).toBe(true);
});
