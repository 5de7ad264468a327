/*
 * Starts the whole service for each test, and talks to it as windows do: over HTTP for what is
 * asked, and over a socket for what is typed and heard. A `Visitor` signs in, opens a page by its
 * id and keeps a document of its own, which the service's updates fill. A write counts as stored
 * when the service acknowledges it, and as refused when no acknowledgement comes in time. What
 * others hear arrives later, so the tests poll for it, or use a later answer as a sign that
 * earlier messages have come. The files on disk are read directly to see what was really kept.
 */
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { io, type Socket } from 'socket.io-client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import * as Y from 'yjs';
import {
  type PagePresence,
  type ServiceToShell,
  SHARED_TEXT,
  type ShellToService,
  SYNC_NAMESPACE,
} from '#shared/service/sync-events.ts';
import type { FolderSnapshot } from '#shared/service/versions.ts';
import { WORKFLOWS_NAMESPACE } from '#shared/service/workflows.ts';
import { LocalStore } from '../../desktop/main/workspace/local-store.ts';
import { type Service, startService } from '../service.ts';

const PLAN = 'harbour/Spring fair/Plan/index.html';
/**
 * One path for all tests: it is removed after each, and the next service is started on it anew.
 */
const folder = mkdtempSync(join(tmpdir(), 'lx-rooms-'));
let service: Service;
let visitors: Visitor[] = [];

