// Which ticket is open stands in the address: a link, Back and a reload lead to the same.
import { useSyncExternalStore } from 'react';
import { onAddressChange, pushAddress } from '../../core/address/address-bar.ts';

const HELP_PATH = '/support';

/** Null leads to the list. Everything that follows the address sees the change. */
export function openTicket(publicId: string | null): void {
  const target = publicId === null ? HELP_PATH : `${HELP_PATH}/${encodeURIComponent(publicId)}`;
  if (location.pathname === target) return;
  pushAddress(target);
  window.dispatchEvent(new PopStateEvent('popstate'));
}

export function useOpenTicket(): string | null {
  return useSyncExternalStore(onAddressChange, ticketInAddress);
}

function ticketInAddress(): string | null {
  const [, , name = ''] = location.pathname.split('/');
  try {
    return decodeURIComponent(name) || null;
  } catch {
    return name;
  }
}
