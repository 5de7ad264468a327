// Moving within the admin console. Its root hears of the history only, so a move is told as one.
import type { MouseEvent } from 'react';
import { pushAddress } from '../../core/address/address-bar.ts';
import { isPlainClick } from '../../core/boot/app-links.ts';

/** `address` begins with "/sys-admin/". */
export function openSection(address: string): void {
  pushAddress(address);
  tellOfMove();
}

/** After the address has been written otherwise. */
export function tellOfMove(): void {
  window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
}

/** For a link: what opens it elsewhere, such as a press with Ctrl, stays the browser's. */
export function openByLink(event: MouseEvent<HTMLAnchorElement>): void {
  if (!isPlainClick(event.nativeEvent)) return;
  event.preventDefault();
  const { pathname, search, hash } = event.currentTarget;
  openSection(pathname + search + hash);
}