beforeEach(async () => {
  // Port 0 lets the system choose a free one, so addresses are always built from `service.origin`.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});
afterEach(async () => {
  // The sockets go first, then the service, and the folder last, when the service no longer writes
  // to it.
  for (const { socket } of visitors) socket.disconnect();
  visitors = [];
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Somebody on a page: a socket and the document that it fills. */
class Visitor {
  /**
   * It holds what this visitor has typed, stored or not, beside what the service has sent.
   */
  readonly doc = new Y.Doc();
  readonly socket: Socket<ServiceToShell, ShellToService>;
  readonly ask: (method: string, path: string, body?: object) => Promise<Record<string, unknown>>;
  people: PagePresence[] = [];

  /**
   * Private, because the socket is not connected yet when this returns: `signIn` waits for that.
   */
  private constructor(token: string, ticket: string) {
    this.ask = (method, path, body) => ask(method, path, body, token);
    // Without `forceNew`, several visitors in one process could share a connection. Each needs its
    // own, since tests close one and go on with another.
    this.socket = io(service.origin + SYNC_NAMESPACE, { auth: { ticket }, forceNew: true });
    // The first event brings the document when a page is opened, the second each later change.
    // Both are Yjs updates in Base64 and are applied alike; one that comes twice changes nothing.
    for (const event of ['yjs:sync', 'yjs:update'] as const) {
      this.socket.on(event, ({ update }) => Y.applyUpdate(this.doc, Uint8Array.fromBase64(update), 'room'));
    }
    // Each message replaces the list as a whole, so whoever has left is simply missing from the
    // next one.
    this.socket.on('presence:list', ({ people }) => (this.people = people));
  }

  /**
   * The password gives a token for HTTP, and the token a ticket for the socket. It doesn't use
   * `this`, so it can be handed to `map` as it is.
   */
  static async signIn(person: string): Promise<Visitor> {
    const { token } = await ask('POST', '/auth/login', { email: `${person}@lumivex.test`, password: 'x' });
    const { ticket } = await ask('GET', '/auth/ws-ticket', undefined, String(token));
    const visitor = new Visitor(String(token), String(ticket));
    // Noted before it is connected, so that `afterEach` closes it even when the connection never
    // comes about.
    visitors.push(visitor);
    // Before that, they hear of nothing.
    await new Promise<void>((resolve) => visitor.socket.once('connect', resolve));
    return visitor;
  }

  async open(path = PLAN): Promise<this> {
    const { id } = await this.ask('GET', `/pages/resolve?filePath=${encodeURIComponent(path)}`);
    // The listener below is set in the same turn, before an answer can arrive. The one from the
    // constructor was there earlier and runs first, so the document is filled when this settles.
    this.socket.emit('page:join', { pageId: String(id) });
    await new Promise<void>((resolve) => this.socket.once('yjs:sync', () => resolve()));
    return this;
  }

  get text(): string {
    return this.doc.getText(SHARED_TEXT).toString();
  }

  /** Settles once the service has stored it. */
  write(word: string): Promise<void> {
    // The word is in the visitor's own document at once; the promise is about the service alone.
    return this.socket.emitWithAck('yjs:update', this.#put(word));
  }

  /** For what the service can't or may not store: nothing says so. Settles a good while after it has come there. */
  async writeInVain(word: string): Promise<void> {
    // The acknowledgement has to be missing for 1.5 seconds. The word stays in the visitor's own
    // document all the same, so the file or another visitor must be looked at to see that it went
    // nowhere.
    await expect(this.socket.timeout(1500).emitWithAck('yjs:update', this.#put(word))).rejects.toThrow();
  }

  /**
   * Puts the word at the end of the first heading and sends only that change. With "fair</h1>", "
   * in May" gives "fair in May</h1>", and the next word lands behind it. The page must be open and
   * have a heading, or there is no place to insert.
   */
  #put(word: string): { update: string } {
    const before = Y.encodeStateVector(this.doc);
    this.doc.getText(SHARED_TEXT).insert(this.text.indexOf('</h1>'), word);
    return { update: Y.encodeStateAsUpdate(this.doc, before).toBase64() };
  }
}

/**
 * The status stands among the fields of the answer, so one object tells both. An answer that is a
 * list comes out with its places as keys: its first entry is under 0, beside `status`.
 */
async function ask(
  method: string,
  path: string,
  body?: object,
  token?: string,
): Promise<Record<string, unknown>> {
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  // An empty body is read as an empty object, so that answers without content can be asked for
  // their status, too.
  return { status: answer.status, ...JSON.parse((await answer.text()) || '{}') };
}

/**
 * Paths begin with the short name of the workspace, which is also its folder here.
 */
const onDisk = (path = PLAN) => join(folder, 'workspaces', path);

test('whoever opens a page while its folder moves to another workspace writes nothing that stays behind', async () => {
  mkdirSync(onDisk('ada/Notes'), { recursive: true });
  // So many pages make the move last long enough for somebody to open one and type while it goes
  // on.
  for (let name = 0; name < 400; name++) writeFileSync(onDisk(`ada/Notes/${name}.html`), '<h1>Notes</h1>');
  const ada = await Visitor.signIn('ada');
  const wish = { sourcePath: 'ada/Notes', destWorkspaceSlug: 'harbour', mode: 'move' };
  const moved = ada.ask('POST', '/files/transfer-folder', wish);
  // All rooms that there were are held by then.
  await sleep(100);
  let [isMoving, stored] = [true, 0];
  void moved.then(() => (isMoving = false));
  // Not awaited, since the page may be opened late or not at all. `stored` goes up only after a
  // write is acknowledged, so it counts just the words that the service has promised to keep.
  void ada.open('ada/Notes/7.html').then(async () => {
    for (; isMoving; stored++) await ada.write(` ${stored}!`);
  });
  expect((await moved).status).toBe(200);
  // A late write to the old place would bring the folder back.
  expect(existsSync(onDisk('ada/Notes'))).toBe(false);
  // Each acknowledged word has to be in the new place, whether it was typed before the move or
  // during it.
  for (let word = 0; word < stored; word++)
    expect(readFileSync(onDisk('harbour/Notes/7.html'), 'utf8')).toContain(` ${word}!`);
});

test('what Vyr is changing for somebody is known to the others until it is done', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  await ada!.open();
  await ben!.open();
  // Everybody's held elements in one list; people who hold nothing add nothing to it.
  const held = () => ben!.people.flatMap((person) => person.held ?? []);
  ada!.socket.emit('presence:hold', { held: ['intro'] });
  await expect.poll(held).toEqual(['intro']);
  // An empty list lets go of everything, and that has to reach the others as well.
  ada!.socket.emit('presence:hold', { held: [] });
  await expect.poll(held).toEqual([]);
});

test('whoever only reads a page sends the others no more than where they are', async () => {
  const [ada, chiara] = await Promise.all(['ada', 'chiara'].map(Visitor.signIn));
  await ada!.open();
  await chiara!.open();
  // A million letters are sent as the place of a cursor, and 200 of them reach the other.
  chiara!.socket.emit('presence:set', { cursor: { elementId: 'x'.repeat(1_000_000) } });
  const said = () => ada!.people.flatMap(({ cursor }) => cursor?.elementId.length ?? []);
  await expect.poll(said).toEqual([200]);
});

// Eighty sockets send two cursors each, which makes 160 messages. Told of each one separately, a
// visitor would get about 160 lists; fewer than 40 are allowed. All are the same person, so the
// list of people goes by sockets and not by names.
test('when a whole class moves its cursors at once, each is told of them together, and of the last ones, too', async () => {
  const first = await Visitor.signIn('ada');
  const others = await Promise.all(Array.from({ length: 79 }, () => Visitor.signIn('ada')));
  const all = [first, ...others];
  await Promise.all(all.map((visitor) => visitor.open()));
  // The lists that come while people arrive must be over before the counting starts.
  await expect.poll(() => all.every(({ people }) => people.length === all.length)).toBe(true);
  let told = 0;
  first.socket.on('presence:list', () => told++);
  for (const { socket } of all)
    for (const elementId of ['title', 'intro']) socket.emit('presence:set', { cursor: { elementId } });
  // "intro" is sent second by each, so seeing it for all shows that gathering the messages doesn't
  // lose the last ones.
  const areAt = ({ people }: Visitor) => people.filter(({ cursor }) => cursor?.elementId === 'intro').length;
  await expect.poll(() => all.every((visitor) => areAt(visitor) === all.length)).toBe(true);
  expect(told).toBeLessThan(all.length / 2);
});

test('a page that can’t be written stops what reads it, and nothing else; the service ends all the same', async () => {
  const write = LocalStore.prototype.write;
  // Only pages in one folder fail. It is a `function` with its own `this`, so that other pages are
  // still written by the store that was asked. The path it gets is relative to the workspace and
  // has no "harbour/" in front.
  const full = vi.spyOn(LocalStore.prototype, 'write').mockImplementation(function (this: LocalStore, ...page) {
    return page[0].startsWith('Spring fair/Plan/')
      ? Promise.reject(new Error('no space left'))
      : write.apply(this, page);
  });
  // This runs after `afterEach`, so the page still can't be written while the service closes, and
  // the closing has to manage with that.
  onTestFinished(() => full.mockRestore());
  const ada = await (await Visitor.signIn('ada')).open();
  await ada.writeInVain(' in May');
  const folder = (name: string) => `/workspaces/ws-harbour/folders/${encodeURIComponent(name)}`;
  const edit = { pagePath: 'harbour/Open day/Boat trips/index.html', prompt: 'Make it shorter' };
  // The first two have nothing to do with the page that can't be written, and go through. The last
  // one publishes the folder that it lies in, and would publish it without the words in its room,
  // so it fails.
  const answers = {
    publishing: await ada.ask('POST', `${folder('Open day')}/publish`, {}),
    'an AI edit': await ada.ask('POST', '/ai/page-edit-inline/device/begin', edit),
    'the page itself': await ada.ask('POST', `${folder('Spring fair')}/publish`, {}),
  };
  expect(Object.entries(answers).map(([what, { status }]) => [what, status])).toEqual([
    ['publishing', 200],
    ['an AI edit', 200],
    ['the page itself', 500],
  ]);
});

test('what couldn’t be written is kept as soon as it can, and its writer hears of it, without another letter', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  // Only the first write fails. The room tries again by itself about a second later, and the one
  // acknowledgement that `write` awaits comes after that.
  const full = vi.spyOn(LocalStore.prototype, 'write').mockRejectedValueOnce(new Error('no space left'));
  // Keeps the warning out of the output, and lets the test see that it was given.
  const log = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => {
    full.mockRestore();
    log.mockRestore();
  });
  await ada.write(' in May');
  expect(readFileSync(onDisk(), 'utf8')).toContain(' in May</h1>');
  expect(log).toHaveBeenCalledWith(expect.any(String), expect.stringContaining('no space left'));
});

test('a service that ends says so to every window', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  // Listening begins before the service is told to close, as the message comes during that.
  const heard = new Promise<string>((resolve) =>
    ada.socket.once('service:updating', () => resolve('updating')),
  );
  await service.close();
  expect(await heard).toBe('updating');
  // `afterEach` closes whatever `service` holds, so there has to be a running one again.
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});

test('what one writes is with the other and in the file; a reader changes nothing', async () => {
  const [ada, ben, chiara] = await Promise.all(['ada', 'ben', 'chiara'].map(Visitor.signIn));
  for (const visitor of [ada!, ben!, chiara!]) await visitor.open();
  // Sorted, because the three may arrive in any order.
  await expect.poll(() => ada!.people.map(({ userId }) => userId).sort()).toEqual(['ada', 'ben', 'chiara']);
  // Sent before Ada's word, so that it would be in the file by the time that is compared.
  await chiara!.writeInVain(' by Chiara');
  await ada!.write(' by Ada');
  await expect.poll(() => ben!.text).toContain('spring fair by Ada</h1>');
  // Ben's document comes from the service alone. If it equals the file, the reader's words are in
  // neither, and Ada's are in both.
  expect(readFileSync(onDisk(), 'utf8')).toBe(ben!.text);
});

test('whose access is taken back while they write changes nothing more, and hears of it', async () => {
  const [ben, emil] = await Promise.all(['ben', 'emil'].map(Visitor.signIn));
  // POST gives the share and PATCH changes it; null as the role takes it back.
  const share = (method: string, role: string | null) =>
    ben!.ask(method, '/workspaces/ws-harbour/share', {
      folderId: 'harbour/Spring fair',
      emailOrUserId: 'emil@lumivex.test',
      role,
    });
  await share('POST', 'EDITOR');
  await emil!.open();
  const revoked = new Promise((resolve) => emil!.socket.once('access:revoked', resolve));
  // Shows that the share works while it lasts, so the refusal further down comes from taking it
  // back.
  await emil!.write(' by Emil');
  expect(readFileSync(onDisk(), 'utf8')).toContain(' by Emil</h1>');
  await share('PATCH', null);
  await emil!.writeInVain(' and Emil');
  // Emil's socket stays connected, and the message names the page that he is no longer on.
  expect(await revoked).toEqual({ resourceKey: `file:${PLAN}` });
  expect(readFileSync(onDisk(), 'utf8')).not.toContain('and Emil');
});

test('whose page goes where they may not follow hears of it, and not where it is', async () => {
  const [ben, emil] = await Promise.all(['ben', 'emil'].map(Visitor.signIn));
  const about = { folderId: 'harbour/Spring fair', emailOrUserId: 'emil@lumivex.test', role: 'EDITOR' };
  await ben!.ask('POST', '/workspaces/ws-harbour/share', about);
  await ben!.ask('POST', '/folders', { parentPath: 'harbour', name: 'Dismissals' });
  await emil!.open();
  // Emil's share is for the folder "Spring fair". The page goes to one beside it, where he has no
  // access.
  const revoked = new Promise((resolve) => emil!.socket.once('access:revoked', resolve));
  await ben!.ask('POST', '/items/move', { sourcePath: PLAN, destinationFolder: 'harbour/Dismissals' });
  await emil!.writeInVain(' by Emil');
  // The key is the old path. The new one would tell him the name of a folder that he may not see.
  expect(await revoked).toEqual({ resourceKey: `file:${PLAN}` });
});

test('who is shared with hears of it at once, and whoever is removed hears of nobody any more', async () => {
  const [ada, ben, emil] = await Promise.all(['ada', 'ben', 'emil'].map(Visitor.signIn));
  await ada!.open();
  // Emil has no page open: word of a share reaches the person and not just those in a room.
  const shared = new Promise((resolve) => emil!.socket.once('share:received', resolve));
  const about = { folderId: 'harbour/Spring fair', emailOrUserId: 'emil@lumivex.test', role: 'VIEWER' };
  await ada!.ask('POST', '/workspaces/ws-harbour/share', about);
  expect(await shared).toEqual({ folderPath: 'harbour/Spring fair', role: 'VIEWER' });
  await ben!.open();
  const revoked = new Promise((resolve) => ben!.socket.once('access:revoked', resolve));
  await ada!.ask('DELETE', '/workspaces/ws-harbour/members/ben');
  await revoked;
  // Taking Ben out of the workspace also takes him off the page, so the others no longer see him
  // there.
  await expect.poll(() => ada!.people.map(({ userId }) => userId)).toEqual(['ada']);
});

test('whoever asked to join hears at once that they are in', async () => {
  const [ada, emil] = await Promise.all(['ada', 'emil'].map(Visitor.signIn));
  const requests = '/workspaces/ws-harbour/join-requests';
  // The answer is a list, which `ask` spreads into an object, so only reading by place works on it
  // and list methods don't.
  const waiting = (await ada!.ask('GET', requests)) as unknown as { id: string }[];
  const joined = new Promise((resolve) => emil!.socket.once('share:received', resolve));
  await ada!.ask('POST', `${requests}/${waiting[0]!.id}/approve`);
  expect(await joined).toEqual({ folderPath: 'harbour', role: 'VIEWER' });
});

test('a reader who may write from now on is asked to look again', async () => {
  const [ada, chiara] = await Promise.all(['ada', 'chiara'].map(Visitor.signIn));
  await chiara!.open();
  // The service ends the connection itself. After "transport close" the client connects again of
  // its own accord, which it would not do had the service ended only the socket.
  const cut = new Promise((resolve) => chiara!.socket.once('disconnect', resolve));
  await ada!.ask('PATCH', '/workspaces/ws-harbour/members/chiara', { role: 'EDITOR' });
  expect(await cut).toBe('transport close');
});

test('a window that signs out gets nothing more; the person’s other one does', async () => {
  // Two separate sign-ins of the same person, each with its own token.
  const [here, there, dana] = await Promise.all(['ben', 'ben', 'dana'].map(Visitor.signIn));
  for (const visitor of [here!, there!, dana!]) await visitor.open();
  const closed = new Promise((resolve) => here!.socket.once('disconnect', resolve));
  await here!.ask('POST', '/auth/logout');
  // Only when the one window is cut off does Dana write, so nothing can reach it from before.
  await closed;
  await dana!.write(' by Dana');
  await expect.poll(() => there!.text).toContain(' by Dana');
  // Checked after the other window has the word, so there was time for it to come here, too.
  expect(here!.text).not.toContain(' by Dana');
});

test('a message that can’t be read fails alone', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  // The typed `emit` would not let these wrong messages through.
  const send = ada.socket.emit.bind(ada.socket) as (event: string, ...said: unknown[]) => void;
  for (const event of ['page:join', 'page:leave', 'yjs:update', 'presence:set', 'page:operation']) {
    // Nothing at all, null, a number, and an object with wrong types in its fields: four forms for
    // each of five events, so twenty messages. An error in the handling of one of them must end
    // neither the socket nor the service.
    for (const said of [[], [null], [7], [{ update: {}, cursor: 'x', pageId: ['..'] }]]) send(event, ...said);
  }
  // The same socket is used again, so it has outlived them all.
  await ada.open();
  await ada.write(' still');
  expect(readFileSync(onDisk(), 'utf8')).toContain(' still</h1>');
});

test('a handshake that can’t be read is refused', async () => {
  // Turning this into text throws, since neither of its two methods is a function. The refusal has
  // to be the usual one and not that error.
  const noText = { toString: 1, valueOf: 1 };
  for (const namespace of [SYNC_NAMESPACE, WORKFLOWS_NAMESPACE]) {
    const auth = { ticket: noText, token: noText };
    // Without `reconnection: false` the client might go on trying after some failures, while the
    // test waits for one answer.
    const socket = io(service.origin + namespace, { auth, forceNew: true, reconnection: false });
    const refused = await new Promise<Error>((resolve) => socket.on('connect_error', resolve));
    expect(refused.message).toBe('Not signed in');
  }
});

test('a save that comes beside the room reaches everybody in it, unless it is based on an older page', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  const path = `/files/${encodeURIComponent(PLAN)}`;
  // The revision goes back with the save and tells which page the change was made to.
  const { content, revision } = await ada.ask('GET', path);
  const changed = String(content).replace('spring', 'summer');
  expect(await ada.ask('POST', path, { content: changed, revision })).toMatchObject({ status: 200 });
  await expect.poll(() => ada.text).toBe(changed);
  // Ada's letter makes the page newer than that revision. The same revision that gave 200 before
  // now gives 409, and "old" never replaces the page.
  await ada.write('!');
  expect(await ada.ask('POST', path, { content: 'old', revision })).toMatchObject({ status: 409 });
  // Written past the service altogether. When Ben opens the page the service takes the change in,
  // and Ada, who was there before, gets it through the same room.
  writeFileSync(onDisk(), readFileSync(onDisk(), 'utf8').replace('Still open', 'To decide'));
  const ben = await (await Visitor.signIn('ben')).open();
  expect(ben.text).toContain('To decide');
  await expect.poll(() => ada.text).toBe(ben.text);
});

