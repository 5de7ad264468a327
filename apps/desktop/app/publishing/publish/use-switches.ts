// The two switches of a published site. Each takes effect at once and goes back when the service doesn't take it.
import { useState } from 'react';
import type { PublishStatus } from '#shared/service/publishing.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { SwitchRow } from '../setup/publish-setup-panel.tsx';
import { type PublishPlace, saveAnalytics, saveCommenting } from './requests.ts';

/**
 * Each row goes straight into a `Toggle` of the setup panel, which locks its input while
 * `isSaving` is true.
 */
export interface SiteSwitches {
  comments: SwitchRow;
  analytics: SwitchRow;
}

const log = createLogger('publish');

/**
 * As long as `status` is null, comments show as off and analytics as on. Each switch is built in
 * two steps: `useSwitch` holds the state and the save, and the function it returns takes the
 * handler for a failure.
 */
export function useSwitches(
  place: PublishPlace,
  status: PublishStatus | null,
  folderId: () => Promise<string | null>,
): SiteSwitches {
  const { t } = useTranslation();
  const mode = place.file === null ? 'folder' : 'file';
  const comments = useSwitch(status?.commentingEnabled ?? false, async (isOn) => {
    trackFeature('publish.commenting_toggle', { variant: isOn ? 'on' : 'off' });
    await saveCommenting(place, isOn);
  });
  const analytics = useSwitch(status?.analyticsEnabled ?? true, async (isOn) => {
    trackFeature('publish.analytics_toggle', { variant: isOn ? 'on' : 'off' });
    // Only a folder needs its id looked up. The lookup is part of the save, so a null id or a
    // rejected lookup puts the switch back and tells the person, just as a refused request does.
    const id = mode === 'folder' ? await folderId() : '';
    if (id === null) throw new Error('The folder has no id');
    await saveAnalytics(place, id, isOn);
  });
  const failed = (setting: 'commentingEnabled' | 'analyticsEnabled', error: unknown): void => {
    // This `status` is the one of the failed request and hides the publish status of the outer
    // function.
    const status = statusOf(error);
    if (status) log.warn(`failed to update ${setting}`, { status, mode });
    else log.error(`${setting} toggle network error`);
    const message =
      setting === 'commentingEnabled'
        ? t('publish.commentingSaveFailed')
        : t('publish.analyticsSaveFailed') || 'Could not update analytics setting';
    showToast(message, { kind: 'error', code: 'publish_failed' });
  };
  return {
    comments: comments((error) => failed('commentingEnabled', error)),
    analytics: analytics((error) => failed('analyticsEnabled', error)),
  };
}

/**
 * Once something is chosen, it wins over `stored`, even when a newer status comes in later.
 */
function useSwitch(stored: boolean, save: (isOn: boolean) => Promise<void>) {
  /** What the person has chosen; null as long as the stored value stands. */
  const [chosen, setChosen] = useState<boolean | null>(null);
  const [isSaving, setSaving] = useState(false);
  return (failed: (error: unknown) => void): SwitchRow => ({
    isOn: chosen ?? stored,
    isSaving,
    async onChange(isOn) {
      setChosen(isOn);
      setSaving(true);
      try {
        await save(isOn);
      } catch (error) {
        // A switch has two positions, so the opposite of the attempt is where it stood: a failed
        // change to false shows true again. `chosen` doesn't go back to null.
        setChosen(!isOn);
        failed(error);
      } finally {
        // Runs after success and failure alike; otherwise the row would stay locked.
        setSaving(false);
      }
    },
  });
}
