// One tip comes up in a visit, and one guide beside it. Which they were is kept in the tab, so that a reload changes nothing.
import { createLogger } from '../../core/log/logger.ts';
import { TIP_SESSION_KEY } from '../session-marks.ts';
import type { TipDef } from './catalogue.ts';
import type { TipKey } from './tip.ts';

export const TIP_JIT_SESSION_KEY = 'lx_ran:tip-guide';

const log = createLogger('tips');

/** Null where the slot is free, or somebody else's. */
export function claimedKey(userId: string): TipKey | null {
  return tipSlot.heldBy(userId);
}

export function jitClaimedKey(userId: string): TipKey | null {
  return guideSlot.heldBy(userId);
}

export function claim({ key, lane }: Pick<TipDef, 'key' | 'lane'>, userId: string, now: number): void {
  const session = writeTipSession(userId, key, now);
  tipSlot.set(session, '[tips] claim failed');
  if (lane === 'jit') guideSlot.set(session, '[tips] guide claim failed');
}

/** Another tip that has come up since keeps its slot. */
export function release(key: TipKey): void {
  if (guideSlot.holds(key)) guideSlot.set(null, '[tips] guide release failed');
  if (tipSlot.holds(key)) tipSlot.set(null, '[tips] release failed');
}

export function writeTipSession(userId: string, tip: TipKey, at: number): string {
  return JSON.stringify({ userId, tip, at });
}

/** The tab's storage may be full or shut: what is in memory holds until the next reload. */
function slotUnder(name: string) {
  let held: string | null | undefined;
  const read = (): { userId?: string; tip?: TipKey } => {
    try {
      held ??= sessionStorage.getItem(name);
      return JSON.parse(held ?? '{}') ?? {};
    } catch {
      return {};
    }
  };
  return {
    holds: (key: TipKey) => read().tip === key,
    heldBy(userId: string): TipKey | null {
      const session = read();
      return session.userId === userId ? (session.tip ?? null) : null;
    },
    set(session: string | null, warning: string) {
      held = session ?? '{}';
      try {
        if (session === null) sessionStorage.removeItem(name);
        else sessionStorage.setItem(name, session);
      } catch (error) {
        log.warn(warning, { err: String(error).slice(0, 80) });
      }
    },
  };
}

const tipSlot = slotUnder(TIP_SESSION_KEY);
const guideSlot = slotUnder(TIP_JIT_SESSION_KEY);