test('whoever has a page open sees it go back to an earlier version, and another file take its place', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  const before = ada.text;
  const versions = `/workspaces/_/folders/${encodeURIComponent('harbour/Spring fair')}/snapshots`;
  const { id } = await ada.ask('POST', versions, { label: 'First' });
  await ada.write(' in May');
  await ada.ask('POST', `${versions}/${id}/restore-file`, { filePath: PLAN });
  // The earlier version comes to Ada as a change of her open document; she neither joins again nor
  // asks for the page.
  await expect.poll(() => ada.text).toBe(before);

  const bytes = Buffer.from(before.replace('</h1>', ' of the harbour</h1>'));
  const place = { destPath: PLAN.slice(0, PLAN.lastIndexOf('/')), fileName: 'index.html', replace: true };
  // The size is that of the bytes and not of the letters, which differ as soon as a letter takes
  // more than one byte.
  const { uploadId } = await ada.ask('POST', '/uploads/init', { ...place, totalSize: bytes.length });
  const piece = { chunkIndex: 0, data: bytes.toString('base64') };
  await ada.ask('POST', `/uploads/${uploadId}/chunk`, piece);
  await ada.ask('POST', `/uploads/${uploadId}/complete`);
  // The file is replaced only when the upload is completed, and the page that Ada has open has to
  // follow that, too.
  await expect.poll(() => ada.text).toBe(bytes.toString());
});

