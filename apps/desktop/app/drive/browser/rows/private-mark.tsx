// The lock that tells a folder that only some people see from those that are open to everybody in a shared workspace.
import { Lock } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from '../../../core/store.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import type { DriveItem } from '../../model/drive-item.ts';
import './private-mark.css';

type Sight = Pick<DriveItem, 'isPrivate' | 'isShared'>;

/** In words; null for a folder that needs no lock. */
export function useWhoSees({ isPrivate, isShared }: Sight, t: Translate): string | null {
  const isAmongOthers = useStore(activeWorkspace, (workspace) => workspace?.kind === 'STANDARD');
  if (!isPrivate || !isAmongOthers) return null;
  return t(isShared ? 'drive.seenBySome' : 'drive.seenByYou');
}

export function PrivateMark({ item, t }: { item: Sight; t: Translate }): ReactNode {
  const text = useWhoSees(item, t);
  return (
    text && (
      <span className="dr-private" title={text}>
        <Lock size={13} aria-hidden="true" />
        <span className="ds-hidden-text">{text}</span>
      </span>
    )
  );
}
