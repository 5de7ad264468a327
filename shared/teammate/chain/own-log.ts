// A device's place in its person's log of devices. The service keeps the log, and every device checks it against what it has
// verified before and what the person's other devices say: a service that drops, rewrites or forks it is noticed.
import type { AskTeammate } from '../ask-service.ts';
import type { ChainPin, DeviceKeys, GenesisBody, TrustBody, TrustEntry, TrustHead } from '../records/trust.ts';
import type { ChainDevice, ChainDeviceRow, ChainShown, ChainStatus } from './chain-ui.ts';
import { entryHash } from './entry.ts';
import { signEntry } from './sign-entry.ts';
import {
  type ChainMember,
  type ChainView,
  chainDeviceVouches,
  joinedChainOk,
  peerHeadVerdict,
  verifyChain,
} from './verify-chain.ts';

/** What a device keeps of the log. */
export interface ChainRecord {
  /** Missing as long as it has never joined. */
  pin?: ChainPin;
  /** The newest entry that it has verified or accepted. */
  seen: TrustHead | null;
  /** The newest one that it has verified itself. No other device's word takes its place. */
  verified?: TrustHead;
  /** A newer one that another device has told of, and that isn't confirmed yet. */
  peerFloor?: (TrustHead & { from: string }) | null;
}

export interface OwnLogOptions {
  userId: string;
  ask: AskTeammate;
  self(): Promise<DeviceKeys & { signSecretKey: string }>;
  record: { get(): Promise<ChainRecord | null | undefined>; set(record: ChainRecord): Promise<void> };
  log: Record<'info' | 'warn', (message: string, fields?: object) => void>;
  /** After each change of the status, and each read that failed. */
  onChange(): void;
}

export type OwnLog = ReturnType<typeof openOwnLog>;

const TRIES = 3;

