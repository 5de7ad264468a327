// What is built for a conversation whose window has gone.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startService } from '../service.ts';

test('a page that the service finishes has its card in the conversation', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-built-'));
  const aiPace = async () => {};
  // Port 0 lets the system pick a free port, so addresses below are built from the service's
  // origin.
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0, aiPace });
  // Followed automatically, the redirect would leave only the last response's headers, and the
  // cookies set here would be missed.
  const entered = await fetch(`${service.origin}/sign-in/emil`, { redirect: 'manual' });
  const cookie = entered.headers.getSetCookie().map((one) => one.split(';')[0]);
  const headers = { cookie: cookie.join('; '), 'content-type': 'application/json' };
  const ask = (method: string, path: string, body?: object) =>
    fetch(`${service.origin}/api/v1${path}`, { method, headers, body: JSON.stringify(body) });
  try {
    // Reading the text to its end waits until the reply is complete before the threads are listed.
    await (await ask('POST', '/chat/send', { content: 'Hello', workspaceId: 'ws-emil' })).text();
    const { threads } = await (await ask('GET', '/chat/threads?workspaceId=ws-emil')).json();
    const thread = `/chat/threads/${threads[0].id}`;
    const { folderPath } = await (await ask('POST', `${thread}/build-target`, { name: 'Bees' })).json();
    const first = { folderPath, fileName: 'index.html', content: '<p></p>' };
    const { filePath } = await (await ask('POST', '/files', first)).json();
    // No thread is named here: only the folder and file paths link this request to the
    // conversation, whose build target gave the folder.
    const request = {
      callId: 'chat.file-create',
      messages: [{ role: 'user', content: 'Write about bees' }],
      context: { genTarget: { folderPath, filePath } },
    };
    // The stream is read to its end before the thread is fetched, as the card is expected once the
    // page is finished.
    expect(await (await ask('POST', '/ai/stream', request)).text()).toContain('"end"');
    const { artifacts } = await (await ask('GET', thread)).json();
    expect(artifacts).toMatchObject([{ kind: 'page', name: 'Bees', path: folderPath, openPath: filePath }]);
  } finally {
    // The service is closed first, so that it no longer works in the folder when that is deleted.
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
