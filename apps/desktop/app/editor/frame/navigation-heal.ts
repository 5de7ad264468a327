// A page that goes to another page by itself, past the shell, leaves the application showing the wrong name. The
// shell follows it, but not round and round.
import { createLogger } from '../../core/log/logger.ts';

const WINDOW_MS = 10_000;
const MOST_IN_WINDOW = 3;
const SAME_TARGET_MS = 4000;
const RECHECK_MS = 1500;
const LAST_RETRY = 2;

const log = createLogger('preview');

export interface HealDeps {
  /** The pane still shows the frame that is being followed. */
  isCurrent(): boolean;
  aiStreaming(): boolean;
  /** The page that the shell shows. */
  filePath(): string;
  /** The path of the frame's address, or null when it cannot be read. */
  framePath(): string | null;
  navigate(target: string): void;
}

/** One for each pane. */
export interface HealRecord {
  times: number[];
  last: { target: string; at: number } | null;
  warned: boolean;
}

export function newHealRecord(): HealRecord {
  return { times: [], last: null, warned: false };
}

/** Whether a page that has loaded itself anew, without its editor, is loaded once more. Each yes counts. */
export function mayHeal(record: HealRecord): boolean {
  const now = Date.now();
  if (isCycling(record, now)) return false;
  record.times.push(now);
  return true;
}

export function attemptNavHeal(record: HealRecord, deps: HealDeps, target: string, retry = 0): void {
  if (deps.aiStreaming() || !deps.isCurrent()) return;
  const now = Date.now();
  const shown = target.slice(0, 120);
  if (isCycling(record, now)) {
    if (!record.warned) {
      log.warn('[nav-sync] heal rate-limit hit (redirect-cycle content?) — leaving the iframe as-is', shown);
    }
    record.warned = true;
    return;
  }
  if (retry === 0 && record.last?.target === target && now - record.last.at < SAME_TARGET_MS) return;
  record.times.push(now);
  record.last = { target, at: now };
  log.warn('[nav-sync] iframe navigated outside link-navigate — resyncing app state', shown, retry);
  deps.navigate(target);
  if (retry >= LAST_RETRY) return;
  setTimeout(() => {
    if (!deps.isCurrent() || deps.filePath() === target) return;
    if (deps.framePath() === target) attemptNavHeal(record, deps, target, retry + 1);
  }, RECHECK_MS);
}

function isCycling(record: HealRecord, now: number): boolean {
  record.times = record.times.filter((time) => now - time < WINDOW_MS);
  return record.times.length >= MOST_IN_WINDOW;
}
