// Courses in folders of one name.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startService } from '../service.ts';

// Starts a service on a temporary folder, signs in as ada and puts a folder called Sailing, with
// one lesson of a different title, into each of two workspaces. Each course is then read through
// the folder id that its own workspace lists, so mixing up the two folders would show in the
// titles.
test('each workspace has its own course in a folder of the same name', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lx-courses-'));
  const service = await startService({ port: 0, folder, built: folder, desktopPort: 0 });
  try {
    // Following the redirect would hand back the last answer, without the cookies that the first
    // one set.
    const entered = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
    const headers = {
      cookie: entered.headers
        .getSetCookie()
        .map((one) => one.split(';')[0])
        .join('; '),
    };
    const read = async (path: string) =>
      (await fetch(`${service.origin}/api/v1${path}`, { headers })).json() as Promise<Record<string, unknown>>;
    const lessons = [];
    for (const [place, title] of [
      ['ada', 'Lesson 1 Tides'],
      ['harbour', 'Lesson 1 Knots'],
    ]) {
      mkdirSync(join(folder, 'workspaces', place!, 'Sailing'));
      writeFileSync(join(folder, 'workspaces', place!, 'Sailing', `${title}.html`), '<h1>Lesson</h1>');
      const { myDrive } = await read(`/workspaces/ws-${place}/folders`);
      const { id } = (myDrive as { id: string; name: string }[]).find(({ name }) => name === 'Sailing')!;
      lessons.push(((await read(`/folders/${id}/course`)).lessons as { title: string }[])[0]!.title);
    }
    expect(lessons).toEqual(['Lesson 1 Tides', 'Lesson 1 Knots']);
  } finally {
    // The service works on this folder, so it is closed before the folder goes.
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  }
});