test('the versions of a page say who has written them last', async () => {
  const [ada, ben] = await Promise.all(
    ['ada', 'ben'].map(async (person) => (await Visitor.signIn(person)).open()),
  );
  const authors = async () => {
    const path = `/workspaces/_/folders/${encodeURIComponent('harbour/Spring fair')}/snapshots`;
    const { snapshots } = (await ada!.ask('GET', path)) as { snapshots: FolderSnapshot[] };
    // Snapshots are of the whole folder, so only those are kept in which this page has changed.
    // The newest comes first, and that is the one compared.
    const ofPage = snapshots.filter(({ changedFiles }) => changedFiles?.some((file) => file.path === PLAN));
    return ofPage.map(({ author }) => author?.displayName);
  };
  await ada!.write(' in June');
  expect((await authors())[0]).toBe('Ada Lindqvist');
  // Both write in one room within a short time, and still the last version has to name Ben and not
  // Ada.
  await ben!.write(' or July');
  expect((await authors())[0]).toBe('Ben Okafor');
});

test('a page that is renamed keeps its room, and one that is deleted stays deleted', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  await ada.ask('POST', '/items/rename', { path: 'harbour/Spring fair', newName: 'Summer fair' });
  // Ada doesn't join again after the renaming: her old room has moved along with the folder and
  // writes to the new place.
  await ada.write(' in June');
  const moved = PLAN.replace('Spring fair', 'Summer fair');
  expect(readFileSync(onDisk(moved), 'utf8')).toContain(' in June</h1>');
  await ada.ask('DELETE', `/items/${encodeURIComponent(moved)}`);
  await ada.writeInVain(' or July');
  // The room still has the text, so a write after the deletion would make the file anew.
  expect(() => readFileSync(onDisk(moved))).toThrow('ENOENT');
});

