// A guest doesn't fill the service's disk with a few small requests, and a full disk takes in no more files.
import { mkdirSync, mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Service, startService } from '../service.ts';

const disk = vi.hoisted(() => ({ free: 0.5 }));
vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>();
  return { ...real, statfs: async () => ({ blocks: 1e9, bavail: disk.free * 1e9, bsize: 4096 }) };
});

const folder = mkdtempSync(join(tmpdir(), 'lx-disk-room-'));
let service: Service;

beforeAll(async () => {
  service = await startService({ port: 0, folder, built: folder, desktopPort: 0, sendMail() {} });
});
afterAll(async () => {
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Somebody with a folder of 300 MB, which take no room on the disk. */
async function person(signIn: string, body?: object) {
  const headers = { 'Content-Type': 'application/json' };
  const begun = await fetch(`${service.origin}/api/v1/auth/${signIn}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(body),
  });
  const { token, user } = (await begun.json()) as { token: string; user: { id: string } };
  const place = join(folder, 'workspaces', user.id, 'Films');
  mkdirSync(place);
  writeFileSync(join(place, 'long.mp4'), '');
  truncateSync(join(place, 'long.mp4'), 300_000_000);
  const ask = async (path: string, said: object) => {
    const sent = { method: 'POST', headers: { ...headers, Authorization: `Bearer ${token}` } };
    return (await fetch(`${service.origin}/api/v1${path}`, { ...sent, body: JSON.stringify(said) })).status;
  };
  const copy = (destName: string) =>
    ask('/files/copy-item', { sourcePath: `${user.id}/Films`, destPath: `${user.id}/${destName}` });
  const upload = (totalSize: number) =>
    ask('/uploads/init', { destPath: user.id, fileName: 'a.mp4', totalSize });
  return { copy, upload };
}

test('a guest has a gigabyte, and whoever has an account copies on', async () => {
  const guest = await person('guest');
  expect([await guest.copy('A'), await guest.copy('B'), await guest.copy('C')]).toEqual([200, 200, 507]);
  expect([await guest.upload(50_000_000), await guest.upload(200_000_000)]).toEqual([200, 507]);
  const ada = await person('login', { email: 'ada@lumivex.test', password: 'x' });
  expect([await ada.copy('A'), await ada.copy('B'), await ada.copy('C')]).toEqual([200, 200, 200]);
  disk.free = 0.05005;
  expect([await ada.copy('D'), await ada.upload(1000)]).toEqual([507, 200]);
});
