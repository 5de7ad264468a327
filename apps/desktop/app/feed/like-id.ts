// By this id the service tells this browser from others when somebody without an account likes a page.

export const LIKE_ANON_KEY = 'lx_like_id';
const LIKE_ID = /^[A-Za-z\d-]{8,64}$/;

/** Without storage it is another one each time. */
export function getLikeAnonId(): string {
  try {
    const kept = localStorage.getItem(LIKE_ANON_KEY);
    if (kept && LIKE_ID.test(kept)) return kept;
    const made = newId();
    localStorage.setItem(LIKE_ANON_KEY, made);
    return made;
  } catch {
    return newId();
  }
}

function newId(): string {
  // Pages that aren't served securely have none.
  if (typeof crypto?.randomUUID === 'function') return crypto.randomUUID();
  const chance = Math.random().toString(36).slice(2, 12);
  return `anon-${Date.now().toString(36)}-${chance}`;
}
