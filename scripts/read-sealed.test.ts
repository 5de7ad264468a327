// A reader that shares no code with the program opens everything that it seals.
import { execFileSync, spawnSync } from 'node:child_process';
import { createHash, randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { sealFrom } from '#shared/crypto/envelope.ts';
import { sealLinkFile } from '#shared/crypto/link/link-file.ts';
import { derive, linkFileKey, newLinkKey, pickOriginalIndex } from '#shared/crypto/link/link-key.ts';
import { sealPickCard, sealPickNote } from '#shared/crypto/link/pick-card.ts';
import { buildArchive } from '#shared/crypto/share/archive.ts';
import type { PackageManifest } from '#shared/crypto/share/manifest.ts';
import { sealPackage } from '#shared/crypto/share/open-package.ts';
import { newBoxKeys, newSigningKeys, signBytes } from '#shared/crypto/signatures.ts';
import { encryptFile } from '#shared/crypto/stream/file-encryptor.ts';
import { createFrameWriter, joined } from '#shared/crypto/stream/frame-writer.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { sealFile } from '../apps/desktop/app/teammate/phone/pick/sealing/seal-file.ts';

// Debian puts the package beside its own Python.
const python = ['/usr/bin/python3', 'python3'].find(
  (program) => spawnSync(program, ['-c', 'import nacl']).status === 0,
);
if (!python) console.warn('Not proven here: PyNaCl is missing (Debian: python3-nacl).');

const folder = mkdtempSync(join(tmpdir(), 'lx-sealed-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Hands the sealed bytes to the Python script through a file and returns the JSON that it prints.
 * All calls share one file name, which works because `execFileSync` blocks until the reader is
 * done. A reader that exits with an error makes this throw, so the test fails. Call it only in
 * tests that are skipped without `python`.
 */
function read(kind: string, key: Uint8Array | string, sealed: Uint8Array | string) {
  const path = join(folder, 'sealed');
  writeFileSync(path, sealed);
  const script = join(import.meta.dirname, 'read-sealed.py');
  // An argument of a command has to be text, so raw keys go as base64; a key that is text already
  // is passed on unchanged.
  const secret = typeof key === 'string' ? key : bytesToB64(key);
  return JSON.parse(execFileSync(python as string, [script, kind, secret, path], { encoding: 'utf8' }));
}

/**
 * Files are compared by length and digest, so the reader can answer in short JSON instead of
 * printing their contents. Its field names have to match these.
 */
const facts = (bytes: Uint8Array) => ({
  size: bytes.length,
  sha256: createHash('sha256').update(bytes).digest('hex'),
});

test.skipIf(!python)('streams of both forms', () => {
  // The sizes differ widely: 40,000 bytes, 7 bytes (five letters, two of which take two bytes in
  // UTF-8), and 1,200,000 bytes.
  const files = [randomBytes(40_000), Buffer.from('Grüße'), randomBytes(1_200_000)];
  for (const pk of [undefined, 1] as const) {
    const key = newFileKey();
    const entries = files.map((_, index) => ({ role: 'file', name: `${index}`, type: '' }));
    const header = {
      f: 2 as const,
      kind: 'bundle' as const,
      name: 'Ä',
      type: 'x',
      manifest: { entries },
      ...(pk ? { pk } : {}),
    };
    const writer = createFrameWriter(key, header, { expectedSizes: files.map(({ length }) => length) });
    // `nextEntry` stands between files, not before the first: index 0 is falsy and adds nothing.
    // The order is file 0, next, file 1, next, file 2, then `final`, and the parts must be joined
    // in just that order.
    const parts = files.flatMap((file, index) => [...(index ? writer.nextEntry() : []), ...writer.push(file)]);
    const stream = joined([...parts, ...writer.final()]);
    expect(read('stream', key, stream)).toEqual({ header, files: files.map(facts) });
  }
  for (const file of files) {
    const key = newFileKey();
    const stream = encryptFile(key, { v: 2, kind: 'file', name: 'a.txt', type: 'text/plain' }, file);
    expect(read('stream', key, stream).files).toEqual([facts(file)]);
  }
});

test.skipIf(!python)('a private copy with its signature, and the key sealed for a device', async () => {
  // `box` belongs to the sender and `device` to the recipient. `key` is used twice: it seals the
  // package, and is itself what the envelope carries.
  const [signing, box, device, key] = [newSigningKeys(), newBoxKeys(), newBoxKeys(), newFileKey()];
  const page = new TextEncoder().encode('<p>Plan</p>');
  const manifest: PackageManifest = {
    v: 1,
    shareId: 's1',
    kind: 'send',
    title: 'Plan – "März"',
    root: 'plan.html',
    sender: { userId: 'ada', name: 'Ada', signKey: signing.publicKey, boxKey: box.publicKey },
    recipients: [],
    files: [{ path: 'plan.html', ...facts(page) }],
    base: {},
    dependencies: [],
    createdAt: '2026-12-27T10:00:00.000Z',
  };
  const entries = {
    files: new Map([['plan.html', page]]),
    comments: new Map(),
    forms: new Map(),
    answers: new Map(),
  };
  // The archive builder gets a function that signs, not the secret key.
  const archive = await buildArchive(manifest, entries, (bytes) => signBytes(signing.secretKey, bytes));
  // The file `plan.html` comes back as `f/plan.html`, its path inside the archive. The empty maps
  // of comments, forms and answers must add no entries.
  expect(read('package', key, sealPackage(key, archive))).toEqual({
    manifest,
    entries: { 'f/plan.html': facts(page) },
  });
  // Sealed with the sender's secret key for the device's public one, and opened below with the
  // device's secret key. What comes out is the package key, in base64.
  const envelope = sealFrom(box.secretKey, device.publicKey, key);
  expect(read('envelope', device.secretKey, JSON.stringify(envelope))).toEqual({ plain: bytesToB64(key) });
});

test.skipIf(!python)(
  'a photo behind a link, the card that says who sends it, and a visitor’s note',
  async () => {
    const key = newLinkKey();
    const photo = randomBytes(9000);
    const sealed = sealLinkFile(key, 7, { name: 'beach.jpg', type: 'image/jpeg' }, photo);
    expect(read('stream', linkFileKey(key, 7), sealed).files).toEqual([facts(photo)]);
    // The same bytes are sealed again as the original of photo 7. `pickOriginalIndex` gives it an
    // index of its own, and the reader needs the file key derived for that index.
    const original = await sealFile({
      key,
      index: pickOriginalIndex(7),
      name: 'b.mp4',
      type: 'video/mp4',
      bytes: new Blob([photo]),
    });
    const sent = new Uint8Array(await original.body.arrayBuffer());
    expect(read('stream', linkFileKey(key, pickOriginalIndex(7)), sent).files).toEqual([facts(photo)]);
    // The digest that `sealFile` reports is that of the sealed bytes as they are sent, not of the
    // photo.
    expect(original.sha256).toBe(facts(sent).sha256);
    const note = sealPickNote(key, { name: 'Grandma' });
    // The reader gets a key derived for notes, not the link key itself; the card below has another
    // label. `v: 1` is added by the sealing.
    expect(read('record', derive(key, 'lx-pick-note'), note)).toEqual({ v: 1, name: 'Grandma' });
    // A `team` that is undefined has to be missing from the card: a null in its place would fail
    // the comparison.
    const card = sealPickCard(key, { from: 'Zoë', title: 'Beach', join: true, team: undefined });
    expect(read('record', derive(key, 'lx-pick-card'), card)).toEqual({
      v: 1,
      from: 'Zoë',
      title: 'Beach',
      join: true,
    });
  },
);
