// What must still happen after the app has been closed in the middle: accounts to erase, and a sign-out to finish. Only
// that lies on the device; everything else a page knows of itself lasts as long as the page.
import { errCode } from '#shared/crypto/err-code.ts';
import { objectIn } from '#shared/values/given.ts';
import { type AgentConfig, type ConfigStore, defaultConfig } from './agent-config.ts';
import { JOURNAL } from './names.ts';
import type { KeptBlobStore } from './stores.ts';
import type { KeptLog } from './vault.ts';

export class KeptJournal implements ConfigStore {
  readonly #blobs: KeptBlobStore;
  readonly #log: KeptLog;
  #config = defaultConfig('', '');
  #isLoaded = false;

  constructor(blobs: KeptBlobStore, log: KeptLog) {
    this.#blobs = blobs;
    this.#log = log;
  }

  async load(): Promise<void> {
    try {
      const bytes = await this.#blobs.read(JOURNAL);
      this.#isLoaded = true;
      if (!bytes) return;
      const { due, out } = objectIn(JSON.parse(new TextDecoder().decode(bytes)));
      const { a, e } = objectIn(out);
      this.#config.keptEraseDue = Array.isArray(due) ? due.filter((id) => typeof id === 'string') : [];
      this.#config.keptSignOut =
        out && typeof out === 'object' ? { userId: typeof a === 'string' ? a : null, erase: e === true } : null;
    } catch (error) {
      this.#log.warn('journal unreadable', errCode(error));
    }
  }

  get(): AgentConfig {
    return this.#config;
  }

  async update(change: (config: AgentConfig) => Partial<AgentConfig>): Promise<AgentConfig> {
    if (!this.#isLoaded) await this.#loadLate();
    this.#config = { ...this.#config, ...change(this.#config) };
    if (this.#isLoaded) await this.#write();
    else this.#log.warn('journal unreadable; kept in memory, not written over');
    return this.#config;
  }

  /** What came up before the file could be read joins what the file says. */
  async #loadLate(): Promise<void> {
    const { keptEraseDue: due = [], keptSignOut: out = null } = this.#config;
    await this.load();
    if (!this.#isLoaded) return;
    this.#config.keptEraseDue = [...new Set([...(this.#config.keptEraseDue ?? []), ...due])];
    this.#config.keptSignOut ??= out;
  }

  async #write(): Promise<void> {
    const { keptEraseDue: due = [], keptSignOut: out } = this.#config;
    try {
      if (!due.length && !out) return await this.#blobs.remove(JOURNAL);
      const text = JSON.stringify({ due, out: out ? { a: out.userId, e: out.erase } : null });
      await this.#blobs.write(JOURNAL, new TextEncoder().encode(text));
    } catch (error) {
      this.#log.warn('journal not written', errCode(error));
    }
  }
}
