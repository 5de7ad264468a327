// Fetches the questions that follow a request while the person still types it.
import { useEffect } from 'react';

const AFTER_MS = 120;

export function useWarmIntake(enabled = true): void {
  useEffect(() => {
    if (!enabled) return;
    const timer = setTimeout(() => {
      import('../../generation/intake/intake-overlay.tsx').catch(() => {});
    }, AFTER_MS);
    return () => clearTimeout(timer);
  }, [enabled]);
}
