/*
 * Drives a real `LocalApi` over a real folder on disk and checks what it answers and what lies in
 * the files afterwards. Before a test, a temporary root is made with an API over its `work`
 * folder; `put` and the calls of `node:fs` play other programs, while `ask` plays a page, a window
 * or the program itself. Both sides meet in the shared `root` and `api`, so a test that needs
 * other dependencies assigns a new API to `api` before it asks. Many tests turn on order: a rename
 * is held halfway, requests are begun, and only then is the rename let go. Files beside `work` lie
 * outside the workspace and show that nothing leads there.
 */
import { hash } from 'node:crypto';
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { strToU8, zipSync } from 'fflate';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { LocalIdentity } from '#shared/shell/local-identity.ts';
import { takingAlong } from '../private-share/taking-along.ts';
import { loadWorkbookLibrary } from '../sheets/workbook-library.ts';
import { LocalStore } from '../workspace/local-store.ts';
import type { RequestingFrame } from './answers.ts';
import { LocalApi, type LocalApiDependencies } from './local-api.ts';
import { localIdOf } from './local-id.ts';

/**
 * Without a display name, comments are signed with the part of the address before the @, here
 * `ann.lee`, while the list of people to mention gives an empty name. Tests below count on both.
 */
const ann = { id: 'ann', displayName: null, email: 'ann.lee@example.org' };

let root: string;
/**
 * The API gets a function that reads this variable, not the object itself. A test may therefore
 * change `identity` after the API was made, and the next request sees the change.
 */
let identity: LocalIdentity;
let log: string[];
let api: LocalApi;

// `work` itself is not created here: `put` or the API makes it when something is written. As root,
// identity and log are new for each test, paths such as `work/a.html` can be used again without
// traces of an earlier test.
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), 'lumivex-'));
  identity = { user: ann, cloudWorkspaces: [], localName: 'On this computer', seenAnnouncements: [] };
  log = [];
  api = make();
});
afterEach(() => rmSync(root, { recursive: true }));

/**
 * `more` is spread last, so whatever a test passes replaces the default of the same name. The
 * result has to be assigned to `api`, since `ask` and `renameSlowly` use that variable. A second
 * API made in one test still works on the same root, and so on the same files.
 */
function make(more: Partial<LocalApiDependencies> = {}): LocalApi {
  return new LocalApi({
    store: new LocalStore(join(root, 'work'), {
      // Deletes for good instead of using the trash of the system, so a test run leaves nothing
      // there and a deleted file can't be found again under the root.
      moveToTrash: async (path) => rmSync(path, { recursive: true }),
      isOpenToOthers: true,
    }),
    identity: () => identity,
    log: (line) => log.push(line),
    preloadPath: join(root, 'runtime.js'),
    staticRoot: join(root, 'static'),
    ...more,
  });
}

/**
 * The path starts at the root, not at the workspace: `work/a.html` is `~local/a.html` to the API,
 * and `secret` is outside of it. Without content a file holds its own path, which later tells
 * whether it is untouched: `work/Notes/a.txt` still reading `work/Notes/a.txt` was not written
 * over.
 */
function put(path: string, content: string | Uint8Array = path): void {
  mkdirSync(dirname(join(root, path)), { recursive: true });
  writeFileSync(join(root, path), content);
}

/**
 * Who asks is decided here: `frame` makes the request that of an open document with its narrower
 * rights, `device` that of the program's own AI steps. With neither, it is the person's window.
 */
interface Asked {
  body?: unknown;
  headers?: Record<string, string>;
  frame?: RequestingFrame;
  device?: boolean;
}

/** "POST /files": the status, the JSON or text that came, and the headers. */
async function ask(request: string, { body, headers, frame, device }: Asked = {}) {
  // Only the first two words count, so a blank in a path must be encoded by the caller; anything
  // after a second blank would be dropped without a word.
  const [method = '', path] = request.split(' ');
  // A string is sent as it stands and anything else as JSON. That lets a test send broken JSON or
  // a bare HTML page. Without a body the API gets null, not an empty buffer.
  const answer = await api.handle({
    method,
    url: new URL(`http://app.test/api/v1${path}`),
    body: body === undefined ? null : Buffer.from(typeof body === 'string' ? body : JSON.stringify(body)),
    headers: new Headers(headers),
    capability: frame,
    origin: device ? 'device' : undefined,
  });
  // `Response` accepts null but no other body with a status such as 204 or 304, so this line also
  // fails when such an answer carries one. Reading the text drains a streamed file to its end,
  // which the byte tests need to compare what came.
  const text = await new Response(answer.body, answer).text();
  const isJson = answer.headers['Content-Type']?.startsWith('application/json');
  return { status: answer.status, body: isJson ? JSON.parse(text) : text, headers: answer.headers };
}

// The window still knows only the old path and the revision it read there. The save has to find
// the file under `Customers`, report that as `newPath`, and must not bring `Clients` back by
// creating the missing folder.
test.each(['plan.html', 'list.txt'])(
  'an open %s whose folder another program renames is saved where it is now',
  async (name) => {
    put(`work/Clients/${name}`);
    const file = `/files/${encodeURIComponent(`~local/Clients/${name}`)}`;
    const { revision } = (await ask(`GET ${file}`)).body;
    renameSync(join(root, 'work/Clients'), join(root, 'work/Customers'));
    const { body } = await ask(`POST ${file}`, { body: { content: '<p>Hi', revision } });
    expect(body).toMatchObject({ success: true, newPath: `~local/Customers/${name}` });
    expect(readFileSync(join(root, 'work/Customers', name), 'utf8')).toBe('<p>Hi');
    expect(existsSync(join(root, 'work/Clients'))).toBe(false);
  },
);

// A page that links to itself gets that link rewritten when it moves: `plan.html#end` becomes
// `list.html#end`. The file then differs from the revision that the window holds, so the save is
// answered with 409 and the words on disk stay. The answer names the new path and the present
// revision, from which the window can go on.
test.each(['another program', 'another part of the program'])(
  'words for a page that %s has moved go where it is, also when its links were written anew there',
  async (who) => {
    const [before, now] = ['work/Clients/plan.html', 'work/Team/list.html'];
    put(before, '<a href="plan.html#end">End</a>');
    put('work/Team/a.txt');
    const { revision } = (await ask('GET /files/~local/Clients/plan.html')).body;
    renameSync(join(root, before), join(root, now));
    // The file has already been renamed on disk. This call only tells the store of it, as a part
    // of the program would; in the other case nobody tells it and the API has to notice by itself.
    if (who !== 'another program') await api.store.followPlaced('Clients/plan.html', 'Team/list.html', 'move');
    const content = '<a href="plan.html#end">The end</a>';
    const { status, body } = await ask('POST /files/~local/Clients/plan.html', { body: { content, revision } });
    expect([status, body.newPath]).toEqual([409, '~local/Team/list.html']);
    expect((await ask(`GET /files/${body.newPath}`)).body).toMatchObject({
      content: '<a href="list.html#end">End</a>',
      revision: body.revision,
    });
    expect(existsSync(join(root, before))).toBe(false);
  },
);

// Neither side waits for the other, so where the rename falls within the save is left to chance.
// Five rounds, each with folder names of its own, give the race several goes, and each must end
// with `two` in the new folder and no old folder left.
test('words that are saved while their folder gets another name arrive there', async () => {
  for (const at of [1, 2, 3, 4, 5]) {
    put(`work/Old${at}/plan.html`, 'one');
    const { revision } = (await ask(`GET /files/~local/Old${at}/plan.html`)).body;
    const [{ status }] = await Promise.all([
      ask(`POST /files/~local/Old${at}/plan.html`, { body: { content: 'two', revision } }),
      api.store.rename(`Old${at}`, `New${at}`),
    ]);
    expect([status, await api.store.read(`New${at}/plan.html`)]).toEqual([200, 'two']);
    expect(existsSync(join(root, `work/Old${at}`))).toBe(false);
  }
});

// The answer maps old paths to new ones and holds only what has moved. A page still in its place,
// a path that was never there and one of another workspace are left out, not returned as null. The
// last check allows further entries, as `plan.html` moved earlier and stays in its own place when
// the folder is renamed.
test('a page that another program has moved is found by the path that a star or a link has', async () => {
  const places = async () => {
    const paths = ['~local/Club/plan.html', '~local/Club/list.html', '~local/never.html', 'elsewhere/x.html'];
    return (await ask('POST /items/places', { body: { paths } })).body.places;
  };
  for (const name of ['plan', 'list']) {
    put(`work/Club/${name}.html`);
    await ask(`GET /files/~local/Club/${name}.html`);
  }
  expect(await places()).toEqual({});
  renameSync(join(root, 'work/Club/plan.html'), join(root, 'work/year.html'));
  expect(await places()).toEqual({ '~local/Club/plan.html': '~local/year.html' });
  renameSync(join(root, 'work/Club'), join(root, 'work/Team'));
  expect(await places()).toMatchObject({ '~local/Club/list.html': '~local/Team/list.html' });
});

