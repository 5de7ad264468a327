// The worker that shows the app's notifications and opens the app when one is clicked. Only web pages need it.
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';

export function registerNotificationsWorker(): void {
  if (isDesktopAppPage(location) || !('serviceWorker' in navigator)) return;
  navigator.serviceWorker.register('/sw.js').catch(() => {});
}
