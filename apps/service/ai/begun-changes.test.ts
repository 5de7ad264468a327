// Somebody to whom one page was given has Vyr change that page, and no other.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-begun-changes-'));
let service: Service;

beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(person: string, path: string, body: object) {
  const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  const cookie = signedIn.headers.getSetCookie().map((line) => line.split(';')[0]);
  const headers = { cookie: cookie.join('; '), 'Content-Type': 'application/json' };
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
    emailOrUserId: 'emil',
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
