import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../toolbar/dispatcher.ts';
import { paintFormat } from '../toolbar/formatting-report.ts';
import { openPage, type WrittenPage } from '../written-page.ts';

const paint = (value: string) => applyToolbarAction({ command: 'docPaintFormat', value });

/** Selects the words of an element and lets the pointer go there. */
async function select(page: WrittenPage, selector: string): Promise<void> {
  const el = page.tab.querySelector(selector)!;
  getSelection()!.selectAllChildren(el);
  await release(el);
}

async function release(el: Element): Promise<void> {
  el.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, button: 0 }));
  await new Promise((done) => setTimeout(done));
}

test('the look at the caret lands on the next words, once, and one undo takes it back', async () => {
  const page = openPage(
    `<p style="text-align: center; margin-top: 4pt"><b>o^ne</b></p><p id="b" style="line-height: 3">two <i>three</i></p><p id="c">five</p>`,
  );
  paint('once');
  await select(page, '#b');
  expect(page.shown().replaceAll('^', '')).toContain(
    '<p id="b" style="text-align: center; margin-top: 4pt;"><strong>two three</strong></p>',
  );
  expect(paintFormat.mode).toBe('off');
  expect(document.documentElement.hasAttribute('data-lx-painting')).toBe(false);
  expect(undoManager.undoStack).toHaveLength(1);
  performUndo();
  expect(page.shown()).toContain('line-height: 3');
  await select(page, '#c');
  expect(page.shown()).toContain('<p id="c">^five^</p>');
});

test('it goes on until Escape; a press paints one word, and one between words none', async () => {
  const page = openPage(
    `<p><span style="color: rgb(204, 0, 0); font-size: 20pt; background: rgb(255, 238, 0)"><sup>o^ne</sup></span></p><p id="b">two three</p>`,
  );
  paint('keep');
  const text = page.tab.querySelector('#b')!.firstChild!;
  getSelection()!.collapse(text, 3);
  await release(page.tab);
  expect(undoManager.undoStack).toHaveLength(0);
  getSelection()!.collapse(text, 6);
  await release(page.tab);
  const word = [...page.tab.querySelectorAll('#b *')].at(-1)!;
  const { color, fontSize } = getComputedStyle(word);
  expect([word.textContent, color, fontSize]).toEqual(['three', 'rgb(204, 0, 0)', '22px']);
  expect(page.tab.querySelector('#b sup')!.textContent).toBe('three');
  expect(page.tab.querySelector('#b')!.firstChild!.textContent).toBe('two ');
  expect(paintFormat.mode).toBe('keep');
  await userEvent.keyboard('{Escape}');
  expect(paintFormat.mode).toBe('off');
});
