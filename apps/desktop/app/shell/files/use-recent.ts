// The pages that the person opened last, in whichever window, for the screens that list them.
import { useEffect, useState } from 'react';
import {
  LAST_OPENED_KEY,
  RECENCY_EVENT,
  readLastOpened,
  recentlyOpened,
} from '../../drive/places/last-opened.ts';

/** Most recent first. */
export function useRecent(): readonly string[] {
  const [paths, setPaths] = useState(() => recentlyOpened(readLastOpened()));
  useEffect(() => {
    const follow = (): void => setPaths(recentlyOpened(readLastOpened()));
    const followOthers = ({ key }: StorageEvent): void => {
      if (key === LAST_OPENED_KEY) follow();
    };
    window.addEventListener(RECENCY_EVENT, follow);
    window.addEventListener('storage', followOthers);
    return () => {
      window.removeEventListener(RECENCY_EVENT, follow);
      window.removeEventListener('storage', followOthers);
    };
  }, []);
  return paths;
}
