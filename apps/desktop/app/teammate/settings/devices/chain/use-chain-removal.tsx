// Opens the sheet over the person's log of devices, from wherever their devices are listed.
import { type ReactNode, useState } from 'react';
import type { ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { forgetAddDevice, pendingAddDevice } from '../../../../core/asks/add-device-stash.ts';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import type { StepContext } from '../../stack/step-context.ts';

const MyDevicesSheet = lazyNamed(() => import('./chain-sheet.tsx'), 'MyDevicesSheet');

export interface ChainRemoval {
  chain: ChainUi | null;
  /** This device has a place in such a log. */
  can: boolean;
  /** It may add and remove others. */
  canAdd: boolean;
  /** Asks whether the device is to go. */
  open(deviceId: string): void;
  /** On a device that adds none: it joins the others itself. */
  add(): void;
  /** Something has changed there. */
  refresh(): void;
  sheet: ReactNode;
}

export function useChainRemoval({ host, sa, tm }: StepContext): ChainRemoval {
  const [chain] = useState(() => host.deviceChain?.() ?? null);
  const [removeId, setRemoveId] = useState<string | null>(null);
  const [adding, setAdding] = useState(() => pendingAddDevice() !== null);
  const refresh = (): void => {
    void sa.loadDevices();
    void tm.actions.refreshDevices().catch(() => {});
  };
  return {
    chain,
    can: chain !== null,
    canAdd: chain?.vouch?.showQr !== undefined,
    open: setRemoveId,
    add: () => setAdding(true),
    refresh,
    sheet: chain && (adding || removeId !== null) && (
      <MyDevicesSheet
        chain={chain}
        here={chain.self === 'browser' && host.caps.searchesHere}
        removeId={adding ? null : removeId}
        adding={adding}
        onClose={() => {
          forgetAddDevice();
          setAdding(false);
          setRemoveId(null);
          refresh();
        }}
        onJoined={refresh}
      />
    ),
  };
}
