// All windows of a browser share one sign-in, and hear of each other who is there.

/** Whose caches are on this device. It stays when a session has merely ended: the same person will probably come back. */
export const LAST_PERSON_KEY = 'lx_last_person';

/** Hears that the person has signed out in another window, or somebody else has signed in there. Gives the function that stops it. */
export function onPersonGone(hear: () => void): () => void {
  const follow = ({ key, oldValue, newValue }: StorageEvent): void => {
    // Without an old one, the same person has opened the app for the first time.
    if (key === LAST_PERSON_KEY && oldValue !== null && oldValue !== newValue) hear();
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}
