// The service's life with a real process in the engine's place, from its start to its end.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { DeviceService, type DeviceServiceOptions } from './device-service.ts';
import { enginePaths } from './engine/paths.ts';
import { modelAdvice } from './model-advice.ts';
import { VARIANTS } from './model-setting.ts';
import { DeviceRegistry } from './registry.ts';

const SCRIPTED = fileURLToPath(new URL('./engine/test-engine.ts', import.meta.url));
const quiet = { debug() {}, info: vi.fn(), warn: vi.fn(), error() {}, isLevelEnabled: () => false };
let folder: string;
let model: string;
let registry: DeviceRegistry;
let reported: object[];
/**
 * Kept out here so that `afterEach` can stop it. A test may have stopped it already, so `stop` has
 * to bear a second call.
 */
let service: DeviceService | undefined;

beforeEach(() => {
  vi.clearAllMocks();
  folder = mkdtempSync(join(tmpdir(), 'lx-device-'));
  model = join(folder, 'model.gguf');
  writeFileSync(model, 'GGUF');
  registry = new DeviceRegistry();
  reported = [];
});
afterEach(async () => {
  // The engine's process works below this folder, so it has to end before the folder is removed.
  await service?.stop();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Builds a service that has not been booted. `changed` is spread last, so a test can replace any
 * single option, and every reported status is collected in `reported`.
 */
function make(changed: Partial<DeviceServiceOptions> = {}): DeviceService {
  const { promptsRoot, probePromptPath } = enginePaths({ packaged: false, resources: '' }, {});
  const api = { post: async () => null };
  service = new DeviceService({
    binaryPath: SCRIPTED,
    promptsRoot,
    probePromptPath,
    userDataPath: folder,
    registry,
    api,
    localApi: api,
    setting: { modelPath: model, variant: VARIANTS['pc-standard']! },
    routing: routingManifest,
    authorName: () => null,
    isLocalOwner: () => true,
    contextProvider: () => null,
    logger: quiet,
    reportStatus: (status) => reported.push(status),
    ...changed,
  });
  return service;
}
/**
 * Asks through the registry as a window would, so it shows whether the route is registered at all:
 * without one the answer is 503.
 */
const define = (requestId: string) =>
  registry.request(1, '/ai/doc-tools/define', { word: 'quay' }, { stream: false, requestId });

test('it answers between its start and its stop, and tells how it stands', async () => {
  const started = make();
  await started.boot();
  const answer = await define('request-1');
  expect(answer.status).toBe(200);
  expect(JSON.parse(answer.body!)).toHaveProperty('entries');
  await started.stop();
  expect(await define('request-2')).toMatchObject({ status: 503 });
  const about = { installed: true, variant: 'pc-standard' };
  // `boot` reports once before the engine starts and once when it is ready, and `stop` reports the
  // end. `toEqual` also makes sure that no fourth report came.
  expect(reported).toEqual([false, true, false].map((ready) => ({ ...about, ready })));
  expect(started.supervisor?.state).toBe('stopped');
});

test.each<[string, Partial<DeviceServiceOptions>]>([
  ['engine-missing', { binaryPath: '/none' }],
  ['prompts-missing', { promptsRoot: '/none' }],
])('a start that fails is told as %s, and no route is left', async (error, changed) => {
  // `boot` doesn't reject when the start fails, so the fault has to be read from the last report.
  await make(changed).boot();
  expect(reported.at(-1)).toMatchObject({ ready: false, error });
  expect(await define('request-1')).toMatchObject({ status: 503 });
  await service!.stop();
  // `stop` replaces the whole state, so the fault of the failed start is gone from the report.
  expect(reported.at(-1)).not.toHaveProperty('error');
});

test('what is used in this run is kept, whatever else was used lately', async () => {
  const keys = (count: number, name: string) => Array.from({ length: count }, (_, at) => `${name}${at}`);
  const prune = vi.fn(async (_keep: ReadonlySet<string>) => 0);
  const store = { prune, recent: async () => keys(20, 'recent') };
  // Pruning needs only the log and the store it is given, so the service is never booted here.
  await make().pruneStore(store, keys(3, 'own'), 0);
  await make().pruneStore(store, keys(30, 'own'), 0);
  // Three own keys leave room for nine recent ones, up to the limit of 12. Thirty own keys are
  // over the limit, but all of them stay and no recent one is added.
  expect(prune.mock.calls.map(([keep]) => keep.size)).toEqual([12, 30]);
  // A set keeps the order of adding, which shows that the run's own keys go in before the recent
  // ones.
  expect([...prune.mock.calls[0]![0]].slice(0, 4)).toEqual(['own0', 'own1', 'own2', 'recent0']);
  // The store's failure must not reject the call. The logged line has the error's name but not its
  // message 'full'.
  await make().pruneStore({ ...store, recent: () => Promise.reject(new Error('full')) }, [], 0);
  expect(quiet.warn).toHaveBeenCalledWith('[ai-device] prefix store prune failed Error');
});

test.each([
  [{}, 'name llama-server in LX_DEVICE_ENGINE and a GGUF model in LX_DEVICE_MODEL', undefined],
  [{ LX_DEVICE_MODEL: '/m.bin' }, '/m.bin isn', 'model-missing'],
  [{ LX_DEVICE_MODEL: '/none.gguf' }, 'there is no /none.gguf', 'model-missing'],
  [{ LX_DEVICE_MODEL: '/none.gguf', LX_DEVICE_VARIANT: 'big' }, 'one of mac-standard, ', 'model-missing'],
  [{ LX_DEVICE_MODEL: 'model', LX_DEVICE_ENGINE: '/none' }, 'there is no /none', 'engine-missing'],
  [{ LX_DEVICE_MODEL: 'model', LX_DEVICE_ENGINE: SCRIPTED }, undefined, undefined],
])('with the settings %j the person is told %j', async (settings: NodeJS.ProcessEnv, line, fault) => {
  // The table is built before `beforeEach` has made the folder, so 'model' stands in it for a path
  // that is known only now.
  const env = { ...settings, ...(settings.LX_DEVICE_MODEL === 'model' && { LX_DEVICE_MODEL: model }) };
  const advice = await modelAdvice(env, enginePaths({ packaged: false, resources: '' }, env));
  // In the first row there is a line but no fault: having set nothing is not an error.
  expect(advice?.fault).toBe(fault);
  if (line) expect(advice?.line).toContain(line);
  else expect(advice).toBeNull();
});
