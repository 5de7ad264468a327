// Lets the service reach this browser while no page of the app is open. An attempt that fails ends without a word; the
// next one begins anew.
import { ensureNativePushIfGranted, nativePushAvailable } from '../../core/phone/push.ts';
import { ask } from '../../core/service/ask.ts';
import { fieldsOf, QUIETLY } from '../persistence/generation-marker.ts';
import { genNotifyPermission } from './finished.ts';

const WORKER_WAIT_MS = 5000;

/** Asks the person nothing. */
export async function subscribeToGenPush(): Promise<void> {
  if (nativePushAvailable()) return ensureNativePushIfGranted();
  if (genNotifyPermission() !== 'granted') return;
  if (!('serviceWorker' in navigator) || !('PushManager' in globalThis)) return;
  try {
    const push = (await readyWorker())?.pushManager;
    if (!push) return;
    const { enabled, publicKey } = await fieldsOf(ask('GET /notifications/push/vapid-public-key', {}, QUIETLY));
    if (enabled !== true || typeof publicKey !== 'string' || !publicKey) return;
    const subscription = (await keptSubscription(push, publicKey)) ?? (await subscribe(push, publicKey));
    const body = { subscription: subscription.toJSON() };
    await fieldsOf(ask('POST /notifications/push/subscribe', {}, { body, ...QUIETLY }));
  } catch {
    // As above.
  }
}

/** One that doesn't tell its key counts as made with this one. */
export function subscriptionMatchesKey(
  subscription: Pick<PushSubscription, 'options'>,
  publicKey: string,
): boolean {
  try {
    const made = subscription.options.applicationServerKey;
    if (!made) return true;
    const [own, wanted] = [new Uint8Array(made), keyBytes(publicKey)];
    return own.length === wanted.length && own.every((byte, at) => byte === wanted[at]);
  } catch {
    return true;
  }
}

/** The service may have got a new key since. */
async function keptSubscription(push: PushManager, publicKey: string): Promise<PushSubscription | null> {
  const kept = await push.getSubscription();
  if (!kept || subscriptionMatchesKey(kept, publicKey)) return kept;
  await kept.unsubscribe().catch(() => false);
  return null;
}

function subscribe(push: PushManager, publicKey: string): Promise<PushSubscription> {
  return push.subscribe({ userVisibleOnly: true, applicationServerKey: keyBytes(publicKey) });
}

function readyWorker(): Promise<ServiceWorkerRegistration | null> {
  const late = new Promise<null>((resolve) => setTimeout(resolve, WORKER_WAIT_MS, null));
  return Promise.race([navigator.serviceWorker.ready, late]);
}

function keyBytes(base64url: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64url.replaceAll('-', '+').replaceAll('_', '/'));
  return Uint8Array.from(text, (sign) => sign.charCodeAt(0));
}
