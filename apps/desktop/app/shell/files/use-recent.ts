// The pages that the person opened last, for the screens that list them.
import { useEffect, useState } from 'react';
import { RECENCY_EVENT, readLastOpened, recentlyOpened } from '../../drive/places/last-opened.ts';

/** Most recent first. */
export function useRecent(): readonly string[] {
  const [paths, setPaths] = useState(() => recentlyOpened(readLastOpened()));
  useEffect(() => {
    const follow = (): void => setPaths(recentlyOpened(readLastOpened()));
    window.addEventListener(RECENCY_EVENT, follow);
    return () => window.removeEventListener(RECENCY_EVENT, follow);
  }, []);
  return paths;
}
