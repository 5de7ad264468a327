// How the person likes to write in documents, kept on this device.
import { DEFAULT_TYPING_PREFS, type DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { createLogger } from '../../core/log/logger.ts';
import { createStore, useStore } from '../../core/store.ts';

export const TYPING_PREFS_KEY = 'lx_doc_typing_prefs';

/** Spell checking sends text to the AI: what is stored of it counts only when the person chose it. */
export function docTypingPrefs(): DocTypingPrefs {
  const known = chosen.get();
  if (known) return known;
  const held = readPrefs();
  chosen.set(held);
  return held;
}

export function setDocTypingPrefs(change: Partial<DocTypingPrefs>): void {
  // Another window may have changed the others since.
  const held = { ...(isStored() ? readPrefs() : docTypingPrefs()), ...change };
  chosen.set(held);
  const isChosen = 'spellcheck' in change || readStored().spellcheckChosen;
  try {
    deviceStorage()?.setItem(
      TYPING_PREFS_KEY,
      JSON.stringify(isChosen ? { ...held, spellcheckChosen: true } : held),
    );
  } catch {
    log.warn('save failed');
  }
}

/** Takes over what is chosen in other windows, and tells of it, until the function that it answers is called. */
export function followTypingPrefs(onChange: () => void): () => void {
  const follow = ({ key }: StorageEvent): void => {
    if (key !== TYPING_PREFS_KEY) return;
    chosen.set(readPrefs());
    onChange();
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}

/** For screens that show one of them. */
export function useDocTypingPref(name: keyof DocTypingPrefs): boolean {
  return useStore(chosen, () => docTypingPrefs()[name]);
}

const log = createLogger('typing-prefs');
const chosen = createStore<DocTypingPrefs | null>(null);

function readPrefs(): DocTypingPrefs {
  const stored = readStored();
  const held = { ...DEFAULT_TYPING_PREFS };
  for (const name of Object.keys(held) as (keyof DocTypingPrefs)[]) {
    const value = stored[name];
    if (typeof value === 'boolean' && (name !== 'spellcheck' || stored.spellcheckChosen)) held[name] = value;
  }
  return held;
}

function isStored(): boolean {
  return Object.keys(readStored()).length > 0;
}

function readStored(): Record<string, unknown> {
  try {
    return JSON.parse(deviceStorage()?.getItem(TYPING_PREFS_KEY) ?? '{}') ?? {};
  } catch {
    log.warn('read failed');
    return {};
  }
}
