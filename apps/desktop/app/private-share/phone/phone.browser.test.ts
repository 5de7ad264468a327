// A computer shares pages over a service that this file plays; the phone is the real one, with the browser's own keys.
import { beforeEach, expect, test, vi } from 'vitest';
import type { LocalCommentRecord } from '#shared/comments/comment-record.ts';
import { bytesToB64 } from '#shared/crypto/base64.ts';
import { sha256Hex } from '#shared/crypto/digests.ts';
import { open, sealFileKey } from '#shared/crypto/envelope.ts';
import { buildArchive, type PackageEntries } from '#shared/crypto/share/archive.ts';
import type { PackageKind, ShareRole } from '#shared/crypto/share/manifest.ts';
import { openWithFileKey, sealPackage } from '#shared/crypto/share/open-package.ts';
import { deviceProofBytes, type InboxPackage, type ShareDevice } from '#shared/crypto/share/service-routes.ts';
import { recordBytes } from '#shared/crypto/share/signed-comments.ts';
import { newBoxKeys, newSigningKeys, signBytes, verifySignature } from '#shared/crypto/signatures.ts';
import { newFileKey } from '#shared/crypto/stream/stream-keys.ts';
import { PhoneShareClient } from './client.ts';
import { listCopies } from './copies.ts';
import { unsentComments } from './phone-records.ts';
import { receiveCopies } from './receiving.ts';
import { sendCommentsBack } from './send-back.ts';

const SHARE = 'share-1';
const bytes = (text: string) => new TextEncoder().encode(text);

/**
 * One pair of box and signing keys stands for the computer in each package that `adaSends` makes,
 * also when `by` names somebody else. The checks on ids can then fail or pass while the signature
 * itself stays valid.
 */
const [box, sign] = [newBoxKeys(), newSigningKeys()];
const adasDevice: ShareDevice = { id: 'ada-desk', boxKey: box.publicKey, signKey: sign.publicKey };

/**
 * What the service knows lives in these variables. Tests change them directly to play a lost
 * registration, a missing blob or a share that has stopped.
 */
let devices: Record<string, ShareDevice & { userId: string }>;
let inbox: InboxPackage[];
let blobs: Map<string, Uint8Array>;
let sentBack: { keys: Record<string, unknown>; bytes?: Uint8Array } | null;
let isStopped: boolean;
let chiara: PhoneShareClient;

beforeEach(() => {
  devices = {};
  inbox = [];
  blobs = new Map();
  sentBack = null;
  isStopped = false;
  // Browser storage outlives a single test, so each one gets a person with a fresh id. With a
  // fixed id, the keys, pins and copies of an earlier test would still be found.
  chiara = phoneOf(`chiara-${crypto.randomUUID()}`);
});

/**
 * Calling this again with the same id gives a second client over the same browser storage, which
 * is how the tests play a restarted app.
 */
const phoneOf = (id: string) =>
  new PhoneShareClient(
    { deviceName: 'Phone', platform: 'web', fetch: service },
    { id, name: 'Chiara', email: 'Chiara@lumivex.test' },
  );

/**
 * Answers like the service, by method and path. Only the first part after a slash is replaced, so
 * `shares/share-1/packages` is matched as `shares/:id/packages`. A request that no case expects
 * rejects, as a broken connection would.
 */
