// Asks and files go from one person's computer to another's, over a service that can't read them.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Service, startService } from '../service.ts';
import { type TestAgent, testAgent } from './test-agent.ts';

let folder: string;
let service: Service;
let agents: TestAgent[];

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-teammate-'));
  agents = [];
  service = await startService({ port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
});
afterEach(async () => {
  await Promise.all(agents.map((agent) => agent.end()));
  await service.close();
  rmSync(folder, { recursive: true, force: true });
});

async function computer(id: string, name: string, place?: string): Promise<TestAgent> {
  const agent = await testAgent({ origin: service.origin, folder }, id, name, place);
  agents.push(agent);
  return agent;
}

test('a computer becomes one of its person’s devices, and stays the same one when it starts again', async () => {
  const ada = await computer('ada', 'Ada Lindqvist');
  const listed = () => ada.core.service!.ask('GET /teammate/devices', {});
  await expect
    .poll(async () => (await listed()).devices)
    .toMatchObject([{ id: ada.core.device.id, online: true }]);
  await ada.call('agent:setSettings', [{ deviceName: ' Studio ' }]);
  expect((await listed()).devices).toMatchObject([{ name: 'Studio' }]);
  await ada.end();

  const again = await computer('ada', 'Ada Lindqvist');
  expect(again.core.device).toMatchObject({ id: ada.core.device.id, name: 'Studio' });
  await expect.poll(() => again.core.service!.connected).toBe(true);
  await again.call('agent:signOutDevice', []);
  await expect(again.call('agent:status', [])).rejects.toThrow(/SIGNED_OUT \(401\)$/);

  const anew = await computer('ada', 'Ada Lindqvist');
  expect(anew.core.device.id).not.toBe(ada.core.device.id);
  await expect(anew.call('w3:nothing:here', {})).rejects.toThrow(/UNKNOWN_VERB \(404\)$/);
});
