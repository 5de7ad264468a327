// What is live of a folder or a page, and what its owner does about it: publishing, another link, taking it back.
import { useCallback, useEffect, useRef, useState } from 'react';
import type { PublishedFile, PublishStatus, SiteVisibility } from '#shared/service/publishing.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { createLogger } from '../../core/log/logger.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { announcePublishChanged } from './announce.ts';
import { newAttemptId, noteStep } from './flow-events.ts';
import { type PublishPlace, pathOf, publish, readStatus, resetToken } from './requests.ts';
import { swapLinkToken } from './site-address.ts';
import { askToTakeBack, takeBack } from './take-back.ts';

export interface SiteHandle {
  /** Null until the service has answered. */
  status: PublishStatus | null;
  /** The service couldn't be asked. */
  isUnknown: boolean;
  doing: 'publish' | 'unpublish' | 'reset' | null;
  /** What went wrong last, in words. */
  error: string;
  /** Without `chosen`, the site stays as visible as it is. `seen` is the list of files that the person was shown. */
  publish(chosen: SiteVisibility | undefined, seen: readonly PublishedFile[]): Promise<void>;
  resetLink(): Promise<void>;
  unpublish(): Promise<void>;
}

export interface SiteOptions {
  /** Writes what was typed last. False when it can't be saved. */
  save(): Promise<boolean>;
  onUnpublished?(): void;
}

const log = createLogger('publish');

export function useSite(place: PublishPlace, { save, onUnpublished }: SiteOptions): SiteHandle {
  const { t } = useTranslation();
  const [status, setStatus] = useState<PublishStatus | null>(null);
  const [isUnknown, setUnknown] = useState(false);
  const [doing, setDoing] = useState<SiteHandle['doing']>(null);
  const [error, setError] = useProblem();
  const isBusy = useRef(false);
  const mode = place.file === null ? 'folder' : 'file';
  const key = `${place.workspaceId}|${pathOf(place)}`;

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key stands for the place.
  useEffect(() => {
    let isWanted = true;
    readStatus(place).then(
      (answer) => isWanted && setStatus(answer),
      () => isWanted && setUnknown(true),
    );
    return () => {
      isWanted = false;
    };
  }, [key]);

  /** One thing at a time. */
  const alone = useCallback(
    async (what: SiteHandle['doing'], act: () => Promise<void>): Promise<void> => {
      if (isBusy.current) return;
      isBusy.current = true;
      setDoing(what);
      setError('');
      try {
        await act();
      } finally {
        isBusy.current = false;
        setDoing(null);
      }
    },
    [setError],
  );

  const publishNow = (chosen: SiteVisibility | undefined, seen: readonly PublishedFile[]) =>
    alone('publish', async () => {
      const attempt = newAttemptId();
      noteStep(attempt, 'started', mode);
      if (!(await save().catch(() => false))) {
        noteStep(attempt, 'failed', mode);
        return setError(t('publish.notSaved'));
      }
      try {
        // Somebody else may have limited it since the sheet was opened.
        const visibility = chosen ?? (await readStatus(place)).visibility ?? 'public';
        const result = await publish(place, visibility, seen);
        const settings = status ?? { commentingEnabled: false, analyticsEnabled: true };
        setStatus({ ...settings, status: 'PUBLISHED', ...result, visibility, changedSinceLive: false });
        setUnknown(false);
        noteStep(attempt, 'published', mode);
        announcePublishChanged();
      } catch (failure) {
        log.warn('publish failed', { status: statusOf(failure), mode });
        noteStep(attempt, 'failed', mode);
        setError(t(statusOf(failure) === 403 ? 'publish.notAllowed' : 'publish.failed'));
      }
    });

  const resetLink = async (): Promise<void> => {
    const { token, url } = status ?? {};
    if (!token || !url || isBusy.current) return;
    const isSure = await showConfirmOverlay(t('publish.overlay.resetConfirmBody'), {
      title: t('publish.overlay.resetConfirmTitle'),
      confirmLabel: t('publish.overlay.reset'),
      danger: true,
    });
    if (!isSure) return;
    await alone('reset', async () => {
      try {
        const next = await resetToken(place, token);
        setStatus((now) => now && { ...now, token: next, url: swapLinkToken(url, token, next) });
        announcePublishChanged();
      } catch (failure) {
        log.warn('reset publish link failed', { status: statusOf(failure) });
        setError(t('publish.overlay.resetFailed'));
      }
    });
  };

  const unpublish = async (): Promise<void> => {
    if (isBusy.current || !(await askToTakeBack(place, t))) return;
    const unlive = (): void => {
      setStatus((now) => now && { ...now, status: 'DRAFT', url: null, token: null });
      onUnpublished?.();
    };
    await alone('unpublish', () => takeBack(place, t, unlive));
  };

  return { status, isUnknown, doing, error, publish: publishNow, resetLink, unpublish };
}
