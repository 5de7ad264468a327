// The people in one's photos, where the computer's own program knows them.
declare global {
  interface Window {
    lxTiravelPeople?: object;
  }
}

/** Null where nobody looks for them. */
export function peopleBridge(): object | null {
  return (typeof window !== 'undefined' && window.lxTiravelPeople) || null;
}
