// What this device, or this tab, keeps for the page. Storage that it is refused is empty storage.
import { textsIn } from '#shared/values/given.ts';

/** The local storage, or null where the page has none. Writing to it may still fail when it is full. */
export function deviceStorage(): Storage | null {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}

/** The same for as long as the tab is open. */
export function tabStorage(): Storage | null {
  try {
    return globalThis.sessionStorage ?? null;
  } catch {
    return null;
  }
}

export function stored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

/** A list of texts that is kept as JSON. */
export function storedTexts(key: string): string[] {
  try {
    return textsIn(JSON.parse(stored(key) ?? '[]'));
  } catch {
    return [];
  }
}

export function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // It is known for this page only.
  }
}

export function forget(...keys: string[]): void {
  for (const key of keys) {
    try {
      localStorage.removeItem(key);
    } catch {
      // Nothing is kept there.
    }
  }
}
