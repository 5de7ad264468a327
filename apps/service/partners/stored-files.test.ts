// Papers that partners send, over the service's own routes: what is taken, who reads it, and what a browser does with it.
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import type { StoredFile } from '#shared/service/partners/stored-files.ts';
import type { Person } from '../accounts/people.ts';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';
import { StoredFiles } from './stored-files.ts';

/**
 * Sends small made-up files to a running test service and checks the status, the headers and what
 * is left on disk. Cookies are fetched once per sample person and shared by the tests, which run
 * in order: one of them deletes Chiara's account, so later ones can't sign in as her. Where the
 * order of leaving and sending matters, a `StoredFiles` of its own is used directly, in a separate
 * folder.
 */
const service = testService();
const { folder } = service;
const cookies: Record<string, string> = {};

beforeAll(async () => {
  for (const person of ['ada', 'ben', 'chiara', 'emil']) {
    cookies[person] = await cookieOf(service.origin, person);
  }
});

/**
 * Somebody without a cookie, such as `nobody`, sends an empty one and counts as not signed in.
 * `more` comes last and can replace the other headers.
 */
const ask = (person: string, route: string, body?: object, more: HeadersInit = {}): Promise<Response> => {
  const [method, path] = route.split(' ');
  const headers = { cookie: cookies[person] ?? '', 'Content-Type': 'application/json', ...more };
  return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: body && JSON.stringify(body) });
};
/**
 * The declared type is PDF whatever the content, so a right answer can only come from the bytes.
 * `latin1` turns each character into one byte; as UTF-8, `\x89` would become two and the PNG start
 * would be broken.
 */
const upload = (fileName: string, start: string, kind = 'id') => ({
  fileName,
  kind,
  contentType: 'application/pdf',
  dataBase64: Buffer.from(start, 'latin1').toString('base64'),
});
const send = async (person: string, body: object): Promise<StoredFile> =>
  (await (await ask(person, 'POST /contractor/upload', body)).json()) as StoredFile;

const PNG = '\x89PNG\r\n\x1a\n';
const FILM = '\0\0\0\x18ftypisom';

// The two numbers are the statuses for a contractor and an affiliate. They differ where the kind
// matters: a film sent as `video` is fine for one and 415 for the other, and the kind
// `constructor` is refused only where a kind is read. The limit is inclusive: 10 × 1024 × 1024 =
// 10,485,760 bytes pass, one more gives 413.
test.each([
  ['a PDF', upload('licence.pdf', '%PDF-1.7'), 200, 200],
  ['a picture', upload('card.png', PNG), 200, 200],
  ['a page that says it is a PDF', upload('licence.pdf', '<!doctype html><script>1</script>'), 415, 415],
  ['a drawing that says so', upload('licence.pdf', '<svg onload="1">'), 415, 415],
  ['a film in place of a paper', upload('card.mp4', FILM), 415, 415],
  ['a film of the work', upload('work.mp4', FILM, 'video'), 200, 415],
  ['something for no purpose', upload('card.png', PNG, 'constructor'), 400, 200],
  ['10 MB', upload('card.png', PNG.padEnd(10 * 1024 * 1024)), 200, 200],
  ['more than 10 MB', upload('card.png', PNG.padEnd(10 * 1024 * 1024 + 1)), 413, 413],
  ['nothing', {}, 400, 415],
])('%s is sent', async (_, body, asContractor, asAffiliate) => {
  expect((await ask('ben', 'POST /contractor/upload', body)).status).toBe(asContractor);
  expect((await ask('ben', 'POST /affiliate/upload-license', body)).status).toBe(asAffiliate);
});

