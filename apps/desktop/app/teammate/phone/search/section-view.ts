// What the section with the phone's photos shows at each moment.
import type { PhoneHit, PhoneMediaStatus } from '../native/photo-records.ts';
import { isSetAnswer } from './phone-cut.ts';

/**
 * Compared with the trimmed length, so " a " counts as one character and keeps the section hidden.
 */
export const PHONE_MIN_CHARS = 2;

export interface PhoneSectionView {
  /** The person has allowed only some. */
  limited: boolean;
  /**
   * Can be set beside results too: hits may be shown while the phone is still going through the
   * rest.
   */
  reading: { read: number; of: number } | null;
  paused: 'hot' | 'lowPower' | 'lowBattery' | 'model' | null;
  /** The ask is after what pictures show, which the phone can't tell yet. */
  pictureWaiting: boolean;
  meaning: string;
  show:
    | { kind: 'hidden' | 'ask' | 'off' | 'preparing' }
    | { kind: 'none'; partial?: true }
    | { kind: 'reading'; read: number; of: number }
    | { kind: 'results'; hits: readonly PhoneHit[]; set: boolean; partial?: true };
}

export interface SectionState {
  status: PhoneMediaStatus | null;
  query: string;
  /** Null until a search has answered. */
  hits: readonly PhoneHit[] | null;
  partial?: boolean;
  whole?: boolean;
  /** The picture model is on its way to this phone. */
  modelComing: boolean;
  /** The ask has words for what is on a picture. */
  pictureWords: boolean;
}

const PAUSES = ['hot', 'lowPower', 'lowBattery', 'model'] as const;

export function sectionView(state: SectionState): PhoneSectionView {
  const { status, modelComing, pictureWords } = state;
  const { total = 0, indexed = 0 } = status ?? {};
  // A total of 0 counts as unfinished, since it may only mean that nothing has been counted yet.
  const isLeft = total === 0 || indexed < total;
  const meaning = status?.meaning ?? 'none';
  const isHidden = isNothingToShow(state);
  const isAllowed = isGranted(status);
  // Only an explicit false stops it; a status that leaves `reading` out is taken as still reading.
  const reading = !isHidden && isAllowed && isLeft && status?.reading !== false;
  const base = {
    limited: status?.access === 'limited',
    reading: reading ? { read: indexed, of: total } : null,
    paused: PAUSES.find((pause) => pause === status?.paused) ?? null,
    pictureWaiting:
      !isHidden && isAllowed && pictureAskWaiting({ canModel: modelComing, meaning, pictureWords }),
    meaning,
  };
  // Must come before the access check: a null status ends here, which is what makes `status!`
  // below hold. 'unavailable' ends here too, so 'off' is left for 'denied' and 'restricted'.
  if (isHidden) return { ...base, show: { kind: 'hidden' } };
  if (!isAllowed) return { ...base, show: { kind: status!.access === 'notDetermined' ? 'ask' : 'off' } };
  return { ...base, show: showOf(state, base) };
}

/** Whether the phone lets its photos be searched, all or some. */
export function isGranted(status: PhoneMediaStatus | null): boolean {
  // Lists the refusals, so 'limited' and any value that isn't listed count as granted.
  return status !== null && !['notDetermined', 'denied', 'restricted', 'unavailable'].includes(status.access);
}

export function pictureAskWaiting(facts: {
  canModel: boolean;
  meaning: string;
  pictureWords: boolean;
}): boolean {
  return facts.canModel && facts.pictureWords && facts.meaning !== 'ready';
}

function isNothingToShow({ status, query }: SectionState): boolean {
  return !status || status.access === 'unavailable' || query.trim().length < PHONE_MIN_CHARS;
}

function showOf(
  { status, hits, partial, whole, pictureWords }: SectionState,
  { reading, pictureWaiting, meaning }: Omit<PhoneSectionView, 'show'>,
): PhoneSectionView['show'] {
  // No answer yet is not the same as an empty one; without this, "none" would show while the first
  // search is still running.
  if (!hits) return { kind: 'hidden' };
  const cut = partial ? ({ partial: true } as const) : {};
  if (hits.length > 0) {
    return { kind: 'results', hits, set: !partial && whole !== false && isSetAnswer(hits), ...cut };
  }
  // With no hits, the order of the checks picks the most telling reason: a cut-short search first,
  // then a phone that isn't ready, then unread items, then pictures not yet looked at.
  const { total, indexed, ready, picturesLeft } = status!;
  if (partial) return { kind: 'none', partial: true };
  if (ready === false) return { kind: 'preparing' };
  if (total > 0 && indexed < total) return { kind: 'reading', read: indexed, of: total };
  // Capped at the total so that the count below can't go under zero. With a total of 40 and 9
  // pictures left it says 31 of 40.
  const left = Math.min(picturesLeft ?? 0, total);
  if (pictureWords && meaning === 'ready' && left > 0)
    return { kind: 'reading', read: total - left, of: total };
  if (pictureWaiting && (meaning === 'downloading' || meaning === 'loading')) return { kind: 'preparing' };
  // Unread items have returned above, so `reading` is set here only when the total is 0, and it
  // then says 0 of 0.
  return reading ? { kind: 'reading', ...reading } : { kind: 'none' };
}
