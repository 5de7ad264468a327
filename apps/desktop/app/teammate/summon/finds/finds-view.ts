// The files that the person has pinned, and those that they found lately, as the computer's program tells them.
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { FindsState } from '#shared/teammate/records/own-folders.ts';

const MOST_PINNED = 200;
const REF_CHARS = 512;
/** A search that still leaves many files hasn't found anything. */
const FEW = 3;

/** Null for anything that isn't such a state. */
export function readFindsView(answer: unknown): FindsState | null {
  const { available, on, os, inSidebar, recent, pinned } = Object(answer) as Record<string, unknown>;
  if (typeof available !== 'boolean' || typeof on !== 'boolean') return null;
  return {
    available,
    on,
    ...((os === 'win' || os === 'linux' || os === 'mac') && { os }),
    ...(inSidebar === true && { inSidebar }),
    recent: typeof recent === 'number' && recent > 0 ? Math.floor(recent) : 0,
    pinned: (Array.isArray(pinned) ? pinned : []).filter(isRef).slice(0, MOST_PINNED),
  };
}

export function findsRefs(rows: readonly Pick<FindRow, 'ref'>[]): string[] {
  return rows.length > FEW ? [] : rows.map(({ ref }) => ref);
}

export interface FindsToSend {
  on: boolean;
  /** The person searches their own computer. */
  me: boolean;
  q: string;
  refs: readonly string[];
  /** What was sent last. */
  sent: string | null;
}

export function shouldSendFinds({ on, me, q, refs, sent }: FindsToSend): boolean {
  return on && me && q !== '' && refs.length > 0 && findsKey(refs) !== sent;
}

/** No ref has this character. */
export const findsKey = (refs: readonly string[]) => refs.join('\u0001');

function isRef(value: unknown): value is string {
  return typeof value === 'string' && value.length > 0 && value.length <= REF_CHARS;
}
