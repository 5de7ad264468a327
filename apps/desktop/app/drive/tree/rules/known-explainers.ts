// Which files of a workspace are explainer videos of the person's own: their menus have more to offer.
import { useEffect, useMemo, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { statusOf } from '../../../core/service/network-error.ts';

export interface KnownExplainers {
  isExplainer(path: string): boolean;
  titleOf(path: string): string | null;
  refresh(): void;
}

const NONE: ReadonlyMap<string, string> = new Map();
const log = createLogger('explainer-menu');

/** `extra` counts as one before the service lists it. A list that can't be read leaves the last one standing. */
export function useKnownExplainers(
  workspace: string | undefined,
  enabled: boolean,
  extra?: string,
): KnownExplainers {
  const [titles, setTitles] = useState(NONE);
  const [readings, setReadings] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each refresh reads the list again.
  useEffect(() => {
    if (!enabled || !workspace) return setTitles(NONE);
    let isWanted = true;
    ask('GET /motion/explainers', {}, { query: { mine: 1, workspace }, noRetry: true }).then(
      (answer) => {
        const listed = answer?.explainers ?? [];
        if (isWanted) setTitles(new Map(listed.map(({ filePath, title }) => [filePath, String(title ?? '')])));
      },
      (error) => log.warn('[explainer-menu] list failed', statusOf(error)),
    );
    return () => {
      isWanted = false;
    };
  }, [workspace, enabled, readings]);
  return useMemo(
    () => ({
      isExplainer: (path) => titles.has(path) || (Boolean(extra) && path === extra),
      titleOf: (path) => titles.get(path) || null,
      refresh: () => setReadings((count) => count + 1),
    }),
    [titles, extra],
  );
}