// Appending changes the size, the time and the content, and renaming changes the path, with no
// request in between to notice one before the other. Only the identity of the file on its disk
// stays, so a match by name or by content would lose the comment here.
test('a page that another program changes and renames before anybody looks has its comments', async () => {
  put('work/Club/plan.html', '<p>Plan');
  const comments = (name: string) => `/pages/${localIdOf(`Club/${name}`)}/comments`;
  await ask(`POST ${comments('plan.html')}`, { body: { body: 'Nice' } });
  appendFileSync(join(root, 'work/Club/plan.html'), ' of the year');
  renameSync(join(root, 'work/Club/plan.html'), join(root, 'work/Club/year.html'));
  expect((await ask(`GET ${comments('year.html')}`)).body.comments).toMatchObject([{ body: 'Nice' }]);
});

// The wiring writes a key beginning with `lk_` into the form, and answers are sent to that key. A
// copied page starts with the same key in its text, so the copy has to get its own: the source
// keeps its one answer and the copy begins with none.
test('the copy of a form that another program has renamed leaves it its answers', async () => {
  const asked = { html: '<form data-lx-quiz="Boats"></form>', pagePath: '~local/Quiz.html' };
  const { html: content } = (await ask('POST /capture-pages/wire', { body: asked })).body;
  await ask('POST /files/~local/Quiz.html', { body: { content } });
  await ask(`POST /ds/${/lk_\w+/.exec(content)![0]}`, { body: { data: { score: 1 } } });
  renameSync(join(root, 'work/Quiz.html'), join(root, 'work/Boats.html'));
  const copy = { sourcePath: '~local/Boats.html', destPath: '~local/Boats 2.html' };
  await ask('POST /files/copy-item', { body: copy });
  expect((await ask('GET /datasets/overview')).body).toMatchObject([
    { page: copy.sourcePath, count: 1 },
    { page: copy.destPath, count: 0 },
  ]);
});

// A closing window can't wait to hear of its previous save, so its last one lists that save's name
// in `unheard`. Both carry the same old `revision`, and the list is what lets the last go through
// after the first has changed the file. In whichever order they arrive, even when the first never
// does, the file must end with the last words.
test('the last save of a window that goes is in the file, whatever became of the one before it', async () => {
  const file = '/files/~local/Plan.html';
  const [opened, first, last] = ['<p>Plan', '<p>Plan one', '<p>Plan one two'];
  const save = (name: string, body: object, revision?: string) =>
    ask(`POST ${file}`, { body: { name, revision, ...body } });
  // Written without a revision, so it replaces whatever the round before has left. The revision it
  // returns is the common start of both saves.
  const begin = async () => (await save('', { content: opened })).body.revision;
  // One change for each text that the server may have when the last save arrives, told apart by
  // its length in `of`. For `<p>Plan`, 7 characters, it inserts ` one two` at 7; for `<p>Plan
  // one`, 11 characters, it inserts ` two` at 11. Both lead to the same final text.
  const changes = [opened, first].map((text) => ({
    index: text.length,
    deleteCount: 0,
    insert: last.slice(text.length),
    of: text.length,
  }));
  const now = async () => (await ask(`GET ${file}`)).body.content;
  for (const how of [{ content: last }, { changes }]) {
    for (const order of ['first, last', 'last, first', 'last', 'together']) {
      const revision = await begin();
      // The order and the kind of save are part of the name, so no two rounds share one. With a
      // repeated name, `unheard` could point to a save of an earlier round.
      const [one, two] = [`one ${order}`, `two ${order}`].map((name) => name + Object.keys(how)[0]) as [
        string,
        string,
      ];
      const steps: Record<string, () => Promise<{ status: number }>> = {
        first: () => save(one, { content: first }, revision),
        last: () => save(two, { unheard: [one], ...how }, revision),
      };
      if (order === 'together') await Promise.all([steps.first!(), steps.last!()]);
      else for (const step of order.split(', ')) await steps[step]!();
      expect([order, await now()]).toEqual([order, last]);
    }
  }

  // Taken back to what was there before, it still counts as later.
  const revision = await begin();
  // `gone` has not arrived yet when `back` lists it as unheard. When it does arrive, the file
  // holds just the text that its revision was given for, and still it is refused with 409: having
  // been overtaken counts, not only what the file says.
  await save('back', { content: opened, unheard: ['gone', ''] }, revision);
  expect((await save('gone', { content: first }, revision)).status).toBe(409);

  // What others have made of it isn't written over, and it is told where they began.
  await save('mine', { content: first }, revision);
  // Somebody else builds on the save named `mine`. A later save that follows `mine` can then no
  // longer replace the file, and `follows` tells the window that its own words up to that save did
  // arrive, so only what came after them has to be joined.
  await save('', { content: `${first} theirs` });
  for (const how of [{ content: last }, { changes }]) {
    const refused = await save('late', { unheard: ['mine'], ...how }, revision);
    expect(refused).toMatchObject({ status: 409, body: { follows: 'mine' } });
  }
  expect(await now()).toBe(`${first} theirs`);
});

test('a page is made, read, saved and found again', async () => {
  const wish = { folderPath: '~local', fileName: 'Plan é.html', ensureUnique: true };
  const { body: made } = await ask('POST /files', { body: wish });
  expect(made).toMatchObject({ success: true, filePath: '~local/Plan é.html' });
  const file = `/files/${encodeURIComponent(made.filePath)}`;
  const { body: read } = await ask(`GET ${file}`);
  const { body: saved } = await ask(`POST ${file}`, { body: { content: '<p>Hi', revision: read.revision } });

  // This save starts from the revision before the last one, so it is refused. The 409 carries the
  // revision that the file has now, not the one that was sent.
  const late = await ask(`POST ${file}`, { body: { content: '<p>Ho', revision: read.revision } });
  expect(late).toMatchObject({
    status: 409,
    body: { statusCode: 409, error: 'Conflict', revision: saved.revision },
  });
  // Sent as `text/html`, the body is the page itself instead of JSON with a `content` field, and
  // so it carries no revision. It also marks the page as a document, which the listing below has
  // to show.
  await ask(`POST ${file}`, { body: '<div data-lx-doc>', headers: { 'content-type': 'text/html' } });

  const { body: before } = await ask(`GET ${file}`);
  // The new place is beside `work`, so for the workspace the page is gone rather than moved.
  // Saving then creates it again under its old path and says so with `madeAnew`, unlike a move
  // within the workspace, which is answered with `newPath`.
  renameSync(join(root, 'work/Plan é.html'), join(root, 'moved.html'));
  const words = { content: before.content, revision: before.revision };
  expect((await ask(`POST ${file}`, { body: words })).body).toMatchObject({ success: true, madeAnew: true });

  const { body: listed } = await ask('POST /folders/import', { body: { path: '~local' } });
  expect(listed.tree).toMatchObject([
    { name: 'Plan é.html', path: made.filePath, pageKind: 'doc', effectiveRole: 'OWNER' },
  ]);
  expect(listed.tree[0].updatedAt).toBeTypeOf('number');
  writeFileSync(join(root, 'work/Plan é.html'), '<section data-lumivex-slide>');
  expect((await ask('GET /dirs/~local')).body.tree[0].pageKind).toBe('slides');
});

