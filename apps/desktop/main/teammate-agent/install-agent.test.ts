import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Service, startService } from '../../../service/service.ts';
import { type StandInHost, standInHost } from '../../platform/stand-in-host.ts';
import { createAgent, LOCAL_PERSON } from './agent.ts';
import type { AgentDesk } from './agent-core.ts';
import { createFileAddresses } from './file-addresses.ts';
import { type InstalledAgent, installTeammateAgent } from './install-agent.ts';

let folder: string;
let service: Service;
let host: StandInHost;
let credential: string | null;
let installed: InstalledAgent;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-agent-'));
  // Port 0 lets the system choose a free one, so the address is only known from `service.origin`.
  service = await startService({ port: 0, folder: join(folder, 'service'), built: folder, desktopPort: 0 });
  host = standInHost({ userData: folder });
  // `call` speaks as this window, and the agent refuses calls from contents that aren't in the
  // host's list.
  await host.openWindow({ url: 'http://app.lxcloud.localhost:1/', partition: 'cloud' });
  credential = null;
  installed = install();
});
afterEach(async () => {
  host.quit();
  await service.close();
  // Last, since host and service keep their files in it. It tries again where a file is still held
  // for a moment.
  rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 100 });
});

/** As a start of the program does. */
function install(): InstalledAgent {
  return installTeammateAgent(host, {
    // Reads the variables at each ask, so a test changes who is signed in by setting `credential`.
    service: () => ({ origin: service.origin, credential: () => credential, usageHeaders: () => ({}) }),
    windows: () => host.windows,
    localName: () => 'Somebody',
  });
}

async function signIn(person: string | null, meanwhile = () => {}): Promise<void> {
  // The redirect isn't followed: the cookie is in this first answer, not in the page that it leads
  // to.
  const answer = person && (await fetch(`${service.origin}/sign-in/${person}`, { redirect: 'manual' }));
  // From "lx_sid=abc; Path=/" this takes "abc". Without a person or a cookie it is null, which
  // means signed out.
  credential = (answer && /lx_sid=([^;]+)/.exec(answer.headers.getSetCookie().join())?.[1]) || null;
  // Runs while the new credential is set but not yet told, so the last person's agent is still
  // there.
  meanwhile();
  await installed.credentialChanged();
}
const call = (name: string, ...args: unknown[]) =>
  host.invoke(host.windows[0]!.contents, 'teammate:call', `agent:${name}`, args);

test('the agent works for whoever is signed in, and for nobody else', async () => {
  expect(await call('status')).toMatchObject({ signedIn: false, userId: 'local', displayName: 'Somebody' });
  await signIn('ada');
  expect(await call('status')).toMatchObject({ signedIn: true, userId: 'ada' });
  await call('setSettings', { deviceName: 'Studio' });

  // What Ada's window still asks while Ben signs in never becomes his.
  let late: unknown;
  // The call begins with Ada's agent, which is no longer the running one when its answer is due.
  // The error is caught at once as text, so it can't go unhandled before the next line looks at
  // it.
  await signIn('ben', () => (late = call('device').catch(String)));
  expect(await late).toMatch(/\(401\)$/);
  expect(await call('status')).toMatchObject({ userId: 'ben' });
  expect(await call('settings')).not.toMatchObject({ deviceName: 'Studio' });

  // Settings belong to the person, so Ada finds hers again after Ben was here.
  await signIn('ada');
  expect(await call('settings')).toMatchObject({ deviceName: 'Studio' });
  // Each page that loads tells the credential again.
  await installed.credentialChanged();
  expect(await call('settings')).toMatchObject({ deviceName: 'Studio' });
  await signIn(null);
  expect(await call('status')).toMatchObject({ signedIn: false, userId: 'local' });
});

test('a session that somebody ends elsewhere ends the agent’s work, too', async () => {
  await signIn('ada');
  // Signing in alone starts no agent for somebody who shares no folders; this call does.
  await call('status');
  const headers = { Authorization: `Bearer ${credential}` };
  await expect.poll(() => call('status')).toMatchObject({ connected: true });
  await fetch(`${service.origin}/api/v1/auth/logout`, { method: 'POST', headers });
  // A call can fail while one agent gives way to the next, so the poll goes on. The host still
  // holds the credential, but the agent remembers that it has ended and works as "local".
  await expect.poll(() => call('status').catch(() => null)).toMatchObject({ signedIn: false, userId: 'local' });
});

