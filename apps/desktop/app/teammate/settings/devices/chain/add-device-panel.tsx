// Where a device is added, in the settings and in the first run.
import type { ReactNode } from 'react';
import type { ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import type { AddedDevice } from './use-vouch.ts';
import { VouchSection } from './vouch-section.tsx';

export interface AddDevicePanelProps {
  chain: ChainUi;
  onAdded(label: string, device: AddedDevice): void;
}

/** Nothing on a device that can't add others. */
export function AddDevicePanel({ chain, onAdded }: AddDevicePanelProps): ReactNode {
  return chain.vouch && <VouchSection vouch={chain.vouch} pollMs={chain.pollMs} onAdded={onAdded} />;
}
