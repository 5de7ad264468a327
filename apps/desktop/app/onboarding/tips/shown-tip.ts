// The tip that is on the screen. It counts as seen once somebody has had the time to read it, or has acted on it.
import type { CurrentUser } from '../../core/session/session.ts';
import { createStore } from '../../core/store.ts';
import { markSeen } from '../coach/seen.ts';
import { beginToSpeak, endSpeaking } from '../session-marks.ts';
import type { TipDef, TipPlace } from './catalogue.ts';
import { beginDwell, type Dwell, dwellLeave, dwellTick, type LeaveAction } from './dwell.ts';
import type { TipTitle } from './pick.ts';
import { claim, release } from './slots.ts';
import type { TipKey } from './tip.ts';
import { reportTip, type TipVariant } from './tip-event.ts';
import { TIP_LAST_KEY, writeTipLast } from './tip-last.ts';

export const LEAVES_MS = 180;
/** Whoever has turned to something else for so long doesn't find it there again. */
const MOST_HIDDEN_MS = 60_000;
/** One that was never read may come again, but not at every turn. */
const MOST_TRIES = 2;

export interface ShownTip {
  def: TipDef;
  place: TipPlace;
  title: TipTitle;
  variant: TipVariant;
  user: CurrentUser | null;
  /** For a look only: nothing is remembered or counted. */
  isPreview: boolean;
  /** Its scene stands still. */
  isStill?: boolean;
  leaving?: 'shrink' | 'sink';
}

export const shownTip = createStore<ShownTip | null>(null);

const timesShown = new Map<TipKey, number>();
let dwell: Dwell | null = null;
let hiddenSince: number | null = null;

export function wasShown(key: TipKey): boolean {
  return timesShown.has(key);
}

/** False when somebody else is speaking. */
export function showTip(tip: ShownTip, now: number): boolean {
  const { def, user, isPreview } = tip;
  if (shownTip.get() || !(isPreview || beginToSpeak('tip'))) return false;
  if (!isPreview && user) claim(def, user.id, now);
  timesShown.set(def.key, (timesShown.get(def.key) ?? 0) + 1);
  dwell = beginDwell(now);
  hiddenSince = null;
  shownTip.set(tip);
  return true;
}

/** To be called again and again while it is there. */
export function lookAtTip(now: number, isHidden: boolean): void {
  const tip = shownTip.get();
  if (!tip || tip.leaving || !dwell) return;
  const before = dwell;
  dwell = dwellTick(dwell, now, !isHidden && document.visibilityState !== 'hidden');
  if (dwell.seen && !before.seen) countSeen(tip, now);
  hiddenSince = isHidden ? (hiddenSince ?? now) : null;
  if (hiddenSince !== null && now - hiddenSince > MOST_HIDDEN_MS) leaveTip('left', 'hidden');
}

/** `then` runs once it has gone. While it goes, nobody can send it away again. */
export function leaveTip(action: LeaveAction, method?: string, then?: () => void): void {
  const tip = shownTip.get();
  if (!tip || tip.leaving) return;
  const { def, place, variant, isPreview } = tip;
  const now = Date.now();
  if (dwell && !dwell.seen && action !== 'left') {
    dwell = { ...dwellTick(dwell, now, true), seen: true };
    countSeen(tip, now);
  }
  const { record, release: isFree } = dwellLeave(dwell, action);
  const nth = timesShown.get(def.key);
  if (record && !isPreview)
    reportTip({ action, tip: def.key, place, variant, method, dwellMs: dwell?.dwelt ?? 0, nth });
  if (isFree && !isPreview && (nth ?? 0) < MOST_TRIES) release(def.key);
  shownTip.set({ ...tip, leaving: action === 'anchor' || action === 'try' ? 'shrink' : 'sink' });
  setTimeout(() => {
    dwell = null;
    shownTip.set(null);
    if (!isPreview) endSpeaking('tip');
    then?.();
  }, LEAVES_MS);
}

function countSeen({ def, place, variant, user, isPreview }: ShownTip, now: number): void {
  if (isPreview) return;
  markSeen(user, def.coach);
  reportTip({ action: 'shown', tip: def.key, place, variant, nth: timesShown.get(def.key) });
  if (!user) return;
  try {
    localStorage.setItem(TIP_LAST_KEY, writeTipLast(localStorage.getItem(TIP_LAST_KEY), user.id, now));
  } catch {
    // The next tip may come sooner.
  }
}
