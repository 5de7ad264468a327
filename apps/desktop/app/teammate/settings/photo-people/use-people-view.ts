/*
 * Reads the view from the bridge once on mount and again at each change the bridge reports. A
 * failed read is logged and leaves the last view in place.
 */
import { useCallback, useEffect, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { type PeopleView, type PhotoPeopleBridge, photoPeopleBridge } from './photo-people-bridge.ts';

const log = createLogger('teammate');

/** Follows what the computer knows. `view` is null until it was read, and where there is nobody to ask. */
export function usePeopleView(bridge: PhotoPeopleBridge | null = photoPeopleBridge()): {
  view: PeopleView | null;
  refresh(): Promise<void>;
} {
  const [read, setRead] = useState<{ from: PhotoPeopleBridge; view: PeopleView } | null>(null);
  const refresh = useCallback(async () => {
    if (!bridge) return;
    try {
      const view = await bridge.view();
      setRead({ from: bridge, view });
    } catch (error) {
      // `Object` lets even a thrown null or undefined be taken apart.
      const { code = 'ERR' } = Object(error) as { code?: string };
      log.warn('[people] view failed', { code });
    }
  }, [bridge]);
  useEffect(() => {
    void refresh();
    return bridge?.onChange(() => void refresh());
  }, [bridge, refresh]);
  // A view read from an earlier bridge counts as not read.
  return { view: read && read.from === bridge ? read.view : null, refresh };
}
