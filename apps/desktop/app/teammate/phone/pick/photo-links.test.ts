// Photo links against the service itself, which keeps them in a folder.
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { toBase64Url } from '#shared/crypto/base64.ts';
import { LINK_LIMITS, linkFileKey, newLinkKey, pickOriginalIndex } from '#shared/crypto/link/link-key.ts';
import { sealPickNote } from '#shared/crypto/link/pick-card.ts';
import { openFrames } from '#shared/crypto/stream/frame-reader.ts';
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { PickMode } from '#shared/teammate/records/photo-links.ts';
import { type Service, startService } from '../../../../../service/service.ts';
import type { KeyValueStore } from '../../../core/asks/key-value-store.ts';
import { pickActivity } from './activity.ts';
import { type PickJob, pickJobs } from './jobs.ts';
import { type MadePickLink, makePickLink, type PickPhase } from './make-link.ts';
import { forgetOriginals, leftOutOf, uploadOriginals } from './originals.ts';
import { firstName, joinableTeam } from './pick-deps.ts';
import { sealFile } from './sealing/seal-file.ts';
import type { PickSource } from './sources.ts';
import { type PickTransport, webTransport } from './transport.ts';

/**
 * Both are set once in beforeAll and shared by the tests below, which therefore see each other's
 * links. Checks on the folder look for one id or compare counts, and don't expect it to be empty.
 */
let folder: string;
let service: Service;
/**
 * The Cookie header of each person, filled in before the first test and read by asker at the time
 * of each call. That is why askers can be made at the top level, before anyone has signed in.
 */
const signedIn: Record<string, string> = {};

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-photo-links-'));
  // Port 0 lets the system choose a free one, so addresses have to be built from service.origin.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  for (const person of ['ada', 'ben']) {
    // The cookies are on the sign-in answer itself. If fetch followed a redirect, the headers read
    // below would be those of the page it leads to.
    const answer = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    signedIn[person] = answer.headers
      .getSetCookie()
      .map((cookie) => cookie.split(';')[0])
      .join('; ');
  }
});
afterAll(async () => {
  // The service is closed before its folder goes, so that it isn't still writing there during the
  // removal.
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});
// One test replaces the global fetch. Without this, the askers of the tests after it would talk to
// the stub and not to the service.
afterEach(() => vi.unstubAllGlobals());

/**
 * Stands in every preview and every original of photo(), so that one search through the service's
 * folder can tell whether either was stored unsealed.
 */
const PICTURE = 'What the picture shows';
/**
 * It names no size, so sendOriginal can't refuse it beforehand and judges by the bytes that
 * original() answers.
 */
const photo = (at: number): PickSource => ({
  id: `photo ${at}`,
  kind: 'photo',
  preview: async () => new TextEncoder().encode(`small ${PICTURE} ${at}`),
  original: async () => ({
    name: `beach-${at}.jpg`,
    type: 'image/jpeg',
    bytes: new TextEncoder().encode(`${PICTURE} ${at}`),
  }),
});
const photos = [photo(0), photo(1), photo(2)];

/** As the person's page asks; nobody for a visitor. */
function asker(person?: string): PickTransport {
  const call = async (method: string, path: string, init: RequestInit): Promise<Response> => {
    // Spreading undefined adds nothing, so a visitor's request goes out without a Cookie header.
    const headers = { ...(init.headers as object), ...(person && { Cookie: signedIn[person]! }) };
    const answer = await fetch(`${service.origin}/api/v1${path}`, { ...init, method, headers });
    // The status has to be on the error: sendWaiting decides by it whether a link has ended, a
    // file is too big or is already there. An error without one is thrown on to the caller.
    if (!answer.ok) throw Object.assign(new Error(`upload ${answer.status}`), { status: answer.status });
    return answer;
  };
  return {
    json: async (method, path, body) =>
      (
        await call(method, path, {
          ...(body !== undefined && {
            body: JSON.stringify(body),
            headers: { 'Content-Type': 'application/json' },
          }),
        })
      ).json(),
    put: async (path, body, headers) => void (await call('PUT', path, { body, headers })),
  };
}
const ada = asker('ada');
const own = teammateAsker(ada.json);
const visitor = teammateAsker(asker().json);

