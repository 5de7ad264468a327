// What the person wants to be told of. A change shows at once, and is taken back when it fails.
import { useCallback, useMemo, useState } from 'react';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ask } from '../../../core/service/ask.ts';
import { failure } from '../teams/failure.ts';
import type { StandaloneState } from './step-context.ts';

/**
 * Keeps what the service has confirmed apart from the patches still being sent, and shows the
 * patches laid over it. A failed change therefore needs no undo: once its patch is dropped, the
 * confirmed value shows again. `alerts` is absent until a first read has succeeded, and a failed
 * read is only logged.
 */
export function useAlerts(): Pick<StandaloneState, 'alerts' | 'loadAlerts' | 'patchAlerts'> {
  const [saved, setSaved] = useState<TeammateAlerts>();
  const [onTheirWay, setOnTheirWay] = useState<readonly Partial<TeammateAlerts>[]>([]);
  const loadAlerts = useCallback(async () => {
    try {
      setSaved(await ask('GET /teammate/alerts', {}));
    } catch (error) {
      log.warn('[teammate-settings] alerts not read', { status: failure(error).status });
    }
  }, []);
  const patchAlerts = useCallback(async (patch: Partial<TeammateAlerts>): Promise<void> => {
    // Later patches win where they overlap: if one sets a field to false and the next to true,
    // true is shown while both are on their way.
    setOnTheirWay((others) => [...others, patch]);
    try {
      await ask('PATCH /teammate/alerts', {}, { body: patch });
      // Comes before the patch is dropped below, or the old value would show again. Where nothing
      // was read yet, there is nothing to merge into and it stays undefined.
      setSaved((now) => now && { ...now, ...patch });
    } finally {
      // Compares by identity, so an equal patch sent twice is dropped one at a time. There is no
      // catch, so the caller gets the error.
      setOnTheirWay((all) => all.filter((one) => one !== patch));
    }
  }, []);
  return useMemo(
    () => ({
      ...(saved && { alerts: Object.assign({}, saved, ...onTheirWay) as TeammateAlerts }),
      loadAlerts,
      patchAlerts,
    }),
    [saved, onTheirWay, loadAlerts, patchAlerts],
  );
}

const log = createLogger('teammate');
