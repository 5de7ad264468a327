// How a sheet of the reel behaves over time: it turns through its designs as long as the search goes on, and then comes to rest on
// one that was found. All sheets begin to land together, once what they land on can be seen.
import { createLogger } from '../../core/log/logger.ts';
import {
  REEL_LAND_DRAW_CAP_MS,
  REEL_LAND_MS,
  REEL_LAND_STAGGER_MS,
  REEL_START_MS,
  reelDuration,
  reelInterval,
} from './pacing.ts';

/** Designs by their slugs. */
export interface SheetLive {
  /** In which they take turns. */
  order: readonly string[];
  /** Loaded, painted, and those that can't be had. */
  ready: Set<string>;
  drawn: Set<string>;
  failed: Set<string>;
  /** The one on show. */
  cur: string;
  landing: string | null;
  landingGo: boolean;
  onScreen: boolean;
  /** When the change that is under way ends. */
  busyUntil: number;
  gate: LandingGate;
}

/** One for all sheets. */
export interface LandingGate {
  /** What each sheet lands on. */
  slugs: readonly (string | null)[];
  /** Those that nobody need wait for any longer. */
  resolved: Set<string>;
  /** When it opened; 0 until then. */
  goAt: number;
  /** When each sheet began to land. */
  landedAt: (number | undefined)[];
}

export interface SheetHost {
  /** Its place among the sheets. */
  index: number;
  show(slug: string, durationMs: number): void;
  /** Has a design drawn that is to be shown soon. */
  prime(slug: string): void;
}

/** A sheet that shows none of its designs yet. */
export const POSTER = '__poster__';
export const PRIME_CAP_MS = 1200;
const LOOK_AGAIN_MS = 50;
const WAIT_FOR_FACES_MS = 90;
const LOOK_FOR_LANDING_MS = 30;
const LANDED_AT = 0.85;

const log = createLogger('design-reel');

export function freshSheet(gate: LandingGate): SheetLive {
  return {
    order: [],
    ready: new Set(),
    drawn: new Set(),
    failed: new Set(),
    cur: POSTER,
    landing: null,
    landingGo: false,
    onScreen: true,
    busyUntil: 0,
    gate,
  };
}

export function freshGate(): LandingGate {
  return { slugs: [], resolved: new Set(), goAt: 0, landedAt: [] };
}

/** Turns the sheet from design to design. Answers how to end that. */
export function advanceSheet(live: SheetLive, beganAt: number, host: SheetHost): () => void {
  let timer: ReturnType<typeof setTimeout>;
  let primed = { slug: '', since: 0 };
  const check = () => {
    if (live.landingGo || live.gate.goAt > 0) return;
    const interval = reelInterval(Date.now() - beganAt, host.index);
    const pool = live.order.filter(
      (slug) => live.ready.has(slug) && !live.failed.has(slug) && slug !== live.landing,
    );
    if (pool.length === 0) return again(WAIT_FOR_FACES_MS);
    const after = (slug: string) => pool[(pool.indexOf(slug) + 1) % pool.length]!;
    let next = after(live.cur);
    if (next !== live.cur && !live.drawn.has(next)) {
      if (primed.slug !== next) primed = { slug: next, since: Date.now() };
      host.prime(next);
      const other = pool.find((slug) => slug !== live.cur && live.drawn.has(slug));
      if (!other || Date.now() - primed.since < PRIME_CAP_MS) return again(LOOK_AGAIN_MS);
      next = other;
    }
    if (next !== live.cur) {
      const duration = reelDuration(interval);
      live.cur = next;
      live.busyUntil = Date.now() + duration;
      host.show(next, duration);
      host.prime(after(next));
    }
    again(interval);
  };
  const again = (ms: number) => {
    timer = setTimeout(check, ms);
  };
  again(Math.max(0, beganAt + (REEL_START_MS[host.index] ?? 0) - Date.now()));
  return () => clearTimeout(timer);
}

/** Brings the sheet to rest on `slug`. `isStill`: the person asks for less motion. Answers how to end that. */
export function landSheet(
  live: SheetLive,
  slug: string,
  host: Omit<SheetHost, 'prime'> & { isStill: boolean; landed(): void },
): () => void {
  const { index, isStill } = host;
  const { gate } = live;
  const since = Date.now();
  let timer: ReturnType<typeof setTimeout>;
  live.landing = slug;
  const look = () => {
    const now = Date.now();
    if (live.drawn.has(slug) || live.failed.has(slug) || (live.ready.has(slug) && !live.onScreen)) {
      gate.resolved.add(slug);
    }
    if (gate.goAt === 0) openGate(gate, now - since);
    if (gate.goAt === 0 || now < mayLandAt() || (!isStill && now < live.busyUntil)) return again();
    land();
  };
  const mayLandAt = () => {
    const before = gate.landedAt[index - 1];
    if (index === 0 || !gate.slugs[index - 1]) return gate.goAt;
    return before === undefined ? Number.POSITIVE_INFINITY : before + REEL_LAND_STAGGER_MS;
  };
  const land = () => {
    const duration = isStill ? 0 : REEL_LAND_MS;
    live.landingGo = true;
    gate.landedAt[index] = Date.now();
    live.cur = slug;
    host.show(slug, duration);
    if (isStill) host.landed();
    else timer = setTimeout(host.landed, Math.round(duration * LANDED_AT));
  };
  const again = () => {
    timer = setTimeout(look, LOOK_FOR_LANDING_MS);
  };
  again();
  return () => clearTimeout(timer);
}

function openGate(gate: LandingGate, waited: number): void {
  const wanted = gate.slugs.filter((slug) => slug !== null);
  const drawn = wanted.filter((slug) => gate.resolved.has(slug)).length;
  if (drawn < wanted.length && waited < REEL_LAND_DRAW_CAP_MS) return;
  gate.goAt = Date.now();
  if (drawn < wanted.length) {
    log.warn('[design-reel] landing without every direction drawn', { waited, drawn });
  }
}
