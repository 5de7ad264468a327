// Who a row of the other side comes from.
import { Monitor, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TeammateTarget } from '#shared/teammate/records/asks.ts';
import { Avatar } from '../people/avatar.tsx';
import type { ThreadEnv } from '../thread-env.ts';

export interface SenderProps {
  env: Pick<ThreadEnv, 'th'>;
  /** Without one, it is the thread's own person. */
  target: Pick<TeammateTarget, 'ownerId' | 'ownerName' | 'ownerAvatarUrl'> | null;
  /** One of the person's own computers, or the whole team. */
  as?: 'computer' | 'team';
}

export function Sender({ env: { th }, target, as }: SenderProps): ReactNode {
  if (as) {
    const Icon = as === 'team' ? Users : Monitor;
    return (
      <span className="tt-sender" aria-hidden="true">
        <Icon size={16} />
      </span>
    );
  }
  const { ownerId, ownerName, ownerAvatarUrl } = target ?? {
    ownerId: th.userId ?? null,
    ownerName: th.name,
    ownerAvatarUrl: th.avatarUrl ?? null,
  };
  return <Avatar name={ownerName} userId={ownerId} avatarUrl={ownerAvatarUrl} />;
}
