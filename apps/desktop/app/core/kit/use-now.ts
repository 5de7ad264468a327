// The time, so that ages and waits stay true for as long as they are on the screen.
import { useEffect, useState } from 'react';

/** While nothing runs, it stands still. */
export function useNow(everyMs = 1000, isRunning = true): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => setNow(Date.now()), everyMs);
    return () => clearInterval(timer);
  }, [everyMs, isRunning]);
  return now;
}