export function openOwnLog({ userId, ask, self, record, log, onChange }: OwnLogOptions) {
  let status: ChainStatus = 'none';
  let view: ChainView | null = null;
  let entries: TrustEntry[] = [];
  let readFailed = false;
  let reading: Promise<unknown> = Promise.resolve();

  const isMember = () => status === 'member' || status === 'reset-pending';

  function become(next: ChainStatus): ChainStatus {
    if (next !== status) {
      status = next;
      log.info('[my-devices] status', { status, devices: view?.devices.size ?? 0 });
      onChange();
    }
    return status;
  }

  async function read(): Promise<ChainStatus> {
    const [here, kept] = await Promise.all([self(), record.get()]);
    try {
      entries = (await ask('GET /teammate/trust', {})).entries ?? [];
      readFailed = false;
    } catch (error) {
      readFailed = true;
      onChange();
      throw error;
    }
    return become(await judge(here, kept ?? { seen: null }));
  }

  async function judge(here: DeviceKeys, kept: ChainRecord): Promise<ChainStatus> {
    const { pin, seen, peerFloor, verified = null } = kept;
    if (!entries.length) return pin ? 'broken' : 'none';
    if (!pin) return 'not-joined';
    const floor = peerFloor && isNewer(peerFloor, seen) ? peerFloor : seen;
    view = verifyChain(pin, entries, { floors: [floor, verified], self: here });
    const { ok, head } = view;
    if (!ok || !head) return 'broken';
    if (isNewer(head, seen) || isNewer(head, verified) || peerFloor) {
      await record.set({ pin, seen: isNewer(head, seen) ? head : seen, verified: head });
    }
    if (!view.devices.has(here.deviceId)) return view.revoked.has(here.deviceId) ? 'removed' : 'not-joined';
    return view.pendingReset ? 'reset-pending' : 'member';
  }

  /** One after another: an older answer would look like a log that was cut short. */
  function refresh(): Promise<ChainStatus> {
    const next = reading.then(read);
    reading = next.catch(() => {});
    return next;
  }

  async function post(body: TrustBody, head: TrustHead | null): Promise<void> {
    const { deviceId, signSecretKey } = await self();
    const entry = signEntry(body, head, signSecretKey);
    await ask('POST /teammate/trust', {}, { body: { entry, deviceId } });
  }

  return {
    refresh,
    isMember,
    /** Of the last read. */
    status: () => status,
    readFailed: () => readFailed,
    view: () => view,
    entries: (): readonly TrustEntry[] => entries,

    /** A head that another of the person's devices has verified. */
    async notePeerHead(head: TrustHead, from: string): Promise<void> {
      if (!isMember()) return;
      let verdict = peerHeadVerdict(entries, head);
      if (verdict === 'behind') {
        await refresh();
        // What these entries hold proves nothing.
        if (!isMember()) return;
        verdict = peerHeadVerdict(entries, head);
      }
      const kept = (await record.get()) ?? { seen: null };
      const { seen, peerFloor } = kept;
      const teller = view?.devices.get(from);
      const sticky = verdict === 'ok' || (teller !== undefined && chainDeviceVouches(teller));
      const { seq, hash } = head;
      if (isNewer(head, seen)) {
        if (sticky) await record.set({ ...kept, seen: { seq, hash } });
        else if (!peerFloor || isNewer(head, peerFloor))
          await record.set({ ...kept, peerFloor: { seq, hash, from } });
      }
      if (verdict === 'ok') return;
      const fields = { reason: verdict, from: from.slice(0, 8), seq, sticky };
      log.warn('[my-devices] refused: another device of mine verified a different log', fields);
      become('broken');
    },

    /** Fails with "NOT_MEMBER", and with "HEAD_MOVED" when others were always faster. */
    async append(make: (pin: ChainPin, here: DeviceKeys) => TrustBody): Promise<void> {
      for (let left = TRIES; left > 0; left--) {
        const [here, kept] = await Promise.all([self(), record.get()]);
        if (!kept?.pin) throw failure('NOT_MEMBER');
        const { head } = await ask('GET /teammate/trust', {});
        try {
          await post(make(kept.pin, here), head);
        } catch (error) {
          if (!isHeadMoved(error)) throw error;
          continue;
        }
        await refresh();
        return;
      }
      throw failure('HEAD_MOVED');
    },

    /** Starts a log, or starts it over: with this device as its first. */
    async begin(body: GenesisBody): Promise<void> {
      const { head } = await ask('GET /teammate/trust', {});
      await post(body, head);
      const { rootId, signPk: rootSignPk, epoch } = body;
      await record.set({ pin: { userId, rootId, rootSignPk, epoch }, seen: null });
      await refresh();
    },

    /** The end of every joining. `bySignPk` is the device that must have added this one, where that is known. */
    async acceptPin(pin: ChainPin, bySignPk: string | null): Promise<'joined' | 'refused'> {
      if (pin.userId !== userId) return 'refused';
      const [here, answer] = await Promise.all([self(), ask('GET /teammate/trust', {})]);
      if (!joinedChainOk(pin, answer.entries, here, bySignPk)) {
        log.warn('[my-devices] pairing refused', { reason: 'not-in-chain' });
        return 'refused';
      }
      const last = answer.entries.at(-1);
      await record.set({ pin, seen: last ? { seq: last.seq, hash: entryHash(last) } : null });
      log.info(`[my-devices] this ${here.kind === 'agent' ? 'computer' : 'browser'} joined your devices`);
      await refresh();
      return 'joined';
    },

    /** The devices that this one has brought in, directly or through others. */
    addedBy(deviceId: string): ChainMember[] {
      const found = new Set<ChainMember>();
      const walk = (by: string) => {
        for (const member of view?.devices.values() ?? []) {
          if (member.addedBy !== by || found.has(member)) continue;
          found.add(member);
          walk(member.deviceId);
        }
      };
      walk(deviceId);
      return [...found];
    },

    async shown(canRemove: (device: ChainMember, here: DeviceKeys) => boolean): Promise<ChainShown> {
      await refresh();
      const [here, kept, listed] = await Promise.all([
        self(),
        record.get(),
        ask('GET /teammate/devices', {}).catch(() => null),
      ]);
      const rows = [...(isMember() ? (view?.devices.values() ?? []) : [])].map((member): ChainDeviceRow => {
        const known = listed?.devices.find(({ id }) => id === member.deviceId);
        return {
          ...asChainDevice(member),
          name: known?.name ?? null,
          isThis: member.deviceId === here.deviceId,
          canRemove: canRemove(member, here),
          ...(known?.online !== undefined && { online: known.online }),
        };
      });
      const { at, fromDeviceName } = view?.pendingReset ?? {};
      return {
        status,
        devices: rows,
        reset: at && status === 'reset-pending' ? { at, ...(fromDeviceName && { fromDeviceName }) } : null,
        ...(status === 'broken' && kept?.peerFloor && { checkAgain: true }),
      };
    },
  };
}

export function asChainDevice({ deviceId, kind, platform, addedBy, at }: ChainMember): ChainDevice {
  return { deviceId, kind, platform, addedBy, at };
}

export function failure(code: string): Error & { code: string } {
  return Object.assign(new Error(code), { code });
}

function isNewer(head: TrustHead, than: TrustHead | null): boolean {
  return !than || head.seq > than.seq;
}

function isHeadMoved(error: unknown): boolean {
  const { code, data } = Object(error) as { code?: unknown; data?: unknown };
  return code === 'HeadMoved' || (Object(data) as { error?: unknown }).error === 'HeadMoved';
}
