// For tests: what a PDF says, read by programs that aren't ours.

import { spawnSync } from 'node:child_process';
import jsqr from 'jsqr';
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { oneLine } from '#shared/text/one-line.ts';

/** Of the first sheet, in inches. */
export async function paperOf(pdf: Uint8Array): Promise<string> {
  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  const [, , width, height] = (await document.getPage(1)).view;
  return [width!, height!].map((points) => (points / 72).toFixed(1)).join(' × ');
}

/** How many pictures a sheet shows, counted from 1. */
export async function picturesOn(pdf: Uint8Array, sheet: number): Promise<number> {
  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  const { fnArray } = await (await document.getPage(sheet)).getOperatorList();
  return fnArray.filter((operator) => operator === OPS.paintImageXObject).length;
}

/** The words on each sheet of a PDF, in reading order. */
export async function wordsOfSheets(pdf: Uint8Array): Promise<string[]> {
  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  return Promise.all(
    Array.from({ length: document.numPages }, async (_, at) => {
      const { items } = await (await document.getPage(at + 1)).getTextContent();
      return oneLine(items.map((item) => ('str' in item ? item.str : '')).join(' '));
    }),
  );
}

/** How far from the paper's left edge these words begin on the first sheet, in inches. */
export async function leftOf(pdf: Uint8Array, words: string): Promise<number | undefined> {
  return inchesOf(pdf, words, 4);
}

/** The same from its lower edge. */
export async function aboveFoot(pdf: Uint8Array, words: string): Promise<number | undefined> {
  return inchesOf(pdf, words, 5);
}

async function inchesOf(pdf: Uint8Array, words: string, axis: 4 | 5): Promise<number | undefined> {
  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  const { items } = await (await document.getPage(1)).getTextContent();
  const found = items.find((item) => 'str' in item && item.str.startsWith(words));
  return found && 'str' in found ? Math.round((found.transform[axis] / 72) * 100) / 100 : undefined;
}

/** Its `pdftoppm` draws the sheets. Tests that need it are skipped where it isn't installed. */
export const hasPoppler = spawnSync('pdftoppm', ['-v']).status === 0;

/** What the QR code on the last sheet leads to. */
export function codeOnLastSheet(pdf: Uint8Array): string | undefined {
  const pages = /Pages:\s+(\d+)/.exec(spawnSync('pdfinfo', ['-'], { input: pdf }).stdout.toString())![1]!;
  const args = ['-r', '100', '-f', pages, '-singlefile', '-'];
  const ppm = spawnSync('pdftoppm', args, { input: pdf, maxBuffer: 2 ** 28 }).stdout;
  // Its size as text, then three bytes for each pixel.
  const head = /^P6\s+(\d+)\s+(\d+)\s+255\s/.exec(ppm.toString('latin1', 0, 40))!;
  const [width, height] = [Number(head[1]), Number(head[2])];
  const pixels = new Uint8ClampedArray(width * height * 4).fill(255);
  for (let at = 0, from = head[0].length; at < width * height; at++, from += 3)
    pixels.set(ppm.subarray(from, from + 3), at * 4);
  const read = jsqr as unknown as typeof jsqr.default;
  return read(pixels, width, height)?.data;
}