// Each line is a method, a path and, after a second blank, the raw body. The slashes before the
// dots are written as `%2F`, as `URL` would otherwise resolve the dots before the API sees them.
// One body is cut off on purpose and must give 400, not a failure of the server.
test.each([
  ['GET /files/~local/none.html', 404],
  ['GET /files/~local%2F..%2F..%2Fsecret', 400],
  ['GET /files/acme/plan.html', 400],
  ['GET /files/~local/Notes', 400],
  ['POST /folders/import {"path":"~local/None"}', 404],
  ['POST /folders/import {"path":"~local/plan.html"}', 404],
  ['GET /media/raw/~local/linked/secret', 403],
  ['GET /preview/%ff', 404],
  ['POST /files/~local/a.html {"content":7}', 400],
  ['POST /files/~local/a.html {"cont', 400],
  ['POST /items/rename {"path":"~local/Notes","newName":"a/b"}', 400],
  ['POST /items/rename {"path":"~local/Notes"}', 400],
  ['DELETE /items/~local', 400],
  ['GET /nothing', 404],
  ['POST /generate', 403],
  ['POST /analytics/batch', 204],
])('%s answers %i', async (line, status) => {
  const [, request = '', body] = /^(\S+ \S+)(?: (.*))?$/.exec(line)!;
  put('work/Notes/a.html');
  put('secret');
  // The link lies in the workspace but leads to the root above it, so `~local/linked/secret` looks
  // like an inner path and ends outside. It has to be refused by where it leads, with 403.
  symlinkSync(root, join(root, 'work/linked'));
  const answer = await ask(request, { body });
  expect(answer.status).toBe(status);
  if (status !== 204) expect(answer.body).toMatchObject({ statusCode: status, message: expect.any(String) });
  // Messages of the file system tend to name full paths. None of the answers may show where the
  // workspace lies on the disk.
  expect(JSON.stringify(answer.body)).not.toContain(root);
});

// `CAFE` has to find `café`, `Cafe` and `caf&eacute;`, so case, accents and entities are levelled
// before comparing. Style rules, the CSS file and the folder that begins with a dot hold the word,
// too, but must not appear. The control characters U+0002 and U+0003 enclose the hit within a
// snippet.
test('pages and documents are found by their words, the last changed first, and only by the person', async () => {
  put('work/Trips/rome.html', '<title>x</title><style>café</style><p>A caf&eacute; in <b>Rome</b>');
  put('work/old.html', '<p>Cafe');
  put('work/notes.md', 'In a café');
  put('work/site.css', '.café {}');
  const xml = '<w:document><w:body><w:p><w:r><w:t>Coffee at the Café</w:t></w:r></w:p></w:body></w:document>';
  writeFileSync(join(root, 'work/Offer.docx'), zipSync({ 'word/document2.xml': strToU8(xml) }));
  put('work/.hidden/page.html', 'café');
  // Gives the three files times of 1, 2 and 3 seconds after 1970, in the order of the list.
  // `rome.html` keeps the present time, so the expected order is rome, Offer, notes and old.
  for (const [at, name] of ['old.html', 'notes.md', 'Offer.docx'].entries())
    utimesSync(join(root, 'work', name), at + 1, at + 1);
  const { body } = await ask('GET /search?q=CAFE&wsSlug=~local');
  expect(body).toMatchObject({
    results: [
      {
        path: '~local/Trips/rome.html',
        label: 'rome',
        snippet: expect.stringMatching(/A \u0002café\u0003 in Rome/),
      },
      { path: '~local/Offer.docx', label: 'Offer.docx', snippet: 'Coffee at the \u0002Café\u0003' },
      { path: '~local/notes.md' },
      { path: '~local/old.html' },
    ],
  });
  const frame = { docRel: 'old.html', folderRel: '' } as RequestingFrame;
  expect((await ask('GET /search?q=cafe', { frame })).status).toBe(404);
});

// The id of a page comes from its path, so each rename or move gives it another one:
// `Notes/a.html`, then `Ideas/a.html`, then `Old/Ideas/a.html`. The comment must be found under
// the last. A copy onto the path of its own source is allowed with `ensureUnique` and becomes `Old
// (2)`, which also survives the deletion of the source.
test('items move, and their comments with them', async () => {
  put('work/Notes/a.html');
  const comments = (rel: string) => `/pages/${localIdOf(rel)}/comments`;
  expect((await ask(`POST ${comments('Notes/a.html')}`, { body: { body: 'Nice' } })).status).toBe(201);
  await ask('POST /items/rename', { body: { path: '~local/Notes', newName: 'Ideas' } });
  await ask('POST /folders', { body: { parentPath: '~local', name: 'Old' } });
  const moved = await ask('POST /items/move', {
    body: { sourcePath: '~local/Ideas', destinationFolder: '~local/Old' },
  });
  expect(moved.body).toEqual({ success: true, newPath: '~local/Old/Ideas' });
  const { body } = await ask(`GET ${comments('Old/Ideas/a.html')}`);
  expect(body).toMatchObject({ comments: [{ body: 'Nice', user: { displayName: 'ann.lee' } }] });

  const copy = { sourcePath: '~local/Old', destPath: '~local/Old', ensureUnique: true };
  expect((await ask('POST /files/copy-item', { body: copy })).body.destPath).toBe('~local/Old (2)');
  await ask('DELETE /items/~local/Old');
  expect((await ask('GET /dirs/~local')).body.tree.map(({ path }: { path: string }) => path)).toEqual([
    '~local/Old (2)',
  ]);
});

/** Renames a folder; what belongs to its pages begins to follow when `follow` is called. */
async function renameSlowly(from: string, to: string) {
  // The added listener returns a promise that only the test resolves, and the rename waits for it.
  // When this function returns, the folder has its new name on disk while what belongs to its
  // pages has not followed. `renamed` is handed back within an object because an async function
  // that returned the bare promise would wait for it and never come to `follow`.
  const { promise, resolve: follow } = Promise.withResolvers<void>();
  api.store.belongings.add({ name: 'slow', turn: 'first', moved: () => promise, replaced() {} });
  const renamed = api.store.rename(from, to);
  await expect.poll(() => existsSync(join(root, 'work', to))).toBe(true);
  return { follow, renamed };
}

test('a comment right after its folder was renamed stays, beside the earlier ones', async () => {
  put('work/Notes/a.html');
  const comments = (rel: string) => `/pages/${localIdOf(rel)}/comments`;
  await ask(`POST ${comments('Notes/a.html')}`, { body: { body: 'First' } });
  const { follow, renamed } = await renameSlowly('Notes', 'Ideas');
  // Both requests are begun without waiting, since they may depend on `follow`, which is called
  // only later. `setImmediate` lets them run as far as they can first. The list must then show the
  // earlier comment, and the new one must join it instead of starting a list of its own.
  const shown = ask(`GET ${comments('Ideas/a.html')}`);
  const said = ask(`POST ${comments('Ideas/a.html')}`, { body: { body: 'Second' } });
  await setImmediate();
  follow();
  const bodies = async (asked: typeof shown) =>
    (await asked).body.comments.map(({ body }: { body: string }) => body);
  expect([await bodies(shown), (await said).status]).toEqual([['First'], 201]);
  await renamed;
  expect(await bodies(ask(`GET ${comments('Ideas/a.html')}`))).toEqual(['First', 'Second']);
});

test.each(['Notes', 'Ideas'])(
  'a page that is made in “%s” while that becomes “Ideas” has nothing of a deleted one of its name',
  async (folder) => {
    put('work/Notes/a.html');
    const comments = (rel: string) => `/pages/${localIdOf(rel)}/comments`;
    await ask(`POST ${comments('Notes/a.html')}`, { body: { body: 'Old' } });
    await ask('DELETE /items/~local/Notes/a.html');
    const { follow, renamed } = await renameSlowly('Notes', 'Ideas');
    // The request stays open while the rename is held. The poll waits until the file is on disk
    // under `Ideas`, also when `Notes` was named, so the page is sure to exist before the old
    // comments are moved. Those belong to a deleted page of the same name and must not attach
    // themselves to it.
    const made = ask('POST /files', { body: { folderPath: `~local/${folder}`, fileName: 'a.html' } });
    await expect.poll(() => existsSync(join(root, 'work/Ideas/a.html'))).toBe(true);
    follow();
    await renamed;
    expect((await made).body).toMatchObject({ filePath: '~local/Ideas/a.html', created: true });
    expect((await ask(`GET ${comments('Ideas/a.html')}`)).body.comments).toEqual([]);
  },
);

test('so has one whose folder gets a third name before it has arrived under the second', async () => {
  put('work/Notes/a.html');
  const comments = (rel: string) => `/pages/${localIdOf(rel)}/comments`;
  await ask(`POST ${comments('Notes/a.html')}`, { body: { body: 'Old' } });
  await ask('DELETE /items/~local/Notes/a.html');
  const { follow, renamed } = await renameSlowly('Notes', 'Ideas');
  const made = ask('POST /files', { body: { folderPath: '~local/Ideas', fileName: 'a.html' } });
  await expect.poll(() => existsSync(join(root, 'work/Ideas/a.html'))).toBe(true);
  // The second rename begins while the first is still held, so the new page has passed through
  // `Ideas` to `Plans` before anything that belongs to it could follow. The answer has to name the
  // last place, and the old comment must not surface there.
  const again = api.store.rename('Ideas', 'Plans');
  await expect.poll(() => existsSync(join(root, 'work/Plans'))).toBe(true);
  follow();
  await Promise.all([renamed, again]);
  expect((await made).body).toMatchObject({ filePath: '~local/Plans/a.html', created: true });
  expect((await ask(`GET ${comments('Plans/a.html')}`)).body.comments).toEqual([]);
});

