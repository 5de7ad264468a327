import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';

let folder: string;
let service: Service;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-workspace-routes-'));
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
});
afterEach(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(person: string, method: string, path: string, body?: object): Promise<Response> {
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookie = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const headers = { cookie: cookie.join('; '), 'Content-Type': 'application/json' };
  return fetch(`${service.origin}/api/v1/${path}`, { method, headers, body: JSON.stringify(body) });
}

test('a folder without files is there once somebody has synced it, and nobody makes one where they only read', async () => {
  const sync = async (person: string, place: string) =>
    (await ask(person, 'POST', `files/${encodeURIComponent(`${place}/.folder`)}`, { content: '' })).status;
  expect(await sync('ada', 'harbour/2027/May')).toBe(200);
  expect(await sync('ada', 'harbour/2027/May')).toBe(200);
  expect(await sync('chiara', 'harbour/2028')).toBe(403);
  expect(await sync('ada', 'harbour/.lumivex')).toBe(400);
  const { tree } = await (await ask('ada', 'GET', 'dirs/harbour%2F2027')).json();
  expect(tree).toMatchObject([{ name: 'May' }]);
});
