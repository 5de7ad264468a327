// The address says which of the teammate's threads is open: it is there again after a reload, and Back leads out of it.
import { isDemoHost } from '#shared/shell/local-hosts.ts';
import { withParams } from '#shared/text/query.ts';
import { addressQuery, onAddressChange, pushAddress, replaceAddress } from '../../core/address/address-bar.ts';
import { isTeammateAlone, TEAMMATE_WEB_GO } from '../../core/address/teammate-address.ts';
import { DEPTH_KEY, pushedNow, SHEET_PARAM } from '../../teammate/settings/stack/pushed-sheets.ts';
import type { ThreadPlace } from '../../teammate/thread/screen/thread-place.ts';
import { isTeammateAddress, TEAMMATE_PATH } from '../place/addressed-teammate.ts';

/** What a history entry of the screen holds. */
export interface TeammateEntry {
  /** The app has added the entry for the screen: Back leads to where the person was. */
  lxTeammate?: boolean;
  /** So many steps were made in it since: threads that were opened one over the other, and sheets. */
  lxSteps?: number;
}

export const threadAddress: ThreadPlace = {
  subscribe: onAddressChange,
  get: () => addressQuery().get('t'),
  open(key, how) {
    // The person is on their way to another place.
    if (isTeammateAddress()) openAt(isTeammateAlone() ? TEAMMATE_WEB_GO : TEAMMATE_PATH, '', key, how);
  },
  back() {
    if (!teammateEntry().lxSteps) return false;
    history.back();
    return true;
  },
  over(onBack) {
    if (!isTeammateAddress() && !isDemoHost(location.hostname)) return () => {};
    const below = location.pathname + location.search;
    // It was reloaded with something open.
    if (location.hash === OVER) replaceAddress(below, teammateEntry());
    pushAddress(below + OVER, stepOver(teammateEntry()));
    const stop = onAddressChange(() => {
      if (location.hash === OVER) return;
      stop();
      isOpen = false;
      onBack();
    });
    let isOpen = true;
    return () => {
      if (!isOpen) return;
      stop();
      history.back();
    };
  },
  askId: () => addressQuery().get('ask'),
};

/** In a tab of its own, the demo has nothing else in its address but what is played. */
export const demoThreadAddress: ThreadPlace = {
  ...threadAddress,
  open: (key, how) => openAt(location.pathname, location.search, key, how),
};

/** `kept`: a query whose other parameters stay. */
function openAt(path: string, kept: string, key: string | null, { asStep }: { asStep: boolean }): void {
  const entry = teammateEntry();
  if (asStep) {
    const query = withParams(kept, { t: key, [SHEET_PARAM]: null });
    return void pushAddress(path + query, stepOver(entry));
  }
  // The sheets that lie over it stay open.
  const sheets = addressQuery().get(SHEET_PARAM);
  const query = withParams(kept, { t: key, [SHEET_PARAM]: sheets });
  replaceAddress(path + query + location.hash, { ...entry, ...(sheets && { [DEPTH_KEY]: pushedNow() }) });
}

/** The fragment while something lies over the thread. */
const OVER = '#over';

function stepOver(entry: TeammateEntry): TeammateEntry {
  return { ...entry, lxSteps: (entry.lxSteps ?? 0) + pushedNow() + 1 };
}

export function teammateEntry(): TeammateEntry {
  const { lxTeammate, lxSteps } = Object(history.state) as TeammateEntry;
  return { ...(lxTeammate && { lxTeammate }), ...(lxSteps && { lxSteps }) };
}