/**
 * Passes sealFile outright, as the uploads below do; uploadOriginals would otherwise fall back on
 * sealAside.
 */
async function made(mode: PickMode, sources = photos): Promise<MadePickLink> {
  return makePickLink({
    sources,
    card: { from: 'Ada', title: 'Seals off Brittany' },
    mode,
    api: ada,
    seal: sealFile,
  });
}
/**
 * Asks for the sender's links afresh each time, and hands over the key of this one alone, by its
 * id. The result is a snapshot, so it has to be called again after each step.
 */
const activityOf = async ({ id, key }: MadePickLink) =>
  pickActivity((await own('GET /teammate/links', {})).links, new Map([[id, key]])).find(
    (one) => one.id === id,
  )!;

test('a stranger asks for two photos, the sender lets them, and both open; the service knows nothing of it', async () => {
  const link = await made('approve');
  const { id, key } = link;
  // The key travels in the fragment of the address, which browsers don't send along with a
  // request.
  expect(new URL(link.url).hash).toBe(`#${toBase64Url(key)}`);
  await visitor('POST /teammate/links/:link/visits', { link: id });
  const note = sealPickNote(key, { name: 'Grandma', contact: 'grandma@example.org', join: true });
  // Asked for out of order on purpose: the request and its state keep [2, 0], while what is owed
  // comes as [0, 2].
  const body = { items: [2, 0], note };
  const { id: request } = await visitor('POST /teammate/links/:link/pick/requests', { link: id }, { body });
  expect(await activityOf(link)).toMatchObject({
    card: { from: 'Ada', title: 'Seals off Brittany' },
    url: link.url,
    opens: 1,
    waiting: 1,
    owed: [],
    requests: [{ name: 'Grandma', contact: 'grandma@example.org', join: true, items: [2, 0] }],
  });
  const route = 'POST /teammate/links/:link/pick/requests/:request/:decision';
  const decision = { link: id, request, decision: 'approve' };
  // Ben is signed in but the link isn't his. He gets the same 404 as for a link that doesn't
  // exist, and the request stays open for Ada's decision.
  await expect(teammateAsker(asker('ben').json)(route, decision)).rejects.toMatchObject({ status: 404 });
  await own(route, decision);
  const { owed, originals } = await activityOf(link);
  expect(owed).toEqual([0, 2]);
  const order = { id, key, sources: photos, which: owed, have: originals, api: ada, seal: sealFile };
  expect(await uploadOriginals(order)).toEqual([0, 2]);
  const state = await visitor('GET /teammate/links/:link/pick/requests/:request', { link: id, request });
  expect(state).toMatchObject({ status: 'approved', there: [2, 0] });

  const original = (at: number) =>
    fetch(`${service.origin}/api/v1/teammate/links/${id}/pick/requests/${request}/originals/${at}`);
  // Photo 1 belongs to the link but not to this request, so the approval doesn't cover it.
  expect((await original(1)).status).toBe(404);
  const sealed = new Uint8Array(await (await original(2)).arrayBuffer());
  // The file key comes from the link's key and pickOriginalIndex(2), the same index that
  // sendOriginal gave to the sealing. With a plain 2 the two sides wouldn't match.
  const { data, result } = openFrames(linkFileKey(key, pickOriginalIndex(2)), sealed);
  expect(new TextDecoder().decode(data[0])).toBe(`${PICTURE} 2`);
  expect(result.header).toMatchObject({ name: 'beach-2.jpg' });
  expect(await activityOf(link)).toMatchObject({ taken: 1, waiting: 0, owed: [] });

  // Latin-1 turns each byte into one character, so binary files can be searched as text, even for
  // the raw bytes of the key. File names are joined in, since a secret could be in one of them
  // too.
  const kept = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => [entry.name, readFileSync(join(entry.parentPath, entry.name), 'latin1')].join(' '))
    .join('\n');
  // The id must be found first. If the search read the wrong files or none, the absences checked
  // next would prove nothing.
  expect(kept).toContain(id);
  for (const secret of [
    toBase64Url(key),
    Buffer.from(key).toString('latin1'),
    PICTURE,
    'beach',
    'Grandma',
    'Seals off Brittany',
  ])
    expect(kept.includes(secret), secret).toBe(false);

  await own('POST /teammate/links/:link/revoke', { link: id });
  expect((await original(2)).status).toBe(404);
  // The folder may go a little after the answer to the revocation, hence the polling.
  await expect.poll(() => readdirSync(join(folder, 'teammate/photo-links'))).not.toContain(id);
});

