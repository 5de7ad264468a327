// What tests of the teammate play on: a service, computers of its sample people, and an ask from Ada to Ben.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect } from 'vitest';
import type { ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import { openServiceLine, type ServiceLine } from '../../desktop/main/teammate-agent/service-line.ts';
import { type Service, type ServiceOptions, startService } from '../service.ts';
import { type TestAgent, testAgent } from './test-agent.ts';

export const WORKSPACE = 'ws-harbour';

let folder: string;
let service: Service;
let agents: TestAgent[];

/** To be called once in a test file. */
export function playOnService(more: Pick<ServiceOptions, 'sendMail' | 'teammateApart'> = {}): void {
  beforeEach(async () => {
    folder = mkdtempSync(join(tmpdir(), 'lx-teammate-'));
    agents = [];
    const options = { port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 };
    service = await startService({ ...options, ...more });
  });
  afterEach(async () => {
    await Promise.all(agents.map((agent) => agent.end()));
    await service.close();
    rmSync(folder, { recursive: true, force: true });
  });
}

/** As after a crash, for whatever asks it. */
export async function restartService(): Promise<void> {
  await service.close();
  const port = Number(new URL(service.origin).port);
  service = await startService({ port, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
}

/** The service's own folder lies in `folder`. */
export function place(): { origin: string; folder: string } {
  return { origin: service.origin, folder };
}

/** `origin` may be a worse way to the service. */
export async function computer(id: string, name: string, origin = service.origin): Promise<TestAgent> {
  const agent = await testAgent({ origin, folder }, id, name, id, service.origin);
  agents.push(agent);
  return agent;
}

/** Somebody's line to the service, as one of their browsers has it. */
export async function lineOf(userId: string): Promise<ServiceLine> {
  const { origin } = service;
  const signedIn = await fetch(`${origin}/sign-in/${userId}`, { redirect: 'manual' });
  const credential = /lx_sid=([^;]+)/.exec(signedIn.headers.getSetCookie().join())?.[1] ?? '';
  const line = openServiceLine({
    service: { origin, credential: () => credential, usageHeaders: () => ({}) },
    deviceId: '',
    onSignedOut() {},
  });
  line.connect();
  return line;
}

/** Ada asks Ben, and both computers know it. */
export async function asked(text = 'the signed lease') {
  const [ada, ben] = [await computer('ada', 'Ada Lindqvist'), await computer('ben', 'Ben Okafor')];
  for (const { core } of [ada, ben]) await expect.poll(() => core.service!.connected).toBe(true);
  const heard: string[] = [];
  for (const [name, { core }] of Object.entries({ ada, ben })) {
    core.service!.on((event) => {
      if ('data' in event) heard.push(`${name} ${event.type} ${event.data.status ?? ''}`.trim());
    });
  }
  const deviceId = ada.core.device.id;
  const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text, deviceId } as const;
  const { ask } = await ada.core.service!.ask(
    'POST /teammate/asks',
    {},
    { body: { ...body, clientRequestId: 'r1' } },
  );
  await ada.call('agent:noteAsk', [ask.id, ['ben']]);
  const targetId = ask.targets[0]!.id;
  const asAda = async () =>
    (await ada.core.service!.ask('GET /teammate/asks/:ask', { ask: ask.id }, { query: { box: 'sent' } }))
      .ask as TeammateAsk;
  const asBen = async (device = ben.core.device.id) =>
    (
      await ben.core.service!.ask(
        'GET /teammate/asks/:ask',
        { ask: ask.id },
        { query: { box: 'received', deviceId: device } },
      )
    ).ask as ReceivedAsk;
  return { ada, ben, ask, body, targetId, heard, asAda, asBen };
}
