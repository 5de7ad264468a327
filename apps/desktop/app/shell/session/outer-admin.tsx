// The way into the admin console. Nobody but the staff loads any of it.
import { type ReactNode, useEffect, useState } from 'react';
import { leaveFor, signInAddress } from '../../accounts/gates/gate-ways.ts';
import { SysAdminRoot } from '../../core/boot/admin-root.tsx';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { session } from '../../core/session/session.ts';
import { learnWhoItIs } from './outer-entrance.tsx';

const SysAdminShell = lazyNamed(() => import('../../admin/frame/shell.tsx'), 'SysAdminShell');

export function OuterAdmin(): ReactNode {
  const [isStaff, setStaff] = useState(false);
  useEffect(() => {
    void learnWhoItIs().then(() => {
      const { user } = session.get();
      if (user?.isAdmin || user?.isSupport) setStaff(true);
      else leaveFor(user ? '/app/' : signInAddress());
    });
  }, []);
  return isStaff && <SysAdminRoot SysAdminShell={SysAdminShell} />;
}
