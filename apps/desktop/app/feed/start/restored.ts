// Whoever comes back to a page that they have left may find it just as it was: what waited for the page to go waits no more.
import { useEffect, useRef } from 'react';

export function useRestored(release: () => void): void {
  const latest = useRef(release);
  latest.current = release;
  useEffect(() => {
    const hear = ({ persisted }: PageTransitionEvent) => persisted && latest.current();
    window.addEventListener('pageshow', hear);
    return () => window.removeEventListener('pageshow', hear);
  }, []);
}
