// Asks whether the app may say on this device that something is ready: by itself once at most, and whenever the person
// wants to be asked.
import { ensureNativePushIfGranted, nativePushAvailable, registerNativePush } from '../../core/phone/push.ts';
import { genNotifyPermission, type NotifyPermission } from './finished.ts';
import { subscribeToGenPush } from './web-push.ts';

/** It stays true for as long as the app runs. */
let hasAsked = false;

/** A phone is never asked here. */
export function maybeRequestGenNotifyPermission(): void {
  if (nativePushAvailable()) {
    void ensureNativePushIfGranted();
    return;
  }
  const permission = genNotifyPermission();
  if (permission === 'granted') void subscribeToGenPush();
  if (hasAsked || permission !== 'default') return;
  hasAsked = true;
  void ask().catch(() => {});
}

/** Who turns to something else while they wait may want to hear of the end. They are asked once. Answers how to end it. */
export function askWhenLeft(): () => void {
  void subscribeToGenPush();
  const ask = () => document.hidden && maybeRequestGenNotifyPermission();
  document.addEventListener('visibilitychange', ask);
  return () => document.removeEventListener('visibilitychange', ask);
}

/** For a click of the person. Answers what is allowed afterwards. */
export async function requestGenNotifyPermissionInteractive(): Promise<NotifyPermission> {
  if (nativePushAvailable()) {
    hasAsked = true;
    return registerNativePush();
  }
  if (genNotifyPermission() === 'unsupported') return 'unsupported';
  hasAsked = true;
  try {
    const answer = (await ask()) ?? genNotifyPermission();
    if (answer === 'granted') void subscribeToGenPush();
    return answer;
  } catch {
    return genNotifyPermission();
  }
}

/** Older browsers answer the function that they are given, newer ones by a promise. */
function ask(): Promise<NotificationPermission | undefined> {
  return new Promise((resolve, reject) => {
    const answer = Notification.requestPermission(resolve) as Promise<NotificationPermission> | undefined;
    answer?.then(resolve, reject);
  });
}
