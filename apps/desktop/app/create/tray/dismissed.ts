// The runs that the person has closed in the tray. One that has ended stays closed; one that was at work is only out of
// sight in this tab.
import { createLogger } from '../../core/log/logger.ts';

export const DISMISSED_KEY = 'lx_tray_dismissed';

/** The tray lists one day: older ids are of no use. */
const MOST = 200;

const log = createLogger('gen-tray');

/** What either storage holds. One that can't be read is left out. */
export function readDismissed(key: string): Set<string> {
  return new Set([() => sessionStorage, () => localStorage].flatMap((storage) => idsIn(storage, key)));
}

export function dismissRun(id: string, hasEnded: boolean, key = DISMISSED_KEY): void {
  const storage = () => (hasEnded ? localStorage : sessionStorage);
  const ids = new Set(idsIn(storage, key)).add(id);
  try {
    storage().setItem(key, JSON.stringify([...ids].slice(-MOST)));
  } catch {
    // It is back after a reload.
  }
}

function idsIn(storage: () => Storage, key: string): string[] {
  try {
    const ids: unknown = JSON.parse(storage().getItem(key) ?? '[]');
    if (!Array.isArray(ids)) throw new TypeError('no list');
    return ids.filter((id) => typeof id === 'string');
  } catch (error) {
    log.warn('[gen-tray] dismissed read failed', String(error).slice(0, 120));
    return [];
  }
}
