// Lets a screen that replaces its own placeholder skip an entrance that the placeholder has already played.

import { useEffect, useState } from 'react';

/** How many holders of each key are on the page. */
const holders = new Map<string, number>();

/** True when another holder of the key was there when this one was first drawn. */
export function useHandOff(key: string): boolean {
  const [still] = useState(() => (holders.get(key) ?? 0) > 0);
  useEffect(() => {
    holders.set(key, (holders.get(key) ?? 0) + 1);
    return () => {
      holders.set(key, Math.max(0, (holders.get(key) ?? 0) - 1));
    };
  }, [key]);
  return still;
}
