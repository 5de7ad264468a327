import type { PDFDocumentProxy } from 'pdfjs-dist';
import { expect, test } from 'vitest';
import { type DrawingKey, PageDrawings } from './page-drawings.ts';

/** Pages of 100 by 100, with room for three at scale 1. `drawn` notes each page that the reader drew. */
function open() {
  const drawn: number[] = [];
  const getPage = async (n: number) => ({
    getViewport: ({ scale }: { scale: number }) => ({ width: 100 * scale, height: 100 * scale }),
    render: () => ({ promise: Promise.resolve(drawn.push(n)), cancel() {} }),
    cleanup() {},
  });
  // At ratio 1 a page takes 100 × 100 = 10,000 pixels; the square of the ratio keeps the room at
  // three pages on any screen.
  const drawings = new PageDrawings({ getPage } as unknown as PDFDocumentProxy, 30_000 * devicePixelRatio ** 2);
  const holder = document.createElement('div');
  return { drawn, drawings, holder, draw: (key: DrawingKey, scale = 1) => drawings.draw(key, holder, scale) };
}

test('a page is drawn once, and again only to be sharper', async () => {
  const { drawn, holder, draw } = open();
  await Promise.all([draw('p1'), draw('p1'), draw('p1', 0.5)]);
  expect(drawn).toEqual([1]);
  await draw('p1', 1.5);
  expect([...holder.querySelectorAll('canvas')].map(({ width }) => width)).toEqual([
    Math.floor(150 * devicePixelRatio),
  ]);
});

test('pages that were scrolled past are not drawn, and far ones make room', async () => {
  const { drawn, drawings, holder, draw } = open();
  const passing = draw('p9');
  // Comes while draw still waits for getPage: the entry is gone by then, so nothing is rendered.
  drawings.leave('p9');
  await passing;
  for (const key of ['p1', 'p2', 'p3', 'p4'] as const) {
    await draw(key);
    if (key !== 'p1') drawings.leave(key);
  }
  // The fourth page makes 40,000 pixels. p1 is the oldest but still wanted, so p2 is given up.
  expect(holder.children).toHaveLength(3);
  for (const key of ['p1', 'p3', 'p2'] as const) await draw(key);
  expect(drawn).toEqual([1, 2, 3, 4, 2]);
});
