// Two switches of the service: whether decks are edited on their stage, and documents in their tabs. Both are on unless
// it says otherwise; until it has answered, its last answer holds.
import { deviceStorage } from '../../core/host/device-storage.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { clientFlags } from '../../core/service/platform-flags.ts';

export interface PlatformSwitches {
  deckShell: boolean;
  docShell: boolean;
}

export const DECK_SHELL_SEED_KEY = 'lx_deck_shell';
export const DOC_SHELL_SEED_KEY = 'lx_doc_shell';

export function platformSwitches(): PlatformSwitches {
  return answered ?? { deckShell: seed(DECK_SHELL_SEED_KEY), docShell: seed(DOC_SHELL_SEED_KEY) };
}

/** Never fails. An answer that comes after the signal is ignored. */
export async function loadPlatformSwitches(signal: AbortSignal): Promise<void> {
  // On this computer there is no service to ask.
  if (isLocalContext()) return;
  try {
    const flags = await clientFlags();
    if (signal.aborted) return;
    const switches = { deckShell: flags?.deckShell !== false, docShell: flags?.docShell !== false };
    answered = switches;
    keep(switches);
  } catch {
    if (!signal.aborted) answered = { deckShell: true, docShell: true };
  }
}

let answered: PlatformSwitches | null = null;

function seed(key: string): boolean {
  return deviceStorage()?.getItem(key) !== '0';
}

function keep({ deckShell, docShell }: PlatformSwitches): void {
  try {
    deviceStorage()?.setItem(DECK_SHELL_SEED_KEY, deckShell ? '1' : '0');
    deviceStorage()?.setItem(DOC_SHELL_SEED_KEY, docShell ? '1' : '0');
  } catch {
    // The next start asks again.
  }
}
