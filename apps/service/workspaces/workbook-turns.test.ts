// A workbook of a megabyte can take gigabytes once it is read: however many are asked for, two are read at once, and one for each
// person.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service.ts';

const reading: (() => void)[] = [];
vi.mock('../../desktop/main/sheets/in-worker.ts', () => ({
  convertInWorker: () => new Promise((resolve) => reading.push(() => resolve({ rows: [] }))),
}));

const folder = mkdtempSync(join(tmpdir(), 'lx-workbooks-'));
let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

test('workbooks are read in turn, those of one person one after the other', async () => {
  const cookies = async (person: string) => {
    const signedIn = await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' });
    return signedIn.headers
      .getSetCookie()
      .map((line) => line.split(';')[0])
      .join('; ');
  };
  const [ada, ben, chiara] = await Promise.all(['ada', 'ben', 'chiara'].map(cookies));
  const ask = (cookie: string, path: string, body?: object) =>
    fetch(`${service.origin}/api/v1${path}`, {
      method: body ? 'POST' : 'GET',
      headers: { cookie, 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
  await ask(ada!, '/files', { folderPath: 'harbour', fileName: 'Fees.xlsx', content: 'x' });
  const preview = async (cookie: string) =>
    (await ask(cookie, '/sheet-preview/harbour/Fees.xlsx?sheet=0')).status;
  const answers = [ada!, ada!, ada!].map(preview);
  await vi.waitFor(() => expect(reading).toHaveLength(1));
  answers.push(preview(ben!));
  await vi.waitFor(() => expect(reading).toHaveLength(2));
  answers.push(preview(chiara!));
  // All others are answered meanwhile.
  expect((await ask(ben!, '/workspaces')).status).toBe(200);
  expect(reading).toHaveLength(2);
  for (let read = 0; read < answers.length; read++) {
    await vi.waitFor(() => expect(reading.length).toBeGreaterThan(read));
    expect(reading.length - read).toBeLessThanOrEqual(2);
    reading[read]!();
  }
  expect(await Promise.all(answers)).toEqual(answers.map(() => 200));
});
