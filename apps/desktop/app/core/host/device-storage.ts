// The storage of this device, which a page may be refused.

/** The local storage, or null where the page has none. Writing to it may still fail when it is full. */
export function deviceStorage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}
