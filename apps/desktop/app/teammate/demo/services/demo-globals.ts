// What whoever plays with the demo's page can read and set on its window. Anywhere else these names mean nothing.
import type { ChainDevice, ChainDeviceRow } from '#shared/teammate/chain/chain-ui.ts';
import { isDemoPage } from '../world/settings.ts';
import type { StagedCopy } from './blackout.ts';
import type { UseCountsKept } from './use-counts.ts';

export interface DemoGlobals {
  /** The members of the person's devices. */
  __lxMockChain?: (Pick<ChainDevice, 'deviceId'> & Partial<ChainDeviceRow>)[];
  /** Awaited before one of them is removed. */
  __lxMockChainOnRemove?: (deviceId: string) => unknown;
  __tmBlackout?: { staged(): StagedCopy[]; dropped(): string[] };
  __tmUseCounts?: { state(): UseCountsKept };
  __tmListen?: { state(): object };
  /** How many pages of large results were asked for. */
  __tmAllPages?: number;
}

export function demoGlobals(): DemoGlobals {
  return isDemoPage() ? (globalThis as DemoGlobals) : {};
}