test('whoever comes to a page right after its folder was renamed is in one room with those who were on it', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  await ada!.open();
  // What belongs to the folder's pages takes a while to follow.
  const comments = onDisk('harbour/.lumivex/comments');
  mkdirSync(comments, { recursive: true });
  // Four hundred files of comments whose pages lie in the folder. Each is named by the first 32
  // digits of the hash of its page's path, so the renaming has to see to all of them.
  for (let at = 0; at < 400; at++) {
    const page = `Spring fair/${at}.html`;
    const name = createHash('sha256').update(page).digest('hex').slice(0, 32);
    writeFileSync(`${comments}/${name}.json`, JSON.stringify({ v: 1, page, comments: {} }));
  }
  const renamed = ada!.ask('POST', '/items/rename', { path: 'harbour/Spring fair', newName: 'Summer fair' });
  const moved = PLAN.replace('Spring fair', 'Summer fair');
  // Looks every millisecond, to catch the moment when the folder has its new name but the request
  // isn't answered yet.
  await expect.poll(() => existsSync(onDisk(moved)), { interval: 1 }).toBe(true);
  // In that moment the new place must lead to the room that Ada is in. A second room for the same
  // file would keep their words apart, or write one over the other.
  await ben!.open(moved);
  await ada!.write(' in June');
  await expect.poll(() => ben!.text).toContain(' in June</h1>');
  await ben!.write(' and July');
  await expect.poll(() => ada!.text).toContain(' in June and July</h1>');
  await renamed;
  // Once and not twice: two rooms that were joined later could have put the same words in again.
  expect(readFileSync(onDisk(moved), 'utf8').match(/ in June and July/g)).toHaveLength(1);
});

test('whoever works beside others hears what these upload and sync, a folder’s files together, and what leaves the web', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  await ben!.open();
  const heard: string[] = [];
  ben!.socket.on('files:changed', ({ filePath }) => heard.push(filePath));
  // Waits until the path has been heard of at some time, whatever else has come before or since.
  const told = async (path: string) => expect.poll(() => heard).toContain(path);
  const file = { destPath: 'harbour/Uploads', fileName: 'a.csv', totalSize: 0 };
  const { uploadId } = await ada!.ask('POST', '/uploads/init', file);
  // A file of no bytes is complete without a single piece.
  await ada!.ask('POST', `/uploads/${uploadId}/complete`);
  await told('harbour/Uploads/a.csv');
  for (let page = 0; page < 20; page++)
    await ada!.ask('POST', `/files/harbour/Synced/${page}.html`, { content: `<p>${page}` });
  await told('harbour/Synced/19.html');
  // Twenty pages were synced one after another. Fewer than twenty messages in all, with the one
  // for the upload among them, means that several pages were told of together.
  expect(heard.length).toBeLessThan(20);
  // The empty file stands for its folder, and what is heard is the folder's path.
  await ada!.ask('POST', '/files/harbour/Empty/.folder', { content: '' });
  await told('harbour/Empty');
  await ada!.ask('POST', '/media/upload', { key: 'harbour/Pictures/media/a.png', content: 'AAAA' });
  await told('harbour/Pictures/media/a.png');
  // A new page isn't taken for the one that had its name before.
  await ada!.ask('POST', '/files/harbour/Plans/New.html', { content: '<p>June' });
  await ada!.ask('POST', '/items/rename', { path: 'harbour/Plans/New.html', newName: 'June.html' });
  // Once for the new page and once for its renaming, which names the old path.
  await expect.poll(() => heard.filter((path) => path === 'harbour/Plans/New.html').length).toBe(2);
  await ada!.ask('POST', '/files/harbour/Plans/New.html', { content: '<p>July' });
  // A third message for the same path: the page made now counts as new, although one of that name
  // was told of a moment ago.
  await expect.poll(() => heard.filter((path) => path === 'harbour/Plans/New.html').length).toBe(3);

  const publish = '/workspaces/ws-harbour/folders/Synced/publish';
  await ada!.ask('POST', publish, { visibility: 'public' });
  // Emptied in place, because the listener keeps adding to this same list. What is found in it
  // afterwards can only come from taking the folder off the web.
  heard.length = 0;
  expect(await ada!.ask('DELETE', publish)).toMatchObject({ success: true });
  await told('harbour/Synced');
});

