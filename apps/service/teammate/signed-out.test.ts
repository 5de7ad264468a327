/*
 * Signs computers out and then asks the service with the credentials they still hold. The first
 * test does it with a computer that is off and can't hear of it, and follows which answers it gets
 * until its session ends. The second one has several sessions of one person, some opened from
 * others, and checks which of them end along with a device. Both speak plain HTTP with a token of
 * their choice, because the usual line of a person would hide the status codes.
 */
import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { computer, lineOf, place, playOnService } from './test-road.ts';

playOnService({ teammateApart: true });

test('a computer that was signed out opens nothing any more, also where somebody keeps it from hearing of it', async () => {
  const desk = await lineOf('ada');
  const { core, credential, end } = await computer('ada', 'Ada Lindqvist');
  await expect.poll(() => core.service!.connected).toBe(true);
  const { id: device } = core.device;
  // Ended before the device is deleted, so the computer can't react by itself. What is refused
  // below is refused by the service.
  await end();
  await desk.ask('DELETE /teammate/devices/:device', { device });

  // Gives the status with the error code, or undefined in its place where the answer has no
  // readable JSON. Without a body nothing is sent along, as fetch allows none with GET.
  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${credential}`, 'Content-Type': 'application/json' };
    const answer = await fetch(`${place().origin}${path}`, { method, headers, body: JSON.stringify(body) });
    return [answer.status, (await answer.json().catch(() => null))?.error];
  };
  const anew = { name: 'Mine', kind: 'client', platform: 'web', publicKey: newBoxKeys().publicKey };
  expect(await ask('GET', '/api/v1/files/ada/Papers/Diary.html')).toEqual([403, 'DeviceUnknown']);
  expect(await ask('GET', '/api/v1/auth/ws-ticket')).toEqual([403, 'DeviceUnknown']);
  // Coming back as a new device with new keys doesn't help: the credential itself belongs to a
  // computer that was signed out.
  expect(await ask('POST', '/api/v1/teammate/devices', anew)).toEqual([410, 'DeviceRevoked']);
  // The refused attempt has left no device behind.
  expect((await desk.ask('GET /teammate/devices', {})).devices).toEqual([]);
  // Whoever sits at it can sign in anew, also where its keys are lost.
  const known = { email: 'ada@lumivex.test', password: 'any' };
  expect((await ask('POST', '/api/v1/auth/login', known))[0]).toBe(200);
  // It still hears why, and only then has to sign in again.
  expect(await ask('POST', '/api/v1/teammate/devices', { ...anew, deviceId: device })).toEqual([
    410,
    'DeviceRevoked',
  ]);
  // The answer before this one told the computer, under its own device id, that it was signed out.
  // With that the session has done its last service, and the status changes from 403 to 401.
  expect((await ask('GET', '/api/v1/teammate/account'))[0]).toBe(401);
});

test('with a computer end all sessions in which it has come, and what was opened from them, but for the one that asks', async () => {
  const ask = async (token: string, line: string, body?: object) => {
    const [method, path] = line.split(' ');
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };
    const url = `${place().origin}/api/v1${path}`;
    const answer = await fetch(url, { method: method!, headers, body: JSON.stringify(body) });
    return { code: answer.status, said: await answer.json().catch(() => null) };
  };
  const signIn = async (): Promise<string> =>
    (await ask('', 'POST /auth/login', { email: 'ada@lumivex.test', password: 'x' })).said.token;
  /** As the program opens the teammate in a browser. */
  const openedFrom = async (token: string): Promise<string> => {
    // The program's session gets a one-time address, and its code is exchanged without a token for
    // a session of the browser's own. That is how the service knows which session a browser was
    // opened from.
    const { url } = (await ask(token, 'POST /teammate/web-code', {})).said;
    const code = new URL(url).searchParams.get('h');
    return (await ask('', 'POST /auth/handoff/redeem', { code })).said.token;
  };
  // Three sign-ins of the same person. The desk never comes with the laptop's devices, so it shows
  // that other sessions are left alone.
  const [former, latest, desk] = [await signIn(), await signIn(), await signIn()];
  const [inBrowser, here] = [await openedFrom(former), await openedFrom(latest)];
  const { publicKey } = newBoxKeys();
  for (const kind of ['agent', 'client']) {
    const device = { deviceId: `her-old-${kind}`, name: 'Laptop', kind, platform: 'linux', publicKey };
    // Both sessions register the same device ids, as a computer does on which somebody signed in a
    // second time. The device then belongs to two sessions.
    for (const token of [former, latest]) await ask(token, 'POST /teammate/devices', device);
  }
  const opens = async (...tokens: string[]) =>
    Promise.all(tokens.map(async (token) => (await ask(token, 'GET /workspaces')).code === 200));
  // Deleting the device of kind 'client' ends no session at all; the one of kind 'agent', below,
  // does.
  await ask(here, 'DELETE /teammate/devices/her-old-client');
  expect(await opens(former, latest, inBrowser, here, desk)).toEqual([true, true, true, true, true]);
  await ask(here, 'DELETE /teammate/devices/her-old-agent');
  // Former and latest had come with the agent, and inBrowser was opened from former. Here was
  // opened from latest and would end as well, but it is the session that asks.
  expect(await opens(former, latest, inBrowser, here, desk)).toEqual([false, false, false, true, true]);
});
