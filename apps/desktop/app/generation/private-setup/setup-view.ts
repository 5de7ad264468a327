// What the sheet shows of the state in which this computer is.
import type { PrivateSetupStatus } from '#shared/device-ai/device-states.ts';
import { bytesToFree, packBytesLeft } from '#shared/device-ai/setup-progress.ts';
import { packIn } from '../../core/private-mode/setup-state.ts';

/**
 * Turns the raw status into what the sheet shows: the step, the rows of needs, the extras on
 * offer, the notice during a run and the sizes in words. Nothing here keeps state or reads a
 * clock; the time, the platform and the choice are passed in. The text pack decides whether setup
 * can go on at all, and the room for an extra is reckoned together with the text model and what is
 * already chosen.
 */
export type Platform = 'mac' | 'pc' | 'other';
export type SetupStep = 'check' | 'unsupported' | 'space' | 'choose' | 'install' | 'ready';

export interface RequirementRow {
  id: 'computer' | 'memory' | 'os' | 'space';
  ok: boolean;
}

export interface ExtraRow {
  id: string;
  /** It can be had, and this computer can run it. */
  offered: boolean;
  installed: boolean;
  /** Still to be fetched. */
  bytes: number;
  /** There is room for it beside what is chosen already. */
  fits: boolean;
}

/**
 * `seconds` counts down to the next try. `error` is the run's own code, which the install step
 * turns into words.
 */
export type InstallNotice =
  | { kind: 'offline' | 'reconnecting' }
  | { kind: 'unavailable' | 'retry'; seconds: number }
  | { kind: 'stopped'; error: string };

/**
 * The order here is the order of the rows that extras() gives.
 */
export const EXTRA_PACKS = ['pictures', 'audio'] as const;
/** What the text model is for. */
export const TEXT_USES = ['chat', 'docs', 'video'] as const;
/** Of the smallest model that is of use, with some air. */
const LEAST_ROOM = 3.5 * 2 ** 30;

export function platformWord(name: string): Platform {
  return name === 'darwin' ? 'mac' : name === 'win32' ? 'pc' : 'other';
}

export function requirements(status: PrivateSetupStatus, platform: Platform): RequirementRow[] {
  const text = packIn(status, 'text');
  // A pack gives only one reason, so a single row fails for it and the others show as met, even if
  // they were not looked at.
  const reason = text?.state === 'unsupported' ? text.reason : undefined;
  return [
    { id: 'computer', ok: reason !== 'platform' && reason !== 'cpu' },
    { id: 'memory', ok: reason !== 'memory' },
    ...(platform === 'mac' ? [{ id: 'os' as const, ok: reason !== 'os' }] : []),
    { id: 'space', ok: reason !== undefined || bytesToFree(status, ['text']) === 0 },
  ];
}

/** What has to be freed for the text model. */
export function spaceRequired(status: PrivateSetupStatus): number {
  const text = packIn(status, 'text');
  const isOffered = text !== undefined && text.state !== 'unsupported';
  // Zero falls through to the second part. If the model is offered, nothing has to be freed; if it
  // is not, the least room is named, which sizeText() gives as 3.8 GB, since 3.5 × 2^30 is about
  // 3.76e9.
  return bytesToFree(status, ['text']) || (isOffered ? 0 : LEAST_ROOM);
}

export function extras(status: PrivateSetupStatus, chosen: readonly string[]): ExtraRow[] {
  return EXTRA_PACKS.map((id) => {
    const pack = packIn(status, id);
    const offered = pack !== undefined && pack.state !== 'unsupported';
    const installed = pack?.state === 'installed';
    // What can't be had or is here already counts as fitting, so a lack of room is told only where
    // it is the one obstacle.
    const fits = !offered || installed || bytesToFree(status, ['text', ...chosen, id]) === 0;
    return { id, offered, installed, bytes: offered ? packBytesLeft(pack) : 0, fits };
  });
}

/** `checked`: the person has seen what this computer can do. */
export function setupStep(status: PrivateSetupStatus | null, checked: boolean): SetupStep {
  if (!status) return 'check';
  const { phase } = status.run;
  // The run comes before `checked`: a sheet opened in the middle of an installation shows it at
  // once instead of the check.
  if (phase === 'running' || phase === 'waiting' || phase === 'failed') return 'install';
  if (phase === 'done') return 'ready';
  if (!checked) return 'check';
  // A text pack that is absent counts as unsupported.
  if ((packIn(status, 'text')?.state ?? 'unsupported') === 'unsupported') return 'unsupported';
  return bytesToFree(status, ['text']) > 0 ? 'space' : 'choose';
}

export function installNotice(status: PrivateSetupStatus, now: number): InstallNotice | null {
  const { run } = status;
  if (run.phase === 'waiting') {
    // A wait with no time for the next try is told like being offline, as there is nothing to
    // count down.
    if (run.reason === 'offline' || run.retryAt === null) return { kind: 'offline' };
    // Rounded up, so 0 appears only when the time has come, and never below 0 when it has passed.
    const seconds = Math.max(0, Math.ceil((run.retryAt - now) / 1000));
    return { kind: run.error === 'unavailable' ? 'unavailable' : 'retry', seconds };
  }
  if (run.phase === 'failed') return { kind: 'stopped', error: run.error };
  // The pack being fetched may be missing from the status; then there is no notice, and the time
  // left is shown.
  const current = run.phase === 'running' && run.current ? packIn(status, run.current) : undefined;
  return current?.state === 'downloading' && current.retrying ? { kind: 'reconnecting' } : null;
}

/** "2.4 GB". */
export function sizeText(bytes: number, locale: string): string {
  // Decimal units, as in 2.36e9 bytes for 2.4 GB. Below 1 MB it still says 1 MB, so a small rest
  // doesn't look like nothing.
  const isLarge = bytes >= 1e9;
  const amount = isLarge ? bytes / 1e9 : Math.max(1, bytes / 1e6);
  return new Intl.NumberFormat(locale, {
    style: 'unit',
    unit: isLarge ? 'gigabyte' : 'megabyte',
    maximumFractionDigits: isLarge ? 1 : 0,
  }).format(amount);
}
