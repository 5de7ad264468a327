// A build that is to have a design waits until somebody has chosen one. When nobody does, it is parked, and can be taken up again
// with a design or without.
import { setTimeout as wait } from 'node:timers/promises';
import { KEEPS_DESIGN } from '#shared/page/making/kit-request.ts';
import type { KitPick, KitPickAnswer } from '#shared/service/designs.ts';
import { keepUnderBothNames } from './both-names.ts';

type Job = { state: 'waiting' | 'parking' | 'parked' | 'building'; pick?: KitPick };

const LOOKS_EVERY_MS = 50;
/** It takes a moment to put a build aside. */
const PARKING_MS = 200;

export class DesignChoices {
  /** By the folder that is built. */
  readonly #jobs = new Map<string, Job>();
  /** Whether a folder keeps the design that it has. */
  readonly #kept = new Map<string, boolean>();

  /** Null when it is to have none; "parked" when nobody has chosen in time. `isWanted`: the build still goes on. */
  async ask(folderPath: string, waitMs: number, isWanted: () => boolean): Promise<KitPick | null | 'parked'> {
    const job: Job = { state: 'waiting' };
    this.#jobs.set(folderPath, job);
    const until = Date.now() + waitMs;
    while (!job.pick && isWanted() && Date.now() < until) await wait(LOOKS_EVERY_MS);
    if (job.pick || !isWanted()) {
      job.state = 'building';
      return job.pick?.slug ? job.pick : null;
    }
    job.state = 'parking';
    await wait(PARKING_MS);
    job.state = 'parked';
    return 'parked';
  }

  /** The folder is built without waiting. */
  begin(folderPath: string): void {
    this.#jobs.set(folderPath, { state: 'building' });
  }

  moved(from: string, to: string): void {
    keepUnderBothNames(this.#jobs, from, to);
    keepUnderBothNames(this.#kept, from, to);
  }

  keepsItsOwn(folderPath: string): boolean {
    return this.#kept.get(folderPath) ?? false;
  }

  tell(pick: KitPick): KitPickAnswer {
    this.#kept.set(pick.folderPath, !pick.slug && pick.note === KEEPS_DESIGN);
    const job = this.#jobs.get(pick.folderPath);
    if (job?.state === 'waiting' && !job.pick) {
      job.pick = pick;
      return { ok: true };
    }
    return { ok: false, reason: job ? REASONS[job.state] : 'no-job' };
  }
}

const REASONS: Readonly<Record<Job['state'], KitPickAnswer['reason']>> = {
  waiting: 'too-late',
  parking: 'parked-soon',
  parked: 'parked',
  building: 'too-late',
};
