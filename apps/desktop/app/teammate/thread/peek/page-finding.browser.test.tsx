/*
 * Takes a small PDF made in memory all the way from its bytes to a marked box: it is opened, its
 * text is read as a layer, a word is searched in the folded text, and the range found is turned
 * into a place on the page. The text is also compared with what pdftotext reads, where that is
 * installed.
 */
import { expect, onTestFinished, test } from 'vitest';
import { commands } from 'vitest/browser';
import { closePdf, openPdf } from '../../pdf/open-pdf.ts';
import { fold } from './find-fold.ts';
import { findIn } from './find-in.ts';
import { boxesOf } from './hit-boxes.ts';
import { testPdf } from './test-pdf.ts';
import { readLayer } from './text-layer.ts';

const LEASE = [
  ['Lease of Harbour Street 7', 'The rent is 900 euros a month, to be'],
  ['paid on the first of each month.'],
];

test('the words of a PDF are read as another program reads them, and found where they stand', async ({
  skip,
}) => {
  const bytes = testPdf(LEASE);
  const pdf = await openPdf(bytes);
  onTestFinished(() => closePdf(pdf));
  const layer = (await readLayer(pdf, () => true))!;
  expect(layer.text).toBe(LEASE.map((lines) => `${lines.join('\n')}\n\n`).join(''));
  const [rent] = findIn(fold(layer.text), 'RENT').ranges;
  const { page, boxes } = boxesOf(layer, ...rent!);
  // Boxes are shares of the page, so they are multiplied by its 612 by 792 points. A box reaches
  // one letter height above the baseline and 0.2 below: letters of 14 points give 16.8, rounded to
  // 17, and a top at 96 - 14 = 82.
  const [{ x, y, w, h }] = boxes as [(typeof boxes)[0]];
  // "The " is 27 points wide in Helvetica, "rent" 24, and the line stands 96 points from the top.
  expect([page, x * 612, y * 792, w * 612, h * 792].map(Math.round)).toEqual([1, 100, 82, 24, 17]);
  expect(await readLayer(pdf, () => false)).toBeNull();
  const words = await commands.pdfWords(btoa(String.fromCharCode(...bytes)));
  if (words === null) skip('pdftotext is not installed');
  expect(layer.text.trim().split(/\s+/)).toEqual(words!.split(/\s+/));
});
