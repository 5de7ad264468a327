// What analytics keeps in the browser between pages. Storage that can't be used is empty storage.

/** The runtime-error beacon reads it too. */
export const ANON_ID_KEY = 'veskarune_anon_id';

export const VISIT_KEYS = {
  id: 'lx_visit_id',
  startedAt: 'lx_visit_started',
  activeAt: 'lx_visit_active',
  context: 'lx_visit_context',
  signedUpAt: 'lx_signed_up',
  /** The start of this visit, until the service has it. */
  pendingStart: 'lx_visit_start',
} as const;

/** These outlast a sign-out, and belong to the anonymous visitor that they begin with. */
export const VISIT_COUNT_KEY = 'lx_visit_count';
export const FEATURES_SEEN_KEY = 'lx_features_seen';

export function stored(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {
    // It is known for this page only.
  }
}

export function forget(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {
    // As above.
  }
}
