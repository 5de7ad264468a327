// Explainers that are made before people's eyes: what is told meanwhile, and what lies in the workspace afterwards.
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { readLiveDto } from '#shared/motion/explainer/live-reading.ts';
import { liveView } from '#shared/motion/explainer/live-view.ts';
import type { GenRun } from '#shared/service/generation.ts';
import { type Service, startService } from '../../service.ts';
import { cookieOf } from '../../test-cookies.ts';

const folder = mkdtempSync(join(tmpdir(), 'lx-explainers-'));
let service: Service;
let pace = async () => {};

beforeAll(async () => {
  const options = { port: 0, folder, built: folder, desktopPort: 0, sendMail() {} };
  service = await startService({ ...options, explainerPace: () => pace() });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function ask<Answer>(person: string, route: string, sent?: object) {
  const cookie = await cookieOf(service.origin, person);
  const [method, path] = route.split(' ');
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers: { cookie, origin: service.origin, 'Content-Type': 'application/json' },
    body: JSON.stringify(sent),
  });
  return { code: answer.status, said: (await answer.json().catch(() => null)) as Answer };
}
const rowOf = async (id: string) =>
  (await ask<{ runs: GenRun[] }>('ada', `GET /ai/gen/runs?id=${id}`)).said.runs[0]!;
const begin = async (order: object) =>
  (await ask<{ id: string }>('ada', 'POST /motion/explainers', order)).said.id;
const ended = (id: string) =>
  vi.waitFor(async () => {
    const row = await rowOf(id);
    expect(row.state).not.toBe('generating');
    return row;
  });

test('an explainer grows scene by scene, lies in a folder of its own, and can be made again', async () => {
  const seen: string[] = [];
  pace = async () => {
    const { said } = await ask('ada', `GET /ai/gen/live?id=${id}`);
    const { tiles, drawings, drawn, voicedLines } = liveView(readLiveDto(said));
    seen.push(`${tiles.length} ${drawn}/${drawings} ${voicedLines}`);
  };
  const order = { request: 'How the heart works', folderPath: 'harbour/Spring fair' };
  let id = '';
  const asked = Promise.withResolvers<void>();
  const look = pace;
  pace = async () => {
    await asked.promise;
    await look();
  };
  id = await begin(order);
  asked.resolve();
  const { openPath, result } = await ended(id);
  expect([seen[0], seen.at(-1)]).toEqual(['1 0/0 0', '7 1/1 7']);
  expect(openPath).toBe('harbour/Spring fair/What the heart does all day/index.html');
  expect(result).toMatchObject({ scenes: 7 });
  const place = join(folder, 'workspaces', openPath!, '..');
  const media = readFileSync(join(place, 'index.html'), 'utf8').match(/media\/[\w.-]+/g)!;
  expect(media.length).toBeGreaterThan(7);
  for (const file of media) expect(existsSync(join(place, file)), file).toBe(true);

  pace = async () => {};
  const again = await ended(await begin({ remake: openPath, lang: 'de' }));
  expect(again.openPath).toBe('harbour/Spring fair/What the heart does all day (2)/index.html');
  expect(readFileSync(join(folder, 'workspaces', again.openPath!), 'utf8')).toContain('<html lang="de">');
  const { said } = await ask<{ explainers: { filePath: string }[] }>(
    'ada',
    'GET /motion/explainers?mine=1&workspace=harbour',
  );
  expect(said.explainers.map(({ filePath }) => filePath)).toEqual(
    expect.arrayContaining([openPath, again.openPath]),
  );
});

test('a stopped one leaves nothing, and nobody makes or sees one where they may not', async () => {
  const waiting = Promise.withResolvers<void>();
  pace = () => waiting.promise;
  const id = await begin({ request: 'Engines', folderPath: 'harbour/Open day' });
  expect((await ask('ben', `GET /motion/explainers/${id}`)).code).toBe(404);
  expect((await ask('ben', `GET /ai/gen/live?id=${id}`)).code).toBe(404);
  await ask('ada', `POST /motion/explainers/${id}/cancel`, {});
  waiting.resolve();
  expect((await ended(id)).openPath).toBeUndefined();
  expect((await ask('ada', `GET /motion/explainers/${id}`)).said).toMatchObject({ status: 'CANCELLED' });
  expect(existsSync(join(folder, 'workspaces/harbour/Open day/How a jet engine pushes a plane'))).toBe(false);
  const order = { request: 'x', folderPath: 'harbour' };
  expect((await ask('chiara', 'POST /motion/explainers', order)).code).toBe(403);
  expect((await ask('ada', 'POST /motion/explainers', { ...order, request: ' ' })).code).toBe(400);
});

test.each([
  ['a file of the service itself', '../../../secret.txt'],
  ['what the program keeps in the workspace', '../.lumivex/secret.txt'],
  ['somebody’s private page', '../Mine/Diary.html'],
])('no video that is made again brings along %s', async (_, audio) => {
  const hidden = join(folder, 'workspaces/harbour/.lumivex');
  mkdirSync(hidden, { recursive: true });
  for (const place of [folder, hidden]) writeFileSync(join(place, 'secret.txt'), 'secret');
  await ask('ada', 'POST /folders', { parentPath: 'harbour', name: 'Mine', accessScope: 'PRIVATE' });
  await ask('ada', 'POST /files', { folderPath: 'harbour/Mine', fileName: 'Diary.html', content: 'secret' });
  const data = JSON.stringify({ title: 'Taken', scenes: [{ id: 'a', narration: 'x', audio }] });
  const content = `<main data-lxm-root></main><script type="application/json" data-lxm-data>${data}</script>`;
  const page = { folderPath: 'harbour/Open day', fileName: 'Film.html', content };
  await ask('ben', 'POST /files', page);
  await ask('ben', 'POST /files/harbour/Open%20day/Film.html', { content });
  const { code, said } = await ask<{ id: string }>('ben', 'POST /motion/explainers', {
    remake: 'harbour/Open day/Film.html',
  });
  expect(code).toBe(200);
  await vi.waitFor(async () => {
    const run = await ask<{ status: string }>('ben', `GET /motion/explainers/${said.id}`);
    expect(run.said.status).toBe('FAILED');
  });
  expect(existsSync(join(folder, 'workspaces/harbour/Taken'))).toBe(false);
});