test('a link that can’t be finished leaves nothing behind', async () => {
  const many = Array.from({ length: LINK_LIMITS.photosMax + 1 }, (_, at) => photo(at));
  await expect(made('open', many)).rejects.toMatchObject({ code: 'tooMany' });
  await expect(made('open', [])).rejects.toMatchObject({ code: 'empty' });
  // A failed makePickLink answers no id to look for, so the number of folders is compared instead.
  const before = readdirSync(join(folder, 'teammate/photo-links')).length;
  const phases: PickPhase[] = [];
  const failing: PickTransport = {
    ...ada,
    // Uploads to other paths reach the service, so there is a half-filled link to be cleared away
    // when this one fails.
    put: (path, ...more) => (path.endsWith('/2') ? Promise.reject(new Error('line')) : ada.put(path, ...more)),
  };
  const order = { sources: photos, card: {}, mode: 'open', seal: sealFile } as const;
  const onPhase = (phase: PickPhase) => phases.push(phase);
  await expect(makePickLink({ ...order, api: failing, onPhase })).rejects.toThrow('line');
  expect(phases.at(-1)).toEqual({ step: 'previews', done: 3, of: 3 });
  const elsewhere: PickTransport = {
    ...ada,
    // The link is really created; just the address in the answer is swapped for one on another
    // host. It must be refused with badLink, and the created link removed as well.
    json: async (method, path, body) => {
      const answer = await ada.json(method, path, body);
      return path === '/teammate/links' && method === 'POST'
        ? { ...(answer as object), base: 'http://evil.example/l/x' }
        : answer;
    },
  };
  await expect(makePickLink({ ...order, api: elsewhere })).rejects.toMatchObject({ code: 'badLink' });
  await expect.poll(() => readdirSync(join(folder, 'teammate/photo-links')).length).toBe(before);
});

test('an original that didn’t arrive is sent again as it was, before another link’s is sealed', async () => {
  const [first, second] = [await made('open'), await made('open')];
  const sent: string[] = [];
  let isDown = true;
  const api: PickTransport = {
    ...ada,
    async put(path, body, headers) {
      // The hash is that of the sealed bytes, so equal hashes mean that the very same sealed file
      // was sent, not one sealed anew.
      sent.push(`${path.includes(first.id) ? 'first' : 'second'} ${headers['X-Content-Sha256']}`);
      if (isDown) throw Object.assign(new Error('upload 503'), { status: 503 });
      await ada.put(path, body, headers);
    },
  };
  const upload = ({ id, key }: MadePickLink) =>
    uploadOriginals({ id, key, sources: photos, which: [0], api, seal: sealFile });
  await expect(upload(first)).rejects.toMatchObject({ status: 503 });
  // The original of the first link is still waiting, so this call tries that one before it seals
  // its own. It fails there, and nothing of the second link has been sent: sent[1] is the first
  // link's file again.
  await expect(upload(second)).rejects.toMatchObject({ status: 503 });
  expect(sent[1]).toBe(sent[0]);
  isDown = false;
  // Now two uploads happen in one call: sent[2] is the waiting file of the first link, sent[3] the
  // second link's own. The answer names just the index of the link that was asked for.
  expect(await upload(second)).toEqual([0]);
  expect(sent[2]).toBe(sent[0]);
  expect(sent[3]).toMatch(/^second/);
  // Empty because the second link's call already delivered it and noted it under the first link's
  // id.
  expect(await upload(first)).toEqual([]);
  expect((await activityOf(first)).originals).toEqual([0]);

  // A link that was turned off meanwhile holds nobody up.
  isDown = true;
  // Leaves a sealed file of the third link waiting. After the revocation its upload is answered as
  // ended, sendWaiting forgets it, and since another link is at work the call goes on. Index 0 of
  // the second link was sent before, so the answer is [1].
  const third = await made('open');
  await expect(upload(third)).rejects.toMatchObject({ status: 503 });
  await own('POST /teammate/links/:link/revoke', { link: third.id });
  isDown = false;
  const { id, key } = second;
  expect(await uploadOriginals({ id, key, sources: photos, which: [0, 1], api, seal: sealFile })).toEqual([1]);
});

