// Folders that come from a repository: who may bring them in, and what a commit and a pull do to both.
import { existsSync, mkdirSync, readdirSync, readFileSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MAX_TEXT_BYTES } from '../../desktop/main/workspace/file-revision.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

/**
 * Drives one running service over HTTP and compares its answers with what then lies on disk in the
 * workspaces, the trash, the kept versions and the branch's folder. The tests share that service,
 * so state builds up: the first one ties Ben to a GitHub account, and the later ones import as him
 * without doing so again. Run without it, they would be refused with 403. A successful import
 * makes a folder of its own, but the folders follow one branch, so a commit in one test is what
 * the next test imports.
 */
const service = testService();
const { folder } = service;

/**
 * The fields of several routes' answers in one type. An answer holds only those of its own route,
 * and the cast in `ask` checks nothing.
 */
interface Said {
  code: number;
  url: string;
  folderPath: string;
  trashKey: string;
  changed: number;
  comments: { body: string }[];
  folder: { id: string };
  myDrive: { slug: string; github: unknown }[];
}

/**
 * The route is split at its spaces, so a path has to be encoded first: a raw "tide-table (2)"
 * would lose its "(2)". An answer that isn't JSON counts as an empty object, and `code` is spread
 * last so that no field of the answer can replace the status.
 */
async function ask(person: string, route: string, body?: object): Promise<Said> {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  return { ...((await answer.json().catch(() => ({}))) as Said), code: answer.status };
}

const importing = (person: string, folderPath = 'harbour') =>
  ask(person, 'POST /github/import', { repo: 'harbour-studio/tide-table', branch: 'main', folderPath });

test('a repository becomes two folders; what one commits, the other pulls before it commits itself', async () => {
  expect((await importing('ben')).code).toBe(403);
  const { url } = await ask('ben', 'GET /github/auth-url');
  // The query stays the same, so this goes straight to the step that follows the consent.
  const callback = url.replace('/connect?', '/callback?');
  // Whoever isn't signed in as Ben may have the address from him.
  const question = await (await fetch(callback)).text();
  expect(question).toContain('ben@lumivex.test (Ben Okafor)');
  // The address works once. Opening it a second time gives an error, though nobody has answered
  // the question yet.
  expect(await (await fetch(callback)).text()).toContain('"error"');
  // Seeing the question ties nothing: the import is refused until the link in it has been
  // followed.
  expect((await importing('ben')).code).toBe(403);
  const answer = new URL(/href="([^"]+word=[^"]+)"/.exec(question)![1]!, service.origin);
  expect(await (await fetch(answer)).text()).toContain('githubAccount');
  expect(await (await fetch(answer)).text()).toContain('"error"');
  // The account is tied to Ben alone, so Dana is still refused, and it doesn't let Ben import into
  // Ada's folder either.
  expect((await importing('dana')).code).toBe(403);
  expect((await importing('ben', 'ada')).code).toBe(403);

  // The array awaits one import after the other, so the second finds the name taken and gets "
  // (2)".
  const made = [(await importing('ben')).folderPath, (await importing('ben')).folderPath];
  expect(made).toEqual(['harbour/tide-table', 'harbour/tide-table (2)']);
  const ids = await Promise.all(
    made.map(async (path) => {
      // The brackets and the space in the second path need the encoding that URLSearchParams gives
      // them.
      const query = new URLSearchParams({ q: path });
      return (await ask('ben', `GET /workspaces/ws-harbour/folders/resolve-path?${query}`)).folder.id;
    }),
  );
  const { myDrive } = await ask('ben', 'GET /workspaces/ws-harbour/folders');
  expect(myDrive.filter(({ github }) => github).map(({ slug }) => slug)).toEqual([
    'tide-table',
    'tide-table (2)',
  ]);

  const fileIn = (path: string) => join(folder, 'workspaces', path, 'README.md');
  writeFileSync(fileIn(made[0]!), 'New words');
  const change = (person: string, at: number, what: string, body: object = {}) =>
    ask(person, `POST /github/folders/${ids[at]}/${what}`, body);
  expect((await change('chiara', 0, 'commit', { message: 'Words' })).code).toBe(403);
  // Ada has tied no account here and may commit all the same, while Chiara is refused. Emil gets
  // 404 rather than 403, which doesn't tell him that the folder exists.
  expect((await change('ada', 0, 'commit', { message: 'Words' })).code).toBe(200);
  expect((await ask('emil', `GET /github/folders/${ids[0]}`)).code).toBe(404);
  // Nothing has changed in the second folder yet. It is refused because Ada's commit has moved the
  // branch on since it was imported.
  expect((await change('ben', 1, 'commit', { message: 'Mine' })).code).toBe(409);
  writeFileSync(fileIn(made[1]!), 'Ben’s notes');
  // The pull counts the one file that differs. It takes the branch's text even over Ben's
  // unsaved-to-branch notes, which must then be found in the trash.
  expect((await change('ben', 1, 'pull')).changed).toBe(1);
  expect(readFileSync(fileIn(made[1]!), 'utf8')).toBe('New words');
  const trash = join(folder, 'workspaces/harbour/.trash');
  const [kept] = readdirSync(trash, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /README/.test(name),
  );
  expect(readFileSync(join(trash, kept!), 'utf8')).toBe('Ben’s notes');
  expect((await change('ben', 1, 'commit', { message: 'Mine' })).code).toBe(200);

  // What has just been written is among the versions of a page, however new the last one is.
  const page = `/files/${encodeURI(made[1]!)}/index.html`;
  // Two saves right after each other, so the second must not be skipped for coming so soon after a
  // version was kept.
  for (const content of ['<p>First words</p>', '<p>Last words</p>'])
    await ask('ben', `POST ${page}`, { content });
  await change('ben', 1, 'pull');
  const history = join(folder, 'workspaces/harbour/.lumivex/versions');
  // Kept versions are told from other files by a digit right before ".html".
  const versions = readdirSync(history, { recursive: true, encoding: 'utf8' }).filter((name) =>
    /\d\.html$/.test(name),
  );
  expect(versions.map((name) => readFileSync(join(history, name), 'utf8')).join()).toContain('Last words');
  // The first folder is behind by the commit "Mine", which would mean 409 as above; `force` gets
  // it through.
  expect((await change('ben', 0, 'commit', { message: 'Again', force: true })).code).toBe(200);
});

