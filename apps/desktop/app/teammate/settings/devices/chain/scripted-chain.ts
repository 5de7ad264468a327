// A log of devices that plays what a case lays down, without a service: for tests in the browser and for /__kit.
import type {
  ActivityNote,
  ChainDeviceRow,
  ChainShown,
  ChainUi,
  Voucher,
} from '#shared/teammate/chain/chain-ui.ts';

export interface ScriptedChain extends ChainUi {
  /** What was asked of it, such as ["remove", "phone", []]. */
  calls: unknown[][];
}

const DEVICES: ChainDeviceRow[] = [
  {
    deviceId: 'mac',
    kind: 'agent',
    platform: 'darwin',
    name: 'Ada’s MacBook',
    addedBy: null,
    at: '2026-01-05T09:00:00Z',
    isThis: true,
    canRemove: true,
    online: true,
  },
  {
    deviceId: 'chrome',
    kind: 'client',
    platform: 'web',
    name: 'Chrome on Windows',
    addedBy: 'mac',
    at: '2026-02-05T09:00:00Z',
    isThis: false,
    canRemove: true,
    reach: true,
  },
];

const DID: ActivityNote[] = [
  {
    id: 'looked',
    kind: 'searched',
    by: 'chrome',
    byName: null,
    from: null,
    fromName: null,
    sensitive: false,
    answered: 3,
    at: '2026-02-06T10:00:00Z',
  },
  {
    id: 'got',
    kind: 'opened',
    by: 'gone',
    byName: null,
    from: 'mac',
    fromName: 'Ada’s MacBook',
    name: 'Lease.pdf',
    sensitive: false,
    at: '2026-02-06T10:01:00Z',
  },
];

const PHONE = { kind: 'client', platform: 'ios' } as const;

/** A computer's, which adds others: a phone waits to be added. `members` take the place of its own. */
export function scriptedChain(
  shown: Partial<ChainShown> = {},
  members: Partial<ChainUi> = {},
  vouch: Partial<Voucher> = {},
): ScriptedChain {
  const calls: unknown[][] = [];
  const note = (...call: unknown[]): void => void calls.push(call);
  return {
    calls,
    pollMs: 20,
    self: 'computer',
    view: async () => ({ status: 'member', devices: DEVICES, reset: null, ...shown }),
    activity: async () => DID,
    addedBy: () => [],
    async remove(deviceId, keep = []) {
      note('remove', deviceId, keep);
    },
    async setTabReach(deviceId, whole) {
      note('setTabReach', deviceId, whole);
    },
    async startOver() {
      note('startOver');
    },
    vouch: {
      showQr: async () => ({
        pairingId: 'shown',
        qr: 'lxpair:AAAA',
        link: 'https://lumivex.test/add-device#k=AAAA',
      }),
      scannedBy: async () => null,
      read: async (text) => (text === 'lxpair:phone' ? { pairingId: 'read', ...PHONE } : null),
      joining: async () => [{ pairingId: 'waits', name: 'Ada’s phone' }],
      pick: async () => true,
      codeOf: async () => ({ code: '482913', ...PHONE }),
      async addCode(pairingId, _reason, answer) {
        note('addCode', pairingId, answer);
      },
      async confirm(pairingId, _reason, answer) {
        note('confirm', pairingId, answer);
      },
      ...vouch,
    },
    ...members,
  };
}
