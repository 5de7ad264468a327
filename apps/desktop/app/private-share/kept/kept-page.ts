// The kept memory of a page inside the phone's program. Such a page can be ended at any moment, so the memory that it
// holds is sealed again and again.
import { createLogger } from '../../core/log/logger.ts';
import { KeptJournal } from './journal.ts';
import { keptPageAccount } from './page-account.ts';
import { KeptSession, type LearningEngine, type SearchLearning } from './session.ts';
import { type ShellBridge, shellKeptBlobs, shellKeptKeys, shellLegacy } from './shell-stores.ts';
import { type KeptPort, KeptVault } from './vault.ts';

export interface KeptEngines {
  learning?: LearningEngine;
  searchLearn?: SearchLearning;
}

export interface KeptPage {
  /** With the person who is signed in, or null. */
  boot(userId: string | null): Promise<void>;
  upkeep(): Promise<void>;
  /** Whether it is all gone; otherwise it stays due. */
  erase(accountId: string): Promise<boolean>;
  /** Where an engine keeps one part. */
  store(part: string): KeptPort;
  /** What the memory is read from and written to while an account is in use. */
  config: KeptJournal;
}

export function phoneKeptPage(bridge: ShellBridge, engines: () => KeptEngines): KeptPage {
  const log = createLogger('kept');
  const blobs = shellKeptBlobs(bridge);
  const vault = new KeptVault({ blobs, legacy: [shellLegacy(bridge)], log }, shellKeptKeys(bridge));
  const config = new KeptJournal(blobs, log);
  const session = new KeptSession({
    config: () => config,
    vault,
    learning: () => engines().learning,
    searchLearn: () => engines().searchLearn,
    log,
  });
  let isListening = false;

  function sealWhenHidden(): void {
    if (isListening) return;
    isListening = true;
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') void session.sealCopy();
    });
  }

  return {
    config,
    store: (part) => vault.store(part),
    async boot(userId) {
      await config.load();
      await config.update(() => ({ userId: userId && keptPageAccount(userId) }));
      await session.start(userId !== null);
      await session.sealCopy();
      sealWhenHidden();
    },
    erase: (accountId) => session.erase(accountId),
    async upkeep() {
      await session.upkeep();
      await session.sealCopy();
    },
  };
}
