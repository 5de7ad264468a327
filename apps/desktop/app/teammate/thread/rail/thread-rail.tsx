// Whom and what the person can ask.
import { Laptop, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateModel } from '../../model/use-teammate.ts';
import type { TeammateThread } from '../view-model/thread.ts';
import './rail.css';

export interface ThreadRailProps {
  threads: readonly TeammateThread[];
  /** The open thread's key. */
  current: string | null;
  tm: TeammateModel;
  /** The name of what was sent for a target, where it is known here. */
  sentName(targetId: string): string | undefined;
  onOpen(key: string): void;
  onOpenYou(section: string): void;
}

export function ThreadRail({ threads, current, onOpen }: ThreadRailProps): ReactNode {
  const { t } = useTranslation();
  return (
    <nav className="tt-rail" aria-label={t('teammate.thread.rail.label')}>
      {threads.map((thread) => (
        <button
          key={thread.key}
          type="button"
          className="tt-rail-row"
          data-thread-key={thread.key}
          aria-current={thread.key === current ? 'page' : undefined}
          onClick={() => onOpen(thread.key)}
        >
          <RailFace thread={thread} />
          <span className="tt-rail-name">
            <bdi>{thread.kind === 'self' ? t('teammate.thread.myComputers') : thread.name}</bdi>
          </span>
          {thread.open > 0 && (
            <span className="tt-rail-open">{t('teammate.thread.rail.badge', { count: thread.open })}</span>
          )}
        </button>
      ))}
    </nav>
  );
}

function RailFace({ thread: { kind, name, avatarUrl } }: { thread: TeammateThread }): ReactNode {
  if (kind === 'self') return <Laptop size={20} aria-hidden="true" />;
  if (kind === 'team') return <Users size={20} aria-hidden="true" />;
  return <UserAvatar name={name} avatarUrl={avatarUrl} size={32} decorative />;
}
