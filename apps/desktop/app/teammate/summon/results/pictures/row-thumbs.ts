// The small pictures of found files. Whoever shows them shares one cache for each place that they come from.
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../../core/log/logger.ts';

export type ThumbSource = Pick<MineHost, 'thumbnail'> & Partial<Pick<MineHost, 'where'>>;

export interface RowThumbs {
  /** The address of a picture, null where there is none, undefined where nobody has asked. */
  peek(key: string): string | null | undefined;
  /** The next one who wants it asks again. */
  forget(key: string): void;
  /** Asks once, however many want it. Never fails: what can't be read has no picture. */
  load(key: string, ask: () => Promise<string | null>): Promise<string | null>;
}

const MOST_KEPT = 400;
const FIRST_WAIT_MS = 2000;
const LONGEST_WAIT_MS = 5 * 60_000;
const caches = new WeakMap<object, RowThumbs>();
const log = createLogger('summon');

/** Of a host and of its `mine` it is the same. */
export function rowThumbsFor(source: object): RowThumbs {
  const of = (source as { mine?: object }).mine ?? source;
  const known = caches.get(of);
  if (known) return known;
  const made = rowThumbs();
  caches.set(of, made);
  return made;
}

/** `version`: a file that has changed looks different. */
export function thumbKey(ref: string, atS?: number | null, version = ''): string {
  return [ref, atS ?? '', version].join('\n');
}

export function loadRowThumb(
  cache: RowThumbs,
  source: ThumbSource,
  ref: string,
  atS?: number | null,
  version?: string,
): Promise<string | null> {
  const options = { size: 'tile', ...(atS != null && { atS }) };
  return cache.load(thumbKey(ref, atS, version), () => source.thumbnail(ref, options));
}

/** How long to wait before a picture that wasn't there is asked for once more. */
export function noneRetryWait(tries: number): number {
  return Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** tries);
}

function rowThumbs(): RowThumbs {
  const kept = new Map<string, string | null>();
  const pending = new Map<string, Promise<string | null>>();
  return {
    peek: (key) => kept.get(key),
    forget: (key) => void kept.delete(key),
    load(key, ask) {
      const known = kept.get(key);
      if (known !== undefined) return Promise.resolve(known);
      const asked = pending.get(key);
      if (asked) return asked;
      const asking = readOnce(ask).then((picture) => {
        pending.delete(key);
        kept.set(key, picture);
        if (kept.size > MOST_KEPT) kept.delete(kept.keys().next().value!);
        return picture;
      });
      pending.set(key, asking);
      return asking;
    },
  };
}

async function readOnce(ask: () => Promise<string | null>): Promise<string | null> {
  try {
    return (await ask()) || null;
  } catch (error) {
    log.debug('[summon] no picture', { err: errCode(error) });
    return null;
  }
}
