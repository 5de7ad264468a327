// Notifications on the phone: whether the person allows them, and this device's registration with the service.
import { createLogger } from '../log/logger.ts';
import { apiBase } from '../service/api-address.ts';
import { credentialHeaders } from '../service/api-client.ts';
import { onAuthChange } from '../session/auth-token.ts';
import { hasNativeCap, NativeCallError, nativeCall, nativeInfo } from './bridge.ts';

export type PushPermission = 'granted' | 'denied' | 'default';

/** The form of the token that a notification's own button brings along. */
export const ACTION_TOKEN_RE = /^[\w.-]{16,1024}$/;

interface PushDevice {
  platform: string;
  token: string;
  environment: string;
  /** Which app this install is; newer phone programs say so. */
  bundle?: string;
}

const log = createLogger('push');
let permission: PushPermission = 'default';
let registered: string | null = null;

/** Is the phone the way to notify this person here? */
export function nativePushAvailable(): boolean {
  return hasNativeCap('push.register') && hasNativeCap('push.status');
}

/** Asks the phone, never the person. */
export async function refreshNativePushPermission(): Promise<PushPermission> {
  if (!hasNativeCap('push.status')) return permission;
  try {
    const { permission: now } = await nativeCall<{ permission: string }>('push.status');
    if (now === 'granted' || now === 'provisional') permission = 'granted';
    else permission = now === 'denied' ? 'denied' : 'default';
  } catch {
    // What was known last holds.
  }
  return permission;
}

/** May ask the person. */
export async function registerNativePush(): Promise<PushPermission> {
  if (!nativePushAvailable()) return 'default';
  try {
    const device = await nativeCall<PushDevice | null>('push.register');
    permission = 'granted';
    if (device?.token && device.token !== registered) await register(device);
  } catch (error) {
    if (error instanceof NativeCallError && error.code === 'denied') permission = 'denied';
  }
  return permission;
}

/** Never asks the person. */
export async function ensureNativePushIfGranted(): Promise<void> {
  if (nativePushAvailable() && (await refreshNativePushPermission()) === 'granted') await registerNativePush();
}

/** The next person on this phone gets their own notifications. Works until the function that it answers is called. */
export function followPushPerson(): () => void {
  return onAuthChange((token) => {
    registered = null;
    if (token) void ensureNativePushIfGranted();
  });
}

async function register({ platform, token, environment, bundle }: PushDevice): Promise<void> {
  const shellVersion = nativeInfo()?.shell;
  const response = await fetch(`${apiBase()}/notifications/push/device`, {
    method: 'POST',
    credentials: 'include',
    headers: { 'Content-Type': 'application/json', ...credentialHeaders() },
    body: JSON.stringify({ platform, token, environment, bundle, shellVersion }),
  });
  if (response.ok) registered = token;
  else log.warn('device register failed', response.status);
}
