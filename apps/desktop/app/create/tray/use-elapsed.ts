// A clock beside something that takes its time.
import { useEffect, useState } from 'react';

/** The whole seconds since a time in ISO 8601; undefined without one. */
export function useElapsed(startedAt: string | null | undefined): number | undefined {
  const start = startedAt ? Date.parse(startedAt) : Number.NaN;
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (Number.isNaN(start)) return;
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, [start]);
  return Number.isNaN(start) ? undefined : Math.max(0, Math.floor((now - start) / 1000));
}
