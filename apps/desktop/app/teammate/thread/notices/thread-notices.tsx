// What the open thread has to say that is no row of it. Devices and keys are told where they belong: the person's own in
// their own thread, a colleague's in that person's. One that waits to be confirmed is asked about everywhere.
import type { ReactNode } from 'react';
import { KeyWarnings } from '../../settings/security/key-warnings.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { DeviceNotices } from './device-notices.tsx';
import './notices.css';
import { AutoSendNotice, OwnReachNotice } from './one-time-notes.tsx';
import { Reading } from './reading.tsx';

export function ThreadNotices({ env }: { env: ThreadEnv }): ReactNode {
  const { th, tm, host, say } = env;
  const { userId } = th;
  return (
    <div className="tn-notices">
      {/* What somebody waits for may be in a file that wasn't read yet. */}
      {(th.key === 'self' || th.open > 0) && <Reading host={host} />}
      <AutoSendNotice env={env} />
      <OwnReachNotice env={env} />
      <DeviceNotices
        tm={tm}
        say={say}
        only={({ own, needsConfirm }) => own && (needsConfirm || th.key === 'self')}
      />
      {userId && (
        <>
          <KeyWarnings tm={tm} say={say} of={userId} />
          <DeviceNotices
            tm={tm}
            say={say}
            only={(notice) => !notice.own && notice.userId === userId}
            threadName={th.name}
          />
        </>
      )}
    </div>
  );
}
