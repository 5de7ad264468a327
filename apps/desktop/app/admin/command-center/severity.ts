// How bad things are. Whatever is worse than well is an alert in the making, with a word about what it is.
import type {
  CriticalPaths,
  PathFigures,
  ServiceOverview,
  Severity,
} from '#shared/service/admin/command-center.ts';
import type { Tone } from '../kit/tones.ts';
import type { AlertCandidate } from './sticky-alerts.ts';
import { THRESHOLDS as T } from './thresholds.ts';

/**
 * Only the order of the numbers counts; `byWorst` subtracts them.
 */
const RANK: Record<Severity, number> = { ok: 0, warn: 1, err: 2 };

/** Sorts the worst first. */
export const byWorst = (a: { severity: Severity }, b: { severity: Severity }): number =>
  RANK[b.severity] - RANK[a.severity];

/**
 * Sorts a copy, as `sort` would reorder the caller's list. Nothing found means "ok".
 */
const worstOf = (found: readonly { severity: Severity }[]): Severity =>
  [...found].sort(byWorst)[0]?.severity ?? 'ok';

export const TONE_OF: Record<Severity, Tone> = { ok: 'good', warn: 'warn', err: 'bad' };

/**
 * "ok" also stands for no overview at all, so whoever shows it has to tell "well" from "not known"
 * by other means.
 */
export const tilesOverallSeverity = (overview: ServiceOverview | undefined): Severity =>
  worstOf(overview ? tileAlerts(overview) : []);

export const criticalPathsOverallSeverity = (paths: CriticalPaths | undefined): Severity =>
  worstOf(paths ? pathAlerts(paths) : []);

/** In these states somebody counts on the AI server. */
const EXPECTED_UP: readonly string[] = ['running'];
const COMPONENTS = { postgres: 'The database', redis: 'The cache', s3: 'The file storage' } as const;

/**
 * Lists what is wrong with the service itself; the same list makes the alerts and, through
 * `worstOf`, the panel's state, so the two can't disagree about one answer. The ids have to stay
 * the same from answer to answer, since streaks are counted by them, while the details may change
 * with the figures.
 */
export function tileAlerts({ infra, inference, gen }: ServiceOverview): AlertCandidate[] {
  const found: AlertCandidate[] = [];
  const add = (isThere: boolean, severity: Severity, id: string, detail: string): void => {
    if (isThere) found.push({ id, severity, detail });
  };
  for (const name of ['postgres', 'redis', 's3'] as const)
    add(infra[name].status === 'down', 'err', name, `${COMPONENTS[name]} can’t be reached`);
  // Silence counts only in a state where an answer is expected: "pending" and not healthy is no
  // alert, "running" and not healthy is. No inference data gives none either.
  const isMissing = !!inference && EXPECTED_UP.includes(inference.state) && !inference.healthy;
  add(isMissing, 'err', 'inference', 'The inference server runs and doesn’t answer');
  // Failures must reach the fixed number and also be no fewer than the runs under way, so a busy
  // service isn't blamed for a few: 5 failed with 6 running is quiet, 5 with 5 is a spike.
  const isSpike = gen.failed15m >= T.GEN_FAILED_SPIKE && gen.failed15m >= Math.max(1, gen.running);
  add(isSpike, 'err', 'gen-failed', `${gen.failed15m} generations have failed in 15 minutes`);
  // Has to be exceeded, unlike the other limits here: 2 stale ones are quiet, 3 warn.
  add(gen.stale > T.GEN_STALE, 'warn', 'gen-stale', `${gen.stale} generations don’t get on`);
  // A share that isn't reported counts as 0 and so never warns.
  const taken = infra.postgres.pct ?? 0;
  add(taken >= T.PG_CONN_WARN, 'warn', 'connections', `${taken}% of the database’s connections are taken`);
  return found;
}

export type PathName = Exclude<keyof CriticalPaths, 'rate429'>;

export const PATH_LABEL: Record<PathName, string> = { save: 'Saves', submit: 'Answers', auth: 'Sign-ins' };

/**
 * The order within a row matters, as `pathSeverity` takes it apart by position. The first two are
 * shares of tries, the third is a number of tries.
 */
const LIMITS: Record<PathName, readonly [warn: number, alert: number, least: number]> = {
  save: [T.SAVE_FAIL_WARN, T.SAVE_FAIL_ALERT, T.SAVE_MIN_VOLUME],
  submit: [T.SUBMIT_FAIL_WARN, T.SUBMIT_FAIL_ALERT, T.SUBMIT_MIN_VOLUME],
  auth: [T.AUTH_FAIL_WARN, T.AUTH_FAIL_ALERT, T.AUTH_MIN_VOLUME],
};

/** A few tries say nothing. */
export function pathSeverity(name: PathName, { tries, failed }: PathFigures): Severity {
  const [warn, alert, least] = LIMITS[name];
  // Too few tries are "ok" even if all failed. As each least number is above 0, this also keeps 0
  // tries from being divided by.
  return tries < least ? 'ok' : above(failed / tries, warn, alert);
}

export const rate429Severity = (count: number): Severity => above(count, T.RATE_429_WARN, T.RATE_429_ALERT);

/**
 * Judges each path and the refusals first and drops the "ok" ones at the end, so what is left is
 * always worse than well. 1 failed save of 100 stays as a warning, 19 of 19 goes.
 */
export function pathAlerts(paths: CriticalPaths): AlertCandidate[] {
  const { count } = paths.rate429;
  const found = (['save', 'submit', 'auth'] as const).map((name): AlertCandidate => {
    const { tries, failed } = paths[name];
    const detail = `${PATH_LABEL[name]}: ${failed} of ${tries} have failed in 15 minutes`;
    return { id: name, severity: pathSeverity(name, paths[name]), detail };
  });
  const limited = `${count} requests were refused as too many in 15 minutes`;
  return [...found, { id: 'rate429', severity: rate429Severity(count), detail: limited }].filter(
    ({ severity }) => severity !== 'ok',
  );
}

/**
 * Both limits belong to the worse side, and the higher one is asked first, or nothing would get
 * beyond "warn". With 20 and 100, a count of 19 is "ok", 20 is "warn" and 100 is "err".
 */
function above(value: number, warn: number, alert: number): Severity {
  if (value >= alert) return 'err';
  return value >= warn ? 'warn' : 'ok';
}