const service: typeof fetch = async (address, { method, body, headers } = {}) => {
  const path = String(address).replace('/api/v1/private-share/', '');
  const device = new Headers(headers).get('X-LX-Device');
  const isKnown = device !== null && Object.hasOwn(devices, device);
  const json = () => JSON.parse(String(body));
  // For `devices` and `inbox` there is no second part, so this is undefined; those cases don't use
  // it.
  const id = path.split('/')[1]!;
  switch (`${method} ${path.replace(/\/[^/]+/, '/:id')}`) {
    case 'POST devices': {
      const { boxKey, signKey, proof } = json();
      const userId = chiara.me.id;
      // The proof is a signature over the person's id and both public keys, checked with the
      // signing key that came along. A phone can't register a signing key whose secret it doesn't
      // hold.
      expect(verifySignature(signKey, deviceProofBytes(userId, boxKey, signKey), proof)).toBe(true);
      // Ids count the devices now registered: `phone-0`, then `phone-1`. After a test empties
      // `devices`, counting starts again at `phone-0`.
      const made = `phone-${Object.keys(devices).length}`;
      devices[made] = { id: made, userId, boxKey, signKey };
      return Response.json({ id: made });
    }
    case 'GET inbox':
      // The 403 for an unknown device is what makes `readInbox` forget its registration and ask
      // once more.
      return isKnown ? Response.json(inbox) : new Response(null, { status: 403 });
    case 'GET packages/:id/blob':
      // A blob that isn't there gives 502, which the phone must treat as a failure on the way and
      // not as a bad package.
      return blobs.has(id) ? new Response(blobs.get(id)!.slice()) : new Response(null, { status: 502 });
    case 'POST packages/:id/ack':
      // Only an acknowledgement takes a package out here. An empty `inbox` therefore tells a test
      // that the phone was done with everything, whether it kept or refused it.
      inbox = inbox.filter(({ packageId }) => packageId !== id);
      return Response.json({});
    case 'GET shares/:id':
      return Response.json({
        id,
        owner: { userId: 'ada', devices: [adasDevice] },
        members: [],
        stopped: isStopped,
      });
    case 'POST shares/:id/packages':
      // The reply arrives in two requests: the seals come first, and the PUT below adds the bytes
      // to this same object. A PUT without a POST before it would fail on null.
      sentBack = json();
      return Response.json({ packageId: 'back' });
    case 'PUT packages/:id/blob':
      sentBack!.bytes = body as Uint8Array;
      return Response.json({});
    default:
      throw new Error(`${method} ${path}`);
  }
};

interface Sent {
  /** Whose computer it is. */
  by?: string;
  kind?: PackageKind;
  role?: ShareRole;
  files?: Record<string, string>;
  comments?: PackageEntries['comments'];
  /**
   * Becomes `createdAt` in the manifest, by which the phone decides whether an update is newer
   * than the copy it has.
   */
  at?: string;
  /** Without one, the phone has no key yet. */
  isSealed?: boolean;
}

/**
 * Not reset between tests, so no two packages in a run share an id.
 */
let packages = 0;

async function adaSends({
  by = 'ada',
  kind = 'send',
  role = 'comment',
  files = { 'Plan.html': '<p>Plan</p>' },
  comments = new Map(),
  at = '2030-01-01T00:00:00.000Z',
  isSealed = true,
}: Sent = {}): Promise<string> {
  // The file key is sealed for the devices registered at this moment, so the phone has to be
  // registered before the package is made.
  await chiara.ensureDevice();
  const contents = new Map(Object.entries(files).map(([path, text]) => [path, bytes(text)]));
  const archive = await buildArchive(
    {
      v: 1,
      shareId: SHARE,
      kind,
      title: 'Plan',
      root: Object.keys(files)[0]!,
      sender: { userId: by, name: 'Ada', signKey: sign.publicKey, boxKey: box.publicKey },
      recipients: [{ userId: chiara.me.id, name: 'Chiara', role }],
      files: [...contents].map(([path, data]) => ({ path, size: data.length, sha256: sha256Hex(data) })),
      base: {},
      dependencies: [],
      createdAt: at,
    },
    { files: contents, comments, forms: new Map(), answers: new Map() },
    (manifest) => signBytes(sign.secretKey, manifest),
  );
  const fileKey = newFileKey();
  const packageId = `package-${++packages}`;
  // The map holds the array itself. A test that takes it out with `blobs.get` and changes a byte
  // changes what the service will deliver.
  blobs.set(packageId, sealPackage(fileKey, archive));
  // The key is sealed for each registered device, and the envelope below picks the seal of
  // Chiara's current one by its id.
  const targets = Object.values(devices).map(({ id, boxKey }) => ({ id, publicKey: boxKey }));
  const seals = sealFileKey(box.secretKey, targets, fileKey);
  inbox.push({
    packageId,
    shareId: SHARE,
    sender: { userId: by, displayName: 'Ada', device: adasDevice },
    envelope: isSealed ? seals[await chiara.ensureDevice()]! : null,
  });
  return packageId;
}

