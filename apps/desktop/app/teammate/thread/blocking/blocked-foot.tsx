// Stands in place of the composer in the thread of somebody whom the person has blocked.
import type { ReactNode } from 'react';
import { Button } from '../../../core/kit/controls/button.tsx';
import { firstOf } from '../people/names.ts';
import type { ThreadEnv } from '../thread-env.ts';
import './blocking.css';
import type { BlocksStore } from './blocks-store.ts';

export function BlockedFoot({ env, store }: { env: ThreadEnv; store: BlocksStore }): ReactNode {
  const { t, th } = env;
  return (
    <div className="tt-blocked" data-testid="teammate-blocked">
      <p>{t('teammate.block.blockedLine', { name: firstOf(th.name) })}</p>
      <Button look="outline" onClick={() => unblock(env, store)}>
        {t('teammate.block.unblock')}
      </Button>
    </div>
  );
}

/** Lets the thread's person ask again, and says so. */
export async function unblock({ t, th, tm, say }: ThreadEnv, store: BlocksStore): Promise<void> {
  const name = firstOf(th.name);
  try {
    await store.unblock(th.userId!);
    tm.actions.showAsksFrom(th.userId!);
    say(t('teammate.block.unblocked', { name }));
  } catch {
    say(t('teammate.block.unblockFailed', { name }));
  }
}