test('of two who commit at once one is asked to pull first, and a deleted page comes back with its comments', async () => {
  const [ours, theirs] = [(await importing('ben')).folderPath, (await importing('ben')).folderPath];
  const idOf = async (path: string) => {
    const query = new URLSearchParams({ q: path });
    return (await ask('ben', `GET /workspaces/ws-harbour/folders/resolve-path?${query}`)).folder.id;
  };
  const ids = [await idOf(ours), await idOf(theirs)];
  const onDisk = (path: string) => join(folder, 'workspaces', path);
  for (const path of [ours, theirs]) writeFileSync(onDisk(`${path}/README.md`), `Words of ${path}`);
  const change = (id: string, what: string) =>
    ask('ben', `POST /github/folders/${id}/${what}`, { message: 'New words' });
  // Both folders start from the same commit. Which request wins is open, so the codes are sorted
  // before they are compared.
  const both = await Promise.all(ids.map((id) => change(id, 'commit')));
  expect(both.map(({ code }) => code).sort()).toEqual([200, 409]);

  // The index of the folder that was refused. With 409 for the second, `late` is 1, the words come
  // from `ours` and the pull goes to `theirs`.
  const late = both[0]!.code === 409 ? 0 : 1;
  const [from, to] = late ? [ours, theirs] : [theirs, ours];
  const page = `${to}/index.html`;
  // The id is worked out from the path, so the page that the pull puts back in the same place has
  // the same id, and its comments are found again.
  const comments = `/pages/${pageIdOf(page)}/comments`;
  await ask('ben', `POST ${comments}`, { body: 'Mind the tide' });
  await ask('ben', `DELETE /items/${encodeURI(page)}`);
  expect((await change(ids[late]!, 'pull')).code).toBe(200);
  expect(readFileSync(onDisk(`${to}/README.md`), 'utf8')).toBe(`Words of ${from}`);
  expect((await ask('ben', `GET ${comments}`)).comments).toMatchObject([{ body: 'Mind the tide' }]);
  expect((await change(ids[late]!, 'commit')).code).toBe(200);
});

