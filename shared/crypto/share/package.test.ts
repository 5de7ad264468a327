/*
 * Follows a package from signing to opening, and tests the rules around it: paths, comment
 * signatures and pinned device keys. The helpers build a valid package from one sender, Ada, to
 * one recipient, Ben; each refusal then changes one thing and expects the error that names it. The
 * key pairs are made once for the file, so manifests built in different tests name the same
 * sender.
 */
import { expect, test } from 'vitest';
import type { LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { sha256Hex } from '../digests.ts';
import { newBoxKeys, newSigningKeys, signBytes, verifySignature } from '../signatures.ts';
import { newFileKey } from '../stream/stream-keys.ts';
import { buildArchive, type PackageEntries } from './archive.ts';
import type { PackageManifest } from './manifest.ts';
import { type ExpectedPackage, openWithFileKey, sealPackage } from './open-package.ts';
import { safePackagePath } from './package-path.ts';
import { checkPin } from './pin-rule.ts';
import { markCarried, recordBytes } from './signed-comments.ts';

const bytes = (text: string) => new TextEncoder().encode(text);
const [signing, box] = [newSigningKeys(), newBoxKeys()];

function entries(files: Record<string, string>, comments: Record<string, string> = {}): PackageEntries {
  const asMap = (group: Record<string, string>) =>
    new Map(Object.entries(group).map(([path, text]) => [path, bytes(text)]));
  return { files: asMap(files), comments: asMap(comments), forms: new Map(), answers: new Map() };
}

/**
 * Sizes and hashes are taken from the encoded bytes, so "picture" is listed with 7. The changes
 * are spread last and replace whole fields.
 */
function manifest(files: Record<string, string>, change: Partial<PackageManifest> = {}): PackageManifest {
  return {
    v: 1,
    shareId: 's1',
    kind: 'send',
    title: 'Plan – März',
    root: 'plan.html',
    sender: { userId: 'ada', name: 'Ada', signKey: signing.publicKey, boxKey: box.publicKey },
    recipients: [{ userId: 'ben', name: 'Ben', role: 'edit' }],
    invited: [{ email: 'new@example.org', role: 'view' }],
    files: Object.entries(files).map(([path, text]) => ({
      path,
      size: bytes(text).length,
      sha256: sha256Hex(bytes(text)),
    })),
    base: {},
    dependencies: [{ kind: 'answers-kept', count: 2 }],
    createdAt: '2026-12-27T10:00:00.000Z',
    ...change,
  };
}

const own = { 'plan.html': '<p>Plan</p>', 'img/ä.png': 'picture' };

/**
 * The three parameters alter what is packed, what the receiver expects, and how it is signed.
 * Manifest and files are given separately so that they can disagree. As the function is async, an
 * error thrown while opening arrives as a rejection.
 */
async function opened(
  sent: { manifest?: PackageManifest; files?: Record<string, string> } = {},
  expected: Partial<ExpectedPackage> = {},
  sign = (signed: Uint8Array) => signBytes(signing.secretKey, signed),
) {
  const key = newFileKey();
  const archive = await buildArchive(
    sent.manifest ?? manifest(own),
    entries(sent.files ?? own, { 'plan.html': '{}' }),
    sign,
  );
  return openWithFileKey(key, {
    cipher: sealPackage(key, archive),
    senderKeys: { signKey: signing.publicKey, boxKey: box.publicKey },
    me: 'ben',
    meEmail: null,
    shareId: 's1',
    verify: verifySignature,
    ...expected,
  });
}

test('a package arrives as it was signed', async () => {
  const { manifest: read, entries } = await opened();
  expect(read).toEqual(manifest(own));
  // The order is compared, too: "plan.html" stays before "img/ä.png", as it was packed.
  expect([...entries.files.keys()]).toEqual(Object.keys(own));
  expect(new TextDecoder().decode(entries.comments.get('plan.html'))).toBe('{}');
  // Ada is no recipient, but may open what she sent herself. Carl's id is unknown; he gets in
  // through the invited address, whose case doesn't matter.
  await opened({}, { me: 'ada' });
  await opened({}, { me: 'carl', meEmail: 'New@Example.org' });
});

test('a package from or for somebody else, or with other files than signed, is refused', async () => {
  const other = { signKey: newSigningKeys().publicKey, boxKey: box.publicKey };
  await expect(opened({}, { senderKeys: other })).rejects.toThrow('wrong-sender');
  await expect(opened({}, {}, () => new Uint8Array(64))).rejects.toThrow('bad-signature');
  await expect(opened({}, { shareId: 's2' })).rejects.toThrow('bad-archive: share id');
  await expect(opened({}, { me: 'carl', meEmail: 'carl@example.org' })).rejects.toThrow('not-a-recipient');
  // One file changed, one left out, one added. "Flan" is as long as "Plan", so the size still
  // agrees and only the hash tells them apart.
  for (const files of [
    { ...own, 'plan.html': '<p>Flan</p>' },
    { 'plan.html': own['plan.html'] },
    { ...own, more: '' },
  ]) {
    await expect(opened({ files })).rejects.toThrow('bad-archive: files');
  }
  await expect(opened({ manifest: manifest(own, { kind: 'other' as 'send' }) })).rejects.toThrow(
    'bad-archive: manifest',
  );
  // Called directly, so these throw at once instead of rejecting. The nearly empty expectations
  // are enough, because the key and the frames fail before the rest is needed.
  expect(() => openWithFileKey(new Uint8Array(31), {} as ExpectedPackage)).toThrow('bad-key');
  expect(() => openWithFileKey(newFileKey(), { cipher: bytes('nonsense') } as ExpectedPackage)).toThrow(
    'bad-frames',
  );
});

test('no path leads out of the folder in which a copy lands', async () => {
  // The manifest doesn't list this file either, yet the error is about the path: paths are judged
  // before the files are compared.
  await expect(opened({ files: { '../x': '' } })).rejects.toThrow('bad-path: ../x');
  // The long name is far below the limit for a whole path, so it is the check of each name that
  // refuses it. "a//b" and the empty path fail through an empty segment, and null through its
  // type.
  const paths = [
    'a/../b',
    '/a',
    'a//b',
    'a\\b',
    'C:/a',
    '.hidden',
    'a/con.txt',
    '',
    'a\0',
    'x'.repeat(300),
    null,
  ];
  expect(paths.filter(safePackagePath)).toEqual([]);
  // Names of the form that carriedPath gives out have to pass, with their space and parentheses.
  expect(safePackagePath('_included/photo (2).jpg')).toBe(true);
});

const comment: LocalCommentRecord = {
  id: '0c1f',
  parentCommentId: null,
  anchorElementId: 'p1',
  anchorElementIds: null,
  anchorMode: 'TEXT',
  anchorText: 'Plan',
  anchorLabel: null,
  anchorSummary: null,
  anchorContext: null,
  body: 'Better: April',
  resolved: false,
  resolvedAt: null,
  resolvedBy: null,
  isDetached: false,
  author: { id: 'ben', name: 'Ben' },
  reactions: [],
  createdAt: '2026-12-27T10:00:00.000Z',
  updatedAt: '2026-12-27T10:00:00.000Z',
  rev: 1,
};

test("a comment's signature covers what its author wrote, and nothing that others may change", () => {
  const signed = Buffer.from(recordBytes(comment));
  // Resolving a comment, counting up its revision or losing its anchor must leave the signed bytes
  // equal, or its author's signature would no longer fit.
  expect(Buffer.from(recordBytes({ ...comment, resolved: true, rev: 9, anchorElementId: null }))).toEqual(
    signed,
  );
  // The last change keeps the name "Ben", so the author's id alone has to alter the bytes.
  for (const change of [{ body: 'No' }, { deleted: true as const }, { author: { id: 'carl', name: 'Ben' } }]) {
    expect(Buffer.from(recordBytes({ ...comment, ...change }))).not.toEqual(signed);
  }
});

test('comments by others are marked with the person who brings them', () => {
  const by = (id: string) => ({ ...comment, author: { id, name: id }, via: { id: 'old', name: 'Old' } });
  const set = { v: 1 as const, page: 'plan.html', comments: { a: by('ada'), b: by('ben') } };
  // Ada's own comment loses its old "via"; Ben's has it replaced by Ada, with her name cut from
  // 100 characters to 80.
  const { a, b } = markCarried(set, { id: 'ada', name: 'A'.repeat(100) }).comments;
  expect(a?.via).toBeUndefined();
  expect(b?.via).toEqual({ id: 'ada', name: 'A'.repeat(80) });
});

test("a device's first keys stay its keys", () => {
  const device = { id: 'd1', boxKey: 'b', signKey: 's' };
  // Plain objects inherit "__proto__" and "constructor", so a lookup that didn't ask for own keys
  // would find a person nobody has pinned.
  const first = checkPin({}, '__proto__', device);
  expect(first.verdict).toBe('new-person');
  const check = (change: object, user = '__proto__') => checkPin(first.pins, user, { ...device, ...change });
  expect(check({}).verdict).toBe('known');
  // The same keys under another device id are known, and "d2" is not added to the pins.
  expect(check({ id: 'd2' })).toEqual({ verdict: 'known', pins: first.pins });
  // Changed keys are reported but don't replace the pinned ones, so asking again gives the same
  // verdict.
  expect(check({ boxKey: 'x' })).toEqual({ verdict: 'changed', pins: first.pins });
  expect(check({ id: 'd2', signKey: 'x' }).verdict).toBe('new-device');
  expect(check({}, 'constructor').verdict).toBe('new-person');
});
