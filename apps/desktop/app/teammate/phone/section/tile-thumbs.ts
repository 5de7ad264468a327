// Loads the small pictures of the tiles that come into view, each once; one that doesn't come is asked for again only when
// its tile is wanted again.
import type { Logger } from '../../../core/log/logger.ts';

export const TILE_THUMB_TRIES = 3;

export interface TileThumbsOptions {
  tries?: number;
  now?: () => number;
  /** Base64; empty when there is none. */
  load(id: string): Promise<string | undefined>;
  onLoaded(id: string, base64: string): void;
  log: Pick<Logger, 'debug' | 'warn'>;
}

export interface TileThumbs {
  want(ids: readonly string[]): void;
  close(): void;
}

export function tileThumbs({
  tries = TILE_THUMB_TRIES,
  now = Date.now,
  load,
  onLoaded,
  log,
}: TileThumbsOptions): TileThumbs {
  const loaded = new Set<string>();
  const inFlight = new Set<string>();
  const fails = new Map<string, number>();
  let isOpen = true;

  async function ask(id: string): Promise<void> {
    const since = now();
    const base64 = await load(id).catch(() => '');
    if (!isOpen) return;
    inFlight.delete(id);
    const ms = now() - since;
    if (base64) {
      loaded.add(id);
      fails.delete(id);
      log.debug('[phone-thumb] landed', { ms });
      onLoaded(id, base64);
      return;
    }
    const failed = (fails.get(id) ?? 0) + 1;
    fails.set(id, failed);
    log.warn('[phone-thumb] empty answer', { ms, tries: failed, giveUp: failed >= tries });
  }

  return {
    want(ids) {
      if (!isOpen) return;
      let waiting = 0;
      let asked = 0;
      for (const id of ids) {
        if (loaded.has(id) || (fails.get(id) ?? 0) >= tries) continue;
        if (inFlight.has(id)) {
          waiting++;
          continue;
        }
        inFlight.add(id);
        asked++;
        void ask(id);
      }
      if (waiting > 0) log.debug('[phone-thumb] re-search while waiting', { waiting, asked });
    },
    close() {
      isOpen = false;
    },
  };
}
