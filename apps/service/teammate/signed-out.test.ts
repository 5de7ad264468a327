import { expect, test } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { computer, lineOf, place, playOnService } from './test-road.ts';

playOnService();

test('a computer that was signed out opens nothing any more, also where somebody keeps it from hearing of it', async () => {
  const desk = await lineOf('ada');
  const { core, credential, end } = await computer('ada', 'Ada Lindqvist');
  await expect.poll(() => core.service!.connected).toBe(true);
  const { id: device } = core.device;
  await end();
  await desk.ask('DELETE /teammate/devices/:device', { device });

  const ask = async (method: string, path: string, body?: object) => {
    const headers = { Authorization: `Bearer ${credential}`, 'Content-Type': 'application/json' };
    const answer = await fetch(`${place().origin}${path}`, { method, headers, body: JSON.stringify(body) });
    return [answer.status, (await answer.json().catch(() => null))?.error];
  };
  const anew = { name: 'Mine', kind: 'client', platform: 'web', publicKey: newBoxKeys().publicKey };
  expect(await ask('GET', '/api/v1/files/ada/Papers/Diary.html')).toEqual([403, 'DeviceUnknown']);
  expect(await ask('GET', '/api/v1/auth/ws-ticket')).toEqual([403, 'DeviceUnknown']);
  expect(await ask('POST', '/api/v1/teammate/devices', anew)).toEqual([410, 'DeviceRevoked']);
  expect((await desk.ask('GET /teammate/devices', {})).devices).toEqual([]);
  // Whoever sits at it can sign in anew, also where its keys are lost.
  const known = { email: 'ada@lumivex.test', password: 'any' };
  expect((await ask('POST', '/api/v1/auth/login', known))[0]).toBe(200);
  // It still hears why, and only then has to sign in again.
  expect(await ask('POST', '/api/v1/teammate/devices', { ...anew, deviceId: device })).toEqual([
    410,
    'DeviceRevoked',
  ]);
  expect((await ask('GET', '/api/v1/teammate/account'))[0]).toBe(401);
});
