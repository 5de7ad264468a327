// The person's devices of the demo, as one of their computers sees them.
import type { ChainDeviceRow, ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import { type DemoGlobals, demoGlobals } from './demo-globals.ts';

const POLL_MS = 50;

export function mockChainUi(page: DemoGlobals = demoGlobals()): ChainUi {
  const members = () => page.__lxMockChain ?? [];
  return {
    pollMs: POLL_MS,
    self: 'computer',
    view: async () => ({ status: 'member', devices: members().map(rowOf), reset: null }),
    activity: async () => [],
    async remove(deviceId) {
      await page.__lxMockChainOnRemove?.(deviceId);
      page.__lxMockChain = members().filter((device) => device.deviceId !== deviceId);
    },
    addedBy: () => [],
  };
}

/** Whoever sets the members may leave out all but their ids. */
function rowOf(device: Partial<ChainDeviceRow> & { deviceId: string }): ChainDeviceRow {
  return {
    kind: 'client',
    platform: 'web',
    addedBy: null,
    at: new Date(0).toISOString(),
    name: null,
    isThis: false,
    canRemove: !device.isThis,
    ...device,
  };
}
