/*
 * Lands a typed edit in a page with a script after the import of a module has failed. The failing
 * load is awaited first, and the edit must still reach the copy.
 */
import { expect, it, vi } from 'vitest';
import { FrameDocSeq } from '../editor/frame/document-sequence.ts';
import { landOperation, loadForDrawn } from './land-frame-report.ts';
import { construct } from './source-document.ts';

vi.mock('#shared/page/dom/carried-operation.ts', () => {
  throw new TypeError('Failed to fetch dynamically imported module');
});

it('keeps what is typed in a page with scripts while the code for them can’t be had', async () => {
  const copy = construct('<p data-lumivex-ele-id="a">First</p><script>draw()</script>');
  const frame = { sequence: new FrameDocSeq(), unplaced: new Set<string>(), readPage: vi.fn() };
  // A rejection here would fail the test, so the failed import has to end inside this call.
  await loadForDrawn(true);
  const [shownBefore, now] = ['First', 'First words'].map((text) => `<p data-lumivex-ele-id="a">${text}</p>`);
  const op = { type: 'textEdit', elementId: 'a', timestamp: 1, newOuterHTML: now!, shownBefore } as const;
  expect(landOperation(copy, op, frame)).toBe(true);
  expect(copy.doc.body.textContent).toContain('First words');
});
