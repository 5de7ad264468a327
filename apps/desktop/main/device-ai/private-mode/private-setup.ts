// Gets this computer ready for Private Mode: one model after the other, through lost connections and restarts.
import type { PackState, PrivateSetupStatus, SetupRun } from '#shared/device-ai/device-states.ts';
import type { PackId } from '../packs/catalog.ts';
import type { PackInstaller } from '../packs/model-installer.ts';

/**
 * The wait before attempt 1, 2 and so on. The last one holds for all further attempts.
 */
export const BACKOFF_MS = [2000, 5000, 15_000, 60_000, 300_000] as const;
/**
 * Faults of this kind that are forgiven for a pack: the third 'corrupt' fails the run.
 */
export const CORRUPT_RETRIES = 2;
export const UNAVAILABLE_RETRIES = 3;
/** After so much more, a connection counts as good again. */
export const PROGRESS_RESET_BYTES = 64 * 2 ** 20;
/**
 * Any other error fails the run at once. 'network' and 'limit' have no upper count, so they are
 * retried until it works or somebody cancels.
 */
const RETRIED = ['network', 'limit', 'corrupt', 'unavailable'];
/**
 * Also the order of installing, whatever order the extras come in.
 */
const ORDER: readonly PackId[] = ['text', 'pictures', 'audio'];
const ONLINE_EVERY_MS = 5000;

export interface PrivateSetupOptions {
  installers: Partial<Record<PackId, PackInstaller>> & { text: PackInstaller };
  freeBytes(): number | null;
  online(): boolean;
  log(event: string, fields?: Record<string, unknown>): void;
  now?: () => number;
  /** Its timers don't keep the program alive. */
  setTimer?: (act: () => void, ms: number) => NodeJS.Timeout;
  clearTimer?: (timer: NodeJS.Timeout) => void;
}

type Begun = Extract<SetupRun, { phase: 'running' | 'waiting' }>;

/**
 * Moves one run through idle, running, waiting, failed and done. `#step` picks the pack to
 * install, the installers report back through `#onPack`, and `#onFault` decides between waiting
 * and giving up. What is installed is asked of the installers each time, so a new start finds
 * finished packs by itself.
 */
