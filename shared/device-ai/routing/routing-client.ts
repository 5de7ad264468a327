// Decides for each AI call of a window who answers it, and remembers for a while that the service could not be reached.
import { AiUnavailableError } from '../ai-unavailable.ts';
import { deviceCallId } from './call-ids.ts';
import { type AiTransport, type DeviceBridge, deviceTransport } from './device-transport.ts';
import { type RouteTarget, type RoutingManifest, resolveRouteTarget } from './manifest.ts';

const SERVER_RETRY_MS = 30_000;

export interface RoutingClient {
  /** Nothing where the window can't reach a model of this computer. */
  bridge(): DeviceBridge | null | undefined;
  resolveCallTarget(callId: string): Promise<RouteTarget>;
  /** Whether the service has answered. */
  serverReachable?(isReachable: boolean): void;
}

export function deviceRoutingClient(
  manifest: RoutingManifest,
  bridge: RoutingClient['bridge'],
  online: () => boolean,
  { now = Date.now, retryMs = SERVER_RETRY_MS } = {},
): RoutingClient {
  let unreachableUntil = 0;
  return {
    bridge,
    async resolveCallTarget(callId) {
      const device = bridge();
      if (!device) return 'server';
      const privateMode = await device.privateMode.get();
      const isConnected = online() && now() >= unreachableUntil;
      const deviceModelReady = (privateMode || !isConnected) && (await device.status()).ready;
      return resolveRouteTarget(manifest, callId, { privateMode, online: isConnected, deviceModelReady });
    },
    serverReachable(isReachable) {
      unreachableUntil = isReachable ? 0 : now() + retryMs;
    },
  };
}

/** Fails with an `AiUnavailableError` when nobody can answer. `path` is below the API's base. */
export async function pickTransport(
  path: string,
  body: unknown,
  client: RoutingClient,
  service: AiTransport,
): Promise<AiTransport> {
  const target = await client.resolveCallTarget(deviceCallId(path, body));
  if (target === 'server') return service;
  const device = client.bridge();
  if (target === 'device' && device) return deviceTransport(device);
  throw new AiUnavailableError((await device?.privateMode.get()) ? 'private' : 'offline');
}
