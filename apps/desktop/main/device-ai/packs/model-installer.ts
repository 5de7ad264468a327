// Installs the model of one kind that fits this computer, and tells how far it is.
import type { PackState } from '#shared/device-ai/device-states.ts';
import type { DeviceModelEntry, MacFacts, ModelChoice } from '#shared/device-ai/model-choice.ts';
import { type DownloadFault, ModelDownloadError } from './links.ts';

export interface PackInstaller {
  status(): PackState;
  start(): PackState;
  cancel(): PackState;
  onChange(hear: (state: PackState) => void): () => void;
}

export interface InstallerOptions {
  facts: MacFacts;
  pick(facts: MacFacts): ModelChoice;
  installed(model: DeviceModelEntry): string | null;
  /** The bytes that are on the disk already. */
  partial(model: DeviceModelEntry): number;
  freeBytes(): number;
  /** Needed beside the download itself. */
  extraBytes(model: DeviceModelEntry): number;
  /** Gives the installed folder. */
  download(
    model: DeviceModelEntry,
    signal: AbortSignal,
    onProgress: (received: number) => void,
    onRetry: (isRetrying: boolean) => void,
  ): Promise<string>;
  onInstalled?(model: DeviceModelEntry, variant: string, folder: string): void;
  log(event: string, fields?: Record<string, unknown>): void;
}

const TOLD_EVERY_MS = 300;

interface RunningInstall {
  stop: AbortController;
  received: number;
  retrying: boolean;
  toldAt: number;
}

export class ModelInstaller implements PackInstaller {
  readonly #options: InstallerOptions;
  /**
   * Picked once for the life of the installer, so status, start and #install speak of the same
   * model and variant.
   */
  readonly #choice: ModelChoice;
  readonly #listeners = new Set<(state: PackState) => void>();
  /**
   * Set only while an install is under way. Status looks at it before the disk, so a half-done
   * install is told as 'downloading'.
   */
  #running: RunningInstall | null = null;
  #error: DownloadFault | null = null;

  constructor(options: InstallerOptions) {
    this.#options = options;
    this.#choice = options.pick(options.facts);
  }

  status(): PackState {
    const choice = this.#choice;
    if (!choice.ok) return { state: 'unsupported', reason: choice.reason };
    const { model, variant } = choice;
    // The tier is the second piece of the variant's name: 'pc-standard' gives 'standard'.
    const pack = { modelId: model.id, tier: variant.split('-')[1], bytes: model.bytes };
    if (this.#running) {
      const { received, retrying } = this.#running;
      return { state: 'downloading', ...pack, received, ...(retrying && { retrying }) };
    }
    if (this.#options.installed(model)) return { state: 'installed', ...pack };
    const received = this.#options.partial(model);
    // An error shows only where nothing runs and nothing is installed; start clears it before it
    // tries again.
    return this.#error
      ? { state: 'error', ...pack, received, error: this.#error }
      : { state: 'available', ...pack, received };
  }

  start(): PackState {
    const choice = this.#choice;
    const { state } = this.status();
    if (!choice.ok || state === 'installed' || state === 'downloading') return this.status();
    const { model } = choice;
    // Taken off the options object and so called without a `this`. An implementation that leans on
    // `this` would break here.
    const { freeBytes, partial, extraBytes, log } = this.#options;
    this.#error = null;
    // With a model of 1000 bytes, 400 of them on the disk and 1000 extra, 1600 must be free;
    // exactly 1600 is enough.
    if (freeBytes() < model.bytes - partial(model) + extraBytes(model)) {
      this.#error = 'space';
      return this.#tell();
    }
    // Must stand before #install and #tell are called: status then says 'downloading', and a
    // second start returns early instead of fetching twice.
    this.#running = { stop: new AbortController(), received: partial(model), retrying: false, toldAt: 0 };
    log('install-start', { model: model.id });
    void this.#install(choice, this.#running);
    return this.#tell();
  }

  cancel(): PackState {
    // Only asks the download to stop. The state stays 'downloading' until the download has
    // rejected and #install has cleared #running.
    this.#running?.stop.abort();
    return this.status();
  }

  onChange(hear: (state: PackState) => void): () => void {
    this.#listeners.add(hear);
    return () => this.#listeners.delete(hear);
  }

  async #install(
    { model, variant }: Extract<ModelChoice, { ok: true }>,
    running: RunningInstall,
  ): Promise<void> {
    const { download, onInstalled, log } = this.#options;
    let folder: string | null = null;
    try {
      folder = await download(
        model,
        running.stop.signal,
        (received) => {
          running.received = received;
          // Counts from the last telling of any kind, as #tell sets toldAt. The number itself is
          // kept each time, so status is exact even between tellings.
          if (Date.now() - running.toldAt >= TOLD_EVERY_MS) this.#tell();
        },
        (retrying) => {
          running.retrying = retrying;
          this.#tell();
        },
      );
    } catch (error) {
      this.#error = error instanceof ModelDownloadError ? error.code : 'failed';
      log('install-failed', { model: model.id, error: this.#error });
    }
    // Cleared before onInstalled and #tell, so both find status reading the disk or the error and
    // no longer 'downloading'.
    this.#running = null;
    if (folder) {
      log('installed', { model: model.id });
      onInstalled?.(model, variant, folder);
    }
    // Listeners hear 'cancelled' as an error this once. It is wiped right after, so a later status
    // says 'available' with the bytes received.
    this.#tell();
    // Who has stopped it knows that.
    if (this.#error === 'cancelled') this.#error = null;
  }

  #tell(): PackState {
    if (this.#running) this.#running.toldAt = Date.now();
    const state = this.status();
    for (const hear of this.#listeners) hear(state);
    return state;
  }
}