// The order matters here: the pull copies the long file to the trash, the test writes to the
// original in that moment, and the pull must notice the new text before it overwrites it.
test('what somebody saves in a text file while a pull replaces it is in the trash, too', async () => {
  const { folderPath } = await importing('ben');
  const query = new URLSearchParams({ q: folderPath });
  const { folder: tied } = await ask('ben', `GET /workspaces/ws-harbour/folders/resolve-path?${query}`);
  const file = join(folder, 'workspaces', folderPath, 'README.md');
  // To put this one aside takes a moment.
  writeFileSync(file, 'x'.repeat(60_000_000));
  const trash = join(folder, 'workspaces/harbour/.trash');
  // The folder's own name is part of the match, so what earlier tests left in the same trash
  // doesn't count.
  const kept = () =>
    readdirSync(trash, { recursive: true, encoding: 'utf8' }).filter((name) =>
      name.endsWith(`${folderPath.split('/')[1]}/README.md`),
    );
  const pulled = ask('ben', `POST /github/folders/${tied.id}/pull`);
  // Asks every millisecond, since the gap between the first copy and the replacement is short.
  await expect.poll(kept, { interval: 1 }).toHaveLength(1);
  writeFileSync(file, 'Words of the last moment');
  expect((await pulled).code).toBe(200);
  // Cut to 100 characters because one of the texts has 60 million.
  const texts = kept().map((name) => readFileSync(join(trash, name), 'utf8').slice(0, 100));
  expect(texts).toContain('Words of the last moment');
});

test('a pull replaces a file, too, that is longer than any text that can be opened', async () => {
  const { folderPath } = await importing('ben');
  const query = new URLSearchParams({ q: folderPath });
  const { folder: tied } = await ask('ben', `GET /workspaces/ws-harbour/folders/resolve-path?${query}`);
  const file = join(folder, 'workspaces', folderPath, 'README.md');
  const before = readFileSync(file, 'utf8');
  writeFileSync(file, '');
  // Lengthens the empty file with zero bytes, one past the limit, without building such a text in
  // memory.
  truncateSync(file, MAX_TEXT_BYTES + 1);
  expect((await ask('ben', `POST /github/folders/${tied.id}/pull`)).changed).toBe(1);
  expect(readFileSync(file, 'utf8')).toBe(before);
});

test.each(['renamed', 'deleted'])(
  'a folder that is %s while it is pulled takes nothing out of the branch with its next commit',
  async (what) => {
    const { folderPath } = await importing('ben');
    const query = new URLSearchParams({ q: folderPath });
    const { folder: tied } = await ask('ben', `GET /workspaces/ws-harbour/folders/resolve-path?${query}`);
    const change = (action: string) =>
      ask('ben', `POST /github/folders/${tied.id}/${action}`, { message: 'New words' });
    // A colleague commits many files.
    const branch = join(folder, 'github/tide-table/main');
    // The names begin with `what`, so the two runs put their files into different folders of the
    // shared branch.
    const theirs = Array.from({ length: 60 }, (_, at) => `${what}/${at}.txt`);
    mkdirSync(join(branch, what));
    for (const name of theirs) writeFileSync(join(branch, name), name);

    const onDisk = (path: string) => join(folder, 'workspaces', path);
    const pulled = change('pull');
    // One of the new files has arrived, so the pull is under way; with 60 of them it should still
    // have some to write when the folder moves.
    await expect.poll(() => existsSync(onDisk(`${folderPath}/${theirs[3]}`)), { interval: 1 }).toBe(true);
    if (what === 'renamed') {
      await ask('ben', 'POST /items/rename', { path: folderPath, newName: 'Tides' });
      expect((await pulled).code).toBe(200);
      // A pull that went on writing to the old path would have made it again.
      expect(existsSync(onDisk(folderPath))).toBe(false);
      expect(readdirSync(onDisk(`harbour/Tides/${what}`))).toHaveLength(theirs.length);
    } else {
      const { trashKey } = await ask('ben', `DELETE /items/${encodeURI(folderPath)}`);
      expect((await pulled).code).toBe(404);
      // The folder returns under another name. The calls after this use the id from before, which
      // has to outlast the deletion.
      const back = { trashKey, originalPath: `${folderPath} again` };
      expect((await ask('ben', 'POST /media/trash/restore', back)).code).toBe(200);
      expect((await change('pull')).code).toBe(200);
    }
    expect((await change('commit')).code).toBe(200);
    // A commit replaces the whole branch, so a file that the interrupted pull had left out of the
    // folder would be missing here.
    expect(readdirSync(join(branch, what))).toHaveLength(theirs.length);
  },
);
