// Every look through a saved page: those of the sample past, with what staff have changed of them, and those they asked for.
import type { VerifyMode } from '#shared/service/admin/page-verify.ts';
import type { World } from '../../serving/area.ts';
import { chancesOf } from '../history/chance-of.ts';
import { course, type Verification, verifications } from '../history/verifications.ts';
import { touchedOf } from '../touched.ts';

const DAY_MS = 86_400_000;
const MOST_DAYS = 180;
/** Staff wait for what they ask for. */
const ASKED_LASTS_MINUTES = 0.3;

export interface Job extends Omit<Verification, 'isCaptured'> {
  status: 'QUEUED' | 'RUNNING' | 'COMPLETED' | 'FAILED' | 'CANCELLED';
  /** Null for those of the sample past, which say so themselves. */
  isCaptured: boolean | null;
  /** Somebody on the staff has asked for it. */
  isAsked: boolean;
}

type Asked = Pick<Verification, 'at' | 'workspaceId' | 'filePath'>;

/** Between two times, which both count; the newest first. */
export function jobsBetween(world: World, since: number, until: number, now = until): Job[] {
  const touched = touchedOf(world);
  const stopped = touched.allOf('verification');
  const modeAt = modesOf(world);
  const past = verifications.between(since, until).flatMap((one): Job[] => {
    const mode = modeAt(one.at) ?? one.mode;
    return mode === 'off' ? [] : [{ ...one, mode, isAsked: false, status: 'QUEUED' }];
  });
  const asked = [...touched.allOf('verification-asked')].map(([id, fields]) =>
    askedJob(id, fields as unknown as Asked),
  );
  return [...past, ...asked.filter(({ at }) => since <= at && at <= until)]
    .map((job) => jobAt(job, now, stopped.get(job.id)?.stoppedAt as number | undefined))
    .sort((a, b) => b.at - a.at);
}

export function jobNamed(world: World, id: string): Job | undefined {
  return jobsBefore(world, Number.POSITIVE_INFINITY, 1, (job) => job.id === id)[0];
}

/** So many of the newest that fit, from before a time. None is older than `days`. */
export function jobsBefore(
  world: World,
  before: number,
  count: number,
  fits: (job: Job) => boolean,
  days = MOST_DAYS,
): Job[] {
  const now = Date.now();
  const found: Job[] = [];
  // Day by day: most that are looked at are new.
  for (let until = Math.min(before - 1, now); until > now - days * DAY_MS; until -= DAY_MS) {
    found.push(...jobsBetween(world, until - DAY_MS + 1, until, now).filter(fits));
    if (found.length >= count) break;
  }
  return found.slice(0, count);
}

function askedJob(id: string, { at, workspaceId, filePath }: Asked): Job {
  const next = chancesOf('asked verification', id);
  return {
    ...course({ id, at, rounds: 1, lasts: ASKED_LASTS_MINUTES }, next),
    workspaceId,
    filePath,
    mode: 'shadow',
    end: 'solved',
    isCaptured: null,
    isAsked: true,
    status: 'QUEUED',
  };
}

function jobAt(job: Job, now: number, stoppedAt = Number.POSITIVE_INFINITY): Job {
  const endedAt = Math.min(job.endedAt, stoppedAt);
  const calls = job.calls.filter(({ at, ms }) => at + ms <= Math.min(now, endedAt));
  return { ...job, endedAt, calls, status: statusAt(job, now, stoppedAt) };
}

function statusAt({ startedAt, endedAt, end }: Job, now: number, stoppedAt: number): Job['status'] {
  if (stoppedAt <= now) return 'CANCELLED';
  if (now < startedAt) return 'QUEUED';
  if (now < endedAt) return 'RUNNING';
  if (end === 'stopped') return 'CANCELLED';
  return end === 'failed' || end === 'lost' ? 'FAILED' : 'COMPLETED';
}

export const isOpen = ({ status }: { status: string | null }): boolean =>
  status === 'QUEUED' || status === 'RUNNING';

// How far the service goes

interface ModeChange {
  at: number;
  mode: VerifyMode;
}

const MODES = 'verification-modes/all';
const MOST_CHANGES = 200;

const changesOf = (world: World): ModeChange[] => (touchedOf(world).of(MODES).changes ?? []) as ModeChange[];

/** What staff had chosen at a time; nothing before they first did. */
function modesOf(world: World): (time: number) => VerifyMode | undefined {
  const changes = changesOf(world);
  return (time) => changes.findLast(({ at }) => at <= time)?.mode;
}

export const modeNow = (world: World): VerifyMode => changesOf(world).at(-1)?.mode ?? 'repair';

export function setMode(world: World, mode: VerifyMode): void {
  const changes = [...changesOf(world), { at: Date.now(), mode }].slice(-MOST_CHANGES);
  touchedOf(world).change(MODES, { changes });
}
