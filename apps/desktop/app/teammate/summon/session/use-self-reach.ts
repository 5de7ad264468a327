import { useEffect, useState } from 'react';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type SelfReach, selfReach } from './self-reach.ts';

/** Whether the person's other computers can be asked. Read once it is wanted; "unknown" until then. */
export function useSelfReach(host: TeammateHost, isWanted: boolean): SelfReach {
  const [reach, setReach] = useState<SelfReach>(UNKNOWN);
  useEffect(() => {
    if (!isWanted) return;
    let isCurrent = true;
    Promise.all([host.myDevices(), host.ensureDevice()]).then(
      ([devices, { id }]) => isCurrent && setReach(selfReach({ devices, thisDevice: id })),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [host, isWanted]);
  return reach;
}

const UNKNOWN: SelfReach = { state: 'unknown', computers: [] };
