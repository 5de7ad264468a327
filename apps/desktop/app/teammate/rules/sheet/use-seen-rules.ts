// A rule that is stopped while a list of rules is open stays in it, with its undo.
import { useState } from 'react';
import type { StandingRule } from '../client/types.ts';

/** Those that are on, or were since the list was opened, and the one for which it was. */
export function useSeenRules(rules: readonly StandingRule[], focus: string | null = null): StandingRule[] {
  const [seen, setSeen] = useState<readonly string[]>([]);
  const fresh = rules.filter(({ id, on }) => on && !seen.includes(id)).map(({ id }) => id);
  if (fresh.length > 0) setSeen([...seen, ...fresh]);
  return rules.filter(({ id, on }) => on || id === focus || seen.includes(id));
}