test('a phone registers once for each person and pair of keys, and again when the service has forgotten it', async () => {
  const id = await chiara.ensureDevice();
  const memo = `lx-ps-device:${chiara.me.id}`;
  expect(await phoneOf(chiara.me.id).ensureDevice()).toBe(id);
  // The memo now names a box key that isn't this person's, so the id beside it can't be used and
  // the phone registers again.
  localStorage.setItem(memo, JSON.stringify({ boxKey: 'older', deviceId: 'older' }));
  const again = await phoneOf(chiara.me.id).ensureDevice();
  expect([again === id, JSON.parse(localStorage.getItem(memo)!).deviceId]).toEqual([false, again]);
  // Both registrations carry the same box key: the second one renewed the id, not the keys.
  expect(new Set(Object.values(devices).map(({ boxKey }) => boxKey)).size).toBe(1);
  // The memo still holds an id, but the service answers it with 403. Reading the inbox has to
  // register anew and then succeed within the same call.
  devices = {};
  expect(await receiveCopies(chiara)).toEqual({ waiting: [], hasFailed: false });
  expect(Object.keys(devices)).toHaveLength(1);
});

test('the first keys seen for a device stay its keys', async () => {
  const verdicts = [];
  // The rows build on each other. The third offers another box key for `desk` and is refused, and
  // the fourth shows that the first key still holds. Known keys under a new id are trusted, yet
  // that doesn't tie the id to them: `renamed` with new keys counts as new in the last row. Ben's
  // `desk` is apart from Ada's.
  for (const [person, id, boxKey, signKey] of [
    ['ada', 'desk', 'box', 'sign'],
    ['ada', 'desk', 'box', 'sign'],
    ['ada', 'desk', 'other', 'sign'],
    ['ada', 'desk', 'box', 'sign'],
    ['ada', 'renamed', 'box', 'sign'],
    ['ben', 'desk', 'other', 'sign'],
    ['ada', 'renamed', 'new', 'new'],
  ] as const)
    verdicts.push(await chiara.pinCheck(person, { id, boxKey, signKey }));
  expect(verdicts).toEqual(['new', 'trusted', 'changed', 'trusted', 'trusted', 'new', 'new']);
});

test('a copy waits for its key, opens whole, and takes the owner’s next version', async () => {
  await adaSends({ isSealed: false });
  expect((await receiveCopies(chiara)).waiting).toEqual([{ shareId: SHARE, from: 'Ada', isOwn: false }]);
  // The package without a key would stay in the inbox, and while it waits the phone skips
  // everything later of the same share.
  inbox = [];
  await adaSends({ files: { 'b.html': 'b', 'c.HTM': 'c', 'a/index.html': 'a', 'x.png': '' } });
  expect(await receiveCopies(chiara)).toEqual({ waiting: [], hasFailed: false });
  expect(inbox).toEqual([]);
  const listed = async () => listCopies(chiara.me.id, await chiara.keys());
  expect(await listed()).toMatchObject([{ title: 'Plan', fresh: true, owner: { name: 'Ada' } }]);
  // Pages come sorted by path, `.HTM` counts as a page, and the picture is left out.
  expect((await chiara.open(SHARE))?.pages).toEqual(['a/index.html', 'b.html', 'c.HTM']);
  expect(await listed()).toMatchObject([{ fresh: false }]);
  await chiara.comment(SHARE, 'b.html', { body: 'Mine' });
  // The copy dates from 2030, so the update of 2029 is passed over and the one of 2031 is taken.
  // Both are acknowledged.
  await adaSends({ kind: 'update', files: { 'b.html': 'old' }, at: '2029-01-01T00:00:00.000Z' });
  await adaSends({ kind: 'update', files: { 'b.html': 'new' }, at: '2031-01-01T00:00:00.000Z' });
  await receiveCopies(chiara);
  const opened = await chiara.open(SHARE);
  expect(new TextDecoder().decode(opened?.files.get('b.html'))).toBe('new');
  // The comment was made on the earlier version and survives the update, which replaces the pages
  // but not what this person wrote.
  expect(Object.values(opened!.comments['b.html']!.comments).map(({ body }) => body)).toEqual(['Mine']);
  expect(await phoneOf('somebody-else').open(SHARE)).toBe(null);
});

