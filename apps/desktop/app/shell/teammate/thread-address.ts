// The address says which of the teammate's threads is open: it is there again after a reload, and Back leads out of it.
import { addressQuery, onAddressChange, pushAddress, replaceAddress } from '../../core/address/address-bar.ts';
import type { ThreadPlace } from '../../teammate/thread/screen/thread-place.ts';
import {
  isTeammateAddress,
  isTeammateAlone,
  TEAMMATE_PATH,
  TEAMMATE_WEB_GO,
} from '../place/addressed-teammate.ts';

/** What a history entry of the screen holds. */
export interface TeammateEntry {
  /** The app has added the entry for the screen: Back leads to where the person was. */
  lxTeammate?: boolean;
  /** So many threads were opened one over the other since. */
  lxThreads?: number;
}

export const threadAddress: ThreadPlace = {
  subscribe: onAddressChange,
  get: () => addressQuery().get('t'),
  open(key, { asStep }) {
    // The person is on their way to another place.
    if (!isTeammateAddress()) return;
    const entry = teammateEntry();
    const address = `${isTeammateAlone() ? TEAMMATE_WEB_GO : TEAMMATE_PATH}${key ? `?t=${encodeURIComponent(key)}` : ''}`;
    if (asStep) pushAddress(address, { ...entry, lxThreads: (entry.lxThreads ?? 0) + 1 });
    else replaceAddress(address, entry);
  },
  back() {
    if (!teammateEntry().lxThreads) return false;
    history.back();
    return true;
  },
  askId: () => addressQuery().get('ask'),
};

export function teammateEntry(): TeammateEntry {
  const { lxTeammate, lxThreads } = Object(history.state) as TeammateEntry;
  return { ...(lxTeammate && { lxTeammate }), ...(lxThreads && { lxThreads }) };
}
