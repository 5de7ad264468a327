// One text of the browser's storage, for what is only worth keeping where it can be kept.

export interface QuietStorage {
  get(): string | null;
  set(text: string): void;
  clear(): void;
}

/** None of them fails: what can't be read is null, and what can't be stored is forgotten. */
export function quietStorage(key: string): QuietStorage {
  const quietly = <T>(work: () => T): T | null => {
    try {
      return work();
    } catch {
      return null;
    }
  };
  return {
    get: () => quietly(() => localStorage.getItem(key)),
    set: (text) => void quietly(() => localStorage.setItem(key, text)),
    clear: () => void quietly(() => localStorage.removeItem(key)),
  };
}
