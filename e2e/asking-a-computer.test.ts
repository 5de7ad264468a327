// Ada asks Ben's computer for a file in plain words. Both run the program; the service between them can read none of it.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Service, startService } from '../apps/service/service.ts';
import { everythingBelow } from '../scripts/everything-below.ts';
import { DIST } from '../scripts/folders.ts';
import { TOKEN_KEY } from '../shared/shell/auth-token.ts';
import type { TeammateAgentBridge } from '../shared/shell/teammate-agent.ts';
import { type Computer, computerOf, enterLocal } from './computer.ts';

/**
 * Lets the functions that run in the window use the bridge with its types. It is optional, which
 * is why the calls below assert that it is there.
 */
declare global {
  interface Window {
    lxTeammateAgent?: TeammateAgentBridge;
  }
}

let folder: string;
let service: Service;
let ada: Computer;
let ben: Computer;

beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-asking-'));
  service = await startService({ port: 0, folder, built: DIST, desktopPort: 0 });
  // Both computers use the same service, so it has to run before they start.
  [ada, ben] = await Promise.all([computerOf('ada', service), computerOf('ben', service)]);
}, 120_000);
afterAll(async () => {
  // The question marks let this run when the start failed half-way. The programs end before the
  // service they talk to, and the folder goes last.
  await Promise.all([ada?.program.end(), ben?.program.end()]);
  await service?.close();
  rmSync(folder, { recursive: true, force: true });
});

/** Calls the bridge object of the computer's own program, as screens do. */
function agent<Name extends Exclude<keyof TeammateAgentBridge, 'onEvent' | 'candidateFile'>>(
  { main }: Computer,
  name: Name,
  ...args: Parameters<TeammateAgentBridge[Name]>
): ReturnType<TeammateAgentBridge[Name]> {
  // This function runs in the window and sees nothing of this module. Hence the method travels as
  // a name, together with its arguments.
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
    // A rejected call becomes a string, which does not match the object, so the poll goes on until
    // the computer is signed in and connected.
    await expect
      .poll(() => agent(at, 'status').catch(String))
      .toMatchObject({ signedIn: true, userId, connected: true });
  }
});

test('a file that is asked for in plain words arrives once its owner presses Send, and nobody between them can read it', async () => {
  const documents = join(ben.program.home, 'Documents');
  mkdirSync(documents);
  const words = 'Lease agreement for Harbour Street 7, signed on 3 May 2024. The rent is due on the first.';
  writeFileSync(join(documents, 'Harbour lease 2024.txt'), words);
  // Never asked for. It must not be among the candidates, and the service must not learn its name
  // or its words either.
  writeFileSync(join(documents, 'Packing list.txt'), 'Oilskins, rope, biscuits');
  const suggested = await agent(ben, 'suggestFolders');
  expect(suggested.map(({ path }) => path)).toEqual([documents]);
  await agent(ben, 'shareSuggestedFolder', documents);
  // Both files have to be read before Ada asks. With the indexing under way, the search could miss
  // the lease.
  await expect
    .poll(() => agent(ben, 'folders'))
    .toMatchObject([{ path: documents, total: 2, indexing: false }]);

  // The question itself goes through the service, with the id of the device that asks.
  const { ask } = (await post(ada, '/teammate/asks', {
    workspaceId: 'ws-harbour',
    scope: 'person',
    toUserId: 'ben',
    text: 'Can you send me the signed lease from 2024?',
    deviceId: (await agent(ada, 'device'))!.id,
  })) as { ask: { id: string; targets: { id: string }[] } };
  // Tells Ada's own program about the question and whom it went to, as her request was sent past
  // the bridge.
  await agent(ada, 'noteAsk', ask.id, ['ben']);
  // One person was asked, so the first target is Ben's. His program knows the question by this id.
  const target = ask.targets[0]!.id;
  // An array must match in its length, too: the lease is the one candidate, and the packing list
  // is left out.
  await expect
    .poll(() => agent(ben, 'openOffer', target))
    .toMatchObject({
      candidates: [{ name: 'Harbour lease 2024.txt' }],
    });
  const { candidates } = (await agent(ben, 'openOffer', target))!;
  // He looks at it first.
  const seen = await ben.main.evaluate(async (ref) => {
    const found = await window.lxTeammateAgent!.candidateFile(ref);
    return found && { name: found.name, text: await found.file.text() };
  }, candidates[0]!.ref);
  expect(seen).toEqual({ name: 'Harbour lease 2024.txt', text: words });

  // Nothing has been sent up to here. The reference says which candidate leaves the computer.
  await agent(ben, 'decide', target, 'send', candidates[0]!.ref);
  await expect.poll(() => agent(ada, 'received')).toMatchObject([{ name: 'Harbour lease 2024.txt' }]);
  const [received] = await agent(ada, 'received');
  // The address is fetched in Ada's own window. The next line checks that the file also lies in
  // her downloads, with the same words.
  expect(await ada.main.evaluate(async (url) => (await fetch(url)).text(), received!.url!)).toBe(words);
  expect(readFileSync(join(ada.program.home, 'Downloads', 'Harbour lease 2024.txt'), 'utf8')).toBe(words);
  // The window on the workspace of this computer has it, too.
  const here = { ...ada, main: await enterLocal(ada) };
  const [same] = await agent(here, 'received');
  expect(await here.main.evaluate(async (url) => (await fetch(url)).text(), same!.url!)).toBe(words);
  // Searches all that the service has written for the names and the contents of both files. This
  // comes last, when the file has gone the whole way.
  expect(everythingBelow(folder)).not.toMatch(/Harbour lease|Harbour Street 7|Packing list|Oilskins/);
});

/** Asks the service as the window's own code does. */
function post({ main }: Computer, path: string, body: object): Promise<unknown> {
  // Runs in the window, where the token is stored. The key's name has to be passed in, because
  // constants of this module do not exist there.
  const ask = async ({ path, body, key }: { path: string; body: object; key: string }) => {
    const headers = {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${localStorage.getItem(key)}`,
    };
    const answer = await fetch(`/api/v1${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
    return answer.json();
  };
  return main.evaluate(ask, { path, body, key: TOKEN_KEY });
}
