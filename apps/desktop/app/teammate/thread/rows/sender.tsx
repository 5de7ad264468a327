// Who a row of the other side comes from.
import { Monitor, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import type { TeammateTarget } from '#shared/teammate/records/asks.ts';
import { Av } from '../../summon/people/avatar.tsx';
import type { ThreadEnv } from '../thread-env.ts';

export interface SenderProps {
  env: Pick<ThreadEnv, 'th'>;
  /** Without one, it is the thread's own person. */
  target: Pick<TeammateTarget, 'ownerId' | 'ownerName' | 'ownerAvatarUrl'> | null;
  /** One of the person's own computers, or the whole team. */
  as?: 'computer' | 'team';
}

const GLYPHS = { computer: <Monitor size={16} />, team: <Users size={16} /> };

export function Sender({ env: { th }, target, as }: SenderProps): ReactNode {
  return (
    <Av
      size="sm"
      name={target?.ownerName ?? th.name}
      id={target?.ownerId ?? th.userId ?? th.key}
      url={target ? target.ownerAvatarUrl : (th.avatarUrl ?? null)}
      kind={as}
      glyph={as && GLYPHS[as]}
    />
  );
}
