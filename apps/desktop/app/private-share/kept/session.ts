// Ties the kept memory to the person who is signed in. While an account is in use its memory is at hand; once it isn't,
// the memory lies sealed, and nowhere else. What can't be sealed is dropped rather than left in the clear.
import { errCode } from '#shared/crypto/err-code.ts';
import type { AgentConfig, ConfigStore } from './agent-config.ts';
import { cleanDemotions, cleanMemory } from './clean-memory.ts';
import { cleanJustMe } from './just-me.ts';
import type { KeptLog, KeptVault } from './vault.ts';

export interface LearningEngine {
  openAccount?(): unknown;
  closeAccount?(): unknown;
}

export interface SearchLearning {
  openAccount?(accountId: string): unknown;
  bindOwner?(accountId: string): unknown;
  closeAccount?(): unknown;
}

export interface KeptSessionOptions {
  config: () => ConfigStore;
  vault: KeptVault;
  learning: () => LearningEngine | null | undefined;
  searchLearn: () => SearchLearning | null | undefined;
  log: KeptLog;
  now?: () => number;
}

interface Account {
  accountId: string;
  isUnavailable: boolean;
  /** All that lay sealed is at hand. Only then does an empty memory mean that it was forgotten. */
  isRestored: boolean;
}

/** The part of the vault in which the memory lies. */
const MEMORY = 'memory';

