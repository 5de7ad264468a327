// What people do who have no account, or have only typed an address that may be anybody's.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { pageIdOf } from '../workspaces/page-id.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-strangers-'));
const written: string[] = [];
let service: Service;

beforeAll(async () => {
  const sendMail = (to: string) => void written.push(to);
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask(token: string | null, route: string, body?: object) {
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    body: JSON.stringify(body),
  });
  const text = await answer.text();
  return { code: answer.status, text, said: /^[[{]/.test(text) ? JSON.parse(text) : {} };
}

test('nobody writes to strangers from an address that they have only typed', async () => {
  const { token } = (await ask(null, 'POST /auth/signup', { email: 'boss@bank.test', password: 'long enough' }))
    .said;
  const [{ slug }] = (await ask(token, 'GET /workspaces')).said;
  await ask(token, 'POST /files', { folderPath: slug, fileName: 'Bill.html', content: '<p>Pay</p>' });
  const { id } = (await ask(token, 'POST /workspaces', { name: 'The bank' })).said;
  written.length = 0;
  const mail = { to: ['mira@home.test'], subject: 'Your bill', message: 'Pay' };
  const codes = [
    await ask(token, `POST /pages/${pageIdOf(`${slug}/Bill.html`)}/email/file`, mail),
    await ask(token, `POST /workspaces/${id}/invites`, { email: 'mira@home.test', role: 'VIEWER' }),
    await ask(token, `POST /workspaces/${id}/bulk-invite`, { emails: ['mira@home.test'], role: 'VIEWER' }),
    await ask(token, `POST /workspaces/${id}/share`, { folderId: slug, emailOrUserId: 'mira@home.test' }),
    await ask(token, 'POST /invitations/send', { email: 'mira@home.test' }),
    await ask(token, `PATCH /workspaces/${id}/booking/profile`, { notifyEmail: 'mira@home.test' }),
  ].map(({ code }) => code);
  expect([codes, written]).toEqual([Array(6).fill(403), []]);
});

test('nobody is written to whose address somebody else has typed to join a workspace', async () => {
  const email = 'mira@home.test';
  const { token } = (await ask(null, 'POST /auth/signup', { email, password: 'long enough' })).said;
  await ask(token, 'POST /workspaces/join-by-handle', { handle: 'harbour' });
  const [boss, requests] = [await ada(), '/workspaces/ws-harbour/join-requests'];
  const asked = (await ask(boss, `GET ${requests}`)).said.at(-1);
  written.length = 0;
  expect((await ask(boss, `POST ${requests}/${asked.id}/approve`)).code).toBe(200);
  const page = pageIdOf('harbour/Open day/index.html');
  const mail = { subject: 'Your bill', message: 'Pay' };
  expect((await ask(boss, `POST /pages/${page}/email/collaborators`, mail)).said.sent).toBeGreaterThan(0);
  expect(written).not.toContain(email);
});

test('a guest joins nothing, and says nothing about what others have made', async () => {
  const { token } = (await ask(null, 'POST /auth/guest')).said;
  expect((await ask(token, 'POST /workspaces/join-by-handle', { handle: 'harbour' })).code).toBe(401);
  const elements = [{ cssSelector: 'p', outerHTML: '<p>Hello</p>' }];
  const wish = { callId: 'chat.element-edit', context: { filePath: 'harbour/index.html', elements } };
  expect((await ask(token, 'POST /ai/stream', { ...wish, messages: [null] })).code).toBe(400);
  await ask(token, 'POST /ai/stream', { ...wish, messages: [{ role: 'user', content: 'Shorter' }] });
  const listed = await ask(await ada(), 'GET /sys-admin/analytics/gen-runs?days=7');
  expect(listed).toMatchObject({ code: 200, text: expect.not.stringContaining('harbour/index.html') });
});

async function ada(): Promise<string> {
  const { headers } = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  return /__Host-lx_sid=([^;]+)/.exec(headers.getSetCookie().join('\n'))![1]!;
}
