// Plays films over the running service, with its own browser.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { VideoJobStatus, VideoPlan } from '#shared/motion/video/video-routes.ts';
import { DIST } from '../../../scripts/folders.ts';
import { type Service, startService } from '../service.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-slides-films-'));
const PAGE = 'harbour/Tides.html';
let service: Service;

// The tests take the address from service.origin, as port 0 leaves the choice of a port to the
// system.
beforeAll(async () => {
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
});
afterAll(async () => {
  // If the start failed, `service` is still undefined. The question mark lets the folder be
  // removed even then.
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

async function signedIn(person: string) {
  // The cookies come with the redirect itself. If fetch followed it, only the headers of the last
  // answer could be read.
  const entered = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
  // Attributes such as Path come after the first semicolon and have no place in a Cookie header
  // that is sent.
  const cookies = entered.headers.getSetCookie().map((one) => one.split(';')[0]);
  const headers = { cookie: cookies.join('; '), 'content-type': 'application/json' };
  return (method: string, path: string, body?: object) =>
    fetch(`${service.origin}/api/v1${path}`, { method, headers, ...(body && { body: JSON.stringify(body) }) });
}

test('a page of the team becomes a film beside it, for those who may write there', async () => {
  const [ada, chiara] = [await signedIn('ada'), await signedIn('chiara')];
  const content = '<!doctype html><title>Tides</title><h1>Tides</h1><p>The moon pulls the sea.</p>';
  expect(
    (await ada('POST', '/files', { folderPath: 'harbour', fileName: 'Tides.html', content })).status,
  ).toBeLessThan(300);
  // Planning is open to someone who can only read here. The storyboard that comes back is what
  // both people then try to start a job with.
  const planned = await chiara('POST', '/slides-video/plan', { paths: [PAGE], uploads: [], brief: '' });
  const { storyboard, limits } = (await planned.json()) as VideoPlan;
  expect(storyboard.scenes).toHaveLength(1);
  expect(limits.private).toBe(false);
  expect((await chiara('POST', '/slides-video/jobs', { storyboard })).status).toBe(403);

  const { id } = await (await ada('POST', '/slides-video/jobs', { storyboard })).json();
  // Jobs are looked up among the asker's own, so Chiara gets 404 for Ada's job although she may
  // read the page.
  expect((await chiara('GET', `/slides-video/jobs/${id}`)).status).toBe(404);
  const status = async () => (await (await ada('GET', `/slides-video/jobs/${id}`)).json()) as VideoJobStatus;
  // Asks every 300 ms for at most 60 seconds, which leaves the test's own 90 seconds room for the
  // steps around it.
  await expect.poll(async () => (await status()).state, { timeout: 60_000, interval: 300 }).toBe('done');
  expect((await status()).result?.path).toBe('harbour/Tides.mp4');
  const film = new Uint8Array(await (await ada('GET', `/slides-video/jobs/${id}/file`)).arrayBuffer());
  // An MP4 file begins with a box: four bytes of size, then four letters of type, which are "ftyp"
  // for the first one.
  expect(new TextDecoder().decode(film.slice(4, 8))).toBe('ftyp');
}, 90_000);

test('a colleague’s page gets no picture out of a private folder into its film, whoever has that made', async () => {
  const [ada, ben] = [await signedIn('ada'), await signedIn('ben')];
  const red =
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg==';
  await ada('POST', '/folders', { parentPath: 'harbour', name: 'Payslips', accessScope: 'PRIVATE' });
  await ada('POST', '/folders', { parentPath: 'harbour', name: 'Logos' });
  // Both folders get the same bytes, so only the folder's access can make the stills differ.
  for (const name of ['Payslips', 'Logos'])
    writeFileSync(join(folder, 'workspaces', 'harbour', name, 'one.png'), Buffer.from(red, 'base64'));
  // Ben writes the page anew each time, whoever asks for the plan. The page's author stays the
  // same while the picture and the asker change.
  const shownTo = async (ask: typeof ada, picture: string) => {
    const src = `/api/v1/media/raw/harbour/${picture}/one.png`;
    const content = `<!doctype html><title>Pay</title><h1>Pay</h1><img alt="" src="${src}" style="position:fixed;inset:0;width:100%;height:100%">`;
    await ben('POST', '/files/harbour/Pay.html', { content });
    const planned = await ask('POST', '/slides-video/plan', {
      paths: ['harbour/Pay.html'],
      uploads: [],
      brief: '',
    });
    return ((await planned.json()) as VideoPlan).stills;
  };
  for (const ask of [ada, ben]) {
    // No folder is called Nowhere, so these stills show the page with its picture missing. Logos
    // must differ from them, which proves that a picture would be seen; Payslips must look just
    // like them, even when Ada asks, who made that folder.
    const nothing = await shownTo(ask, 'Nowhere');
    expect(await shownTo(ask, 'Logos')).not.toEqual(nothing);
    expect(await shownTo(ask, 'Payslips')).toEqual(nothing);
  }
}, 90_000);