test('a guest hears that the page they are on is renamed, and deleted', async () => {
  const [ada, emil] = await Promise.all(['ada', 'emil'].map(Visitor.signIn));
  const about = { folderId: 'harbour/Spring fair', emailOrUserId: 'emil@lumivex.test', role: 'EDITOR' };
  await ada!.ask('POST', '/workspaces/ws-harbour/share', about);
  await emil!.open();
  const heard: unknown[] = [];
  emil!.socket.on('files:changed', (change) => heard.push(change));
  await ada!.ask('POST', '/items/rename', { path: PLAN, newName: 'Programme.html' });
  const newPath = PLAN.replace('index.html', 'Programme.html');
  await ada!.ask('DELETE', `/items/${encodeURIComponent(newPath)}`);
  await expect
    .poll(() => heard)
    .toEqual([
      { type: 'rename', filePath: PLAN, newPath },
      { type: 'deleted', filePath: newPath },
    ]);
});

test('only those who may read a page’s answers hear that there is a new one', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  const form = { pagePath: PLAN, formId: 'f', title: 'Fees', fields: [{ name: 'fee' }] };
  const { writeKey } = await ada!.ask('POST', '/form-keys', form);
  const heard: string[] = [];
  ada!.socket.on('submission:new', () => heard.push('ada'));
  ben!.socket.on('submission:new', () => heard.push('ben'));
  await Promise.all([ada!.open(), ben!.open()]);
  // Sent without a token: whoever fills in the form needs only the key in the address.
  const answer = () => ask('POST', `/ds/${writeKey}`, { data: { responses: { fee: '3' } } });
  await answer();
  await expect.poll(() => heard.toSorted()).toEqual(['ada', 'ben']);
  // The list comes as an object with numbers as keys and `status` beside them. The status is a
  // number without a `name`, so the search passes over it.
  const listed = Object.values(await ada!.ask('GET', '/datasets?workspaceId=ws-harbour'));
  const { id } = (listed as { id: string; name?: string }[]).find(({ name }) => name === 'Fees')!;
  // From now on Ben may no longer read the answers, and Ada still may.
  await ada!.ask('PATCH', `/datasets/${id}/access-scope`, { accessScope: 'MEMBERS' });
  await answer();
  // Two from the first answer and one from the second. The count alone doesn't say whose the third
  // is, so that is looked at below.
  await expect.poll(() => heard.length).toBe(3);
  // What was said before has arrived when this is answered.
  await ben!.write(' now');
  expect(heard[2]).toBe('ada');
  // Checked again after Ben's write was acknowledged, so that a message on its way to him would
  // have been counted.
  expect(heard).toHaveLength(3);
});

test('whoever has a text open hears that a colleague has written in it', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  const { filePath } = await ada!.ask('POST', '/files', {
    folderPath: 'harbour/Open day',
    fileName: 'list.txt',
  });
  // Ben is on another page of the workspace, not in the text itself, and hears of it nevertheless.
  await ben!.open();
  const heard: unknown[] = [];
  ben!.socket.on('files:changed', (change) => heard.push(change));
  await ada!.ask('POST', `/files/${encodeURIComponent(String(filePath))}`, { content: 'Bread' });
  // Only that it was written, and where; the new content isn't sent along.
  await expect.poll(() => heard).toEqual([{ type: 'written', filePath }]);
});

test('whoever is on a page hears at once what is said about it, and not what is only asked', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  await ben!.open();
  const { id } = await ben!.ask('GET', `/pages/resolve?filePath=${encodeURIComponent(PLAN)}`);
  const heard: unknown[] = [];
  ben!.socket.on('comments:changed', ({ pageId }) => heard.push(pageId));
  const comments = `/pages/${encodeURIComponent(String(id))}/comments`;
  const said = await ada!.ask('POST', comments, { body: 'Says who?' });
  await expect.poll(() => heard).toEqual([id]);
  await ada!.ask('GET', comments);
  // A POST like the others, but with nothing said in it. It must not make the others load the
  // comments again.
  await ada!.ask('POST', `${comments}/reconcile`, { presentElementIds: [] });
  await ada!.ask('POST', `${comments}/${said.id}/replies`, { body: 'The mayor' });
  await ada!.ask('PATCH', `${comments}/${said.id}/resolve`, { resolved: true });
  // The comment, the reply and the resolving count, which makes three. The reading and the
  // reconciling between them add nothing.
  await expect.poll(() => heard).toEqual([id, id, id]);
});

