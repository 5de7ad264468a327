// The list of threads, with what belongs to all of them.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { W3Slot } from '../extensions/layers.tsx';
import { ThreadRail, type ThreadRailProps } from '../rail/thread-rail.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { RailFoot, type RailFootProps } from './rail-foot.tsx';

/**
 * The rail's own props, less the three that the component works out itself. A caller therefore
 * can't pass a `standalone` that contradicts `onClose`, or a host other than the one in `env`.
 */
export interface ThreadSideProps
  extends Omit<ThreadRailProps, 'sentName' | 'host' | 'standalone'>,
    Pick<RailFootProps, 'onConnect'> {
  env: ThreadEnv;
  /** Absent where there is nothing to go back to. */
  onClose?: () => void;
}

/**
 * `onClose` decides two things at once: with it, the head gets its close button and the rail is
 * told that it isn't standalone. Props not named here go on to the rail as they are, spread before
 * the derived ones, so that the derived ones win.
 */
export function ThreadSide({ env, onClose, onConnect, ...rail }: ThreadSideProps): ReactNode {
  const { t, tm, host, sentNote, openSheet } = env;
  return (
    <aside className="tt-side">
      <div className="tt-side-head">
        <h2>{t('teammate.thread.toThreads')}</h2>
        {onClose && (
          <IconButton label={t('teammate.thread.close')} testId="teammate-close" onClick={onClose}>
            <X size={18} />
          </IconButton>
        )}
      </div>
      <W3Slot name="railHead" env={env} />
      <ThreadRail
        {...rail}
        host={host}
        standalone={!onClose}
        sentName={(targetId) => sentNote(targetId)?.title}
      />
      <div className="tt-side-slot">
        <W3Slot name="railFoot" env={env} />
      </div>
      <RailFoot state={tm.state} host={host} onConnect={onConnect} onYou={() => openSheet('settings')} />
    </aside>
  );
}
