// How long something has been going on, in seconds. A stopped clock stays where it was.
import { useEffect, useState } from 'react';

export function useElapsed(since: number | null, isRunning: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isRunning) return;
    setNow(Date.now());
    const clock = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(clock);
  }, [isRunning]);
  return since === null ? 0 : Math.max(0, (now - since) / 1000);
}
