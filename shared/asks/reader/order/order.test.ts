/*
 * Pins down what the order, device and channel readers understand in short asks of several
 * languages, including asks that must give nothing. Most tables go through `read`, which splits
 * the ask into tokens, gives the reader a fresh set of flags, and returns the answer beside the
 * raw words whose flags were set. A row thus fails both on a wrong meaning and on a wrong claim of
 * words. `readSuperlative` is called directly, because it only consults flags and reports its span
 * instead of setting them.
 */
import { describe, expect, test } from 'vitest';
import { askTokens } from '../../time/tokens.ts';
import { readComparative } from './comparative.ts';
import { readDevice, readVia } from './device.ts';
import { readStepBack } from './step-back.ts';
import { readSuperlative } from './superlative.ts';
import type { UsedFlags } from './used-flags.ts';

/** What a reader answers, and the words that it took. */
function read<T>(
  reader: (tokens: ReturnType<typeof askTokens>, used: UsedFlags) => T,
  ask: string,
): [T, string] {
  const tokens = askTokens(ask);
  const used = new Uint8Array(tokens.length);
  const answer = reader(tokens, used);
  // The claimed words needn't be adjacent. The join closes the gaps, so "from whatsapp friends
  // sent me" is right for an ask that has "that my" in the middle.
  return [
    answer,
    tokens
      .filter((_, at) => used[at])
      .map(({ raw }) => raw)
      .join(' '),
  ];
}

describe('the biggest', () => {
  // The measure depends on the thing asked for: an invoice alone sorts by amount, but "invoice
  // file" by size. With two superlatives the one that starts first wins, so "the latest of the
  // biggest videos" sorts by date.
  test.each([
    ['the smallest photo', 'pixels asc'],
    ['the biggest photo', 'size desc'],
    ['the biggest invoice', 'amount desc'],
    ['the biggest invoice file', 'size desc'],
    ['the longest pdf', 'pages desc'],
    ['the longest video', 'duration desc'],
    ['the oldest contract', 'date asc'],
    ['the latest of the biggest videos', 'date desc'],
    ['das größte Video', 'size desc'],
    ['hóa đơn mới nhất', 'date desc'],
  ])('%s', (ask, sort) => {
    const tokens = askTokens(ask);
    const found = readSuperlative(tokens, new Uint8Array(tokens.length), ask);
    // A missing reading becomes "undefined undefined", which fails the row with a readable
    // difference instead of throwing.
    expect(`${found?.sort.by} ${found?.sort.dir}`).toBe(sort);
  });

  test('says which tokens it takes, and refuses those that are taken', () => {
    const tokens = askTokens('the biggest video');
    expect(readSuperlative(tokens, new Uint8Array(3), 'the biggest video')).toEqual({
      sort: { by: 'size', dir: 'desc' },
      from: 1,
      to: 2,
    });
    // The set flag is that of "biggest", the one token in the span from 1 up to 2, so the whole
    // reading is refused.
    expect(readSuperlative(tokens, Uint8Array.of(0, 1, 0), 'the biggest video')).toBeNull();
    const unspaced = '最大的文件';
    // Without spaces the superlative is only a part of its token, so it is reported as `cut`.
    expect(readSuperlative(askTokens(unspaced), new Uint8Array(1), unspaced)?.cut).toMatch(/^最大/);
  });
});

test.each([
  ['the one right before the latest', { anchor: null }, 'the one right before the latest'],
  ['but the one before the signed one', { anchor: 'signed' }, 'but the one before the signed one'],
  ['the one before the most recent', { anchor: null }, 'the one before the most recent'],
  ['the one before dinner', null, ''],
  ['the lease before the latest invoice', null, ''],
  ['the previous version of it', { anchor: null }, 'the previous version'],
  ['second to last payslip', { anchor: null }, 'second to last'],
  ['the penultimate one', { anchor: null }, 'the penultimate one'],
])('a step back: %s', (ask, stepBack, taken) => {
  expect(read(readStepBack, ask)).toEqual([stepBack, taken]);
});

test.each([
  ['the later one', 'desc', 'the later one'],
  ['the one that came in first', 'asc', 'came in first'],
  ['first 3 photos', 'asc', 'first 3'],
  ['first 20 photos', undefined, ''],
  ['the older dog', undefined, ''],
])('a comparison: %s', (ask, dir, taken) => {
  // No reading gives an undefined direction, which is what the rows with no words taken expect.
  const [sort, words] = read(readComparative, ask);
  expect([sort?.dir, words]).toEqual([dir, taken]);
});

test.each([
  ['photos on my phone', 'phone', 'on my phone'],
  ['photos on my phone case', null, ''],
  ['photos on my iphone 12 from march', 'phone', 'on my iphone 12'],
  ['drone videos of the house', 'drone', 'drone'],
  ['phone photos', null, ''],
  ['5 gb drone videos', null, ''],
  ['ảnh chụp bằng điện thoại', 'phone', 'chụp bằng điện thoại'],
  ['ảnh quay bằng cái máy ảnh', 'camera', 'quay bằng cái máy ảnh'],
  ['bảng máy tính', null, ''],
])('a device: %s', (ask, device, taken) => {
  expect(read(readDevice, ask)).toEqual([device, taken]);
});

// When both a named app and "sent me" are present, the app is the answer, yet the words of both
// are taken.
test.each([
  ['photos from whatsapp', 'whatsapp', 'from whatsapp'],
  ['photos from whatsapp that my friends sent me', 'whatsapp', 'from whatsapp friends sent me'],
  ['what my friends sent me', 'sent', 'friends sent me'],
  ['screenshots from whatsapp chat', null, ''],
])('a way that it came: %s', (ask, via, taken) => {
  expect(read(readVia, ask)).toEqual([via, taken]);
});
