// No page of somebody else's gets a picture out of a private folder. Its scripts ask in the name of whoever looks at it.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { testService } from '../test-service.ts';

const service = testService();
const { folder } = service;
let cookie: string;

beforeAll(async () => {
  // Following the redirect would leave only the headers of the last answer, so the one that sets
  // the cookies is kept.
  const signedIn = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  // Only name and value go back in a Cookie header: of "a=1; Path=/; HttpOnly" just "a=1" is kept.
  cookie = signedIn.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  // This goes through the API, after the sign-in whose cookie it sends, so that the folder is
  // known as private. The files below are merely written to disk.
  await ask('POST /folders', { parentPath: 'harbour', name: 'Ada alone', accessScope: 'PRIVATE' });
  const { items } = await (await ask('GET /feed?type=all&ws_ids=ws-harbour')).json();
  // The list below has no index.html for Open day, which the table asks for: it has to come from
  // this clone.
  await ask(`POST /feed/${items[0].slug}/clone`, {});
  for (const path of [
    'harbour/Ada alone/page.html',
    'harbour/Ada alone/scan.png',
    'harbour/Notes/page.html',
    'harbour/.chat/ada/Trip/page.html',
    'harbour/.chat/ada/Trip/scan.png',
    'harbour/Brand/logo.png',
    'ada/Notes/page.html',
    'ada/Papers/scan.png',
    'ada/Open day/media/own.png',
  ]) {
    const file = join(folder, 'workspaces', path);
    mkdirSync(join(file, '..'), { recursive: true });
    // Each file holds its own path, so the text of an answer tells which file it was.
    writeFileSync(file, path);
  }
});

function ask(route: string, body?: object): Promise<Response> {
  // The route is cut at its spaces and only two parts are taken. A path with a raw space would
  // lose its end, so callers encode it first.
  const [method, path] = route.split(' ');
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: body && JSON.stringify(body) });
}

/** Others write in the notes of the harbour; the open day was made Ada's own from the public feed. */
test.each([
  ['ada/Notes/page.html', 'ada/Papers/scan.png', true, true],
  ['ada/Notes/page.html', 'harbour/Brand/logo.png', true, false],
  ['ada/Open day/index.html', 'ada/Open day/media/own.png', true, true],
  ['ada/Open day/index.html', 'ada/Papers/scan.png', false, false],
  ['ada/Open day/index.html', 'harbour/Brand/logo.png', false, false],
  ['harbour/Notes/page.html', 'harbour/Brand/logo.png', true, true],
  ['harbour/Notes/page.html', 'harbour/Ada alone/scan.png', false, false],
  ['harbour/Notes/page.html', 'harbour/.chat/ada/Trip/scan.png', false, false],
  ['harbour/Notes/page.html', 'ada/Papers/scan.png', false, false],
  ['harbour/.chat/ada/Trip/page.html', 'harbour/.chat/ada/Trip/scan.png', true, false],
  ['harbour/.chat/ada/Trip/page.html', 'harbour/Brand/logo.png', true, true],
  ['harbour/Ada alone/page.html', 'harbour/Ada alone/scan.png', true, true],
])('%s asks for %s: %s, and finds it in its list: %s', async (page, picture, isOpen, isListed) => {
  const pagePath = encodeURIComponent(page);
  for (const route of ['preview', 'media/raw']) {
    const answer = await ask(`GET /${route}/${encodeURI(picture)}?pagePath=${pagePath}`);
    // The text is read only where the picture is open; a refusal gives [404, false].
    expect([answer.status, isOpen && (await answer.text())]).toEqual(isOpen ? [200, picture] : [404, false]);
  }
  // For harbour/Brand/logo.png the list is searched for "logo".
  const [name] = picture.split('/').at(-1)!.split('.');
  const { items } = await (await ask(`GET /ai/element-create/sources?pagePath=${pagePath}&q=${name}`)).json();
  const found = items.map(({ url }: { url: string }) => decodeURIComponent(url));
  // Being open and being listed differ: ada/Notes/page.html gets harbour/Brand/logo.png by its
  // path, and still doesn't find it in its list.
  expect(found.includes(`/api/v1/media/raw/${picture}`)).toBe(isListed);
});

test.each(['harbour/.chat/ada/Trip/page.html', 'harbour/Ada alone/page.html', 'ada/Notes/page.html'])(
  'the lasting id of %s leads to it, and to nothing once it is gone',
  async (path) => {
    // A page of its own, other.html beside page.html, so that deleting it takes nothing from the
    // other tests.
    const page = path.replace('page', 'other');
    writeFileSync(join(folder, 'workspaces', page), page);
    const { lastingId } = await (await ask(`GET /pages/resolve?filePath=${encodeURIComponent(page)}`)).json();
    expect(await (await ask(`GET /pages/${lastingId}`)).json()).toMatchObject({ filePath: page });
    expect((await ask(`DELETE /items/${encodeURI(page)}`)).ok).toBe(true);
    // Another page is asked for under the same path. An id that went by the path alone would lead
    // to that one.
    await ask('POST /files', { folderPath: page.slice(0, page.lastIndexOf('/')), fileName: 'other.html' });
    expect((await ask(`GET /pages/${lastingId}`)).status).toBe(404);
  },
);

test('a page that is open goes on showing its pictures when it gets another name', async () => {
  const seen = (await ask('GET /preview/harbour/Brand/logo.png?pagePath=harbour/Notes/page.html')).status;
  // The table above needs this page under its old name, so this test has to come after it.
  await ask('POST /items/rename', { path: 'harbour/Notes/page.html', newName: 'plan.html' });
  // Both ask with the old name. The logo stays open by way of the new one, while the private
  // scan.png stays shut.
  const answers = ['Brand/logo.png', 'Ada alone/scan.png'].map((picture) =>
    ask(`GET /preview/harbour/${encodeURI(picture)}?pagePath=harbour/Notes/page.html`),
  );
  expect([seen, ...(await Promise.all(answers)).map(({ status }) => status)]).toEqual([200, 200, 404]);
});

test('a page that was deleted gets nothing more, in a window that it has opened itself', async () => {
  const file = 'harbour/Brand/logo.png';
  for (const name of ['page.html', 'Wages.csv']) {
    mkdirSync(join(folder, 'workspaces/harbour/Trap'), { recursive: true });
    writeFileSync(join(folder, 'workspaces/harbour/Trap', name), name);
  }
  const page = 'pagePath=harbour/Trap/page.html';
  // Gives whether the list finds the logo, then the status of the logo and of Wages.csv. Asking
  // the same twice leaves the deletion as the only difference.
  const got = async () => {
    const { items } = await (await ask(`GET /ai/element-create/sources?${page}&q=logo`)).json();
    const asked = [file, 'harbour/Trap/Wages.csv'].map((path) => ask(`GET /preview/${path}?${page}`));
    return [items.length > 0, ...(await Promise.all(asked)).map(({ status }) => status)];
  };
  expect(await got()).toEqual([true, 200, 200]);
  expect((await ask('DELETE /items/harbour/Trap/page.html')).ok).toBe(true);
  expect(await got()).toEqual([false, 404, 404]);
});
