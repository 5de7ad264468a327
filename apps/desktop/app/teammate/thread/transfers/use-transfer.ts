// Follows one file on its way, also between what the service tells of it.
import { useEffect, useState } from 'react';
import type { Transfer } from '#shared/teammate/records/asks.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { type LocalProgress, type TransferView, transferState } from './transfer-state.ts';

/** Silence is noticed within so long. */
const LOOK_MS = 1000;

export function useTransfer(host: Pick<TeammateHost, 'subscribe'>, transfer: Transfer): TransferView {
  const { deliveryId } = transfer;
  const [local, setLocal] = useState<LocalProgress | null>(null);
  const [, look] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => look((count) => count + 1), LOOK_MS);
    const stop = host.subscribe((event) => {
      if (event.type === 'transfer-progress' && event.progress.deliveryId === deliveryId)
        setLocal(event.progress);
    });
    return () => {
      clearInterval(timer);
      stop();
    };
  }, [host, deliveryId]);
  return transferState(transfer, { local, now: Date.now() });
}
