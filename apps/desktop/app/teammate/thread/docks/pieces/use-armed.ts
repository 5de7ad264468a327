// A press that was meant for what stood there a moment ago sends nothing.
import { useEffect, useRef, useState } from 'react';

/** Nobody reads a name and presses in less. */
const GUARD_MS = 400;

/**
 * False for a moment after `shown` has come or changed by itself: a dock may have taken the place of another one. What the
 * person has just chosen is meant.
 */
export function useArmed(shown: string, isOwnChoice: boolean): boolean {
  const [armed, setArmed] = useState<string | null>(null);
  const [last, setLast] = useState(shown);
  // What went and came back is new, too.
  if (last !== shown) {
    setLast(shown);
    setArmed(null);
  }
  const isOwn = useRef(isOwnChoice);
  isOwn.current = isOwnChoice;
  useEffect(() => {
    if (isOwn.current) return setArmed(shown);
    const timer = setTimeout(() => setArmed(shown), GUARD_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return isOwnChoice || armed === shown;
}
