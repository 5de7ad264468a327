// Ada asks Ben's computer for a file in plain words. Both run the program; the service between them can read none of it.
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { DIST } from '../scripts/folders.ts';
import type { TeammateAgentBridge } from '../shared/shell/teammate-agent.ts';
import { type Program, startProgram } from './program.ts';
import { signInWithPassword } from './sign-in.ts';

interface Computer {
  program: Program;
  main: Page;
}

let folder: string;
let service: Service;
let ada: Computer;
let ben: Computer;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-asking-'));
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  [ada, ben] = await Promise.all([computer('ada'), computer('ben')]);
}, 120_000);
afterAll(async () => {
  await Promise.all([ada?.program.end(), ben?.program.end()]);
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

async function computer(person: string): Promise<Computer> {
  const secret = randomBytes(32).toString('base64');
  const program = await startProgram(service.origin, { LX_KEYS_SECRET: secret });
  const main = await program.open();
  await signInWithPassword(main, person);
  await main.getByTestId('workspace-switcher').waitFor();
  return { program, main };
}

/** Calls the bridge object of the computer's own program, as screens do. */
function agent<Name extends Exclude<keyof TeammateAgentBridge, 'onEvent' | 'candidateFile'>>(
  { main }: Computer,
  name: Name,
  ...args: Parameters<TeammateAgentBridge[Name]>
): ReturnType<TeammateAgentBridge[Name]> {
  const call = ([name, args]: [string, unknown[]]) =>
    (window as unknown as { lxTeammateAgent: Record<string, (...args: unknown[]) => unknown> }).lxTeammateAgent[
      name
    ]!(...args);
  return main.evaluate(call, [name, args] as [string, unknown[]]) as ReturnType<TeammateAgentBridge[Name]>;
}

test('each computer works for the person who is signed in', async () => {
  for (const [at, userId] of [
    [ada, 'ada'],
    [ben, 'ben'],
  ] as const) {
    await expect
      .poll(() => agent(at, 'status').catch(String))
      .toMatchObject({ signedIn: true, userId, connected: true });
  }
});
