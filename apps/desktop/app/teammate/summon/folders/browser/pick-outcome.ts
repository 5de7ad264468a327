// How the picking of a folder went. Browsers don't say when they have refused a folder: whoever gave up after a while may
// have met that.
import { useCallback, useState } from 'react';
import { createLogger } from '../../../../core/log/logger.ts';

export type PickOutcome =
  | { is: 'shared' }
  /** `ms`: how long the picker was open. */
  | { is: 'cancelled'; ms: number }
  | { is: 'failed'; code: string | null; name: string | null };

export type PickHelp = 'blocked' | 'maybe';

export interface HelpedPick<Folder> {
  /** Null also when it failed and `help` says how to go on. */
  pick(): Promise<Folder | null>;
  help: PickHelp | null;
  clear(): void;
}

/** In less time nobody has looked for a folder, been refused, and given up. */
const TRIED_MS = 6000;
const REFUSALS: ReadonlySet<string | null> = new Set([
  'BLOCKED_FOLDER',
  'BLOCKED_ROOT',
  'SecurityError',
  'NotAllowedError',
]);
const log = createLogger('teammate');

export function outcomeOf(result: unknown, error: unknown, ms: number): PickOutcome {
  if (error) {
    const { code, name } = Object(error) as { code?: unknown; name?: unknown };
    if (name === 'AbortError') return { is: 'cancelled', ms };
    return { is: 'failed', code: textOrNull(code), name: textOrNull(name) };
  }
  return result ? { is: 'shared' } : { is: 'cancelled', ms };
}

export function pickHelp(outcome: PickOutcome): PickHelp | null {
  if (outcome.is === 'cancelled') return outcome.ms >= TRIED_MS ? 'maybe' : null;
  if (outcome.is === 'shared') return null;
  return REFUSALS.has(outcome.code) || REFUSALS.has(outcome.name) ? 'blocked' : null;
}

export function usePickWithHelp<Folder>(act: () => Promise<Folder | null>): HelpedPick<Folder> {
  const [help, setHelp] = useState<PickHelp | null>(null);
  const clear = useCallback(() => setHelp(null), []);
  async function pick(): Promise<Folder | null> {
    clear();
    const began = performance.now();
    const show = (result: unknown, error?: unknown): PickHelp | null => {
      const why = pickHelp(outcomeOf(result, error, performance.now() - began));
      setHelp(why);
      return why;
    };
    try {
      const folder = await act();
      const why = show(folder);
      if (why) log.info('[folder-pick] help shown', { why });
      return folder;
    } catch (error) {
      const why = show(null, error);
      const { code, name } = Object(error) as { code?: unknown; name?: unknown };
      log.warn('[folder-pick] failed', { code: code ?? name, help: why });
      if (!why) throw error;
      return null;
    }
  }
  return { pick, help, clear };
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}
