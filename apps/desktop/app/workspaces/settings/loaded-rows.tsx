// A list that the service is asked for: its shape at first, and a way to ask again when it doesn't come.
import type { ReactNode } from 'react';
import type { Loaded } from '../../accounts/gates/use-loaded.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { errText } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { Row } from './blocks.tsx';

export function LoadedRows<T>(props: {
  loaded: Loaded<T> & { reload(): Promise<void> };
  children(value: T): ReactNode;
}): ReactNode {
  const { t } = useTranslation();
  const { loaded, children } = props;
  if (loaded.kind === 'ready') return children(loaded.value);
  if (loaded.kind === 'failed') {
    return (
      <Row
        title={t('wss.loadFailed')}
        sub={errText(loaded.error, '')}
        control={
          <Button look="outline" onClick={() => void loaded.reload()}>
            {t('common.retry')}
          </Button>
        }
      />
    );
  }
  return [180, 140, 160].map((width) => (
    <Row
      key={width}
      face={<Skeleton w={36} h={36} r={999} />}
      title={<Skeleton w={width} h={14} />}
      sub={<Skeleton w={110} h={12} />}
    />
  ));
}
