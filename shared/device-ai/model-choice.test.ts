/*
 * Checks which model a computer gets from its platform, processor, memory and macOS version. A
 * choice and a refusal are both flattened to one string, so a table row can expect either.
 */
import { expect, test } from 'vitest';
import {
  type DeviceModelEntry,
  macosMajor,
  pickDeviceAudioModel,
  pickDeviceImageModel,
  pickDeviceModel,
} from './model-choice.ts';

const GIB = 1024 ** 3;
const entry = (id: string, ...variants: DeviceModelEntry['variants'][number][]): DeviceModelEntry => ({
  id,
  variants,
  bytes: 1,
  sha256: '',
});
/**
 * No entry offers pc-performance, which is why the PC with 27 GiB below ends in 'platform'.
 */
const models = [entry('small', 'mac-standard', 'pc-standard'), entry('large', 'mac-performance')];
const told = (choice: ReturnType<typeof pickDeviceModel>) =>
  choice.ok ? `${choice.variant} ${choice.model.id}` : choice.reason;

test.each([
  ['darwin', 'arm64', 15, 'mac-standard small'],
  ['darwin', 'arm64', 31, 'mac-performance large'],
  ['darwin', 'arm64', 14.9, 'memory'],
  ['darwin', 'x64', 64, 'cpu'],
  ['win32', 'x64', 13.5, 'pc-standard small'],
  ['win32', 'x64', 27, 'platform'],
  ['linux', 'x64', 64, 'platform'],
])('%s on %s with %d GiB: %s', (platform, arch, gib, choice) => {
  expect(told(pickDeviceModel({ platform, arch, totalMemBytes: gib * GIB }, models))).toBe(choice);
});

test('pictures and speech need a newer Mac', () => {
  const mac = { platform: 'darwin', arch: 'arm64', totalMemBytes: 40 * GIB };
  const [small] = models;
  // 40 GiB asks for mac-performance, which the small entry lacks: pictures fall back to it, speech
  // does not.
  expect(told(pickDeviceImageModel(mac, [small!]))).toBe('mac-performance small');
  expect(told(pickDeviceAudioModel(mac, [small!]))).toBe('platform');
  expect(told(pickDeviceImageModel({ ...mac, macosMajor: 0 }, models))).toBe('os');
});

// Kernel 24 gives 24 - 9 = 15, while kernel 25 gives 26.
test.each([
  ['15.2', '', 15],
  [undefined, '24.1', 15],
  [undefined, '25.0', 26],
  [undefined, '19.6', 0],
])('macOS %s with kernel %s', (system, darwin, major) => {
  expect(macosMajor(system, darwin)).toBe(major);
});