test('what moves out of somebody’s sight goes from the folder that they see, and they aren’t told where to', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  const own = { parentPath: 'harbour', name: 'Out of sight', accessScope: 'PRIVATE' };
  await ada!.ask('POST', '/folders', own);
  await ada!.ask('POST', '/folders', { parentPath: 'harbour/Open day', name: 'Ideas' });
  // Ben joins after the folders are made, and listens only from then on, so making them doesn't
  // count.
  await ben!.open();
  const heard: unknown[] = [];
  ben!.socket.on('files:changed', (change) => heard.push(change));
  const destinationFolder = 'harbour/Out of sight';
  await ada!.ask('POST', '/items/move', { sourcePath: 'harbour/Open day/Ideas', destinationFolder });
  // This happens where Ben can't see, and must not be heard of.
  await ada!.ask('POST', '/items/rename', { path: `${destinationFolder}/Ideas`, newName: 'Plans' });
  // Made last and in plain sight: when it is heard of, what came before has had its turn. The
  // count of two is then the move and this one.
  await ada!.ask('POST', '/folders', { parentPath: 'harbour/Open day', name: 'More' });
  await expect.poll(() => heard.length).toBe(2);
  // The folder that the item left is named as changed. Ben learns neither that something was moved
  // nor where it is.
  expect(heard[0]).toEqual({ type: 'created', filePath: 'harbour/Open day' });
  // Nor where from, when it comes back.
  const back = { sourcePath: `${destinationFolder}/Plans`, destinationFolder: 'harbour/Open day' };
  await ada!.ask('POST', '/items/move', back);
  await expect.poll(() => heard.length).toBe(3);
  // For Ben it is simply new, under the name that it was given out of his sight.
  expect(heard[2]).toEqual({ type: 'created', filePath: 'harbour/Open day/Plans' });
});

test('what is typed while a page and its folder get other names is in the page, and in no other', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  const ben = await Visitor.signIn('ben');
  const typed: Promise<void>[] = [];
  // A word every 3 milliseconds, without waiting for the one before. Each is its own number, so a
  // lost, doubled or misplaced one shows.
  const typing = setInterval(() => typed.push(ada.write(`${typed.length},`)), 3);
  let page = PLAN;
  for (let time = 0; time < 24; time++) {
    // Every third time the folder gets a new name, and otherwise the page: 8 and 16 of the 24. The
    // first turn makes "Plan" into "Plans 0", the second "index.html" in it into "Plan 1.html".
    const [path, newName] =
      time % 3 ? [page, `Plan ${time}.html`] : [page.replace(/\/[^/]+$/, ''), `Plans ${time}`];
    const { newPath } = await ben.ask('POST', '/items/rename', { path, newName });
    // Puts the new path in place of the old one, be that the whole path of the page or just its
    // folder.
    page = page.replace(path, String(newPath));
  }
  clearInterval(typing);
  // Every word has to be acknowledged, including those typed in the middle of a renaming.
  await Promise.all(typed);
  expect(readFileSync(onDisk(page), 'utf8')).toBe(ada.text);
  // Each word goes in right before the end of the heading, so they stand there as "0,1,2," and so
  // on without a gap.
  expect(ada.text).toContain(`${typed.map((_, number) => `${number},`).join('')}</h1>`);
  // A write that went to an earlier name would have made a second page here.
  const pages = readdirSync(onDisk('harbour/Spring fair'), { recursive: true }).filter((name) =>
    /Plan.*html$/.test(String(name)),
  );
  expect(pages.map((name) => `harbour/Spring fair/${name}`)).toEqual([page]);
});

test('what is typed while a page is saved out of its chat is in the saved page alone', async () => {
  const ada = await Visitor.signIn('ada');
  const { threads } = await ada.ask('GET', '/chat/threads?workspaceId=ws-harbour');
  const thread = `/chat/threads/${(threads as { id: string }[])[0]!.id}`;
  for (let time = 0; time < 3; time++) {
    const { folderPath } = await ada.ask('POST', `${thread}/build-target`, { name: `Tale ${time}` });
    const content = '<!doctype html><html><body><h1>Tale</h1></body></html>';
    const file = { folderPath, fileName: 'index.html', content };
    const { filePath } = await ada.ask('POST', '/files', file);
    const made = await ada.ask('POST', `${thread}/page-artifacts`, { folderPath, openPath: filePath });
    // A window of its own on the page, while the other one saves.
    const writer = await (await Visitor.signIn('ada')).open(String(filePath));
    const typed: Promise<void>[] = [];
    const typing = setInterval(() => typed.push(writer.write(`${typed.length},`)), 3);
    // 100, 110 and 120 milliseconds, so that each save meets the typing at another moment.
    await new Promise((resolve) => setTimeout(resolve, 100 + time * 10));
    const { id } = made.artifact as { id: string };
    const saved = await ada.ask('POST', `/chat/artifacts/${id}/save`, { destPath: 'harbour' });
    clearInterval(typing);
    await Promise.all(typed);
    expect(saved).toMatchObject({ status: 200 });
    // Compared with what the writer sees, so words typed during the save have to be in the new
    // place as well.
    expect(readFileSync(onDisk(`harbour/Tale ${time}/index.html`), 'utf8')).toBe(writer.text);
    expect(() => readFileSync(onDisk(String(filePath)))).toThrow('ENOENT');
  }
});