test('a page that is made as soon as one of its name is gone keeps its comments', async () => {
  put('work/a.html');
  const comments = `/pages/${localIdOf('a.html')}/comments`;
  // Holds the deletion after the file is gone but before it is finished. A new page of that name
  // and its comment come in between. Once the deletion goes on, it may clear away only what
  // belonged to the old page, not the comment written since.
  const { promise, resolve: end } = Promise.withResolvers<void>();
  api.store.belongings.add({ name: 'slow', moved() {}, trashed: () => promise });
  const deleted = ask('DELETE /items/~local/a.html');
  await expect.poll(() => existsSync(join(root, 'work/a.html'))).toBe(false);
  await ask('POST /files', { body: { folderPath: '~local', fileName: 'a.html' } });
  await ask(`POST ${comments}`, { body: { body: 'New' } });
  end();
  await deleted;
  expect((await ask(`GET ${comments}`)).body.comments).toMatchObject([{ body: 'New' }]);
});

test('a form that is changed right after its folder was renamed goes on with its answers', async () => {
  put('work/Club/form.html');
  const body = { pagePath: '~local/Club/form.html', title: 'Sign up', fields: [{ name: 'mail' }] };
  // The write key is taken out, and the rest of the answer is what identifies the form later. Sent
  // back together with the new path, it must return the same values, and the answer that is sent
  // at the same time must be counted under the renamed page.
  const { writeKey: _, ...known } = (await ask('POST /form-keys', { body })).body;
  const { follow, renamed } = await renameSlowly('Club', 'Team');
  const changed = { ...body, ...known, pagePath: '~local/Team/form.html' };
  const asked = ask('POST /form-keys', { body: changed });
  const sent = ask('POST /form-answers', { body: { ...changed, data: { mail: 'a' } } });
  await setImmediate();
  follow();
  expect((await asked).body).toMatchObject(known);
  await Promise.all([sent, renamed]);
  const { body: pages } = await ask('GET /datasets/overview');
  expect(pages).toMatchObject([{ page: changed.pagePath, count: 1 }]);
});

test('what is saved in a page at the moment in which it gets another name makes no second page', async () => {
  put('work/Notes/a.html', '<p>Old</p>');
  const { revision } = (await ask('GET /files/~local%2FNotes%2Fa.html')).body;
  const exists = api.store.exists.bind(api.store);
  vi.spyOn(api.store, 'exists').mockImplementationOnce(async (rel) => {
    const isThere = await exists(rel);
    await api.store.rename(rel, 'b.html');
    return isThere;
  });
  const saved = await ask('POST /files/~local%2FNotes%2Fa.html', { body: { content: '<p>New</p>', revision } });
  expect(saved.body).toMatchObject({ success: true, newPath: '~local/Notes/b.html' });
  expect((await api.store.list('Notes')).map(({ name }) => name)).toEqual(['b.html']);
  expect(await api.store.read('Notes/b.html')).toContain('New');
});

test('until a rename is answered, whoever says the old name means the new one', async () => {
  put('work/Club/form.html');
  // Keeps the rename request unanswered until `end` is called, while `followed` already resolves
  // for `Team`. In this span the window that asked can't know the new name, so each request below
  // names `Club`.
  const { promise: linksFollow, resolve: end } = Promise.withResolvers<void>();
  api.store.belongings.add({ name: 'many links', turn: 'late', moved: () => linksFollow, replaced() {} });
  const form = { pagePath: '~local/Club/form.html', title: 'Sign up', fields: [{ name: 'mail' }] };
  const { writeKey: _, ...known } = (await ask('POST /form-keys', { body: form })).body;
  const renamed = ask('POST /items/rename', { body: { path: '~local/Club', newName: 'Team' } });
  await expect.poll(() => existsSync(join(root, 'work/Team'))).toBe(true);
  await api.store.followed('Team');
  // With a size of 0 there is no piece to send, and the upload can be completed at once. The same
  // shortcut is used in the next test.
  const wish = { destPath: '~local/Club', fileName: 'a.txt', totalSize: 0 };
  const { uploadId } = (await ask('POST /uploads/init', { body: wish })).body;
  await ask(`POST /uploads/${uploadId}/complete`);
  await ask('POST /files', { body: { folderPath: '~local/Club', fileName: 'b.html' } });
  await ask('POST /folders', { body: { parentPath: '~local/Club', name: 'c' } });
  await ask(`POST /pages/${localIdOf('Club/form.html')}/comments`, { body: { body: 'Hello' } });
  expect((await ask('POST /form-keys', { body: { ...form, ...known } })).body).toMatchObject(known);
  end();
  await renamed;
  // One folder at the top shows that neither the upload, the new page nor the new folder has made
  // `Club` again; all three lie in `Team`. Its list gives the folder before the files.
  expect((await api.store.list('')).map(({ name }) => name)).toEqual(['Team']);
  expect((await api.store.list('Team')).map(({ name }) => name)).toEqual(['c', 'a.txt', 'b.html', 'form.html']);
  expect((await ask(`GET /pages/${localIdOf('Team/form.html')}/comments`)).body.comments).toHaveLength(1);
});

// An old name leads to the new folder only while the rename is unanswered and no folder of the old
// name exists. So `Club/Photos/2026` lands in `Team`, and after `Club` is created anew,
// `Club/Photos` stays there. The rename of `Talks` is not held and has been answered, so an upload
// to `Talks` makes a new folder.
test('what is meant for a folder that has just got another name arrives in it, and in a new one of the old name once that is there', async () => {
  put('work/Club/a.html');
  put('work/Talks/a.html');
  const { promise: linksFollow, resolve: end } = Promise.withResolvers<void>();
  const moved = (from: string) => (from === 'Club' ? linksFollow : undefined);
  api.store.belongings.add({ name: 'many links', turn: 'late', moved, replaced() {} });
  const upload = async (destPath: string) => {
    const wish = { destPath, fileName: 'a.txt', totalSize: 0 };
    const { uploadId } = (await ask('POST /uploads/init', { body: wish })).body;
    return (await ask(`POST /uploads/${uploadId}/complete`)).body.filePath;
  };
  const renamed = ask('POST /items/rename', { body: { path: '~local/Club', newName: 'Team' } });
  await expect.poll(() => existsSync(join(root, 'work/Team'))).toBe(true);
  expect(await upload('~local/Club/Photos/2026')).toBe('~local/Team/Photos/2026/a.txt');
  await ask('POST /folders', { body: { parentPath: '~local', name: 'Club' } });
  expect(await upload('~local/Club/Photos')).toBe('~local/Club/Photos/a.txt');
  // Of this one, everybody has heard.
  await ask('POST /items/rename', { body: { path: '~local/Talks', newName: 'Old talks' } });
  expect(await upload('~local/Talks')).toBe('~local/Talks/a.txt');
  end();
  await renamed;
});

// The number goes before the ending of a file but at the end of a folder's name. Both names
// contain `Dr. Hill`, so a split at the last dot would be right for the file and would turn the
// folder into `Letters to Dr (2). Hill`.
test.each([
  ['Letters to Dr. Hill/a.txt', 'Letters to Dr. Hill', 'Letters to Dr. Hill (2)'],
  ['Dr. Hill.txt', 'Dr. Hill.txt', 'Dr. Hill (2).txt'],
])('of %s, a copy of %s beside it is called %s', async (file, name, copy) => {
  put(`work/${file}`);
  const body = { sourcePath: `~local/${name}`, destPath: `~local/${name}`, ensureUnique: true };
  expect((await ask('POST /files/copy-item', { body })).body.destPath).toBe(`~local/${copy}`);
});

