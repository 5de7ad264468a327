// Whose thread it is, with what belongs to that person.
import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { W3Slot } from '../extensions/layers.tsx';
import type { ThreadEnv } from '../thread-env.ts';

/** `onBack` leads to the list of threads, where that isn't beside it. */
export function ThreadHeader({ env, onBack }: { env: ThreadEnv; onBack?: () => void }): ReactNode {
  const { t, th } = env;
  return (
    <header className="tt-head">
      {onBack && (
        <IconButton className="tt-back" label={t('teammate.thread.toThreads')} onClick={onBack}>
          <ArrowLeft size={18} />
        </IconButton>
      )}
      <h1>
        <bdi>{th.kind === 'self' && !th.name ? t('teammate.thread.myComputers') : th.name}</bdi>
      </h1>
      <W3Slot name="header" env={env} />
    </header>
  );
}