export class PrivateSetup {
  readonly #options: Required<PrivateSetupOptions>;
  readonly #listeners = new Set<(status: PrivateSetupStatus) => void>();
  /**
   * Replaced when the phase changes, but `current` and `attempt` are changed in place while it
   * runs.
   */
  #run: SetupRun = { phase: 'idle' };
  #freeBytes: number | null = null;
  /** Of the current pack, by error. */
  #faults = new Map<string, number>();
  /**
   * Bytes the pack had at its last error, from which new progress is measured.
   */
  #receivedAtFault = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(options: PrivateSetupOptions) {
    this.#options = {
      now: Date.now,
      setTimer: (act, ms) => setTimeout(act, ms).unref(),
      clearTimer: clearTimeout,
      ...options,
    };
    // Heard for as long as the setup lives, also outside a run, so that listeners learn of each
    // change.
    for (const id of this.#ids()) options.installers[id]!.onChange((state) => this.#onPack(id, state));
    this.refresh();
  }

  /**
   * The free space is that of the last `refresh`, while the packs are asked now.
   */
  status(): PrivateSetupStatus {
    const packs = this.#ids().map((id) => ({ id, state: this.#options.installers[id]!.status() }));
    return { packs, run: this.#run, freeBytes: this.#freeBytes };
  }

  refresh(): PrivateSetupStatus {
    this.#freeBytes = this.#options.freeBytes();
    return this.status();
  }

  onChange(hear: (status: PrivateSetupStatus) => void): () => void {
    this.#listeners.add(hear);
    return () => this.#listeners.delete(hear);
  }

  /** `extras`: what is wanted beside the text model. */
  start(extras: readonly string[] = []): PrivateSetupStatus {
    // A second start changes nothing, and its extras are not added to the run.
    if (this.#begun()) return this.status();
    // Names without an installer drop out. `['audio', 'pictures']` becomes text, pictures, audio.
    const chosen = this.#ids().filter((id) => id === 'text' || extras.includes(id));
    this.#faults.clear();
    const { now, log } = this.#options;
    this.#run = { phase: 'running', chosen, startedAt: now(), current: null, attempt: 0 };
    log('setup-start', { packs: chosen.join('+') });
    this.refresh();
    this.#step();
    return this.status();
  }

  /**
   * Serves both the timer and a person. From waiting it keeps the pack, the attempt and the fault
   * counts, so the limits still hold. From failed it begins to count anew.
   */
  retry(): PrivateSetupStatus {
    const run = this.#run;
    if (run.phase !== 'waiting' && run.phase !== 'failed') return this.status();
    // A retry by hand comes before the timer, which would otherwise still fire and could cut a
    // later wait short.
    this.#stopTimer();
    const { chosen, startedAt } = run;
    const from = run.phase === 'waiting' ? run : { current: null, attempt: 0 };
    if (run.phase === 'failed') this.#faults.clear();
    this.#run = { phase: 'running', chosen, startedAt, current: from.current, attempt: from.attempt };
    this.#options.log('setup-retry', { attempt: from.attempt });
    this.refresh();
    this.#step();
    return this.status();
  }

  cancel(): PrivateSetupStatus {
    const run = this.#begun();
    if (!run) return this.status();
    this.#stopTimer();
    // Idle before the installer is cancelled: its 'cancelled' error then meets no run and is only
    // passed on.
    this.#run = { phase: 'idle' };
    if (run.current) this.#options.installers[run.current as PackId]?.cancel();
    this.#options.log('setup-cancel');
    return this.#tell();
  }

  #step(): void {
    const run = this.#run;
    if (run.phase !== 'running') return;
    const { installers, log, now } = this.#options;
    // Always looks from the beginning, so packs that are installed already are passed over without
    // a download.
    const next = run.chosen.find((id) => installers[id as PackId]?.status().state !== 'installed');
    if (!next) {
      const { chosen, startedAt } = run;
      this.#run = { phase: 'done', chosen, startedAt, finishedAt: now() };
      log('setup-done', { packs: chosen.join('+'), seconds: Math.round((now() - startedAt) / 1000) });
      this.#tell();
      return;
    }
    const installer = installers[next as PackId]!;
    // The counts belong to one pack. On a retry `current` is still the same, so they stay.
    if (next !== run.current) this.#faults.clear();
    // Set before `start`, because `#onPack` ignores for the run whatever comes from another pack.
    run.current = next;
    const { state, reason } = installer.status();
    if (state === 'unsupported') {
      log('setup-skip', { pack: next, reason });
      this.#run = { ...run, chosen: run.chosen.filter((id) => id !== next) };
      this.#step();
      return;
    }
    this.#tell();
    // Already under way, so its own reports carry the run on.
    if (state === 'downloading') return;
    // The installer tells of its states by itself, also of an error that it begins with.
    installer.start();
  }

  #onPack(id: PackId, { state, received = 0, error = '' }: PackState): void {
    const run = this.#run;
    if (run.phase !== 'running' || run.current !== id) {
      this.#tell();
      return;
    }
    // `#step` tells the listeners itself.
    if (state === 'installed') {
      this.#step();
      return;
    }
    // After a fault at 10 MiB, the attempt goes back to 0 once 74 MiB have arrived. The next fault
    // then waits 2 seconds again.
    if (
      state === 'downloading' &&
      run.attempt > 0 &&
      received >= this.#receivedAtFault + PROGRESS_RESET_BYTES
    ) {
      run.attempt = 0;
      this.#faults.clear();
    }
    if (state === 'error') {
      this.#receivedAtFault = received;
      if (error !== 'cancelled') this.#onFault(run, id, error);
    }
    // Comes last, so that listeners see the phase that `#onFault` has set.
    this.#tell();
  }

  #onFault(run: Extract<Begun, { phase: 'running' }>, pack: PackId, error: string): void {
    const { log, online, now, setTimer } = this.#options;
    // Counted per kind of error, not in a row: a 'network' fault between two 'corrupt' ones
    // doesn't reset them.
    const times = (this.#faults.get(error) ?? 0) + 1;
    this.#faults.set(error, times);
    const { chosen, startedAt, current } = run;
    const isUsedUp =
      (error === 'corrupt' && times > CORRUPT_RETRIES) ||
      (error === 'unavailable' && times > UNAVAILABLE_RETRIES);
    if (!RETRIED.includes(error) || isUsedUp) {
      this.#run = { phase: 'failed', chosen, startedAt, current, error };
      log('setup-failed', { pack, error });
      return;
    }
    const attempt = run.attempt + 1;
    const waiting = { phase: 'waiting', chosen, startedAt, current, attempt } as const;
    // Without a connection there is no time to name, so `retryAt` is null and the wait ends when
    // the network is back. It still counts as an attempt.
    if (!online()) {
      this.#run = { ...waiting, reason: 'offline', retryAt: null };
      log('setup-offline', { pack, attempt });
      this.#whenOnline();
      return;
    }
    // Attempt 1 waits 2000 ms, attempt 5 waits 300,000, and attempt 6 is held at the fifth entry.
    const ms = BACKOFF_MS[Math.min(attempt, BACKOFF_MS.length) - 1]!;
    this.#run = { ...waiting, reason: 'retry', retryAt: now() + ms, error };
    log('setup-retry-in', { pack, attempt, ms, error });
    // There is at most one timer, so the old one goes first.
    this.#stopTimer();
    this.#timer = setTimer(() => this.retry(), ms);
  }

  #whenOnline(): void {
    this.#stopTimer();
    // Looks every 5 seconds and sets itself again until the computer is online.
    this.#timer = this.#options.setTimer(
      () => (this.#options.online() ? this.retry() : this.#whenOnline()),
      ONLINE_EVERY_MS,
    );
  }

  #begun(): Begun | null {
    return this.#run.phase === 'running' || this.#run.phase === 'waiting' ? this.#run : null;
  }

  #ids(): PackId[] {
    return ORDER.filter((id) => this.#options.installers[id]);
  }

  #stopTimer(): void {
    if (this.#timer) this.#options.clearTimer(this.#timer);
    this.#timer = undefined;
  }

  /**
   * Measures the free space anew, since a download changes it, and gives each listener the same
   * status.
   */
  #tell(): PrivateSetupStatus {
    const status = this.refresh();
    for (const hear of this.#listeners) hear(status);
    return status;
  }
}

/** For a model that the person has brought: there is nothing to install. */
export function asInstalled(inner: PackInstaller): PackInstaller {
  // Everything but 'unsupported' turns into 'installed', without error or progress. `#step`
  // therefore never starts such a pack.
  const seen = (state: PackState): PackState => {
    const { modelId, tier, bytes } = state;
    return state.state === 'unsupported' ? state : { state: 'installed', modelId, tier, bytes };
  };
  const status = () => seen(inner.status());
  return {
    status,
    start: status,
    cancel: status,
    onChange: (hear) => inner.onChange((state) => hear(seen(state))),
  };
}
