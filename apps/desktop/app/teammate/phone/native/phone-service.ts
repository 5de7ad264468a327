// What the phone's program needs of the service: that a notification's button is genuine, a pass for its own share sheet,
// and notifications with buttons. Their tokens are never logged.
import { createLogger } from '../../../core/log/logger.ts';
import { ensureNativePushIfGranted } from '../../../core/phone/push.ts';
import { DRAWER_GRANT_KEY } from '../../../core/session/kept-of-person.ts';
import { drainDrawer } from '../../model/stores/search-run.ts';
import type { PhoneIntent } from '../layer/phone-intent.ts';
import { nativeBridge, type PhoneBridge } from './capabilities.ts';
import { briefly, log } from './phone-log.ts';

/** Puts a question below "/api/v1". */
export type ServiceCall = (method: string, path: string, body?: unknown) => Promise<unknown>;

export const DRAWER_GRANT_REFRESH_MS = 12 * 3600_000;

const drawerLog = createLogger('tm-drawer');

/** True when the service knows the token of a notification's button, for this ask and this action, and it wasn't used before. */
export async function redeemToken(
  api: ServiceCall,
  { askId, action, token }: PhoneIntent,
  device?: string | null,
): Promise<boolean> {
  if (!token || !action || action === 'open') return false;
  try {
    const body = { token, askId, action, ...(device && { device }) };
    const answer = Object(await api('POST', '/teammate/w3/phone/redeem', body)) as {
      ok?: unknown;
      reason?: unknown;
    };
    if (answer.ok !== true) log.warn('token refused', { reason: answer.reason });
    return answer.ok === true;
  } catch (error) {
    log.warn('token redeem failed', { message: briefly(error) });
    return false;
  }
}

/** The pass with which the phone's share sheet makes links by itself. True when a new one was handed over. */
export async function refreshDrawerGrant(
  api: ServiceCall,
  bridge: PhoneBridge = nativeBridge,
  now: () => number = Date.now,
): Promise<boolean> {
  if (!bridge.has('shelf.grant')) return false;
  try {
    const since = now() - Number(localStorage.getItem(DRAWER_GRANT_KEY));
    if (since >= 0 && since < DRAWER_GRANT_REFRESH_MS) return false;
    const { token, expiresAt } = Object(await api('POST', '/teammate/links/drawer-grant', {}));
    if (typeof token !== 'string' || !/^[\w-]{43}$/.test(token)) return false;
    await bridge.call('shelf.grant', { token, expiresAt });
    localStorage.setItem(DRAWER_GRANT_KEY, String(now()));
    drawerLog.info('grant handed to the app');
    return true;
  } catch (error) {
    drawerLog.warn('grant not handed', { code: Object(error).code, message: briefly(error, 40) });
    return false;
  }
}

/** What people took from that share sheet counts as use, too. */
export function takeDrawerCounts(bridge: PhoneBridge = nativeBridge): Promise<void> {
  const counts = async (on: boolean) => (await bridge.call('shelf.counts', { on }))?.days ?? null;
  return drainDrawer({ drawer: bridge.has('shelf.counts') ? { counts } : null, log: drawerLog });
}

/** Notifications that can be answered by their buttons, where the person has allowed them. Never asks the person. */
export async function registerRichPush(
  api: ServiceCall,
  bridge: PhoneBridge,
  ensureDevice: () => Promise<unknown> = ensureNativePushIfGranted,
): Promise<boolean> {
  if (!(['push.status', 'push.register', 'outbox.take'] as const).every(bridge.has)) return false;
  try {
    await ensureDevice();
    if ((await bridge.call('push.status', null))?.permission !== 'granted') return false;
    const token = (await bridge.call('push.register', null))?.token;
    if (!token) return false;
    return Object(await api('POST', '/teammate/w3/phone/devices', { token })).ok === true;
  } catch (error) {
    log.warn('rich push register failed', { message: briefly(error) });
    return false;
  }
}
