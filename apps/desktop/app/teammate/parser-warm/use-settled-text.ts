import { useDeferredValue, useEffect, useState } from 'react';

/** A text that is being typed, once typing has paused; at once when it is emptied. */
export function useSettledText(text: string, wait = 150): string {
  const latest = useDeferredValue(text);
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    if (latest.trim() === '') {
      setSettled(latest);
      return;
    }
    const timer = setTimeout(() => setSettled(latest), wait);
    return () => clearTimeout(timer);
  }, [latest, wait]);
  return settled;
}