test('the copy of a changed page that somebody has sent takes none of the files along that they have named in it', async () => {
  const invitation = '<p>Come!</p><img src="../Papers/Passport.png">';
  const came = hash('sha256', invitation);
  // This store knows by hash what came from somebody else. For the exact text of the invitation,
  // `cameWith` gives a function that denies each file; for other text it gives null, which marks a
  // page as the person's own.
  const store = new LocalStore(join(root, 'work'), {
    moveToTrash: async (path) => rmSync(path, { recursive: true }),
    cameWith: async () => (sha256) => (sha256 === came ? () => false : null),
  });
  api = make({ store });
  put('work/Papers/Passport.png');
  for (const name of ['Invitation', 'Own'])
    put(`work/Inbox/${name}.html`, invitation.replace('Come', name === 'Own' ? 'Mine' : 'Come'));
  for (const name of ['Invitation', 'Own']) {
    const page = `/files/${encodeURIComponent(`~local/Inbox/${name}.html`)}`;
    const { content, revision } = (await ask(`GET ${page}`)).body;
    // Once a paragraph is added, the hash of the page no longer equals `came`. The limit must
    // therefore stay with the page through a change and through the copying of its folder, as
    // looking up the present text would find nothing.
    await ask(`POST ${page}`, { body: { content: `${content}<p>All</p>`, revision } });
  }
  const copy = { sourcePath: '~local/Inbox', destPath: '~local/Party' };
  expect((await ask('POST /files/copy-item', { body: copy })).status).toBe(200);
  // `Inbox` and `Party` are equally deep, so `../Papers/Passport.png` means the same file from
  // either. For the copied invitation it must not be taken along; for the person's own page, with
  // the same picture, it may.
  const taken = ['Invitation', 'Own'].map((name) =>
    takingAlong(store)(`Party/${name}.html`, 'Papers/Passport.png'),
  );
  expect(await Promise.all(taken)).toEqual([false, true]);
});

test.each([
  ['GET mentionable', 200, [{ id: 'ann', displayName: '' }]],
  ['POST ui-events', 200, { ok: true }],
  ['POST summarize-element', 200, { summary: null }],
  ['PATCH lc_none/resolve', 404, { statusCode: 404, message: 'Comment not found', error: 'Not Found' }],
  ['POST ', 400, { statusCode: 400, message: 'body is required', error: 'Bad Request' }],
  ['DELETE ', 404, { statusCode: 404, message: 'Not Found', error: 'Not Found' }],
  ['GET a/b/c', 404, { statusCode: 404, message: 'Not Found', error: 'Not Found' }],
])('the comment route "%s" answers %i', async (route, status, body) => {
  put('work/a.html');
  const [method, rest] = route.split(' ');
  // For `POST ` the split leaves an empty second part, and `rest &&` then adds nothing, not even a
  // slash. That reaches the list of comments itself.
  const answer = await ask(`${method} /pages/${localIdOf('a.html')}/comments${rest && `/${rest}`}`);
  expect([answer.status, answer.body]).toEqual([status, body]);
  expect((await ask(`GET /pages/${localIdOf('b.html')}/comments`)).status).toBe(404);
});

describe('bytes', () => {
  // The file has 10 bytes, at 0 to 9. `-2` means the last two, so it starts at 10 - 2 = 8; `5-99`
  // is cut to end at 9; `10-` starts past the last byte and gives 416 with the size alone. Two
  // ranges in one header are not served as parts but with the whole file and 200.
  test.each([
    [undefined, 200, '0123456789', undefined],
    ['bytes=2-4', 206, '234', 'bytes 2-4/10'],
    ['bytes=7-', 206, '789', 'bytes 7-9/10'],
    ['bytes=-2', 206, '89', 'bytes 8-9/10'],
    ['bytes=5-99', 206, '56789', 'bytes 5-9/10'],
    ['bytes=10-', 416, '', 'bytes */10'],
    ['bytes=1-2,4-5', 200, '0123456789', undefined],
  ])('%s answers %i with "%s"', async (range, status, text, contentRange) => {
    put('work/media/a.mp3', '0123456789');
    const answer = await ask('GET /media/raw/~local/media/a.mp3', { headers: range ? { range } : {} });
    expect([answer.status, answer.body, answer.headers['Content-Range']]).toEqual([status, text, contentRange]);
    expect(answer.headers['Content-Type']).toBe('audio/mpeg');
  });

  test('of a large file come as they are read, and only once', async () => {
    // 3,000,000 bytes are above the 1,048,576 up to which a file is read at once, so this one is
    // streamed. From 1,000,000 to the end it has to send 2,000,000 bytes. The tag of this partial
    // answer stands for the whole file, so it also earns a 304 in the next request.
    const film = Buffer.alloc(3_000_000, 'film');
    put('work/a.mp4', film);
    const { headers, body } = await ask('GET /preview/~local/a.mp4', { headers: { range: 'bytes=1000000-' } });
    expect([body, headers['Content-Length']]).toEqual([film.subarray(1_000_000).toString(), '2000000']);
    const again = await ask('GET /preview/~local/a.mp4', { headers: { 'if-none-match': headers.ETag! } });
    expect(again.status).toBe(304);
    expect(await ask('HEAD /preview/~local/a.mp4')).toMatchObject({ status: 200, body: '' });
  });
});

describe('uploads', () => {
  test('a file arrives in its folder, whatever that is called by then', async () => {
    put('work/Fair/old.txt');
    const wish = { destPath: '~local/Fair/pictures', fileName: 'a.txt', totalSize: 3 };
    const { uploadId } = (await ask('POST /uploads/init', { body: wish })).body;
    // The rename comes between the start of the upload and its first piece, and `pictures` does
    // not exist yet. The file must follow to `Market/pictures`, and a single item at the top shows
    // that `Fair` was not made again.
    await ask('POST /items/rename', { body: { path: '~local/Fair', newName: 'Market' } });
    await ask(`POST /uploads/${uploadId}/chunk`, { body: { chunkIndex: 0, data: btoa('new') } });
    const { filePath } = (await ask(`POST /uploads/${uploadId}/complete`)).body;
    expect(filePath).toBe('~local/Market/pictures/a.txt');
    expect((await ask('GET /dirs/~local')).body.tree).toHaveLength(1);
  });

  // The uploaded page has the same text as one in the workspace, with the same key for its
  // answers. On arrival it has to get another key, or the answers to both would be gathered
  // together.
  test('a page that is another one’s copy collects answers of its own', async () => {
    const form = { title: 'Rivers', html: '<form data-lx-quiz="Rivers"></form>' };
    const { html } = (
      await ask('POST /capture-pages/wire', { body: { ...form, pagePath: '~local/Test.html' } })
    ).body;
    put('work/Test.html', html);
    const wish = { destPath: '~local', fileName: 'Next year.html', totalSize: html.length };
    const { uploadId } = (await ask('POST /uploads/init', { body: wish })).body;
    await ask(`POST /uploads/${uploadId}/chunk`, { body: { chunkIndex: 0, data: btoa(html) } });
    await ask(`POST /uploads/${uploadId}/complete`);
    const keyIn = (name: string) => /lk_\w+/.exec(readFileSync(join(root, 'work', name), 'utf8'))![0];
    expect(keyIn('Next year.html')).not.toBe(keyIn('Test.html'));
  });

  const content = Buffer.from('bytes').toString('base64');
  const site: RequestingFrame = { id: 'f', docRel: 'Site/index.html', folderRel: 'Site' };
  // Without a frame, a picture may go anywhere, while the PDF is taken only in a `media` folder; a
  // page is refused there whatever the case of its ending. A document may write to the `media`
  // folder beside it. In its own folder it hears that the path is wrong, elsewhere that it has no
  // right.
  test.each<[string, RequestingFrame | undefined, string, string]>([
    ['Anywhere/drawn.png', undefined, content, 'stored'],
    ['Anywhere/notes.pdf', undefined, content, 'invalid_path'],
    ['Site/media/notes.pdf', undefined, content, 'stored'],
    ['Site/media/page.HTML', undefined, content, 'invalid_media'],
    ['Site/media/a.png', undefined, '', 'empty_file'],
    ['Site/media/a.png', site, content, 'stored'],
    ['Site/a.png', site, content, 'invalid_path'],
    ['Other/media/a.png', site, content, "This page can't do that"],
    ['media/a.png', site, content, "This page can't do that"],
  ])('%s from %o', async (rel, frame, sent, outcome) => {
    put('work/Site/index.html');
    const { body } = await ask('POST /media/upload', { body: { key: `~local/${rel}`, content: sent }, frame });
    expect(body.success ? 'stored' : (body.message ?? body.error)).toBe(outcome);
    if (body.success) {
      expect(body.url).toBe(`/api/v1/media/raw/~local/${rel}`);
      expect(readFileSync(join(root, 'work', rel), 'utf8')).toBe('bytes');
    }
  });

  test('lie beside their page, also when its folder has got another name while they were on their way', async () => {
    put('work/Trip/index.html');
    await api.store.rename('Trip', 'Journey');
    // The page was rendered before the rename and still sends the old paths, while its frame
    // already has the new one. The picture must land beside the page in `Journey`, and the answer
    // must give the key that the page has to use from now on.
    const body = { key: '~local/Trip/media/boat.png', content, page: '~local/Trip/index.html' };
    const moved = { id: 'f', docRel: 'Journey/index.html', folderRel: 'Journey' };
    const answer = await ask('POST /media/upload', { body, frame: moved });
    expect(answer.body).toMatchObject({ key: '~local/Journey/media/boat.png' });
    expect(existsSync(join(root, 'work/Trip'))).toBe(false);
    expect(readFileSync(join(root, 'work/Journey/media/boat.png'), 'utf8')).toBe('bytes');
  });

  test('in pieces arrive once, whatever is sent again', async () => {
    const pieces = ['one ', 'two ', 'three'];
    const wish = { destPath: '~local/Films', fileName: 'a.mp4', totalSize: 13 };
    put('work/Films/a.mp4');
    const { body } = await ask('POST /uploads/init', { body: wish });
    const send = (chunkIndex: number) => {
      const data = Buffer.from(pieces[chunkIndex]!).toString('base64');
      return ask(`POST /uploads/${body.uploadId}/chunk`, { body: { chunkIndex, data } });
    };
    // Pieces arrive out of order and the first one twice, and the status lists each index once.
    // With piece 1 missing, completing gives 409 and keeps what came, so the upload can go on. The
    // pieces make up 4 + 4 + 5 = 13 bytes, the size that was announced.
    await Promise.all([send(2), send(0), send(0)]);
    expect((await ask(`GET /uploads/${body.uploadId}/status`)).body).toEqual({ uploadedIndices: [0, 2] });
    expect((await ask(`POST /uploads/${body.uploadId}/complete`)).status).toBe(409);
    await send(1);
    // Completing twice at once must give the same path twice. Two files in the folder, the old
    // `a.mp4` and `a (2).mp4`, show that the second request has not stored the film again.
    const ends = await Promise.all([1, 2].map(() => ask(`POST /uploads/${body.uploadId}/complete`)));
    expect(ends.map((end) => end.body.filePath)).toEqual(Array(2).fill('~local/Films/a (2).mp4'));
    expect(readFileSync(join(root, 'work/Films/a (2).mp4'), 'utf8')).toBe('one two three');
    expect((await ask('GET /dirs/~local/Films')).body.tree).toHaveLength(2);
  });

  test.each([
    [true, 'a.txt', 'new'],
    [false, 'a (2).txt', 'work/Notes/a.txt'],
  ])('with replace: %s, a file whose name is taken lands as %s', async (replace, name, kept) => {
    put('work/Notes/a.txt');
    const wish = { destPath: '~local/Notes', fileName: 'a.txt', totalSize: 3, replace };
    const { uploadId } = (await ask('POST /uploads/init', { body: wish })).body;
    await ask(`POST /uploads/${uploadId}/chunk`, { body: { chunkIndex: 0, data: btoa('new') } });
    const { filePath } = (await ask(`POST /uploads/${uploadId}/complete`)).body;
    expect(filePath).toBe(`~local/Notes/${name}`);
    expect(readFileSync(join(root, 'work/Notes/a.txt'), 'utf8')).toBe(kept);
  });
});

