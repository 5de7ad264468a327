// Somebody to whom one page was given has Vyr change that page, and no other, nor put any beside it.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { cookieOf } from '../test-cookies.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-begun-changes-'));
let service: Service;

beforeAll(async () => {
  service = await startService({
    port: 0,
    folder,
    built: folder,
    desktopPort: 0,
    sendMail() {},
    aiPace: async () => {},
  });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(person: string, path: string, body: object) {
  const cookie = await cookieOf(service.origin, person);
  const headers = { cookie, 'Content-Type': 'application/json' };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(body),
  });
  return { isDone: answer.ok, text: await answer.text() };
}

test('the steps of a change that was begun lead to no page beside it', async () => {
  const write = (name: string, content: string) => ask('ada', `/files/harbour/${name}/index.html`, { content });
  await write('Given', '<!doctype html><html><body><p>Hello</p></body></html>');
  await write('Pay', '<!doctype html><html><body><p>83,400 a year</p></body></html>');
  await ask('ada', '/workspaces/ws-harbour/share', {
    folderId: 'harbour/Given',
    emailOrUserId: 'emil@lumivex.test',
    role: 'EDITOR',
  });
  const begin = (path: string, page: string) =>
    ask('emil', `/ai/page-edit-inline/device/${path}`, {
      pagePath: `harbour/${page}/index.html`,
      prompt: 'Shorter',
    });
  expect((await begin('begin', 'Pay')).isDone).toBe(false);
  const own = await begin('begin', 'Given');
  expect(own.text).toContain('Hello');
  const beside = await begin(`${JSON.parse(own.text).jobId}/..%2Fbegin`, 'Pay');
  expect(beside).toMatchObject({ isDone: false, text: expect.not.stringContaining('83,400') });
});

test('a site that is asked for in a page that was given alone is that page, without links to others', async () => {
  const path = 'harbour/Fair/index.html';
  await ask('ada', `/files/${path}`, { content: '<!doctype html><html><body><p>Soon</p></body></html>' });
  const { url } = JSON.parse((await ask('ada', '/share-links', { path, role: 'EDITOR' })).text);
  expect((await ask('emil', `/share-links/${url.split('/s/')[1]}/open`, {})).isDone).toBe(true);
  const wish = {
    callId: 'chat.file-create',
    messages: [{ role: 'user', content: 'Format: webpage\nA website with pages about the fair' }],
    context: { genTarget: { filePath: path } },
  };
  const place = join(folder, 'workspaces/harbour/Fair');
  const made = async (person: string) => {
    await ask(person, '/ai/stream', wish);
    const page = readFileSync(join(place, 'index.html'), 'utf8');
    return [readdirSync(place).length, page.includes('class="hero"'), page.includes('programme.html')];
  };
  expect(await made('emil')).toEqual([1, true, false]);
  expect(await made('ada')).toEqual([3, true, true]);
});

test('the menus of a site lead to its pages, also in a folder with other files, after which it is called', async () => {
  const place = join(folder, 'workspaces/harbour/Bicycles');
  mkdirSync(place);
  for (const name of ['index.html', 'programme.html']) writeFileSync(join(place, name), 'Ours');
  const filePath = 'harbour/Bicycles/A website.html';
  await ask('ada', `/files/${encodeURI(filePath)}`, { content: '<!doctype html><html><body></body></html>' });
  await ask('ada', '/ai/stream', {
    callId: 'chat.file-create',
    messages: [{ role: 'user', content: 'Format: webpage\nA website for our shop with five pages: home' }],
    context: { genTarget: { folderPath: 'harbour/Bicycles', filePath } },
  });
  const made = ['A website.html', 'getting-here.html', 'programme (2).html'];
  expect(readdirSync(place).sort()).toEqual([...made, 'index.html', 'programme.html'].sort());
  for (const name of made) {
    const page = readFileSync(join(place, name), 'utf8');
    const links = [...page.matchAll(/<a href="([^"]*)"/g)].map(([, address]) => decodeURIComponent(address!));
    expect(links.sort()).toEqual(made);
    expect(page).toMatch(/<title>(?:[\w ]+ – )?Bicycles<\/title>/);
  }
});
