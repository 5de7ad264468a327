// Says in a thread that nothing is learned of its asks, and goes on with it.
import type { ReactNode } from 'react';
import { useAction } from '../../core/service/use-action.ts';
import { toField } from '../thread/composer/drafts.ts';
import { firstOf } from '../thread/people/names.ts';
import { Row } from '../thread/rows/row.tsx';
import type { ThreadEnv } from '../thread/thread-env.ts';
import type { ThreadExtItem } from '../thread/view-model/thread.ts';
import { learnBridge, learnChanged } from './learn-bridge.ts';
import { LEARN_PAUSED, type PausedItem } from './paused-items.ts';

interface ItemProps {
  item: ThreadExtItem;
  env: ThreadEnv;
  live?: number;
}

/**
 * Items of other types give false, which React draws as nothing. The type test is also what makes
 * the cast to PausedItem hold.
 */
export function LearnItem({ item, ...more }: ItemProps): ReactNode {
  return item.type === LEARN_PAUSED && <Paused item={item as PausedItem} {...more} />;
}

function Paused({ item, env: { t, th }, live }: ItemProps & { item: PausedItem }): ReactNode {
  const { key, payload } = item;
  const resume = useAction(
    'learn',
    async () => {
      // A missing bridge gives undefined and counts as a refusal, just like a false answer.
      // Throwing skips the two calls below, so the change is announced only after the computer has
      // agreed.
      if (!(await learnBridge()?.resume(payload.scope))) throw new Error('refused');
      learnChanged();
      toField();
    },
    t('teammate.settings.saveFailed'),
    { inNotice: true },
  );
  // A person is called by the first name, while a firm keeps its whole name.
  const words =
    payload.kind === 'self'
      ? t('teammate.learn.pausedOwn')
      : t('teammate.learn.pausedHere', { name: payload.kind === 'person' ? firstOf(th.name) : th.name });
  // `live` is left out when undefined instead of being passed on as an undefined prop.
  return (
    <Row k={key} side="middle" testId="learn-paused-here" {...(live !== undefined && { live })}>
      <span>
        {words}{' '}
        <button type="button" className="tt-link" onClick={() => void resume.run()}>
          {t('teammate.learn.resume')}
        </button>
      </span>
    </Row>
  );
}
