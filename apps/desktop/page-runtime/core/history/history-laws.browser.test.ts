import { beforeEach, expect, test } from 'vitest';
import { replaceHost } from '../frame/host-link.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { RandomEdits } from './random-edits.ts';
import { watchRemovals } from './removed-place.ts';
import { undoManager } from './undo-history.ts';

/** The seed of a failure, put here alone, plays that run again. */
const SEEDS = Array.from({ length: 200 }, (_, i) => i + 1);

beforeEach(() => {
  replaceHost(() => {});
  watchRemovals();
});

test('each undo gives back the page before the step, each redo the page after it', () => {
  for (const seed of SEEDS) {
    undoManager.undoStack = [];
    undoManager.redoStack = [];
    const random = new RandomEdits(seed);
    random.fillPage();
    /** The page at each height of the undo stack. */
    const pages = [pageNow()];
    const height = () => undoManager.undoStack.length;
    for (let i = 0; i < 25; i++) {
      random.edit();
      pages[height()] = pageNow();
      while (height() && random.below(5) === 0) undoManager.undo();
    }
    const last = height();
    while (height()) {
      undoManager.undo();
      expect(pageNow(), `seed ${seed}, undone: ${about(undoManager.redoStack)}`).toBe(pages[height()]);
    }
    while (height() < last) {
      undoManager.redo();
      expect(pageNow(), `seed ${seed}, redone: ${about(undoManager.undoStack)}`).toBe(pages[height()]);
    }
  }
});

/** The page without editor marks; the order of attributes says nothing. */
function pageNow(): string {
  const page = document.createElement('template');
  page.innerHTML = stripTransientEditorChrome(document.body.innerHTML);
  for (const el of page.content.querySelectorAll('*')) {
    for (const { name, value } of [...el.attributes].sort((a, b) => a.name.localeCompare(b.name))) {
      el.removeAttribute(name);
      el.setAttribute(name, value);
    }
  }
  return page.innerHTML;
}

function about(stack: readonly object[]): string {
  return JSON.stringify(stack.at(-1)).slice(0, 500);
}
