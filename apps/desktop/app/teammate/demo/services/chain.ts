// The person's devices of the demo, as one of their computers sees them.
import type { ChainDeviceRow, ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import { type DemoGlobals, demoGlobals } from './demo-globals.ts';

const POLL_MS = 50;

/** `first`: its members, unless the page has named others. */
export function mockChainUi(page: DemoGlobals = demoGlobals(), first: readonly TeammateDevice[] = []): ChainUi {
  if (first.length > 0) page.__lxMockChain ??= first.map(memberOf);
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

function memberOf({ id, name, kind, platform, createdAt, online }: TeammateDevice, at: number): ChainDeviceRow {
  const more = { addedBy: null, at: createdAt, isThis: at === 0, canRemove: at > 0 };
  return { deviceId: id, name, kind, platform, ...more, ...(online !== undefined && { online }) };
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
