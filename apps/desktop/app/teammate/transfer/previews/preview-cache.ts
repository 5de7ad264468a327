// Drawn previews, by file. The cache owns their object addresses: one that leaves it is released.

export interface PreviewCache<Entry extends { url?: string }> {
  get(id: string): Entry | undefined;
  set(id: string, entry: Entry): void;
  /** Those that are being drawn. */
  readonly pending: Map<string, Promise<Entry | null>>;
  dispose(): void;
  readonly size: number;
}

export function createPreviewCache<Entry extends { url?: string }>(
  max = 16,
  revoke: (url: string) => void = releaseAddress,
): PreviewCache<Entry> {
  /** The one that was used last comes last. */
  const entries = new Map<string, Entry>();
  const pending = new Map<string, Promise<Entry | null>>();
  let isDisposed = false;

  const release = (entry: Entry | undefined) => {
    if (entry?.url) revoke(entry.url);
  };

  return {
    pending,
    get(id) {
      const entry = entries.get(id);
      if (!entry) return undefined;
      entries.delete(id);
      entries.set(id, entry);
      return entry;
    },
    set(id, entry) {
      if (isDisposed) return release(entry);
      const before = entries.get(id);
      if (before?.url !== entry.url) release(before);
      entries.delete(id);
      entries.set(id, entry);
      for (const [oldest, old] of entries) {
        if (entries.size <= max) break;
        entries.delete(oldest);
        release(old);
      }
    },
    dispose() {
      isDisposed = true;
      for (const entry of entries.values()) release(entry);
      entries.clear();
      pending.clear();
    },
    get size() {
      return entries.size;
    },
  };
}

function releaseAddress(url: string): void {
  try {
    URL.revokeObjectURL(url);
  } catch {
    // The page goes away, and its addresses with it.
  }
}
