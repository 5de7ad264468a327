/*
 * Tests the life of the single service with fake timers, and how the environment names a model.
 * The fake clock lets the test stop one millisecond before a switch is due. Each service that
 * `make` gives is kept in a list, so the test can tell the old one from its successor.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { deviceModelSetting, VARIANTS } from './model-setting.ts';
import { runningDeviceAi } from './running-service.ts';

const setting = { modelPath: '/m.gguf', variant: VARIANTS['pc-standard']! };

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('there is one service; another model waits until two looks in a row find no work', async () => {
  let jobs = 1;
  const newService = () => ({
    boot: vi.fn(async () => {}),
    stop: vi.fn(async () => {}),
    runningJobs: () => jobs,
    forgetPerson: vi.fn(),
  });
  const made: ReturnType<typeof newService>[] = [];
  const make = () => {
    made.push(newService());
    return made.at(-1)!;
  };
  const { startDeviceAi, switchDeviceAi } = runningDeviceAi({ make, onQuit() {}, log: { info() {} } });
  // The second call comes while the first still boots, and must get the same service instead of
  // making another.
  const [first, second] = await Promise.all([startDeviceAi(setting), startDeviceAi(setting)]);
  expect(second).toBe(first);

  // Looks come every 5 seconds. They find work, none, work, none, none: the work at 15 seconds
  // resets the count, so the switch comes at 25 seconds and not at 20.
  const switched = switchDeviceAi(setting);
  await vi.advanceTimersByTimeAsync(5000);
  jobs = 0;
  await vi.advanceTimersByTimeAsync(5000);
  jobs = 1;
  await vi.advanceTimersByTimeAsync(5000);
  jobs = 0;
  await vi.advanceTimersByTimeAsync(9999);
  expect(first.stop).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  await switched;
  expect(first.stop).toHaveBeenCalledOnce();
  expect(made).toHaveLength(2);
  expect(await startDeviceAi(setting)).toBe(made[1]);
});

// Spaces around the path are trimmed, and a path without the .gguf ending names no model.
// 'toString' is a property that every plain object inherits, so it must not pass as a variant.
test.each([
  [{ LX_DEVICE_MODEL: ' /a/model.gguf ' }, 'mac-standard'],
  [{ LX_DEVICE_MODEL: '/a/model.gguf', LX_DEVICE_VARIANT: 'pc-performance' }, 'pc-performance'],
  [{ LX_DEVICE_MODEL: '/a/model.gguf', LX_DEVICE_VARIANT: 'toString' }, undefined],
  [{ LX_DEVICE_MODEL: '/a/model.bin' }, undefined],
  [{}, undefined],
])('the settings %j name the variant %s', (env, variant) => {
  const named = deviceModelSetting(env);
  expect(named?.variant.id).toBe(variant);
  if (named) expect(named.modelPath).toBe('/a/model.gguf');
});
