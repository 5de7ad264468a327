// Says on this device that something is ready, to someone who is looking at something else. Nothing here ever fails.
import { pushAddress } from '../../core/address/address-bar.ts';
import { buildGenFocusUrl, readFocusPath } from './focus-address.ts';

export type NotifyPermission = NotificationPermission | 'unsupported';

export interface FinishedNotice {
  title: string;
  body: string;
  /** The address in the app that a click opens. */
  focusUrl?: string;
}

/** A newer notice takes the place of the one before. */
export const GEN_DONE_TAG = 'lx-gen-done';
export const APP_ICON = '/app-icon.png';

export function genNotifyPermission(): NotifyPermission {
  return typeof Notification === 'undefined' ? 'unsupported' : Notification.permission;
}

/** Whoever has the app before them sees for themselves. */
export function notifyGenFinished({ title, body, focusUrl }: FinishedNotice): void {
  if (genNotifyPermission() !== 'granted' || document.hasFocus()) return;
  const notice = { body, tag: GEN_DONE_TAG, icon: APP_ICON, renotify: true };
  void showByWorker(title, { ...notice, data: { url: focusUrl } });
  showHere(title, notice, () => focusAndOpen(focusUrl));
}

/** Lets a person see whether their device shows notices of the app. */
export function sendTestGenNotification({
  title = 'Lumivex',
  body = 'Test notification — your gen-finished alerts are working.',
}: Partial<FinishedNotice> = {}): 'shown' | 'blocked' | 'unsupported' {
  const permission = genNotifyPermission();
  if (permission !== 'granted') return permission === 'unsupported' ? permission : 'blocked';
  const notice = { body, tag: 'lx-gen-test', icon: APP_ICON };
  void showByWorker(title, { ...notice, renotify: true });
  return showHere(title, notice, focusAndOpen) ? 'shown' : 'blocked';
}

type Notice = NotificationOptions & { renotify?: boolean };

/** It outlives this page. */
async function showByWorker(title: string, notice: Notice): Promise<void> {
  try {
    await (await navigator.serviceWorker.getRegistration())?.showNotification(title, notice);
  } catch {
    // The page shows it as well.
  }
}

/** Phones leave it to the worker. */
function showHere(title: string, notice: Notice, open: () => void): boolean {
  try {
    const shown = new Notification(title, notice);
    shown.onclick = () => {
      open();
      shown.close();
    };
    return true;
  } catch {
    return false;
  }
}

function focusAndOpen(address?: string): void {
  window.focus();
  const target = address && buildGenFocusUrl(readFocusPath(address));
  if (!target || target === location.pathname) return;
  pushAddress(target);
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}
