// An account that the staff have suspended, and the service around it.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { startSampleComputers } from '../teammate/sample-computers.ts';

let folder: string;
let service: Service;
/**
 * Each message the service sends overwrites this, to whichever email or phone it goes, so a test
 * has to read its code before the next one is sent.
 */
let lastMail = '';

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-suspended-'));
  const suspended = { reason: 'Spam', by: 'ada', at: '2026-12-01T09:00:00.000Z' };
  const ben = {
    id: 'ben',
    displayName: 'Ben',
    email: 'ben@lumivex.test',
    phoneNumber: '+447400123456',
    suspended,
  };
  const others = ['chiara', 'dana'].map((id) => ({
    id,
    displayName: id,
    email: `${id}@lumivex.test`,
    suspended,
  }));
  // The accounts are on disk before the service starts, so it meets them as suspended from its
  // first request on.
  writeFileSync(join(folder, 'people.json'), JSON.stringify([ben, ...others]));
  const sendMail = (_to: string, text: string) => (lastMail = text);
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(route: string, body?: object, token?: string) {
  const [method, path] = route.split(' ');
  // Without a token the spread adds nothing, so the request goes out with no Authorization header
  // at all.
  const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: body && JSON.stringify(body),
  });
  // The body is parsed whatever the status, so a route asked through here has to answer with JSON
  // even when it refuses.
  return { status: answer.status, said: (await answer.json()) as Record<string, unknown> };
}

test('nobody gets in by a password or the page that asks who one is', async () => {
  // The empty password gets 401 and the accepted one 403: the suspension is told only to somebody
  // who has passed the password check.
  const wrong = await ask('POST /auth/login', { email: 'ben@lumivex.test', password: '' });
  const { status, said } = await ask('POST /auth/login', { email: 'ben@lumivex.test', password: 'x' });
  expect([wrong.status, status, said.error]).toEqual([401, 403, 'AccountSuspended']);
  // The redirect isn't followed, so the status and cookies are those of the sign-in page itself.
  // No cookie means that no session was begun.
  const page = await fetch(`${service.origin}/sign-in/ben`, { redirect: 'manual' });
  expect([page.status, page.headers.getSetCookie()]).toEqual([403, []]);
});

test.each([
  ['an email', '/auth/email-code/start', { email: 'ben@lumivex.test' }, '/auth/email-code/verify'],
  ['a phone number', '/auth/phone/start', { phone: '+447400123456', country: 'GB' }, '/auth/phone/verify'],
])('a guest who logs in to it by %s keeps all of their pages', async (_by, start, who, verify) => {
  const token = String((await ask('POST /auth/guest')).said.token);
  const before = await ask('GET /workspaces', undefined, token);
  await ask(`POST ${start}`, who);
  // The word boundaries ask for exactly six digits, so a longer run such as a full phone number is
  // passed over.
  const code = /\b\d{6}\b/.exec(lastMail)![0];
  const { status, said } = await ask(`POST ${verify}`, { ...who, code }, token);
  expect([status, said.error]).toEqual([403, 'AccountSuspended']);
  // If the guest's pages were handed over before the refusal, this second list would differ from
  // the first.
  expect((await ask('GET /workspaces', undefined, token)).said).toEqual(before.said);
});

test('the service starts without the computers of whoever is out', async () => {
  // There is no expectation because a rejected start fails the test by itself. The returned
  // function has to be called to end what was started.
  const end = await startSampleComputers({ origin: service.origin, folder: join(folder, 'computers') });
  await end();
});