test('an original that can’t be read holds up none of the others, and is tried again', async () => {
  // Fails on the first call and then falls back to the real function, like a photo that becomes
  // readable later.
  const original = vi.fn(photo(0).original).mockRejectedValueOnce(new Error('in the cloud'));
  const sources = [{ ...photo(0), original }, photo(1), photo(2)];
  const link = await made('open', sources);
  const { id, key } = link;
  const upload = () => uploadOriginals({ id, key, sources, which: [0, 1, 2], api: ada, seal: sealFile });
  // The error comes after the loop is through, and is the original cause, not the UnreadOriginal
  // around it. That is why 1 and 2 are with the service by the next line.
  await expect(upload()).rejects.toThrow('in the cloud');
  expect((await activityOf(link)).originals).toEqual([1, 2]);
  expect(await upload()).toEqual([0]);
});

test('an original that is too big is left out, told of, and read only once', async () => {
  // One byte over the limit. The object below passes instanceof Blob and has a size of its own,
  // but no content: nothing that large is allocated, and the size check must turn it away before
  // the sealing.
  const bytes = { size: LINK_LIMITS.fileBytesMax + 1 };
  const original = vi.fn(async () => ({
    name: 'film.mp4',
    type: 'video/mp4',
    bytes: Object.create(Blob.prototype, { size: { value: bytes.size } }) as Blob,
  }));
  const sources = [{ ...photo(0), original }, photo(1)];
  const { id, key } = await made('open', sources);
  const upload = () => uploadOriginals({ id, key, sources, which: [0, 1], api: ada, seal: sealFile });
  expect(await upload()).toEqual([1]);
  // Index 1 is noted as sent and 0 as left out, so nothing remains to do and the film isn't read a
  // second time.
  expect(await upload()).toEqual([]);
  expect(original).toHaveBeenCalledOnce();
  expect([...leftOutOf(id)]).toEqual([[0, 'film.mp4']]);
  // What originals.ts knows of links lives as long as the module, beyond a single test.
  forgetOriginals(id);
});