describe('a document gets what is its own', () => {
  const frame: RequestingFrame = { id: 'f', docRel: 'Site/index.html', folderRel: 'Site' };
  // A document reads itself, the data in its folder and pictures elsewhere, but no other page and
  // no data from elsewhere. Doubled or encoded slashes change nothing in that. It may write a page
  // that does not exist yet in its folder, so `thanks.html` passes and `diary.html` is refused.
  test.each([
    ['GET /preview/~local/Site/index.html', 'answered'],
    ['GET /media/raw/~local/Site/data.csv', 'answered'],
    ['GET /preview/~local/Site//data.csv', 'answered'],
    ['GET /preview/~local//Site//diary.html', 'refused'],
    ['GET /media/raw/~local/Other/photo.png', 'answered'],
    ['GET /static/lx.css', 'answered'],
    ['GET /media/raw/~local/Site/diary.html', 'refused'],
    ['GET /preview/~local%2FSite%2Fdiary.html', 'refused'],
    ['GET /media/raw/~local/Other/data.csv', 'refused'],
    ['POST /files/~local/Site/thanks.html', 'answered'],
    ['POST /files/~local/Site/diary.html', 'refused'],
    ['POST /files/~local/Other/new.html', 'refused'],
    ['POST /files/~local/Site/../Other/new.html', 'refused'],
    [`GET /pages/${localIdOf('Site/index.html')}/comments`, 'answered'],
    [`GET /pages/${localIdOf('Site/diary.html')}/comments`, 'refused'],
    [`POST /pages/${localIdOf('Site/index.html')}/comments`, 'absent'],
    ['GET /files/~local/Site/index.html', 'absent'],
    ['GET /auth/me', 'absent'],
    ['GET /dirs/~local', 'absent'],
    ['DELETE /items/~local/Site/diary.html', 'absent'],
    ['POST /uploads/init', 'absent'],
  ])('%s: %s', async (request, outcome) => {
    for (const file of ['index.html', 'diary.html', 'data.csv']) put(`work/Site/${file}`);
    for (const file of ['photo.png', 'data.csv']) put(`work/Other/${file}`);
    put('static/lx.css');
    const { status, body } = await ask(request, { frame, body: { content: 'x' } });
    // An answer of 404 or with the code `private_mode` says that the route doesn't exist for a
    // document, which is kept apart from a refusal of this one file. Success is looked at first,
    // so this sorts only what failed.
    const isPrivate = status === 404 || body.code === 'private_mode';
    expect(status < 300 ? 'answered' : isPrivate ? 'absent' : 'refused').toBe(outcome);
    // Checked for every line of the table, also those that only read: nothing that a document asks
    // may change the page beside it.
    expect(readFileSync(join(root, 'work/Site/diary.html'), 'utf8')).toBe('work/Site/diary.html');
  });

  test('and no list of what lies elsewhere, nor the place of a picture that is there', async () => {
    for (const file of ['Site/index.html', 'Site/media/a.png', 'Other/b.png', 'media/c.png', 'top.html'])
      put(`work/${file}`);
    const atTop = { id: 't', docRel: 'top.html', folderRel: '' };
    const listed = async (asks: RequestingFrame, prefix?: string) => {
      const { body } = await ask('POST /media/list', { frame: asks, body: { prefix } });
      return body.media?.map(({ name }: { name: string }) => name) ?? 'refused';
    };
    // A document may list its own folder or, from the top, the `media` folder. For a page at the
    // top, its own folder would be the whole workspace, and that list is refused, just as one
    // without a prefix is.
    expect(await listed(frame, '~local/Site')).toEqual(['a.png']);
    expect(await listed(atTop, '~local/media')).toEqual(['c.png']);
    for (const prefix of [undefined, '~local', '~local/Other'])
      expect([await listed(frame, prefix), await listed(atTop, prefix)]).toEqual(['refused', 'refused']);

    const upload = { key: '~local/Site/media/a.png', content: btoa('new') };
    // The folder is the right one, but a picture is there already. A document may fill only a free
    // place, so it gets 403 and the old bytes stay.
    expect((await ask('POST /media/upload', { frame, body: upload })).status).toBe(403);
    expect(readFileSync(join(root, 'work/Site/media/a.png'), 'utf8')).toBe('work/Site/media/a.png');
  });

  test('also while it gets another name, but no more once it was deleted', async () => {
    for (const file of ['index.html', 'data.csv']) put(`work/Site/${file}`);
    const asked = async () => (await ask('GET /preview/~local/Site/data.csv', { frame })).status;
    // The frame keeps the path under which it was opened, though the page is called `home.html` by
    // now. Its rights have to follow the rename, or an open page would lose its pictures. Deleting
    // the page ends them, and the same request is then refused.
    await ask('POST /items/rename', { body: { path: '~local/Site/index.html', newName: 'home.html' } });
    expect(await asked()).toBe(200);
    expect((await ask('DELETE /items/~local/Site/home.html')).status).toBe(200);
    expect(await asked()).toBe(403);
  });
});

// With neither an account nor a local name, the id and name that `/auth/me` gives must be those
// that the comment is signed with. Otherwise a person could not recognise their own comments.
test('without an account, the person of this computer comments under one name', async () => {
  put('work/a.html');
  api = make({ identity: () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] }) });
  const me = (await ask('GET /auth/me')).body;
  const comments = `/pages/${localIdOf('a.html')}/comments`;
  expect((await ask(`POST ${comments}`, { body: { body: 'Nice' } })).status).toBe(201);
  const { body } = await ask(`GET ${comments}`);
  expect(body.comments[0].user).toMatchObject({ id: me.id, displayName: me.displayName });
});

