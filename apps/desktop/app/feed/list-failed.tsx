// A list that couldn't be read isn't an empty one.
import type { ReactNode } from 'react';
import { Button } from '../core/kit/controls/button.tsx';
import { useTranslation } from '../core/words/provider.tsx';

export function ListFailed({ retry }: { retry(): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <div className="fd-failed" role="alert">
      <p>{t('feed.list.failed')}</p>
      <Button look="outline" testId="feed-retry" onClick={retry}>
        {t('feed.list.retry')}
      </Button>
    </div>
  );
}
