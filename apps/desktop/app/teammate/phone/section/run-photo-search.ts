// One search of the phone's photos, from the words to what is shown. Whoever types on has begun another one: this one stops
// at its next step.
import { phoneAskOf } from '../asks/phone-ask-of.ts';
import type { PhoneAsk } from '../asks/read-phone-ask.ts';
import type { PhoneHit } from '../native/photo-records.ts';
import { applyPhoneAsk, mergeOccasion } from '../search/apply-ask.ts';
import { type AskedKind, phoneKindGate } from '../search/kind-gate.ts';
import { askOldShell, OLD_SHELL_CAP } from '../search/old-shell.ts';
import type { PhonePhotos } from '../search/photos-access.ts';
import type { LearnLane } from './use-phone-learn.ts';

/** How many hits a phone is asked for, where it reads filters. */
export const ASK_MAX = 200;

export interface PhotoSearch {
  photos: Pick<PhonePhotos, 'can' | 'search'>;
  query: string;
  locale: string;
  max: number;
  platform: string;
  lane: LearnLane | null;
  isAlive: () => boolean;
  readAsk?: typeof phoneAskOf;
}

export interface PhotoAnswer {
  hits: PhoneHit[];
  missed: AskedKind | null;
  read: { ask: PhoneAsk; partial: boolean; whole: boolean } | null;
}

/** Null when it was overtaken. Fails as the phone does. */
export async function runPhotoSearch(search: PhotoSearch): Promise<PhotoAnswer | null> {
  const { photos, query, locale, max, lane, isAlive, readAsk = phoneAskOf } = search;
  const read = await readAsk(query, locale);
  if (!isAlive()) return null;
  const readsFilters = photos.can.ask();
  const ask = read && !readsFilters ? withoutOccasion(read) : read;

  const found = await findHits(search, ask, readsFilters);
  if (!isAlive()) return null;
  const ordered = lane ? await lane.order(query, found.hits, isAlive) : found.hits;
  if (!isAlive()) return null;

  const { hits, missed = null } = phoneKindGate(ordered, query);
  if (!ask) return { hits, missed, read: null };
  const { kinds, ...others } = ask.wire;
  const applied = applyPhoneAsk(hits, missed || !kinds ? { ...ask, wire: others } : ask);
  const isPartial = found.partial;
  const isWhole = !isPartial && !ask.broad && (found.whole ?? ask.count === null);
  return {
    hits: applied.slice(0, Math.max(max, ask.count ?? 0)),
    missed,
    read: { ask, partial: isPartial, whole: isWhole },
  };
}

interface Found {
  hits: PhoneHit[];
  partial: boolean;
  whole?: boolean;
}

async function findHits(
  { photos, query, max, platform, isAlive }: PhotoSearch,
  ask: PhoneAsk | null,
  readsFilters: boolean,
): Promise<Found> {
  if (!ask) return { hits: await photos.search(query, max), partial: false };
  if (!readsFilters) {
    const cap = Math.min(max, OLD_SHELL_CAP[platform === 'android' ? 'android' : 'ios']);
    return askOldShell((text, most) => photos.search(text, most), ask, Date.now(), cap, isAlive);
  }
  const { text, wire, occasion } = ask;
  const hits = await photos.search(text, ASK_MAX, wire);
  if (!occasion || !isAlive()) return { hits, partial: hits.length >= ASK_MAX };
  const taken = await photos.search('', ASK_MAX, { ...wire, windows: occasion });
  return {
    hits: mergeOccasion(hits, taken, occasion),
    partial: Math.max(hits.length, taken.length) >= ASK_MAX,
  };
}

/** An older program can't look for a stretch of time by itself. What is left may be no more than the words. */
function withoutOccasion({ occasion, ...ask }: PhoneAsk): PhoneAsk | null {
  return !occasion || Object.keys(ask.wire).length > 0 || ask.count !== null ? ask : null;
}
