// The way into the admin console. Nobody but the staff loads any of it.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { leaveFor, signInAddress } from '../../accounts/gates/gate-ways.ts';
import { SysAdminRoot } from '../../core/boot/admin-root.tsx';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import type { ProbeAnswer } from '../../core/session/session-probe.ts';
import { learnWhoItIs } from './outer-entrance.tsx';

const Loading = (): ReactNode => 'Loading…';
const SysAdminShell = lazyNamed(() => import('../../admin/frame/shell.tsx'), 'SysAdminShell', Loading);

export function OuterAdmin(): ReactNode {
  const [who, setWho] = useState<ProbeAnswer | null>(null);
  const ask = useCallback(() => void learnWhoItIs().then(setWho), []);
  useEffect(ask, [ask]);
  const isStaff = who?.kind === 'account' && (who.account.isAdmin === true || who.account.isSupport === true);
  useEffect(() => {
    if (who?.kind === 'signed-out') leaveFor(signInAddress());
    if (who?.kind === 'account' && !isStaff) leaveFor('/app/');
  }, [who, isStaff]);
  if (who?.kind === 'unreachable') {
    const again = <Button onClick={ask}>Try again</Button>;
    return <EmptyNote role="alert" title="The service doesn’t answer" action={again} />;
  }
  return isStaff && <SysAdminRoot SysAdminShell={SysAdminShell} />;
}