test('the steps of the AI on this computer are open to the program alone', async () => {
  const fenced: string[] = [];
  // The service answers each request with its path, so an answer shows that the request got
  // through to it. `saveFence` notes which saves it is asked about.
  api = make({
    services: [async ({ path }) => ({ status: 200, headers: {}, body: path })],
    saveFence: (rel) => {
      fenced.push(rel);
      return null;
    },
  });
  // The second path spells the d of `device` as `%64` and the third doubles a slash. The check
  // must see through both spellings, or a window could reach steps that are open to the program
  // alone.
  for (const path of ['/chat/device/begin', '/chat/%64evice/begin', '/ai/element-create//device/x']) {
    expect((await ask(`POST ${path}`)).status).toBe(404);
  }
  expect((await ask('POST /chat/device/begin', { device: true })).body).toBe('/chat/device/begin');
  await ask('POST /files/~local/a.html', { body: { content: 'by hand' } });
  await ask('POST /files/~local/b.html', { body: { content: 'by Vyr' }, device: true });
  // Only the page saved with `device` passes the fence. A save from a window must not be held up
  // or recorded by it.
  expect(fenced).toEqual(['b.html']);
});

describe('who is here', () => {
  const answer = (status: number) => async () => ({
    status,
    contentType: 'text/plain',
    body: Buffer.from('cloud'),
  });
  // The cloud's answer counts only when somebody is bound to this computer and the status is 200.
  // With 502 or 401 the bound identity stands in, so the person stays known without a connection
  // or a session. Without a bound identity the answer is the computer's own, even though the
  // service would reply.
  test.each([
    ['the service', ann, answer(200), 'cloud'],
    ['the bound identity without a service', ann, answer(502), ann],
    ['the bound identity when the session has ended', ann, answer(401), ann],
    [
      'the computer without anybody',
      null,
      answer(200),
      { id: 'local', displayName: expect.any(String), email: null },
    ],
  ])('is told by %s', async (_who, user, account, body) => {
    identity.user = user;
    api = make({ cloud: { account, get: account } });
    expect(await ask('GET /auth/me')).toMatchObject({ status: 200, body });
  });

  test('the local workspace comes before those of the cloud', async () => {
    identity.cloudWorkspaces = [{ id: 'w', slug: 'acme', name: 'Acme' }];
    expect((await ask('GET /workspaces')).body).toMatchObject([
      { id: 'local', slug: '~local', name: 'On this computer', role: 'OWNER' },
      { id: 'w', publicId: 'acme', role: 'USER', kind: 'STANDARD', remote: true },
    ]);
  });
});

test('a template says what its writer has to heed, beside the list that people see', async () => {
  expect((await ask('GET /templates/cv/instructions')).body.content).toContain('never make up a job');
  expect((await ask('GET /templates/cv/grounding')).body).toEqual({ hasGrounding: false });
  // The instructions are meant for the writer of a page, so the list that people are shown must
  // not carry them along.
  expect(JSON.stringify((await ask('GET /templates')).body)).not.toContain('never make up a job');
  expect((await ask('GET /templates/another/instructions')).status).toBe(404);
});

test('starters come in the first language that there is', async () => {
  put('templates/blank-presentation/src/index.html', 'en');
  put('templates/blank-presentation/locales/pt/src/index.html', 'pt');
  api = make({ templatesRoot: join(root, 'templates') });
  const starter = async (slug: string, locale: string) =>
    (await ask(`GET /templates/${slug}/files?locale=${locale}`)).body.map(
      ({ content }: { content: string }) => content,
    );
  // `pt_BR` has no folder of its own and falls back to `pt`; an empty language gives the English
  // files. A starter that is not there gives an empty list, not an error.
  expect(await starter('blank-presentation', 'pt_BR')).toEqual(['pt']);
  expect(await starter('blank-presentation', '')).toEqual(['en']);
  expect(await starter('other', 'en')).toEqual([]);

  const asked: string[] = [];
  const appFile = async (path: string) => {
    asked.push(path);
    return { status: 404, headers: {}, body: null };
  };
  api.build = { appFile, staticFile: appFile };
  // With a build set, its files are asked for first, from the exact language to the plain one and
  // then English: `zh-tw`, `zh`, `en`. The stub has none of them, so the files in `templatesRoot`
  // must still supply the English starter.
  expect(await starter('blank-presentation', 'zh_TW')).toEqual(['en']);
  expect(asked.map((path) => path.split('/').at(-1))).toEqual(['zh-tw.html', 'zh.html', 'en.html']);
});

test('static files are the build’s that the page was opened under, else the program’s', async () => {
  put('static/fonts/a.woff2');
  put('runtime.js', 'runtime');
  put('secret');
  expect((await ask('GET /static/fonts/a.woff2')).headers).toMatchObject({ 'Cache-Control': 'max-age=3600' });
  // This one name is answered from `preloadPath`, which lies outside the static folder; no file
  // called `iframe-preload.js` exists there.
  expect((await ask('GET /static/iframe-preload.js')).body).toBe('runtime');
  // Encoded dots and slashes reach the API undone by `URL`, so they are a real attempt to climb
  // out to `secret`. The list also has a hidden file, a null character, an encoding that can't be
  // decoded, a folder and a missing file; each must give a plain 404.
  for (const path of [
    '%2e%2e%2fsecret',
    'fonts%2f..%2f..%2fsecret',
    '.env',
    'a%00',
    '%ff',
    'fonts',
    'none.css',
  ]) {
    expect((await ask(`GET /static/${path}`)).status, path).toBe(404);
  }
  const staticFile = async (path: string, pin: string) => ({
    status: 200,
    headers: {},
    body: `${path} of ${pin}`,
  });
  api.build = { staticFile, appFile: (path) => staticFile(path, '') };
  const frame = { id: 'f1', docRel: 'a.html', folderRel: '' };
  // The second argument of `staticFile` says whose build is meant. A request without a frame goes
  // by `view`, one from a document by `cap:` and its id, so an open document can keep the build it
  // started with.
  expect((await ask('GET /static/a.css')).body).toBe('a.css of view');
  expect((await ask('GET /static/a.css', { frame })).body).toBe('a.css of cap:f1');
});

test('a spreadsheet becomes a sheet page beside it, and can be looked into without', async () => {
  put('work/Data/sales.csv', 'a,b\n1,2\n3,4');
  put('work/Data/letter.pdf');
  // The three lines of the CSV count as two rows, as the first is the header. A second conversion
  // makes `sales (2).html` and leaves the first page alone. Files that can't be converted give
  // `success: false` with words for the person, and the log carries counts but no file name.
  const convert = async (name: string) =>
    (await ask('POST /files/convert-to-sheet', { body: { path: `~local/Data/${name}` } })).body;
  expect(await convert('sales.csv')).toEqual({
    path: '~local/Data/sales.html',
    sheets: 1,
    keptRows: 2,
    totalRows: 2,
  });
  expect((await convert('sales.csv')).path).toBe('~local/Data/sales (2).html');
  expect(readFileSync(join(root, 'work/Data/sales.html'), 'utf8')).toMatch(/<td[^>]*>1<.td><td[^>]*>2<.td>/);
  expect(log[0]).toMatch(/^\[local-api\] convert-to-sheet 1 sheet\(s\) 2\/2 rows ms=\d+$/);
  const refusal = { success: false, error: 'Only CSV and Excel files can be converted' };
  expect(await convert('letter.pdf')).toEqual(refusal);
  put('work/Data/broken.xlsx', 'PK\x03\x04 no workbook');
  expect(await convert('broken.xlsx')).toEqual({ success: false, error: 'This file could not be converted.' });
  // Here rows are counted without the header: offset 1 skips `1,2` and leaves `3,4`, with a total
  // of 2. The preview below treats the header as a row like others, so a limit of 2 gives it and
  // one row of data.
  const rows = await ask('GET /sheet-rows/~local/Data/sales.csv?offset=1&limit=5');
  expect(rows.body).toEqual({ header: ['a', 'b'], rows: [['3', '4']], total: 2 });
  const preview = await ask('GET /sheet-preview/~local/Data/sales.csv?sheet=0&limit=2');
  expect(preview.body).toMatchObject({
    sheets: ['Sheet1'],
    rows: [
      ['a', 'b'],
      ['1', '2'],
    ],
  });
});

