// What was made once is at hand for the next who asks, if the explainer is there for them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { explainerPage } from '#shared/motion/explainer/page-markup.ts';
import { DIST } from '../../../scripts/folders.ts';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-made-films-'));
let service: Service;

beforeAll(async () => {
  // With one picture a second, only every 24th frame is looked at while something moves, which
  // keeps the film quick to make.
  service = await startService({
    port: 0,
    folder,
    built: DIST,
    desktopPort: 0,
    filmPictures: 1,
    sendMail() {},
  });
});
afterAll(async () => {
  // There is no service to close if starting it failed, but the folder still has to go.
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Somebody with an explainer that reads like everybody else's. */
async function guest() {
  // Each call makes a new guest with a token and a workspace of their own.
  const { token } = await (await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' })).json();
  const ask = (method: string, path: string, body?: object) =>
    fetch(`${service.origin}${path}`, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      ...(body && { body: JSON.stringify(body) }),
    });
  const [{ slug }] = await (await ask('GET', '/api/v1/workspaces')).json();
  // The same words for everybody, so the pages' content can't tell their films apart; only the
  // place where they lie can.
  const scenes = [{ id: 'a', title: 'Tides', narration: 'The moon pulls the sea.' }];
  const content = explainerPage(
    { v: 1, title: 'Tides', theme: 'paper', lang: 'en', scenes },
    { narrated: false },
  );
  await ask('POST', '/api/v1/files', { folderPath: slug, fileName: 'Tides.html', content });
  const filePath = `${slug}/Tides.html`;
  // Answers with a job's id while there is no film, and with a file once this very explainer has
  // one in this shape and with these captions.
  const begin = async () =>
    (await ask('POST', '/api/v1/motion/exports', { filePath, shape: 'landscape', captions: 'off' })).json();
  return { ask, begin, filePath };
}

test('a film is made anew for another explainer that reads the same, and nobody gets it by its name', async () => {
  const [mira, noor] = [await guest(), await guest()];
  const { id } = await mira.begin();
  const state = async () => (await (await mira.ask('GET', `/api/v1/motion/exports/${id}`)).json()).state;
  // The wait ends well before the test's own limit of 90 seconds, so a film that never gets done
  // fails here, with its last state in the message.
  await expect.poll(state, { timeout: 60_000, interval: 300 }).toBe('done');
  // The second request starts no job: it finds the film that the first one left.
  const { downloadUrl } = (await mira.begin()).file;
  expect((await mira.ask('GET', downloadUrl)).status).toBe(200);
  // The film's name still belongs to Mira's page while the path is now Noor's, which she may read.
  // The two don't fit together, so the answer is 404.
  const taken = downloadUrl.replace(encodeURIComponent(mira.filePath), encodeURIComponent(noor.filePath));
  expect((await noor.ask('GET', taken)).status).toBe(404);
  // Her own page reads the same, yet no film is found for it and a job begins instead.
  expect((await noor.begin()).file).toBeUndefined();
}, 90_000);
