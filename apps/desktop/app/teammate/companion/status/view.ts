// What a small mark shows of the teammate: an icon, a few words, how many asks wait, and when that changes by itself. Whoever
// draws it needs no clock of its own.

/** Until a share of it is known, `pct` is null; a `who` is null when no name can be shown. */
export type CompanionTitle =
  | { kind: 'asking'; who: string | null }
  | { kind: 'asking-many'; count: number }
  | { kind: 'looking'; ms: number | null }
  | { kind: 'sending'; pct: number | null }
  | { kind: 'sent'; who: string | null }
  | { kind: 'from'; who: string | null };

export interface CompanionState {
  signedIn: boolean;
  paused: boolean;
  /** By target, the asks that wait on the person. */
  needs: Readonly<Record<string, unknown>>;
  /** The teammate looks through files for an ask. */
  looking: { since: number } | null;
  sending: { since: number; pct: number | null } | null;
  /** Shown until then, whatever else goes on. */
  moment: { until: number; title: CompanionTitle } | null;
  foundUntil: number | null;
  /** When the icon began to play that it looks. */
  fillAt: number | null;
  reducedMotion: boolean;
}

export type CompanionIcon = 'signed-out' | 'paused' | 'idle' | 'waiting' | 'looking' | 'found';

export interface CompanionView {
  icon: CompanionIcon;
  /** Of the icon while it plays. */
  frame: number | null;
  title: CompanionTitle | null;
  badge: number;
  /** When it changes without an event. */
  nextAt: number | null;
}

/** Whatever takes longer has come to nothing that anybody told of. */
export const COMPANION_LOOK_GIVE_UP_MS = 60_000;
export const COMPANION_SEND_GIVE_UP_MS = 10 * 60_000;
export const COMPANION_FRAME_MS = 60;
export const COMPANION_LOOK_FRAMES = 8;
/** In the first ten seconds, a look's time is told in such steps. */
export const COMPANION_TICK_MS = 100;

const TENTHS_UNTIL_MS = 10_000;

export function companionView(state: CompanionState, now: number): CompanionView {
  const badge = Object.keys(state.needs).length;
  const still = { frame: null, title: null, nextAt: null };
  if (!state.signedIn) return { icon: 'signed-out', badge: 0, ...still };
  if (state.paused) return { icon: 'paused', badge, ...still };

  const wakes: number[] = [];
  /** Whether it still lasts; it is looked at again when it ends. */
  const lasts = (end: number | null | undefined): boolean => {
    if (end == null || now >= end) return false;
    wakes.push(end);
    return true;
  };
  const looking =
    state.looking && lasts(state.looking.since + COMPANION_LOOK_GIVE_UP_MS) ? state.looking : null;
  const sending =
    state.sending && lasts(state.sending.since + COMPANION_SEND_GIVE_UP_MS) ? state.sending : null;
  const moment = lasts(state.moment?.until) ? state.moment : null;
  const isFound = lasts(state.foundUntil);

  let icon: CompanionIcon = badge > 0 ? 'waiting' : 'idle';
  let frame: number | null = null;
  if (isFound) icon = 'found';
  else if (looking && state.fillAt !== null && !state.reducedMotion) {
    const at = Math.floor((now - state.fillAt) / COMPANION_FRAME_MS);
    if (at >= 0 && at < COMPANION_LOOK_FRAMES) {
      icon = 'looking';
      frame = at;
      wakes.push(state.fillAt + (at + 1) * COMPANION_FRAME_MS);
    }
  }

  let title: CompanionTitle | null = null;
  if (moment) title = moment.title;
  else if (sending) title = { kind: 'sending', pct: sending.pct };
  else if (looking) {
    const elapsed = Math.max(0, now - looking.since);
    const step = elapsed < TENTHS_UNTIL_MS ? COMPANION_TICK_MS : 1000;
    const shown = Math.floor(elapsed / step) * step;
    title = { kind: 'looking', ms: shown || null };
    wakes.push(looking.since + shown + step);
  }
  const later = wakes.filter((at) => at > now);
  return { icon, frame, title, badge, nextAt: later.length ? Math.min(...later) : null };
}
