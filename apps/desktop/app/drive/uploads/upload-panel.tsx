// The uploads of this window, at the foot of every screen while there are any. When all has gone well it goes away by
// itself; what could not be sent stays until the person has seen it.

import { X } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { TOAST_AVOID_ATTR } from '../../core/kit/place/toast-lift.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { UploadProgress } from './upload-progress.tsx';
import { clearUploads, retryUploads, stopUploads } from './upload-queue.ts';
import { summaryOf, useUploads } from './upload-summary.ts';

const STAYS_MS = 3_500;

export function UploadPanel(): ReactNode {
  const { t } = useTranslation();
  const jobs = useUploads();
  const summary = summaryOf(jobs);
  const { isOver, failed, stopped } = summary;
  const isAllDone = isOver && failed.length + stopped.length === 0;

  useEffect(() => {
    if (!isAllDone) return;
    const timer = setTimeout(() => clearUploads(), STAYS_MS);
    return () => clearTimeout(timer);
  }, [isAllDone]);

  if (jobs.length === 0) return null;
  return (
    <section
      className="up-panel"
      aria-label={t('upload.progress')}
      data-testid="uploads"
      {...{ [TOAST_AVOID_ATTR]: '' }}
    >
      <UploadProgress summary={summary}>
        {!isOver && (
          <Button look="plain" testId="stop-uploads" onClick={() => void stopUploads()}>
            {t('upload.stop')}
          </Button>
        )}
        {isOver && !isAllDone && (
          <Button look="outline" testId="retry-uploads" onClick={() => void retryUploads()}>
            {t(failed.length > 0 ? 'upload.tryAgain' : 'upload.goOn')}
          </Button>
        )}
        {isOver && (
          <IconButton label={t('common.close')} onClick={() => clearUploads()}>
            <X size={16} />
          </IconButton>
        )}
      </UploadProgress>
    </section>
  );
}
