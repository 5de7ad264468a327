// What the doors to AI calls go by in this window: which calls this computer's own model can answer, whether it is ready, and
// whether the person keeps AI on this computer.
import type { DeviceAiStatus } from '#shared/device-ai/device-states.ts';
import {
  type RoutingFlags,
  type RoutingManifest,
  routingManifest,
} from '#shared/device-ai/routing/manifest.ts';
import { shellCapabilities } from '../host/host.ts';
import { createLogger } from '../log/logger.ts';
import { followPrivateAi, isPrivateAi, privateAiAvailable } from '../private-mode/private-ai.ts';
import { createStore } from '../store.ts';

export interface DeviceRoutes {
  manifest: RoutingManifest;
  deviceModelReady: boolean;
}

const log = createLogger('ai-routing');
/** Null until this computer has first said what it can answer. */
const device = createStore<DeviceRoutes | null>(null);
const NO_ROUTES: DeviceRoutes = { manifest: { calls: {} }, deviceModelReady: false };

/** What holds in this window at this moment. */
export function routingState(): DeviceRoutes & RoutingFlags {
  return {
    ...(device.get() ?? NO_ROUTES),
    privateMode: isPrivateAi(),
    online: globalThis.navigator?.onLine !== false,
  };
}

/** The engines on this computer say what they can answer. */
export function setDeviceRoutes(routes: DeviceRoutes): void {
  device.set(routes);
}

/** Calls `hear` once they have said it and whenever that changes, until the function that it answers is called. */
export function onDeviceRoutes(hear: () => void): () => void {
  if (device.get()) hear();
  return device.subscribe(hear);
}

/** Follows the engines and the person's choice as long as the window lives. */
export function followDeviceAi(): void {
  const bridge = shellCapabilities()?.aiDevice;
  if (!bridge) return;
  const take = (status: DeviceAiStatus) => setDeviceRoutes(routesOf(status));
  bridge.onStatus(take);
  const failed = (error: unknown) =>
    log.warn('[ai-routing] no word of this computer', String(error).slice(0, 120));
  bridge.status().then(take, failed);
  followPrivateAi();
}

/** Without a model no call can run here, and none that needs an engine which isn't there. */
export function routesOf({ installed, ready, error, pictures, speech, voices }: DeviceAiStatus): DeviceRoutes {
  const isThere = (callId: string) => {
    if (callId.startsWith('image-gen.')) return pictures !== 'none';
    if (callId === 'audio.transcribe') return speech === 'ready';
    return !callId.startsWith('audio.') || speech === 'ready' || !!voices;
  };
  const calls = Object.entries(routingManifest.calls).filter(([callId]) => isThere(callId));
  return {
    manifest: { calls: installed && !error ? Object.fromEntries(calls) : {} },
    deviceModelReady: ready,
  };
}

/** Private Mode can be used here, and it is on. */
export function inPrivateMode(): boolean {
  return privateAiAvailable() && isPrivateAi();
}
