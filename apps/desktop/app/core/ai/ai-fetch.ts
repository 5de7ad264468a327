// The request functions that AI calls are given: whoever answers the call, the caller sees an answer of the service.
import type { AiDeviceBridge } from '#shared/device-ai/device-bridge.ts';
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { routedAiFetch } from '#shared/device-ai/routing/routed-fetch.ts';
import { deviceRoutingClient } from '#shared/device-ai/routing/routing-client.ts';
import { shellCapabilities } from '../host/host.ts';

const routing = deviceRoutingClient(routingManifest, deviceBridge, () => navigator.onLine !== false);

/** For what the person has asked for and waits for. */
export const aiFetch: typeof fetch = routedAiFetch(routing, (target, options) => fetch(target, options));

/** For what nobody waits for: it lets everything else go first. */
export const aiFetchBackground: typeof fetch = routedAiFetch(routing, (target, options) =>
  fetch(target, { ...options, priority: 'low' }),
);

/** Fetches the AI for this computer. None where there can't be any. */
export function privateSetupBridge(): AiDeviceBridge['setup'] | null {
  return deviceBridge()?.setup ?? null;
}

function deviceBridge(): AiDeviceBridge | null {
  return shellCapabilities()?.aiDevice ?? null;
}
