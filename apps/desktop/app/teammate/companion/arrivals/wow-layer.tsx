// Joins the arrivals to the screen's host, and tells the companion of what lands.
import { useEffect, useRef } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import type { LayerProps } from '../../thread/extensions/extension.ts';
import { noteArrived } from '../status/web-companion.ts';
import { rememberAsks, rememberLanded } from './arrival-index.ts';
import { installWowArrivals } from './host-tap.ts';
import { claimArrivals } from './owner.ts';

const log = createLogger('wow-layer');

export function WowLayer({ tm, host }: Pick<LayerProps, 'tm' | 'host'>): null {
  const { sent, landed } = tm.state;
  useEffect(() => {
    const release = claimArrivals(host);
    const undo = installWowArrivals(host);
    if (log.isEnabled('debug')) log.debug('[wow-layer] arrivals wired', { installed: undo !== null });
    return () => {
      undo?.();
      release();
    };
  }, [host]);
  useEffect(() => rememberAsks(sent), [sent]);
  useEffect(() => rememberLanded(landed), [landed]);

  const known = useRef(landed);
  useEffect(() => {
    const before = known.current;
    known.current = landed;
    for (const ask of sent) {
      for (const { id, ownerName } of ask.targets) {
        // The pill shows it at once, which it can't while the screen is being drawn.
        if (landed[id] && !before[id]) queueMicrotask(() => noteArrived(host, ask.id, ownerName));
      }
    }
  }, [host, landed, sent]);
  return null;
}
