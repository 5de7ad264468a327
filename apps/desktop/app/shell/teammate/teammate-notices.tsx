// While the person works in another program, they are told who asks and what has come, whatever is open in this one.
import type { ReactNode } from 'react';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { DesktopNotices } from '../../teammate/companion/status/desktop-notices.ts';
import { SentWithout } from '../../teammate/companion/status/sent-without.ts';
import { teammateFlag } from './teammate-flag.ts';
import { useTeammateHost } from './teammate-host.ts';

/** For whoever wants it. */
export function TeammateNotices(): ReactNode {
  const personId = useStore(session, ({ user }) => (user && !user.isGuest ? user.id : null));
  const isOffered = useStore(teammateFlag, ({ on }) => on);
  const host = useTeammateHost(isOffered ? personId : null);
  return (
    host && (
      <>
        <DesktopNotices host={host} />
        <SentWithout host={host} />
      </>
    )
  );
}
