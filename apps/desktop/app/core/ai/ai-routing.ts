// Who answers an AI call: the service, the engines on this computer, or nobody. In Private Mode nothing leaves the computer.
import { isLocalContext, shellCapabilities } from '../host/host.ts';

export type RouteTarget = 'server' | 'device' | 'unavailable';

export interface RoutingManifest {
  /** By call id. A call with `device` can run on this computer. */
  calls: Readonly<Record<string, { device?: unknown }>>;
}

export interface RoutingFlags {
  privateMode: boolean;
  online: boolean;
  deviceModelReady: boolean;
}

export interface DeviceRoutes {
  manifest: RoutingManifest;
  deviceModelReady: boolean;
}

let device: DeviceRoutes = { manifest: { calls: {} }, deviceModelReady: false };

export function resolveRouteTarget(
  manifest: RoutingManifest,
  callId: string,
  flags: RoutingFlags,
): RouteTarget {
  if (!flags.privateMode && flags.online) return 'server';
  return manifest.calls[callId]?.device && flags.deviceModelReady ? 'device' : 'unavailable';
}

/** What holds in this window at this moment. */
export function routingState(): DeviceRoutes & RoutingFlags {
  return { ...device, privateMode: isPrivateAi(), online: globalThis.navigator?.onLine !== false };
}

/** The engines on this computer say what they can answer. */
export function setDeviceRoutes(routes: DeviceRoutes): void {
  device = routes;
}

export function privateAiAvailable(): boolean {
  return Boolean(shellCapabilities()?.aiDevice);
}

export function isPrivateAi(): boolean {
  return isLocalContext();
}

/** Private Mode can be used here, and it is on. */
export function inPrivateMode(): boolean {
  return privateAiAvailable() && isPrivateAi();
}
