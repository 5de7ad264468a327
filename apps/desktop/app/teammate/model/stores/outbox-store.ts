// Where asks wait that the service hasn't taken yet: the browser's database, or this tab's memory when it refuses.
import { idbStore } from '../../../core/asks/idb-store.ts';
import { OUTBOX_DATABASE } from '../../../core/asks/kept-presses.ts';
import { type FallbackStore, fallbackStore } from '../../../core/asks/key-value-store.ts';
import { createLogger } from '../../../core/log/logger.ts';

/** Null where the page has no database. */
export function outboxStore(): FallbackStore | null {
  try {
    if (typeof indexedDB === 'undefined') return null;
    return fallbackStore(idbStore(OUTBOX_DATABASE), {
      onRefused: (message) =>
        log.warn('[teammate-outbox] storage refused — waiting asks last for this tab only', message),
    });
  } catch (error) {
    log.warn('[teammate-outbox] no storage', error);
    return null;
  }
}

const log = createLogger('TeammateOutbox');