test('the phone keeps its links sealed, each for itself, and drops those that have ended', async () => {
  const kept = new Map<string, unknown>();
  const store: KeyValueStore = {
    get: async (key) => kept.get(key),
    set: async (key, value) => void kept.set(key, value),
    delete: async (key) => void kept.delete(key),
  };
  const jobs = pickJobs(store, crypto.subtle);
  // A negative number of days gives a job that has already ended.
  const job = (at: number, days = 1): PickJob => ({
    id: `link-number-${String(at).padStart(4, '0')}`,
    key: newLinkKey(),
    ids: ['a', 'b'],
    kinds: ['photo', 'video'],
    expiresAt: new Date(Date.now() + days * 86_400_000).toISOString(),
  });
  const [one, old, other] = [job(1), job(2, -1), job(3)];
  for (const each of [one, old, other]) await jobs.put(each);
  // Puts the sealed record of one link under the name of another. It must not open there: all()
  // leaves it out and deletes it, together with the expired one.
  kept.set(`pick-job:${other.id}`, kept.get(`pick-job:${one.id}`));
  expect(await jobs.all()).toEqual([one]);
  expect([...kept.keys()]).toEqual(['pick-job:link-number-0001', 'pick-jobs']);
  // Adds 60 to the one that is there, which makes 61. The newest 60 stay, newest first, so 0069
  // leads, 0010 is last and 0001 has dropped out. The store then holds 60 records and the list, 61
  // entries.
  for (let at = 10; at < 70; at++) await jobs.put(job(at));
  const ids = (await jobs.all()).map(({ id }) => id);
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([60, 'link-number-0069', 'link-number-0010']);
  expect(kept.size).toBe(61);

  // The phone has closed the database for a moment.
  const { get } = store;
  // Reading fails while writing still works. If a failed read passed for an empty list, the next
  // put would write a list of one and lose the other 60; the last line checks that the list is as
  // before.
  store.get = async () => Promise.reject(new Error('closed'));
  expect(await jobs.all()).toEqual([]);
  await jobs.put(job(99)).catch(() => {});
  await jobs.drop(job(5).id);
  store.get = get;
  expect((await jobs.all()).map(({ id }) => id)).toEqual(ids);
});

// In the second case the name is a direction mark between spaces, and nothing is left of it after
// cleaning. The address steps in: ben.o-neil+photos becomes "ben o neil photos", and its first
// word gets a capital.
test.each([
  ['Ada Lindqvist', 'x@y.z', 'Ada'],
  [' \u202e ', 'ben.o-neil+photos@example.org', 'Ben'],
  [null, null, ''],
])('%j, %j introduces themselves as %j', (name, email, first) => {
  expect(firstName(name, email)).toBe(first);
});

test('only a team that the sender may invite to can be joined', () => {
  const team = (id: string, kind: string, mayInvite: boolean) => ({
    id,
    kind,
    name: id,
    role: '',
    memberCount: 1,
    pendingInviteCount: 0,
    permissions: { 'teammate-invite': mayInvite },
  });
  // Each fails one condition: the personal team is passed over although inviting is allowed, the
  // other because it isn't.
  expect(joinableTeam([team('own', 'personal', true), team('a', 'team', false)])).toBeNull();
  expect(joinableTeam([team('a', 'team', false), team('b', 'team', true)])).toEqual({ id: 'b', name: 'b' });
});

test('the page’s own way sends the bytes as they are, and fails with the status', async () => {
  const asked = vi.fn(async (_address: string, _options: RequestInit) => new Response(null, { status: 507 }));
  vi.stubGlobal('fetch', asked);
  const put = webTransport('/api/v1').put('/teammate/links/x/files/0', new Blob(['x']), {
    'X-Cipher-Size': '1',
  });
  await expect(put).rejects.toMatchObject({ message: 'upload 507', status: 507 });
  expect(asked.mock.calls[0]).toMatchObject([
    '/api/v1/teammate/links/x/files/0',
    { method: 'PUT', credentials: 'include', headers: { 'Content-Type': 'application/octet-stream' } },
  ]);
});

test('with an account go its links and all that lay behind them', async () => {
  // Ben's account is the one to go, since made() and own depend on Ada's. The first test needs him
  // signed in, so this one has to run after it.
  const ben = asker('ben');
  const card = { from: 'Ben' };
  const { id } = await makePickLink({ sources: photos, card, mode: 'open', api: ben, seal: sealFile });
  await visitor('POST /teammate/links/:link/visits', { link: id });
  await ben.json('DELETE', '/account');
  await expect(visitor('POST /teammate/links/:link/visits', { link: id })).rejects.toMatchObject({
    status: 404,
  });
  await expect.poll(() => readdirSync(join(folder, 'teammate/photo-links'))).not.toContain(id);
});
