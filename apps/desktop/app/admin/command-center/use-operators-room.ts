// The line on which the service tells its staff at once that something has gone wrong. Outside the app nobody else opens it.
import { useEffect, useState } from 'react';

export interface OperatorsRoom {
  connected: boolean;
  /** Changes with each piece of news. */
  signal: number;
}

export function useOperatorsRoom(): OperatorsRoom {
  const [connected, onConnectionChange] = useState(false);
  const [signal, setSignal] = useState(0);
  useEffect(() => {
    let isOver = false;
    let leave = (): void => {};
    const onNudge = (): void => {
      // While nobody sees the page, all news are one, for later.
      if (document.hidden) document.addEventListener('visibilitychange', onNudge, { once: true });
      else setSignal((count) => count + 1);
    };
    const join = async (): Promise<void> => {
      const sync = await import('../../editor/sync/sync-client.ts');
      if (isOver) return;
      sync.connectSync({});
      sync.joinSysAdminDashboard({ onNudge, onConnectionChange });
      leave = () => {
        sync.leaveSysAdminDashboard();
        sync.disconnectSync();
      };
    };
    // Without it, the screen asks by itself.
    join().catch(() => {});
    return () => {
      isOver = true;
      document.removeEventListener('visibilitychange', onNudge);
      leave();
    };
  }, []);
  return { connected, signal };
}
