// A list that the service is asked for: its shape at first, and a way to ask again when it doesn't come.
import type { ReactNode } from 'react';
import { Button } from '../../core/kit/controls/button.tsx';
import { Row } from '../../core/kit/rows/rows.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { errText } from '../../core/service/network-error.ts';
import type { Answer } from '../../core/service/use-answer.ts';
import { useTranslation } from '../../core/words/provider.tsx';

/**
 * Shows a request in one of its three states: failed, answered or still under way. A failure is
 * looked at first, so its row stands even if an answer is there too. The caller's function draws
 * the rows and runs only once there is an answer.
 */
export function LoadedRows<T>(props: { loaded: Answer<T>; children(value: T): ReactNode }): ReactNode {
  const { t } = useTranslation();
  const { loaded, children } = props;
  if (loaded.failure !== null) {
    return (
      <Row
        title={t('wss.loadFailed')}
        sub={errText(loaded.reason, '')}
        control={
          <Button look="outline" onClick={() => void loaded.again()}>
            {t('common.retry')}
          </Button>
        }
      />
    );
  }
  // Only undefined means "not yet": an empty list goes to the caller as an answer.
  if (loaded.answer !== undefined) return children(loaded.answer);
  // The widths serve as keys too, so they have to differ.
  return [180, 140, 160].map((width) => (
    <Row
      key={width}
      face={<Skeleton w={36} h={36} r={999} />}
      title={<Skeleton w={width} h={14} />}
      sub={<Skeleton w={110} h={12} />}
    />
  ));
}
