// Old addresses of what the growth section shows today. They are written anew in place, so that Back doesn't lead to them.
import { type ReactNode, useEffect } from 'react';
import { addressQuery, editQuery, queryText, replaceAddress } from '../../core/address/address-bar.ts';

const GROWTH = '/sys-admin/growth';

export interface ChatMovedToGrowthProps {
  /** The address is that of the growth section now. */
  onMoved(): void;
}

/** In place of a section of its own, chat is a tab of growth. What else the address says stays. */
export function ChatMovedToGrowth({ onMoved }: ChatMovedToGrowthProps): ReactNode {
  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves once.
  useEffect(() => {
    if (!location.pathname.startsWith(GROWTH)) {
      replaceAddress(GROWTH + queryText(chatTab(addressQuery())) + location.hash);
    }
    onMoved();
  }, []);
  return null;
}

function chatTab(query: URLSearchParams): URLSearchParams {
  const before = query.get('tab');
  query.delete('tab');
  if (before !== null && before !== 'chat' && !query.has('view')) query.set('view', before);
  query.set('tab', 'chat');
  return query;
}

/** To be called before the growth section reads its address. */
export function migrateLegacyGrowthTab(): void {
  editQuery((query) => {
    const before = query.get('tab');
    if (before !== 'signup-flow' && before !== 'login-flow') return false;
    query.set('tab', 'auth-flow');
    if (before === 'login-flow' && !query.has('mode')) query.set('mode', 'signin');
    return true;
  });
}