test('whoever shared a page reads on the phone that it came back, also when no key came along', async () => {
  // The person is the sender of their own package, which makes them the owner of the copy on this
  // phone.
  await adaSends({ by: chiara.me.id });
  await receiveCopies(chiara);
  const sender = { userId: 'ben', displayName: 'Ben', device: adasDevice };
  // There is neither a key nor a blob for this package. It must be recognised as a return before
  // the phone looks for either, or it would be listed as waiting.
  inbox.push({ packageId: 'back', shareId: SHARE, sender, envelope: null });
  expect(await receiveCopies(chiara)).toEqual({ waiting: [], hasFailed: false });
  const [copy] = await listCopies(chiara.me.id, await chiara.keys());
  // The role is `view` although the manifest's recipient entry says `comment`, because the
  // sender's own copy can't be commented on here.
  expect([copy, inbox]).toMatchObject([{ returnedBy: 'Ben', myRole: 'view' }, []]);
});

test('what was changed on its way is refused for good; what doesn’t arrive waits', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const changed = blobs.get(await adaSends())!;
  // Flips one bit in the middle of the stored blob, enough for opening it to fail.
  changed[changed.length >> 1]! ^= 1;
  expect(await receiveCopies(chiara)).toEqual({ waiting: [], hasFailed: false });
  // Refused means acknowledged without being kept: the inbox is empty and there is no copy.
  expect([inbox.length, await chiara.open(SHARE)]).toEqual([0, null]);

  const late = await adaSends();
  const blob = blobs.get(late)!;
  blobs.delete(late);
  // The 502 leaves the package in the inbox, so the next call can take it in once the blob is
  // back.
  expect(await receiveCopies(chiara)).toEqual({ waiting: [], hasFailed: true });
  blobs.set(late, blob);
  await receiveCopies(chiara);
  expect(await chiara.open(SHARE)).not.toBe(null);

  // The same name for a device, and other keys: somebody in between has put them there.
  await chiara.pinCheck('ben', { ...adasDevice, boxKey: 'first' });
  await adaSends({ kind: 'update', at: '2031-01-01T00:00:00.000Z' });
  // Earlier packages have been acknowledged, so the first entry is the update just sent. Under
  // Ben's name, `ada-desk` is already pinned with the box key `first`, so its real keys count as
  // changed and the version stays that of 2030.
  inbox[0]!.sender.userId = 'ben';
  await receiveCopies(chiara);
  expect((await chiara.open(SHARE))?.copy.versionAt).toBe('2030-01-01T00:00:00.000Z');
});

test('comments keep to their limits, and none is kept that may not be', async () => {
  await expect(chiara.comment(SHARE, 'Plan.html', { body: 'x' })).rejects.toThrow('no copy');
  await adaSends();
  await receiveCopies(chiara);
  // NUL characters are dropped and the rest is trimmed, which leaves nothing of this text.
  await expect(chiara.comment(SHARE, 'Plan.html', { body: ' \0 ' })).rejects.toThrow('empty');
  const long = await chiara.comment(SHARE, 'Plan.html', {
    body: `\0 ${'b'.repeat(12_000)}`,
    anchorElementId: 'a',
    anchorText: 't'.repeat(600),
    anchorLabel: 'l'.repeat(100),
  });
  // The body goes in with 12,000 letters after a NUL and a space, and is cut to 10,000. The
  // anchor's text goes from 600 to 500 and its label from 100 to 80.
  expect([long.body.length, long.anchorText?.length, long.anchorLabel?.length]).toEqual([10_000, 500, 80]);
  expect(long.anchorElementIds).toEqual(['a']);
  const reply = await chiara.comment(SHARE, 'Plan.html', { body: 'Yes', parentCommentId: long.id });
  expect(reply).toMatchObject({ parentCommentId: long.id, anchorElementId: null, anchorElementIds: null });

  // Another person is needed here: a second `send` for a share that is already kept is ignored, so
  // Chiara would keep the role `comment`.
  chiara = phoneOf(`viewer-${crypto.randomUUID()}`);
  inbox = [];
  await adaSends({ role: 'view' });
  await receiveCopies(chiara);
  await expect(chiara.comment(SHARE, 'Plan.html', { body: 'x' })).rejects.toThrow('view-only');
});

