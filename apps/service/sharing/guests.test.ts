// What a guest, and a page that somebody has sent, can do to whoever has let them in.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

const service = testService();
/**
 * Counts up before each test, so that each has a folder of its own: "ada/Trip 1", then "ada/Trip
 * 2".
 */
let made = 0;
/** A folder of Ada's that Emil may write in. */
let trip: string;

beforeEach(async () => {
  trip = `ada/Trip ${++made}`;
  // The word "first" marks a text as Ada's original, by which the trash is checked later.
  for (const name of ['notes.txt', 'scan.pdf', 'media/sea.png']) write(`${trip}/${name}`, `first ${name}`);
});

/**
 * Puts the file on the disk directly, without asking the service. The path starts with the folder
 * of the workspace, as in "ada/Trip 1/notes.txt".
 */
function write(path: string, text: string): void {
  const file = join(service.folder, 'workspaces', path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

async function call(person: string, route: string, body?: object): Promise<Response> {
  // Splits at each space and keeps two parts, so a path with "Trip 1" in it must be encoded first
  // or it would be cut off after "Trip".
  const [method, path] = route.split(' ');
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: body && JSON.stringify(body) });
}

async function ask<Answer = Record<string, string>>(
  person: string,
  route: string,
  body?: object,
): Promise<Answer> {
  const answer = await call(person, route, body);
  // The route is compared along with the result so that a failure shows which call it was. Where a
  // refusal is expected, the tests use `call` instead.
  expect([route, answer.ok]).toEqual([route, true]);
  return (await answer.json()) as Answer;
}

const shareWithEmil = (role: string) =>
  ask('ada', 'POST /workspaces/ws-ada/share', {
    folderId: trip,
    folderPath: trip,
    emailOrUserId: 'emil@lumivex.test',
    role,
  });

/** The texts of the files in Ada's trash. */
function thrownAway(): string[] {
  // This is the trash of Ada's whole workspace, not just of the present trip.
  const trash = join(service.folder, 'workspaces/ada/.trash');
  const files = readdirSync(trash, { recursive: true, withFileTypes: true }).filter((one) => one.isFile());
  // `name` is only the last part of the path. Files further down are found through `parentPath`.
  return files.map((file) => readFileSync(join(file.parentPath, file.name), 'utf8'));
}

const uploadOver = async (person: string, destPath: string, fileName: string, text: string) => {
  // The three steps need this order, as the id from the first goes into the other two. The text is
  // sent as a single chunk, and its length is its size in bytes only while it is plain ASCII.
  const { uploadId } = await ask(person, 'POST /uploads/init', {
    destPath,
    fileName,
    totalSize: text.length,
    replace: true,
  });
  await ask(person, `POST /uploads/${uploadId}/chunk`, { chunkIndex: 0, data: btoa(text) });
  await ask(person, `POST /uploads/${uploadId}/complete`, {});
};

test('what a guest replaces lies in the trash, by whichever road, and what they had written themselves doesn’t', async () => {
  await shareWithEmil('EDITOR');
  // The first round replaces Ada's files and the second Emil's own "junk". Each round takes three
  // roads: an upload in chunks, saving a text, and uploading a picture.
  for (const text of ['junk', 'more junk']) {
    await uploadOver('emil', trip, 'scan.pdf', text);
    await ask('emil', `POST /files/${encodeURI(trip)}/notes.txt`, { content: text, keepVersion: true });
    await ask('emil', 'POST /media/upload', { key: `${trip}/media/sea.png`, content: btoa(text) });
  }
  // Six replacements leave only three texts, because those of the second round hit what Emil had
  // written.
  const first = ['first media/sea.png', 'first notes.txt', 'first scan.pdf'];
  expect(thrownAway().toSorted()).toEqual(first);
  // What Ada has brought since is hers again.
  await uploadOver('ada', trip, 'scan.pdf', 'second scan.pdf');
  // Ada's upload just before replaced Emil's junk and adds nothing to the trash. This one replaces
  // hers, so "second scan.pdf" joins the three.
  await uploadOver('emil', trip, 'scan.pdf', 'junk');
  expect(thrownAway().toSorted()).toEqual([...first, 'second scan.pdf']);
  // No spare copies were left beside the files either.
  expect(readdirSync(join(service.folder, 'workspaces', trip)).toSorted()).toEqual([
    'media',
    'notes.txt',
    'scan.pdf',
  ]);
});

