// Notes that a suggestion was seen: the next one waits for its day.
import { useEffect } from 'react';
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { RULE_NUDGES_KEY } from '../../../core/session/kept-of-person.ts';
import type { RuleSuggestion } from '../client/types.ts';
import { markShown, readNudgePrefs } from '../words/pacing.ts';

export function useMarkShown(nudge: RuleSuggestion | null, digest: readonly RuleSuggestion[]): void {
  const shown = [nudge?.id, ...digest.map(({ id }) => id)].join(',');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ids say which ones they are.
  useEffect(() => {
    const next = markShown(readNudgePrefs(), { nudge, digest }, Date.now());
    if (!next) return;
    try {
      deviceStorage()?.setItem(RULE_NUDGES_KEY, JSON.stringify(next));
    } catch {
      // It may be suggested again sooner.
    }
  }, [shown]);
}