test('a comment under somebody’s name counts as theirs only with their signature, and nobody changes another’s words', async () => {
  await adaSends();
  await receiveCopies(chiara);
  const mine = await chiara.comment(SHARE, 'Plan.html', { body: 'At seven' });
  const adas: LocalCommentRecord = { ...mine, id: 'adas', body: 'At six', author: { id: 'ada', name: 'Ada' } };
  const sig = { by: sign.publicKey, sig: bytesToB64(signBytes(sign.secretKey, recordBytes(adas))) };
  const later = { rev: mine.rev + 1 };
  // Three cases travel in one update: a comment signed by Ada, one in her name that carries
  // Chiara's signature, and Chiara's own comment with other words and a higher `rev`.
  const comments = {
    adas: { ...adas, sig },
    forged: { ...adas, id: 'forged', sig: mine.sig },
    [mine.id]: { ...mine, ...later, body: 'At five' },
  };
  const set = new Map([['Plan.html', bytes(JSON.stringify({ v: 1, comments }))]]);
  await adaSends({ kind: 'update', at: '2031-01-01T00:00:00.000Z', comments: set });
  await receiveCopies(chiara);
  const shown = Object.values((await chiara.open(SHARE))!.comments['Plan.html']!.comments);
  const check = await chiara.authorCheck();
  // The forged comment is still shown, but as unverified. For Chiara's own comment the phone's
  // record wins over the incoming one, even though that one has the higher `rev`.
  expect(shown.map((one) => [one.body, check(one)])).toEqual([
    ['At six', 'verified'],
    ['At six', 'unverified'],
    ['At seven', 'verified'],
  ]);
});

test('the owner alone can open what comes back: the pages as they were, and every comment of this phone', async () => {
  await adaSends();
  await receiveCopies(chiara);
  await chiara.comment(SHARE, 'Plan.html', { body: 'First' });
  expect(await sendCommentsBack(chiara, SHARE, '')).toEqual({ ok: true });
  await chiara.comment(SHARE, 'Plan.html', { body: 'Second' });
  // `First` went with the reply before, so only `Second` is still unsent.
  expect(unsentComments((await chiara.open(SHARE))!.copy)).toHaveLength(1);
  expect(await sendCommentsBack(chiara, SHARE, ' See you ')).toEqual({ ok: true });
  expect(unsentComments((await chiara.open(SHARE))!.copy)).toEqual([]);

  // The key is sealed for the owner's device alone; not even the phone that sent the reply is
  // among the recipients.
  expect(Object.keys(sentBack!.keys)).toEqual([adasDevice.id]);
  const { boxKey, signKey } = await chiara.keys();
  const { manifest, entries } = openWithFileKey(open(sentBack!.keys[adasDevice.id], box.secretKey), {
    cipher: sentBack!.bytes!,
    senderKeys: { boxKey, signKey },
    me: 'ada',
    meEmail: null,
    shareId: SHARE,
    verify: verifySignature,
  });
  expect(manifest).toMatchObject({ kind: 'reply', note: 'See you', sender: { userId: chiara.me.id } });
  expect(new TextDecoder().decode(entries.files.get('Plan.html'))).toBe('<p>Plan</p>');
  const { comments } = JSON.parse(new TextDecoder().decode(entries.comments.get('Plan.html')));
  const records = Object.values<LocalCommentRecord>(comments);
  // The second reply also holds `First`, since it replaces the earlier one and doesn't add to it.
  expect(records.map(({ body }) => body)).toEqual(['First', 'Second']);
  expect(records.every((one) => verifySignature(signKey, recordBytes(one), one.sig!.sig))).toBe(true);

  isStopped = true;
  expect(await sendCommentsBack(chiara, SHARE, '')).toEqual({ ok: false, error: 'stopped' });
  // The refusal is also remembered in the copy, so it can be read later without asking the
  // service.
  expect((await chiara.open(SHARE))?.copy.stopped).toBe(true);
});
