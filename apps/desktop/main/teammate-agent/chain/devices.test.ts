import { expect, test, vi } from 'vitest';
import { newBoxKeys } from '#shared/crypto/signatures.ts';
import { safetyCode } from '#shared/teammate/chain/safety-code.ts';
import type { AgentCore } from '../agent-core.ts';
import { makeDevices } from './devices.ts';

const key = () => newBoxKeys().publicKey;
const here = { id: 'here', boxPublicKey: key() };

/** A service that lists whatever the test says are Ada's devices. */
async function devicesOf(
  listed: object[],
  { ask = async (_: string): Promise<object> => ({ devices: listed }), again = () => {} } = {},
) {
  const store = async (_: string, value: object) => ({ value, keep: async () => {} });
  const told: unknown[] = [];
  const core = {
    person: { userId: 'ada' },
    device: here,
    store,
    log: { info() {}, warn() {} },
    answering: { again() {} },
    rules: { others: { again } },
    tell() {},
    tellHost: (event: unknown) => told.push(event),
    service: { ask },
  } as unknown as AgentCore;
  return { devices: await makeDevices(core), told };
}

test('a device that the service invents decides nothing and gets no offer, until it is confirmed here', async () => {
  const tab = { id: 'tab', userId: 'ada', name: 'Chrome', platform: 'web', publicKey: key() };
  const listed = [tab];
  const { devices } = await devicesOf(listed);
  const mine = { id: 'here', publicKey: here.boxPublicKey };
  expect(await devices.offerTo()).toEqual([mine]);
  expect(await devices.mayDecide('tab')).toBeNull();
  const [notice] = await devices.calls!.deviceNotices();
  expect(notice).toMatchObject({ deviceId: 'tab', own: true, safetyCode: safetyCode(tab.publicKey) });

  await expect(devices.calls!.confirmOwnDevice('tab', safetyCode(key()))).rejects.toThrow('KEY_CHANGED (409)');
  await devices.calls!.confirmOwnDevice('tab', notice!.safetyCode);
  expect(await devices.mayDecide('tab')).toBe(tab.publicKey);
  expect(await devices.offerTo()).toHaveLength(2);
  // A key that is exchanged between the question and the answer isn't the one that was agreed to.
  listed[0] = { ...tab, publicKey: key() };
  await devices.mine();
  await expect(devices.calls!.tabReach('tab', true)).rejects.toThrow('KEY_CHANGED (409)');
  // The same id with another key is another device.
  listed[0] = { ...tab, publicKey: key() };
  expect(await devices.mayDecide('tab')).toBeNull();
  expect(await devices.sealTo('ada', [listed[0]], { pressed: true })).toEqual([]);
});

test('nothing is sealed to a changed key, and without a press nothing to a device that came later', async () => {
  const { devices, told } = await devicesOf([]);
  const [phone, tab] = [
    { id: 'phone', publicKey: key(), platform: 'ios' },
    { id: 'tab', publicKey: key(), platform: 'web' },
  ];
  const ids = async (seen: { id: string; publicKey: string }[], pressed: boolean) =>
    (await devices.sealTo('ben', seen, { pressed })).map(({ id }) => id);
  expect(await ids([phone], false)).toEqual(['phone']);
  expect(await ids([phone, tab], false)).toEqual(['phone']);
  expect(await ids([phone, tab], true)).toEqual(['phone', 'tab']);
  expect(await ids([phone, tab], false)).toEqual(['phone', 'tab']);

  const changed = { ...phone, publicKey: key() };
  expect(await ids([changed, tab], true)).toEqual(['tab']);
  expect(told).toContainEqual({ type: 'key-changed', userId: 'ben', deviceId: 'phone' });
  await devices.calls!.trustKey('phone', safetyCode(changed.publicKey));
  expect(await ids([changed], false)).toEqual(['phone']);
});

test('a log of the devices that can’t be read has the other computers told nothing: that would read it again, without end', async () => {
  const asked: string[] = [];
  const ask = async (route: string): Promise<object> => {
    asked.push(route);
    if (route === 'GET /teammate/trust') throw new Error('busy');
    return { devices: [] };
  };
  const again = vi.fn();
  const { devices } = await devicesOf([], { ask, again });
  await devices.mayDecide('laptop');
  expect(asked).toContain('GET /teammate/trust');
  expect(again).not.toHaveBeenCalled();
});