test('whoever is given a folder reads what its pages have said since then, and nothing that was taken out before', async () => {
  const [pay, gone] = [`${trip}/Pay.html`, `${trip}/Gone.html`];
  const at = `/workspaces/_/folders/${encodeURIComponent(trip)}/snapshots`;
  // Hides the outer `write` within this test: this one saves through the service as Ada, not
  // directly to the disk.
  const write = (words: string) => ask('ada', `POST /files/${encodeURI(pay)}`, { content: `<p>${words}</p>` });
  const name = (label: string) => ask('ada', `POST ${at}`, { summary: '', label });
  type Versions = { snapshots: { id: string; label?: string }[] };
  const versions = async (person: string) => (await ask<Versions>(person, `GET ${at}`)).snapshots;
  // Returns the text whatever the status. A refusal simply doesn't contain the words that are
  // looked for.
  const read = async (person: string, id: string, path = pay) =>
    (await call(person, `GET ${at}/${id}/file?path=${encodeURIComponent(path)}`)).text();

  await ask('ada', 'POST /files', { folderPath: trip, fileName: 'Gone.html', content: '<p>Ben 5000</p>' });
  await write('Ben 4000');
  await name('With wages');
  await write('Nothing');
  await ask('ada', `DELETE /items/${encodeURI(gone)}`);
  // Fetched as Ada before the folder is shared, so that `seen` can also try Emil on versions that
  // his own list may not show.
  const before = await versions('ada');
  await shareWithEmil('VIEWER');
  const seen = async (person: string) => {
    const ids = [...before, ...(await versions(person))].map(({ id }) => id);
    const texts = await Promise.all(ids.flatMap((id) => [read(person, id), read(person, id, gone)]));
    // The result follows the order of this list, not that in which the versions were read.
    return ['Ben 4000', 'Ben 5000', 'Nothing', 'Later'].filter((words) => texts.join().includes(words));
  };
  // The wages were overwritten, and the other page deleted, before Emil was let in. He gets what
  // the page said at that moment.
  expect(await seen('emil')).toEqual(['Nothing']);
  await name('Shared');
  await write('Later');
  expect(await seen('emil')).toEqual(['Nothing', 'Later']);
  // Versions without a label drop out here. "With wages", named before the sharing, must not turn
  // up even as a label.
  expect((await versions('emil')).flatMap(({ label }) => label ?? [])).toEqual(['Shared']);
  expect(await seen('ada')).toEqual(['Ben 4000', 'Ben 5000', 'Nothing', 'Later']);
});

test('whoever may edit one page puts pictures into it, and changes none that are there', async () => {
  const page = `${trip}/Plan.html`;
  write(page, '<img src="media/sea.png">');
  // The link opens this one page, not the folder around it. Its last part, after "/s/", is what
  // Emil opens it with.
  const { id, url } = await ask('ada', 'POST /share-links', { path: page, role: 'EDITOR' });
  await ask('emil', `POST /share-links/${url!.split('/s/')[1]}/open`, {});
  const put = async (key: string) =>
    (await call('emil', 'POST /media/upload', { key: `${trip}/${key}`, content: btoa('boat'), page })).status;
  // The calls run one after another: a new picture in the page's media folder is taken, one that
  // is there already is refused, and a place outside that folder isn't found.
  expect([await put('media/boat.png'), await put('media/sea.png'), await put('boat.png')]).toEqual([
    200, 403, 404,
  ]);
  // The page shows it at once.
  expect(
    (await call('emil', `GET /preview/${encodeURI(trip)}/media/boat.png?pagePath=${encodeURIComponent(page)}`))
      .status,
  ).toBe(200);
  // The revision that came with the page goes back with the save, and from then on the page names
  // the new picture.
  const { content, revision } = await ask('emil', `GET /files/${encodeURI(page)}`);
  await ask('emil', `POST /files/${encodeURI(page)}`, {
    content: `${content}<img src="media/boat.png">`,
    revision,
  });
  const address = `GET /media/raw/${encodeURI(trip)}/media/boat.png`;
  // Emil asks for the picture without naming the page, Ada with it. Both must get it.
  const looks = [call('emil', address), call('ada', `${address}?pagePath=${encodeURIComponent(page)}`)];
  expect((await Promise.all(looks)).map(({ status }) => status)).toEqual([200, 200]);
  await call('ada', `DELETE /share-links/${id}`);
  // With the link gone, Emil loses the picture too, though he uploaded it himself.
  expect((await call('emil', address)).ok).toBe(false);
});

test('nobody offers a page alone: it would lie among the receiver’s own papers', async () => {
  write('ben/Card.html', '<p>Card</p>');
  const answer = await call('ben', 'POST /folder-deliveries', {
    sourcePaths: ['ben/Card.html'],
    destWorkspaceId: 'ws-ada',
  });
  // 400 shows that the check for folders was reached: a page that Ben couldn't give would end in
  // 403, and an unknown workspace in 404.
  expect(answer.status).toBe(400);
});

test('nobody is signed in by a picture', async () => {
  const signIn = (dest?: string) =>
    fetch(`${service.origin}/sign-in/ben`, {
      redirect: 'manual',
      headers: dest ? { 'Sec-Fetch-Dest': dest } : {},
    });
  // `undefined` sends no such header at all, and that request must still be able to sign in.
  const set = await Promise.all(
    ['image', 'iframe', undefined].map(async (dest) => (await signIn(dest)).headers.has('set-cookie')),
  );
  expect(set).toEqual([false, false, true]);
});