test('an old address leads to where its page is now, also for who was away', async () => {
  const [ada, ben, emil] = await Promise.all(['ada', 'ben', 'emil'].map(Visitor.signIn));
  const about = { folderId: 'harbour/Spring fair', emailOrUserId: 'emil@lumivex.test', role: 'VIEWER' };
  await ada!.ask('POST', '/workspaces/ws-harbour/share', about);
  // Fetched while the page still has its first name. Ben uses it after both the page and its
  // folder have others.
  const { id } = await ben!.ask('GET', `/pages/resolve?filePath=${encodeURIComponent(PLAN)}`);
  await ada!.ask('POST', '/items/rename', { path: PLAN, newName: 'Programme.html' });
  await ada!.ask('POST', '/items/rename', { path: 'harbour/Spring fair', newName: 'Summer fair' });
  const now = 'harbour/Summer fair/Plan/Programme.html';
  // Ben is a member and Emil has only the folder shared with him; the old address has to work for
  // both.
  for (const reader of [ben!, emil!])
    expect(await reader.ask('GET', `/pages/${id}`)).toMatchObject({ status: 200, filePath: now });
  // Joined with the old id directly, since `open` would first ask for one by path.
  ben!.socket.emit('page:join', { pageId: String(id) });
  await expect.poll(() => ben!.text).toContain('spring fair</h1>');
  await ben!.write(' by Ben');
  expect(readFileSync(onDisk(now), 'utf8')).toContain(' by Ben</h1>');
});

test('whoever was away comes back to the page that they were on, though another one has its name by now', async () => {
  const [ada, ben] = await Promise.all(['ada', 'ben'].map(Visitor.signIn));
  const idOf = async (path: string) =>
    String((await ben!.ask('GET', `/pages/resolve?filePath=${encodeURIComponent(path)}`)).lastingId);
  // Unlike the path, this id has to stay with the page itself.
  const before = await idOf(PLAN);
  await ada!.ask('POST', '/items/rename', { path: PLAN, newName: 'Last year.html' });
  const folderPath = 'harbour/Spring fair/Plan';
  // A new page takes the very path that Ben knew.
  await ada!.ask('POST', '/files', { folderPath, fileName: 'index.html', content: '<h1>Another</h1>' });
  const now = `${folderPath}/Last year.html`;
  expect(await ben!.ask('GET', `/pages/${before}`)).toMatchObject({ status: 200, filePath: now });
  // The path leads to the newcomer and the old id to the renamed page, so the two have different
  // ids.
  expect(await ben!.ask('GET', `/pages/${await idOf(PLAN)}`)).toMatchObject({ filePath: PLAN });

  ben!.socket.emit('page:join', { pageId: before });
  await expect.poll(() => ben!.text).toContain('spring fair</h1>');
  await ben!.write(' by Ben');
  // Ben joined by the old id, so his words belong in the renamed page and must not touch the one
  // that has its name now.
  const [written, other] = [now, PLAN].map((path) => readFileSync(onDisk(path), 'utf8'));
  expect([written, other]).toEqual([
    expect.stringContaining(' by Ben</h1>'),
    expect.not.stringContaining('Ben'),
  ]);
  await ada!.ask('DELETE', `/items/${encodeURIComponent(now)}`);
  // Once the page is deleted its id leads nowhere, and not to the page that has taken its name.
  expect(await ben!.ask('GET', `/pages/${before}`)).toMatchObject({ status: 404 });
});

test('whoever was cut off while the service started anew finds the same document', async () => {
  const ada = await (await Visitor.signIn('ada')).open();
  await ada.write(' in May');
  await service.close();
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  const back = await (await Visitor.signIn('ada')).open();
  // Ada's document from before the restart is joined with the new one. Had the service made a new
  // document from the file, the page would stand in it twice; with the history kept, nothing
  // changes.
  Y.applyUpdate(back.doc, Y.encodeStateAsUpdate(ada.doc));
  expect(back.text).toBe(ada.text);
});

test('without a ticket there is no socket, and each ticket opens one', async () => {
  const { token } = await ask('POST', '/auth/login', { email: 'ada@lumivex.test', password: 'x' });
  const { ticket } = await ask('GET', '/auth/ws-ticket', undefined, String(token));
  const outcomes: string[] = [];
  // No ticket, a fresh one, and the same one again.
  for (const auth of [{}, { ticket }, { ticket }]) {
    const socket = io(service.origin + SYNC_NAMESPACE, { auth, forceNew: true, reconnection: false });
    const outcome = new Promise<string>((resolve) => {
      socket.on('connect', () => resolve('in'));
      socket.on('connect_error', ({ message }) => resolve(message));
    });
    // One after the other, because the third attempt has to come when the ticket has been used.
    outcomes.push(await outcome);
    socket.disconnect();
  }
  expect(outcomes).toEqual(['Not signed in', 'in', 'Not signed in']);
});

test('only who runs the service hears at once that somebody has reported something', async () => {
  const [ada, ben] = [await Visitor.signIn('ada'), await Visitor.signIn('ben')];
  const heard: string[] = [];
  for (const [name, visitor] of Object.entries({ ada, ben })) {
    visitor.socket.on('sys-admin:nudge', ({ kind }) => heard.push(`${name}: ${kind}`));
    // Both ask to hear such news. Ben's wish is passed over without an answer, so it shows only in
    // what he hears later.
    visitor.socket.emit('sys-admin:join');
    // What was said before has arrived when this is answered.
    await visitor.open();
  }
  await ben.ask('POST', '/support/bugs', { description: 'The page is empty', accessConsent: true });
  // Ben reports it himself and still hears nothing: one entry, and it is Ada's.
  await vi.waitFor(() => expect(heard).toEqual(['ada: incident']));
});