test('a computer that its person took away stays out until they set it up again', async () => {
  await signIn('ada');
  const first = (await call('device')) as { id: string };
  await call('signOutDevice');
  // The session itself is still good: what counts is the note beside the person that this computer
  // was left.
  expect(await call('status')).toMatchObject({ signedIn: false });
  await call('setUpAgain');
  await expect.poll(() => call('status').catch(String)).toMatchObject({ signedIn: true });
  // Setting it up again makes a new device instead of reviving the old one.
  expect(await call('device')).not.toMatchObject({ id: first.id });
});

test('a computer answers for a person who shares folders, though no window has asked it anything', async () => {
  const home = join(folder, 'Papers');
  mkdirSync(home);
  // Asks the service and not the agent, since a call would itself start the agent that is to be
  // seen here.
  const online = async () => {
    const headers = { Authorization: `Bearer ${credential}` };
    const answer = await fetch(`${service.origin}/api/v1/teammate/devices`, { headers });
    return ((await answer.json()) as { devices: { online: boolean }[] }).devices.map((device) => device.online);
  };
  await signIn('ada');
  // What the folder dialog answers when `addFolder` opens it.
  host.answers.pickPaths.push([home]);
  expect(await call('addFolder')).toMatchObject({ path: home });
  await expect.poll(online).toEqual([true]);
  host.quit();
  await expect.poll(online).toEqual([false]);

  const before = credential;
  host = standInHost({ userData: folder });
  // As at a start: nobody is known at first, and the credential is told later. The agent finds Ada
  // in its note of who shares folders and starts a few seconds after, without a call.
  credential = null;
  installed = install();
  credential = before;
  await installed.credentialChanged();
  await expect.poll(online).toEqual([true]);
});

test('without a service, files are found by their words on this computer alone', async () => {
  const home = join(folder, 'Papers');
  mkdirSync(home);
  // The words that are searched for stand only in the text, not in the name, so the file has to be
  // read to be found.
  writeFileSync(join(home, 'Scan 12.txt'), 'Lease agreement for Harbour Street 7');
  const { core, end } = await createAgent({
    folder: join(folder, 'teammate'),
    secrets: host.secrets,
    person: { userId: LOCAL_PERSON, displayName: '' },
    service: null,
    deviceName: 'Here',
    platform: 'linux',
    desk: { home: folder } as AgentDesk,
    log: { debug() {}, info() {}, warn() {} },
    files: createFileAddresses(),
    tell() {},
  });
  await core.folders.add(home);
  const reading = await core.search.understand('harbour street', new Date().toISOString());
  const find = () => core.search.find(reading, { folders: core.folders.list(), limit: 5 });
  // `add` doesn't wait until the files are read, so the search is repeated until it finds
  // something.
  await expect.poll(find).toMatchObject([{ name: 'Scan 12.txt' }]);
  await end();
});

test('strangers have no say, and unknown calls fail with a code', async () => {
  // A window of another host. It even counts as a top frame, so only its absence from the list can
  // refuse it.
  const stranger = (await standInHost().openWindow({ url: 'http://other/', partition: 'outside' })).contents;
  await expect(
    host.invoke({ contents: stranger, topFrame: true }, 'teammate:call', 'agent:status', []),
  ).rejects.toThrow(/DENIED \(403\)$/);
  // Every plain object inherits something by this name, so a careless lookup would find a function
  // to call.
  await expect(call('constructor')).rejects.toThrow(/UNKNOWN_VERB \(404\)$/);
});

test('a file’s address gives it to be kept, never to be shown, until the person signs out', async () => {
  const files = createFileAddresses();
  const path = join(folder, 'Müller’s lease.html');
  writeFileSync(path, '<script>alert(1)</script>');
  const { url, size } = await files.add({ path, name: 'Müller’s lease.html' });
  const answer = await files.answer(new Request(`http://app${url}`));
  // The text is plain ASCII, so its 25 characters are also its 25 bytes.
  expect(await answer!.text()).toHaveLength(size);
  expect(answer!.headers.get('Content-Disposition')).toBe(
    "attachment; filename*=UTF-8''M%C3%BCller%E2%80%99s%20lease.html",
  );
  // Null leaves an address that isn't one of these to others, while a forgotten file below gets a
  // 404.
  expect(await files.answer(new Request('http://app/app/'))).toBeNull();
  files.clear();
  expect((await files.answer(new Request(`http://app${url}`)))!.status).toBe(404);
});