test('of a Word file with a password people hear what to do', async () => {
  const sealed = Buffer.concat([Buffer.from('d0cf11e0', 'hex'), Buffer.from('EncryptedPackage', 'utf16le')]);
  put('work/will.docx', sealed);
  const { jobId } = (await ask('POST /files/convert-to-doc', { body: { path: '~local/will.docx' } })).body;
  // The conversion goes on after its request was answered with a job id, so its state is asked for
  // again and again. `waitUntil` ends with the first value that is not false, which is why the
  // body itself is returned at the end of the chain.
  const job = await vi.waitUntil(async () => {
    const { body } = await ask(`GET /files/convert-to-doc/${jobId}`);
    return body.phase === 'error' && body;
  });
  expect(job.error).toContain('password');
});

test('a table whose disk has failed once can be read the next time', async () => {
  put('work/sales.csv', 'a,b\n1,2');
  // The class of file handles is not exported by Node, so a handle is opened just to reach its
  // prototype. A spy there also catches the handles that the API opens by itself.
  const file = await open(join(root, 'work/sales.csv'));
  const files = Object.getPrototypeOf(file);
  await file.close();
  // First the beginning is read, then the rows are looked for.
  const read = vi
    .spyOn(files, 'read')
    .mockImplementationOnce(files.read)
    .mockRejectedValueOnce(new Error('EIO'));
  const rows = () => ask('GET /sheet-rows/~local/sales.csv?offset=0&limit=5');
  // The failed read gives 500, and the same request then gives the whole table. A table that is
  // kept for later must therefore not keep the failure with it.
  expect((await rows()).status).toBe(500);
  expect((await rows()).body).toEqual({ header: ['a', 'b'], rows: [['1', '2']], total: 1 });
  // The prototype is shared by the file handles of the whole process, so the spy would reach
  // beyond this test if it stayed.
  read.mockRestore();
});

test('a workbook that is looked into shows its errors, too, and numbers as the person writes them', async () => {
  const { write } = await loadWorkbookLibrary();
  const sheet = {
    '!ref': 'A1:D1',
    A1: { t: 's', v: 'Total' },
    B1: { t: 'e', v: 7, w: '#DIV/0!', f: '1/0' },
    C1: { t: 'n', v: 1250.5, z: '#,##0.00' },
    D1: { t: 'n', v: 46_086, z: 'dd.mm.' },
  };
  const bytes = write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'buffer', bookType: 'xlsx' });
  put('work/total.xlsx', bytes);
  const rows = async (lang: string) =>
    (await ask(`GET /sheet-preview/~local/total.xlsx?sheet=0&limit=2${lang}`)).body.rows;
  // The error cell shows its text, not the number 7 behind it. With `#,##0.00`, 1250.5 becomes
  // `1,250.50`, or `1.250,50` in German. The day number 46,086 falls on 5 March, and its format
  // spells out its own dots, so the language doesn't change it.
  expect(await rows('')).toEqual([['Total', '#DIV/0!', '1,250.50', '05.03.']]);
  expect(await rows('&lang=de')).toEqual([['Total', '#DIV/0!', '1.250,50', '05.03.']]);
});

test('a workbook with a password and a damaged one are told apart', async () => {
  const { CFB, write } = await loadWorkbookLibrary();
  const sealed = CFB.utils.cfb_new();
  CFB.utils.cfb_add(sealed, '/EncryptionInfo', Buffer.from('040004004000000000000000', 'hex'));
  CFB.utils.cfb_add(sealed, '/EncryptedPackage', Buffer.alloc(64));
  put('work/sealed.xlsx', CFB.write(sealed, { type: 'buffer' }) as Buffer);
  const whole = write(
    { SheetNames: ['A'], Sheets: { A: { '!ref': 'A1', A1: { t: 's', v: 'x' } } } },
    { type: 'buffer', bookType: 'xlsx' },
  );
  put('work/cut.xlsx', whole.subarray(0, whole.length / 2));
  const statusOf = async (name: string) => (await ask(`GET /sheet-preview/~local/${name}?sheet=0`)).status;
  // The first file is a complete container with the entries of an encrypted workbook and gives
  // 423. The second is the first half of a sound workbook; a ZIP file has its directory at the
  // end, so it can't be opened and gives 422.
  expect([await statusOf('sealed.xlsx'), await statusOf('cut.xlsx')]).toEqual([423, 422]);
});

test('what the workspace lacks is logged once', async () => {
  for (const path of ['/ai/plan/1', '/ai/plan/2', '/feed', '/ai/plan']) await ask(`POST ${path}`);
  // The three paths under `ai/plan` share one line, whatever follows the second part of the path,
  // and `feed` leaves none. Repeated calls by an open page thus don't fill the log.
  expect(log).toEqual(['[local-api] not in the local workspace: POST ai/plan']);
});

test('pictures of pages are drawn once for each state, with what the page may have', async () => {
  const drawn: string[] = [];
  api = make({
    // The page may load the picture beside it but not the other page, which gives 403, and an
    // address of another host gives null. An expectation that fails in here is caught by the API
    // like the crash of `bad`, so it would show up as a 404 among the answers below.
    async drawThumbnail({ html, url, answer }) {
      drawn.push(html);
      if (html === 'bad') throw new Error('crashed');
      const beside = ['dot.png', 'bad.html'].map(
        async (name) => (await answer(new URL(name, url).href))?.status,
      );
      expect([await answer('https://example.org/'), ...(await Promise.all(beside))]).toEqual([null, 200, 403]);
      return Buffer.from('picture');
    },
  });
  put('work/Notes/a.html', 'good');
  put('work/Notes/bad.html', 'bad');
  put('work/Notes/dot.png');
  const { body } = await ask('GET /dirs/~local/Notes');
  const [a, bad] = body.tree.map((node: { thumbnailUrl: string }) => node.thumbnailUrl.replace('/api/v1', ''));
  const answers = [
    await ask(`GET ${a}`),
    await ask(`GET ${a}`),
    await ask(`GET ${bad}`),
    await ask(`GET ${bad}`),
  ];
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 404, 404]);
  // Each page was asked for twice and drawn once. The failed one counts as well: it is remembered
  // as having no picture, so a page that crashes isn't opened again for each look at its folder.
  expect(drawn).toEqual(['good', 'bad']);
});

test('an older page that takes the name of a deleted one is shown by its own picture and kind', async () => {
  // The picture is simply the text of the page, so the answer shows which page was drawn.
  api = make({ drawThumbnail: async ({ html }) => Buffer.from(html) });
  put('work/old.html', '<div data-lx-doc>');
  put('work/plan.html', '<section data-lumivex-slide>');
  // Dates the page to 2023, before the one whose name it takes. Whatever was kept for `plan.html`
  // is then newer than the file, so a comparison by age alone would go on showing the slides.
  utimesSync(join(root, 'work/old.html'), 1_700_000_000, 1_700_000_000);
  const shown = async () => {
    const { tree } = (await ask('GET /dirs/~local')).body;
    const { pageKind, thumbnailUrl } = tree.find(({ name }: { name: string }) => name === 'plan.html');
    return [pageKind, (await ask(`GET ${thumbnailUrl.replace('/api/v1', '')}`)).body];
  };
  expect(await shown()).toEqual(['slides', '<section data-lumivex-slide>']);
  rmSync(join(root, 'work/plan.html'));
  await ask('POST /items/rename', { body: { path: '~local/old.html', newName: 'plan.html' } });
  expect(await shown()).toEqual(['doc', '<div data-lx-doc>']);
});

test('Vyr finds what other pages say about a thing', async () => {
  put('work/Trips/rome.html', '<title>Rome</title><p>The hotel in Rome costs 90 euros.<p>Bring a hat.');
  put('work/Trips/oslo.html', '<p>The ferry to Oslo leaves at nine.');
  put('work/Trips/me.html', '<p>Which hotel in Rome?');
  const context = api.contextProvider('~local/Trips/me.html', { local: true })!;
  expect((await context.search('hotel Rome', { limit: 1 }))[0]).toMatchObject({
    path: '~local/Trips/rome.html',
  });
  // Both other pages of the folder are named, without the one that asks, but only one may bring
  // its first words, as `openings` is 1. `oslo.html` has no title and goes by its file name.
  const { where, pages } = await context.nearby('~local/Trips/me.html', { openings: 1, openingChars: 8 });
  expect([where, pages.map(({ title }) => title).sort()]).toEqual(['folder', ['Rome', 'oslo']]);
  expect(pages.filter(({ opening }) => opening)).toHaveLength(1);
  expect(await context.readFile('~local/none.html')).toBeNull();
  // A path of another workspace gets no provider at all, while a page that is missing in this one
  // gives null only when it is read.
  expect(api.contextProvider('acme/a.html', { local: true })).toBeNull();
});
