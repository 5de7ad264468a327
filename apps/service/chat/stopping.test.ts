// Who may stop a reply that is being written.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startService } from '../service.ts';

test('a reply is stopped by the one who asked alone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-stopping-'));
  // Two signals hold the reply in the middle: `isAsked` settles once the service calls aiPace, and
  // `goesOn` keeps that call waiting until the test calls goOn.
  const { promise: isAsked, resolve: asked } = Promise.withResolvers<void>();
  const { promise: goesOn, resolve: goOn } = Promise.withResolvers<void>();
  const aiPace = () => {
    asked();
    return goesOn;
  };
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0, aiPace });
  const as = async (person: string, method: string, path: string, body?: object) => {
    const entered = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    const cookie = entered.headers.getSetCookie().map((one) => one.split(';')[0]);
    const headers = { cookie: cookie.join('; '), 'content-type': 'application/json' };
    return fetch(`${service.origin}/api/v1${path}`, { method, headers, body: JSON.stringify(body) });
  };
  try {
    // Not awaited here, since the reply must still be in the making while others try to stop it.
    const reply = as('emil', 'POST', '/chat/send', { content: 'Hello', workspaceId: 'ws-emil' });
    // Only now is it certain that the reply has begun, and that there is something to stop.
    await isAsked;
    const threads = await (await as('emil', 'GET', '/chat/threads?workspaceId=ws-emil')).json();
    const [{ id }] = threads.threads ?? threads;
    // Ben gets 404, the answer for a thread that isn't there, and the reply must still be running
    // for Emil's stop after it.
    expect((await as('ben', 'POST', `/chat/threads/${id}/stop`)).status).toBe(404);
    expect(await (await as('emil', 'POST', `/chat/threads/${id}/stop`)).json()).toEqual({ stopped: true });
    // Lets the held call return, so that the body can be read to its end before the service
    // closes.
    goOn();
    await (await reply).text();
  } finally {
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
