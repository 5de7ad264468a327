// Tells of a failure that the person saw and had to get past: what kind, how it ended, how long it took.
import { report } from './report.ts';
import { currentArea } from './segments.ts';

export interface FrictionPoint {
  /** What went wrong. */
  kind: string;
  /** A finer word for it. */
  code?: string;
  /** The part of the shell; the open one when left out. */
  area?: string;
}

export interface FrictionHandle {
  /** Works once. */
  resolve(resolution: string): void;
}

/** So many reports of one code leave a page. */
export const MOST_PER_CODE = 20;

/** For a failure whose end is known already. */
export function noteFriction(point: FrictionPoint & { msToResolve: number; resolution: string }): void {
  const entry = begin(point, true);
  const now = Date.now();
  if (entry) emit({ ...entry, startedAt: now - Math.max(0, point.msToResolve || 0) }, point.resolution, now);
}

/** For one that stands. It is reported when it is resolved, and never otherwise. */
export function openFriction(point: FrictionPoint & { hadAction?: boolean }): FrictionHandle {
  const entry = begin(point, point.hadAction ?? false);
  if (!entry) return NOOP_HANDLE;
  return {
    resolve(resolution) {
      if (entry.settled) return;
      entry.settled = true;
      emit(entry, resolution, Date.now());
    },
  };
}

interface Friction {
  kind: string;
  code: string;
  area: string | null;
  repeat: number;
  hadAction: boolean;
  startedAt: number;
  settled: boolean;
}

const NOOP_HANDLE: FrictionHandle = { resolve: () => {} };
const MOST_CODES = 200;

const seen = new Map<string, number>();

function begin({ kind, code = 'untagged', area }: FrictionPoint, hadAction: boolean): Friction | null {
  const repeat = takeSlot(code);
  if (repeat === null) return null;
  return { kind, code, area: area ?? currentArea(), repeat, hadAction, startedAt: Date.now(), settled: false };
}

/** How often this code has been seen on this page, now included; null when enough was said about it. */
function takeSlot(code: string): number | null {
  const count = (seen.get(code) ?? 0) + 1;
  if (count > MOST_PER_CODE || (count === 1 && seen.size >= MOST_CODES)) return null;
  seen.set(code, count);
  return count;
}

function emit(
  { kind, code, area, repeat, hadAction, startedAt }: Friction,
  resolution: string,
  now: number,
): void {
  report('friction', '[friction] emit failed', () => ({
    kind,
    code,
    area,
    repeat,
    resolution,
    msToResolve: Math.max(0, Math.round(now - startedAt)),
    hadAction,
  }));
}
