/*
 * Checks the helpers behind small previews with plain values and faked bridges: which files get a
 * kind, how the head of a text is cut, what the cache releases, and when a picture is asked for
 * again. The cache and picture tests run as one sequence on shared state, so each step depends on
 * the order of those before it.
 */
import { expect, test, vi } from 'vitest';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { candidateFiles, candidatePreviews } from './candidate-previews.ts';
import { createPreviewCache } from './preview-cache.ts';
import { previewKind } from './preview-kind.ts';
import { receivedPreviews } from './received-previews.ts';
import { textHead } from './text-head.ts';

const DOCX = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

// Type and extension have to agree: Lease.pdf sent as text/plain matches no kind. The size of 10
// ** 12 bytes is far over the 50 MiB for a pdf.
test.each([
  ['application/pdf', 'Lease.PDF', 10, 'pdf'],
  ['text/plain', 'Lease.pdf', 10, null],
  ['application/pdf', 'Lease.pdf', 0, null],
  ['application/pdf', 'Lease.pdf', 10 ** 12, null],
  ['image/png', 'a.png', 10, 'image'],
  // It could run scripts.
  ['image/svg+xml', 'a.svg', 10, null],
  ['text/csv; charset=utf-8', 'a.csv', 10, 'text'],
  ['', 'notes.md', 10, 'text'],
  ['text/plain', 'server.pem', 10, null],
  [DOCX, 'a.docx', 10, 'doc'],
  ['application/zip', 'a.docx', 10, 'doc'],
  ['text/plain', 'a.docx', 10, null],
])('%s, %s of %i bytes is shown as %s', (type, name, size, kind) => {
  expect(previewKind(type, name, size)).toBe(kind);
});

const head = (text: string, limits = {}) => textHead(new TextEncoder().encode(text), limits);

// Lengths count UTF-16 units, so an emoji takes two. With maxLine 4, the line of six units is cut
// to three, which halves the emoji; the half is dropped and "ab…" remains. A line that is cut
// keeps its tab, while one that fits gets two spaces for it.
test.each<[text: string, limits: object, lines: string[], more: boolean]>([
  ['', {}, [], false],
  [' \n\n\t\nFirst\r\n\r\nThird\rFourth\n\n', {}, ['First', '', 'Third', 'Fourth'], false],
  ['a\nb\nc', { maxLines: 2 }, ['a', 'b'], true],
  ['a\tb\u0007\u202e', {}, ['a  b'], false],
  ['a\tbcdef', { maxLine: 5 }, ['a\tbc…'], false],
  // Nothing halved is shown.
  ['合同合同合同', { maxChars: 4 }, ['合同'], true],
  ['ab😀', { maxChars: 3 }, ['ab'], true],
  ['ab😀cd', { maxLine: 4 }, ['ab…'], false],
])('the head of %j', (text, limits, lines, more) => {
  expect(head(text, limits)).toEqual({ lines, more });
});

// The probe covers bytes 0 to 1023, so a zero at 1023 is seen and one at 1024 is not.
test('bytes with a zero near their beginning are no text', () => {
  const bytes = new Uint8Array(2000).fill(65);
  expect(textHead(bytes.with(1023, 0))).toBeNull();
  expect(textHead(bytes.with(1024, 0))).not.toBeNull();
});

test('the cache keeps what was used last, and releases the addresses of the rest', () => {
  const released: string[] = [];
  const cache = createPreviewCache<{ url: string }>(2, (url) => released.push(url));
  cache.set('a', { url: 'a1' });
  cache.set('b', { url: 'b1' });
  // Reading "a" makes "b" the oldest, so adding "c" to a cache of two drops b1.
  cache.get('a');
  cache.set('c', { url: 'c1' });
  // The same address is set again and must not be released, since the entry still uses it. With a2
  // in its place, a1 goes.
  cache.set('a', { url: 'a1' });
  expect([released, cache.size]).toEqual([['b1'], 2]);
  cache.set('a', { url: 'a2' });
  cache.dispose();
  // After dispose nothing is kept, so d1 is released at once.
  cache.set('d', { url: 'd1' });
  expect([released, cache.size]).toEqual([['b1', 'a1', 'c1', 'a2', 'd1'], 0]);
});

test('a picture is asked for once, unless none came', async () => {
  const dataUrl = 'data:image/png;base64,iVBORw0KGgo=';
  // One answer for each call of the bridge: no picture, a failure, then two good ones. The first
  // two must not be remembered, or the later calls would never reach the third.
  const answers = [{ dataUrl: 'javascript:1' }, Error('busy'), { dataUrl }, { dataUrl }];
  const ask = vi.fn(async () => {
    const answer = answers.shift()!;
    if (answer instanceof Error) throw answer;
    return answer;
  });
  const mine = { ref: 'r1', name: 'a', agentDeviceId: 'here' } as OfferCandidate;
  const { candidateThumbnail } = candidatePreviews({ candidateThumbnail: ask }, () => 'here');
  expect(await candidateThumbnail(mine)).toBeNull();
  await expect(candidateThumbnail(mine)).rejects.toThrow('busy');
  // Two calls at once share one request and use up a single answer; the card size is remembered
  // apart and takes the fourth.
  expect(await Promise.all([candidateThumbnail(mine), candidateThumbnail(mine)])).toEqual([dataUrl, dataUrl]);
  expect(await candidateThumbnail(mine, { size: 'card' })).toBe(dataUrl);
  expect(ask.mock.calls).toEqual([['r1'], ['r1'], ['r1'], ['r1', 'card']]);
  for (const other of [{ agentDeviceId: 'there' }, { ref: 'there:r1' }]) {
    expect(await candidateThumbnail({ ...mine, ...other })).toBeNull();
  }

  const received = receivedPreviews({ receivedThumbnail: ask });
  const file = { deliveryId: 'd1', index: 2 } as Parameters<typeof received.receivedThumbnail>[0];
  answers.push({ dataUrl });
  expect(await received.receivedThumbnail(file)).toBe(dataUrl);
  expect(ask).toHaveBeenLastCalledWith('d1', 2, 'mid');
});

test('an own file that was offered is shown like one that has arrived', async () => {
  const file = new Blob(['lease']);
  const bridge = {
    // The size is not a number here, so the 5 expected below has to come from the blob itself.
    candidateFile: async () => ({ file, name: 'Lease.txt', type: 'text/plain', size: Number.NaN }),
  };
  const found = await candidateFiles(bridge, () => 'here').candidateFile({ ref: 'r1', name: 'Lease.txt' });
  expect(found).toMatchObject({ deliveryId: 'cand:r1', askId: '', sizeBytes: 5, url: null, savedPath: null });
  expect(new TextDecoder().decode(await found!.bytes!())).toBe('lease');
});