test('a paper is there for whoever sent it and for admins, and for nobody else', async () => {
  const { key, name } = await send('ben', upload('Bens Karte №1.png', PNG));
  expect(name).toBe('Bens Karte №1.png');
  const people = ['ben', 'ada', 'chiara', 'emil', 'nobody'];
  const statuses = (route: string) =>
    Promise.all(people.map(async (person) => (await ask(person, `GET ${route}/${key}`)).status));
  // The statuses follow the order of `people`. Ada is an admin, yet gets 404 on the contractors'
  // route, as the paper isn't hers; on the staff's route it is the other way round for Ben.
  expect(await statuses('/contractor/files')).toEqual([200, 404, 404, 404, 401]);
  expect(await statuses('/sys-admin/contractors/files')).toEqual([404, 200, 404, 404, 401]);
  // `%2F` is an encoded slash, so the key would point out of the files' folder. It has to be
  // treated as a file that isn't there.
  expect((await ask('ben', 'GET /contractor/files/..%2Ffiles.json')).status).toBe(404);
});

test('nothing of it runs, no cache keeps it, and a film is read in parts', async () => {
  const headersOf = async (body: object, more?: HeadersInit) => {
    const { key } = await send('ben', body);
    const { status, headers } = await ask('ben', `GET /contractor/files/${key}`, undefined, more);
    const names = ['content-type', 'content-security-policy', 'x-content-type-options', 'cache-control'];
    return [status, ...names.map((one) => headers.get(one))];
  };
  // The name ends in `.html`, but the type comes from the bytes. The values stand in the order of
  // `names`, after the status.
  expect(await headersOf(upload('a.html', PNG))).toEqual([
    200,
    'image/png',
    'sandbox allow-same-origin',
    'nosniff',
    'no-store',
  ]);
  const paper = upload('a.svg', '%PDF-1.7');
  // `null` means that a PDF goes out without a content security policy, unlike the picture above.
  expect(await headersOf(paper)).toEqual([200, 'application/pdf', null, 'nosniff', 'no-store']);
  const film = upload('a.mp4', FILM, 'video');
  // Four bytes are asked for, and 206 shows that the range was honoured. Only status and type are
  // compared.
  expect((await headersOf(film, { Range: 'bytes=0-3' })).slice(0, 2)).toEqual([206, 'video/mp4']);
});

test('guests send none, and those of a deleted account are gone at once', async () => {
  const guest = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
  // Of each `Set-Cookie` line only the part before the first semicolon goes back to the service;
  // the rest are attributes for the browser.
  cookies.guest = guest.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  const refused = await ask('guest', 'POST /contractor/upload', upload('card.png', PNG));
  expect([refused.status, (await refused.json()) as object]).toEqual([
    403,
    expect.objectContaining({ error: 'GUEST' }),
  ]);
  const { key } = await send('chiara', upload('card.png', PNG));
  const path = join(folder, 'partners', 'files', key);
  // The mask removes the bits for the file type and leaves the permissions: reading and writing
  // for the owner alone.
  expect(statSync(path).mode & 0o777).toBe(0o600);
  const deleted = await ask('chiara', 'DELETE /account');
  expect(deleted.status).toBe(200);
  expect(readdirSync(join(folder, 'partners', 'files'))).not.toContain(key);

  // It was still on its way.
  const files = new StoredFiles(join(folder, 'others'));
  const person: Person = { id: 'chiara', displayName: 'Chiara', email: null };
  expect(await files.take(person, upload('card.png', PNG))).toMatchObject({ name: 'card.png' });
  files.forget(person);
  // The store remembers whom it has forgotten. An upload that finishes after the account was
  // deleted is refused and leaves no file behind.
  expect(await files.take(person, upload('card.png', PNG))).toMatchObject({ status: 401 });
  expect(readdirSync(join(folder, 'others', 'files'))).toEqual([]);
});

test('what staff have sent to a contractor stays until that one leaves, too', async () => {
  const files = new StoredFiles(join(folder, 'left'));
  const { key } = await files.keep({ id: 'ada' }, 'plan.png', 'image/png', Buffer.from(PNG, 'latin1'));
  const ben: Person = { id: 'ben', displayName: 'Ben', email: null };
  files.share(key, ben);
  // Ada sent the file, but it was shared with Ben, so her leaving doesn't remove it. It goes from
  // the disk once he is forgotten as well.
  files.forget({ id: 'ada' });
  expect(files.mayRead(ben, files.find(key)!)).toBe(true);
  files.forget(ben);
  expect(readdirSync(join(folder, 'left', 'files'))).toEqual([]);
});
