// An edited page says as it goes that its host is free: the next window that opens the page comes back there, and finds the
// runtime compiled. A page that hangs can't say so, and holds up no other window.
import { isDocumentHost, LEFT_HOST } from '#shared/shell/local-hosts.ts';

export function installHostLeft(): void {
  if (isDocumentHost(location.host)) addEventListener('pagehide', () => navigator.sendBeacon(LEFT_HOST));
}
