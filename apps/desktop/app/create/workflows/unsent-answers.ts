// What a person has typed for a step and not sent yet. It lasts as long as the tab.
import { useState } from 'react';

const PREFIX = 'lx_workflow_answer:';

/** `key` names the run and the step; without one nothing is kept. */
export function useUnsentAnswer<T>(key: string | undefined, first: T): [T, (next: T) => void] {
  const [value, setValue] = useState<T>(() => kept(key) ?? first);
  return [
    value,
    (next) => {
      setValue(next);
      if (!key) return;
      try {
        sessionStorage.setItem(PREFIX + key, JSON.stringify(next));
      } catch {
        // The field still has it.
      }
    },
  ];
}

export function forgetAnswer(key: string): void {
  try {
    sessionStorage.removeItem(PREFIX + key);
  } catch {
    // Nothing was kept.
  }
}

function kept<T>(key: string | undefined): T | null {
  try {
    return key ? JSON.parse(sessionStorage.getItem(PREFIX + key) ?? 'null') : null;
  } catch {
    return null;
  }
}
