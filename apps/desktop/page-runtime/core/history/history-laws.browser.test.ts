/*
 * Plays random edits, 200 seeds of 25 steps in each test, and checks two properties of the undo
 * history. The first test keeps the page at each height of the undo stack, then goes down the
 * stack and up again, comparing at each height. The second sends what the frame posts into a
 * separate document and compares it with the live page after each step. Both work on the one
 * undoManager and the live document, so each seed starts by emptying the stacks and calling
 * fillPage.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import type { EditOp } from '#shared/page/edit-operation.ts';
import { FrameDocSeq } from '../../../app/editor/frame/document-sequence.ts';
import { landContentReport, landOperation } from '../../../app/page-copy/land-frame-report.ts';
import { construct } from '../../../app/page-copy/source-document.ts';
import { sendContentChanged } from '../frame/content-report.ts';
import { replaceHost } from '../frame/host-link.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { watchRemovals } from './removed-place.ts';
import { RandomEdits } from './test-edits.ts';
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
      // An edit after undos overwrites the page of the step it replaces. Back from height 3 to 1,
      // the next recorded edit writes pages[2]; the old pages[3] is not read unless the stack
      // grows to 3 again, which overwrites it first.
      pages[height()] = pageNow();
      while (height() && random.below(5) === 0) undoManager.undo();
    }
    const last = height();
    while (height()) {
      undoManager.undo();
      // The height has already dropped by one here, so this is the page before the undone step,
      // which now lies on top of the redo stack.
      expect(pageNow(), `seed ${seed}, undone: ${about(undoManager.redoStack)}`).toBe(pages[height()]);
    }
    // Stops at `last`, since undos that ended the loop of edits may have left further steps to
    // redo.
    while (height() < last) {
      undoManager.redo();
      expect(pageNow(), `seed ${seed}, redone: ${about(undoManager.undoStack)}`).toBe(pages[height()]);
    }
  }
});

test('a copy that applied every posted operation equals the page', () => {
  for (const seed of SEEDS) {
    undoManager.undoStack = [];
    undoManager.redoStack = [];
    const random = new RandomEdits(seed);
    random.fillPage();
    // Taken after the page is filled and before the host listens, so the copy starts level and
    // owes each later change to a post.
    const copy = construct(
      `<!doctype html><html><head><title>a</title></head>${document.body.outerHTML}</html>`,
    );
    const reads = { count: 0 };
    const frame = {
      sequence: new FrameDocSeq(),
      unplaced: new Set<string>(),
      readPage: () => {
        reads.count++;
        sendContentChanged('body');
      },
    };
    replaceHost((channel, [payload]) => {
      if (channel === 'operation') landOperation(copy, payload as EditOp, frame);
      if (channel === 'content-changed') landContentReport(copy, payload as ContentReport, frame);
    });
    for (let i = 0; i < 25; i++) {
      const step = random.pick(['edit', 'edit', 'edit', 'undo', 'redo'] as const);
      if (step === 'edit') random.edit();
      else undoManager[step]();
      const last = about(step === 'undo' ? undoManager.redoStack : undoManager.undoStack);
      // An operation tells where a child stands among elements, not on which side of a line break.
      expect(withoutBlanks(copy.doc.body.innerHTML), `seed ${seed}, ${step}: ${last}`).toBe(
        withoutBlanks(pageNow()),
      );
    }
    // Sending the whole page would level the copy and hide an operation that found no place, so
    // not one such read is allowed.
    expect(reads.count, `seed ${seed}: whole pages sent`).toBe(0);
  }
});

/** The page without editor marks; the order of attributes says nothing. */
function pageNow(): string {
  return canonical(stripTransientEditorChrome(document.body.innerHTML));
}

function canonical(html: string): string {
  const page = document.createElement('template');
  page.innerHTML = html;
  for (const el of page.content.querySelectorAll('*')) {
    // The spread copies the attributes first, because the live list changes while they are taken
    // off and put back in order of name.
    for (const { name, value } of [...el.attributes].sort((a, b) => a.name.localeCompare(b.name))) {
      el.removeAttribute(name);
      el.setAttribute(name, value);
    }
  }
  return page.innerHTML;
}

function withoutBlanks(html: string): string {
  // Drops only whitespace that fills the whole gap between two tags, or between a tag and either
  // end; spaces beside words stay.
  return canonical(html).replace(/(^|>)\s+(?=<|$)/g, '$1');
}

function about(stack: readonly object[]): string {
  // An empty stack gives the text null; without the fallback, stringify would answer undefined and
  // slice would throw.
  return JSON.stringify(stack.at(-1) ?? null).slice(0, 500);
}