export class KeptSession {
  readonly #options: KeptSessionOptions;
  #current: Account | null = null;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(options: KeptSessionOptions) {
    this.#options = options;
  }

  async start(isSignedIn: boolean): Promise<void> {
    const { userId } = this.#config.get();
    if (isSignedIn && userId) {
      await this.open(userId).catch((error) => this.#log.warn('not opened', errCode(error)));
      await this.upkeep();
      return;
    }
    await this.#inTurn(async () => {
      if (userId) {
        await this.#options.vault.adoptLegacy(userId);
        await this.sealMemory(userId, true);
      } else if (!isSignedIn) {
        await this.#options.vault.discardLegacy();
      }
      await this.upkeepNow();
    });
  }

  open(accountId: string): Promise<void> {
    return this.#inTurn(() => this.openNow(accountId));
  }

  close(): Promise<void> {
    return this.#inTurn(() => this.closeNow());
  }

  upkeep(): Promise<void> {
    return this.#inTurn(() => this.upkeepNow());
  }

  /** What somebody forgets on purpose, also while it is in use: the next start finds an empty memory, and keeps what comes. */
  erase(accountId: string): Promise<boolean> {
    return this.#inTurn(async () => {
      if (this.#current?.accountId === accountId) await this.closeNow();
      return this.eraseNow(accountId);
    });
  }

  async openNow(accountId: string): Promise<void> {
    if (this.#current?.accountId === accountId) return;
    await this.closeNow();
    const isDue = this.#config.get().keptEraseDue?.includes(accountId);
    const state =
      isDue && !(await this.eraseNow(accountId)) ? 'unavailable' : await this.#options.vault.open(accountId);
    const account = { accountId, isUnavailable: state !== 'open', isRestored: false };
    this.#current = account;
    const searchLearn = this.#options.searchLearn();
    if (state === 'open') {
      await this.#step('memory restore', async () => {
        await this.restoreMemory(accountId);
        account.isRestored = true;
      });
    }
    await this.#step('learning open', () => this.#options.learning()?.openAccount?.());
    await this.#step('search open', () =>
      searchLearn?.openAccount ? searchLearn.openAccount(accountId) : searchLearn?.bindOwner?.(accountId),
    );
    this.#log.info('open', state);
  }

  async closeNow(): Promise<void> {
    if (!this.#current) return;
    const { accountId, isUnavailable } = this.#current;
    await this.#dropForgotten(this.#current);
    await this.#step('learning close', () => this.#options.learning()?.closeAccount?.());
    await this.#step('search close', () => this.#options.searchLearn()?.closeAccount?.());
    await this.sealMemory(accountId, !isUnavailable);
    await this.#step('vault close', () => this.#options.vault.close());
    this.#current = null;
  }

  /** Whether the erase is finished; otherwise it stays due. */
  async eraseNow(accountId: string): Promise<boolean> {
    const isDone = await this.#options.vault.erase(accountId).catch((error) => {
      this.#log.warn('erase failed', errCode(error));
      return false;
    });
    const { keptEraseDue = [] } = this.#config.get();
    if (isDone === keptEraseDue.includes(accountId)) {
      await this.#config.update(({ keptEraseDue: due = [] }) => ({
        keptEraseDue: isDone ? due.filter((id) => id !== accountId) : [...due, accountId],
      }));
    }
    if (!isDone) this.#log.warn('erase did not finish; it is retried');
    return isDone;
  }

  /** Erases what is due, finishes a sign-out that was cut short, and lets go of what nobody has used for long. */
  async upkeepNow(): Promise<void> {
    const { keptEraseDue = [], keptSignOut } = this.#config.get();
    if (keptSignOut) {
      const { userId, erase } = keptSignOut;
      if (userId && this.#current?.accountId === userId) await this.closeNow();
      if (userId && erase) await this.eraseNow(userId);
      await this.#config.update(() => ({ keptSignOut: null }));
    }
    for (const accountId of keptEraseDue) {
      if (accountId !== this.#current?.accountId) await this.eraseNow(accountId);
    }
    await this.#step('sweep', () => this.#options.vault.sweep());
  }

  async sealMemory(accountId: string, canKeep: boolean): Promise<void> {
    const config = this.#config.get();
    const counting = countingMemory(config, accountId);
    const { sentMemory, demotions, verdicts } = counting;
    const held = [sentMemory, demotions, verdicts, config.sentMemory, config.justMe.verdicts];
    if (held.every((list) => !list.length)) return;
    const isSealed = canKeep && (await this.#options.vault.put(accountId, MEMORY, counting));
    if (!isSealed) {
      this.#log.warn('memory could not be sealed; it goes rather than stay in the clear', sentMemory.length);
    }
    await this.#config.update(({ justMe }) => ({
      sentMemory: [],
      sentMemoryOwner: null,
      demotions: [],
      justMe: { ...justMe, verdicts: [], verdictsOwner: null },
    }));
  }

  /** For a page that may be ended at any moment: the memory stays at hand, and lies sealed as well. */
  sealCopy(): Promise<void> {
    return this.#inTurn(async () => {
      if (!this.#current || this.#current.isUnavailable) return;
      const counting = countingMemory(this.#config.get(), this.#current.accountId);
      if (isEmpty(counting)) return this.#dropForgotten(this.#current);
      await this.#options.vault.put(this.#current.accountId, MEMORY, counting);
    });
  }

  /** The sealed copy of a memory in which nothing is left. */
  async #dropForgotten({ accountId, isRestored }: Account): Promise<void> {
    if (!isRestored || !isEmpty(countingMemory(this.#config.get(), accountId))) return;
    await this.#step('forgetting', () => this.#options.vault.store(MEMORY).release());
  }

  async restoreMemory(accountId: string): Promise<void> {
    const part = await this.#options.vault.read(MEMORY);
    if (!part || typeof part !== 'object') return;
    const sealed = part as Record<string, unknown>;
    const { verdicts } = cleanJustMe({ verdicts: sealed.verdicts });
    const sentMemory = cleanMemory(sealed.sentMemory);
    await this.#config.update((config) => ({
      ...(config.sentMemory.length
        ? {}
        : { sentMemory, sentMemoryOwner: sentMemory.length ? accountId : null }),
      ...(config.demotions.length
        ? {}
        : { demotions: cleanDemotions(sealed.demotions, (this.#options.now ?? Date.now)()) }),
      ...(config.justMe.verdicts.length || !verdicts.length
        ? {}
        : { justMe: { ...config.justMe, verdicts, verdictsOwner: accountId } }),
    }));
    await this.#options.vault
      .store(MEMORY)
      .release()
      .catch((error) => this.#log.warn('old seal not removed', errCode(error)));
  }

  get #config(): ConfigStore {
    return this.#options.config();
  }

  get #log(): KeptLog {
    return this.#options.log;
  }

  /** One step that fails doesn't keep the others from running. */
  async #step(name: string, work: () => unknown): Promise<void> {
    try {
      await work();
    } catch (error) {
      this.#log.warn('step failed', name, errCode(error));
    }
  }

  #inTurn<T>(work: () => Promise<T>): Promise<T> {
    const result = this.#queue.then(work);
    this.#queue = result.catch(() => {});
    return result;
  }
}

function isEmpty(counting: ReturnType<typeof countingMemory>): boolean {
  return Object.values(counting).every((list) => !list.length);
}

/** What belongs to nobody else. */
function countingMemory({ sentMemory, sentMemoryOwner, demotions, justMe }: AgentConfig, accountId: string) {
  const isOwn = (owner: string | null) => owner === null || owner === accountId;
  return {
    sentMemory: isOwn(sentMemoryOwner) ? sentMemory : [],
    demotions,
    verdicts: isOwn(justMe.verdictsOwner) ? justMe.verdicts : [],
  };
}
