/** Suggestions that are arriving, or have come while the person typed on. They show as long as the typing says the same. */
import { liveCovers, liveRest } from '#shared/page/suggestion/live-rest.ts';
import { isOff, typedIn } from './caret-spot.ts';
import type { Autocomplete, LiveAsk } from './state.ts';

const MOST = 4;

export function addLive({ state }: Autocomplete, live: LiveAsk): void {
  state.live.push(live);
  while (state.live.length > MOST) state.live.shift()!.ctl.abort();
}

export function dropLive({ state }: Autocomplete, live: LiveAsk): void {
  const at = state.live.indexOf(live);
  if (at < 0) return;
  state.live.splice(at, 1);
  live.ctl.abort();
}

/** Shows what is left of the newest one that fits; answers whether one is on screen. */
export function surfaceLive(partner: Autocomplete): boolean {
  const { state, host } = partner;
  if (!state.live.length || host.isComposing()) return false;
  const isQuiet = isOff(partner);
  for (const live of state.live.toReversed()) {
    if ((state.suppressed && !live.meta.forced) || (isQuiet && !live.meta.asked)) continue;
    const typed = typedIn(live.block);
    const rest = typed === null ? null : liveRest(live, typed);
    if (rest === null) dropLive(partner, live);
    if (!rest?.trim()) continue;
    const { ghost } = state;
    if (ghost?.live === live) {
      partner.ghost.retext(rest);
      return true;
    }
    // A word on offer doesn't change under the key that takes it, unless more of the same follows.
    if (ghost?.source === 'local' && !rest.startsWith(ghost.text)) return false;
    if (ghost?.live && state.live.indexOf(ghost.live) > state.live.indexOf(live)) return true;
    const { block, mode, meta } = live;
    const before = live.before + typed!.slice(live.typed.length);
    partner.ghost.show({ block, before, text: rest, mode, live, meta });
    return state.ghost !== null;
  }
  return false;
}

/** What is under way or has come still serves, so that nothing else need be asked. */
export function isCovered({ state }: Autocomplete): boolean {
  const now = Date.now();
  return state.live.some((live) => liveCovers(live, typedIn(live.block), now));
}

/** Ends what is scheduled or under way. */
export function cancel({ state }: Autocomplete): void {
  clearTimeout(state.timer);
  state.timer = 0;
  state.askedFor = null;
  state.aheadWanted = false;
  state.inflight?.abort();
  state.inflight = null;
  for (const { ctl } of state.live.splice(0)) ctl.abort();
}
