import { strFromU8, unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { SAMPLE_DOCUMENT } from './sample-document.ts';
import {
  writeEpubFile,
  writeMarkdownFile,
  writeOdtFile,
  writeRtfFile,
  writeTextFile,
  writeWebPageFile,
} from './written-file.ts';

/** From each kind of thing in the document, words that a reader sees once. */
const WORDS = (
  'winter tarred painted hulls crews salt Morning Canvas Left Right Wind Rope Twelve Counted Together below ' +
  'Tugboat Freighter moor Sweep Paint Bollards Anchor Shackle Berth Small Large Skipper Reserve Tenant Signature'
).split(' ');

/** A picture says its `alt`. */
const wordsOfMarkup = (markup: string) =>
  markup
    .replace(/<(style|title)[\s\S]*?<\/\1>/g, '')
    .replace(/ alt="([^"]*)"[^>]*>/g, '> $1 ')
    .replace(/<[^>]*>/g, ' ');
const zipped = (bytes: Uint8Array, path: RegExp) =>
  Object.entries(unzipSync(bytes))
    .filter(([name]) => path.test(name))
    .map(([, file]) => wordsOfMarkup(strFromU8(file)))
    .join(' ');
const plain = (bytes: Uint8Array) => new TextDecoder().decode(bytes);

test.each([
  ['OpenDocument', writeOdtFile, (bytes: Uint8Array) => zipped(bytes, /^content\.xml$/)],
  ['EPUB', writeEpubFile, (bytes: Uint8Array) => zipped(bytes, /chapter/)],
  [
    'Rich Text',
    writeRtfFile,
    (bytes: Uint8Array) =>
      plain(bytes)
        .replace(/ [\da-f]{99,}\}/g, '')
        .replace(/\\[a-z]+-?\d*/g, ' '),
  ],
  ['Markdown', writeMarkdownFile, (bytes: Uint8Array) => plain(bytes).replace(/^\[picture-.*$/gm, '')],
  ['text', writeTextFile, plain],
  ['a web page', writeWebPageFile, (bytes: Uint8Array) => wordsOfMarkup(plain(bytes))],
])('as %s, a document of three tabs says everything once', async (_, write, read) => {
  const { bytes, lostPictures } = await write({ html: SAMPLE_DOCUMENT, filePath: 'ada/Report/index.html' });
  const found = read(bytes).match(/[A-Za-z]+/g)!;
  const counts = WORDS.map((word) => `${word} ${found.filter((one) => one === word).length}`);
  expect(counts).toEqual(WORDS.map((word) => `${word} 1`));
  expect(lostPictures).toBe(0);
});
