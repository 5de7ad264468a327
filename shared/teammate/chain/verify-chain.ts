// Judges a person's device log as a whole. The service keeps it and is not trusted with it: an entry that is missing,
// changed, moved or made by somebody who isn't a member makes the log invalid.
//
// A log can be started over by a new first device, when all computers are lost. Each start is an epoch with members of its
// own. Who belongs to an earlier one never follows by itself: to them the new start is pending, until they join anew or one
// of their computers rejects it, which voids it for all.
import { verifySignature } from '../../crypto/signatures.ts';
import type {
  ChainPin,
  ConfirmedKind,
  DeviceKeys,
  GenesisBody,
  TrustBody,
  TrustEntry,
  TrustHead,
} from '../records/trust.ts';
import { entryHash, isTrustEntry } from './entry.ts';
import { signedBytes } from './sign-entry.ts';

export interface ChainMember extends DeviceKeys {
  confirmedAs?: ConfirmedKind;
  /** Null for the device that started the epoch. */
  addedBy: string | null;
  at: string;
}

export interface ChainEpoch {
  pin: ChainPin;
  /** In the order in which they were added. */
  devices: Map<string, ChainMember>;
  revoked: Set<string>;
  usedSignPks: Set<string>;
}

export interface ChainView {
  ok: boolean;
  devices: ReadonlyMap<string, ChainMember>;
  revoked: ReadonlySet<string>;
  head: TrustHead | null;
  /** The newest start over that nobody has rejected. */
  pendingReset: PendingReset | null;
}

export interface PendingReset {
  at: string;
  fromDeviceName?: string;
  hash: string;
}

type IssuedBody = Exclude<TrustBody, GenesisBody>;

/** A log that holds together, with all its epochs. */
export interface WalkedChain {
  epochs: Map<number, ChainEpoch & { reset: PendingReset | null; rejected: boolean }>;
  head: TrustHead | null;
}

export function newEpoch(body: GenesisBody): ChainEpoch {
  const { userId, rootId, signPk, epoch, deviceId, at } = body;
  return {
    pin: { userId, rootId, rootSignPk: signPk, epoch },
    devices: new Map([[deviceId, { ...keysOf(body), confirmedAs: 'computer', addedBy: null, at }]]),
    revoked: new Set(),
    usedSignPks: new Set([signPk]),
  };
}

/** The devices that `start` has brought in, directly or through others. One in `stop` stays out, with all of its own. */
export function descendants(
  members: ReadonlyMap<string, Pick<ChainMember, 'addedBy'>>,
  start: string,
  stop: ReadonlySet<string> = new Set(),
): string[] {
  const found = new Set<string>();
  const queue = [start];
  for (const by of queue) {
    for (const [id, { addedBy }] of members) {
      if (addedBy !== by || found.has(id) || id === start || stop.has(id)) continue;
      found.add(id);
      queue.push(id);
    }
  }
  return [...found];
}

/** Only a computer that was confirmed as one adds, removes and rejects. */
export function chainDeviceVouches({ kind, confirmedAs }: Pick<ChainMember, 'kind' | 'confirmedAs'>): boolean {
  return kind === 'agent' && confirmedAs === 'computer';
}

/** More are no person's devices: nobody can hold a device up with them. */
const ENTRIES_MAX = 2000;

/** Null when any entry doesn't belong where it stands. */
export function walkChain(userId: string, entries: readonly unknown[]): WalkedChain | null {
  const chain: WalkedChain = { epochs: new Map(), head: null };
  if (entries.length > ENTRIES_MAX) return null;
  for (const entry of entries) {
    if (!isTrustEntry(entry) || entry.body.userId !== userId || !follows(chain.head, entry)) return null;
    const { body } = entry;
    const hash = entryHash(entry);
    if (!isSigned(entry, hash)) return null;
    if (!(isGenesis(body) ? begin(chain, body, hash) : apply(chain, body))) return null;
    chain.head = { seq: entry.seq, hash };
  }
  return chain;
}

export interface VerifyOptions {
  /** Entries that were verified before: the log has to hold them. */
  floors?: readonly (TrustHead | null)[];
  /** This device: a log that lists it with another key isn't its own. */
  self?: Pick<DeviceKeys, 'deviceId' | 'signPk'>;
}

export function verifyChain(
  pin: ChainPin,
  entries: readonly TrustEntry[],
  { floors = [], self }: VerifyOptions = {},
): ChainView {
  const broken = { ok: false, devices: new Map(), revoked: new Set<string>(), head: null, pendingReset: null };
  const chain = walkChain(pin.userId, entries);
  const epoch = chain?.epochs.get(pin.epoch);
  if (!chain || !epoch || epoch.rejected || !isSamePin(epoch.pin, pin)) return broken;
  if (floors.some((floor) => floor && peerHeadVerdict(entries, floor) !== 'ok')) return broken;
  const { devices, revoked } = epoch;
  const listed = self && devices.get(self.deviceId);
  if (listed && listed.signPk !== self.signPk) return broken;
  const later = [...chain.epochs.values()].filter((one) => one.pin.epoch > pin.epoch && !one.rejected);
  return { ok: true, devices, revoked, head: chain.head, pendingReset: later.at(-1)?.reset ?? null };
}

/** Whether an entry that another device has verified lies on this log, too; "behind" when the log doesn't reach it. */
export function peerHeadVerdict(entries: readonly TrustEntry[], head: TrustHead): 'ok' | 'behind' | 'fork' {
  const entry = entries[head.seq];
  if (!entry) return 'behind';
  return entryHash(entry) === head.hash ? 'ok' : 'fork';
}

/** The end of a pairing: the log lists this device with its own keys, added by the one that it was paired with. */
export function joinedChainOk(
  pin: ChainPin,
  entries: readonly TrustEntry[],
  keys: Pick<DeviceKeys, 'deviceId' | 'signPk' | 'boxPk'>,
  bySignPk: string | null,
): boolean {
  const { ok, devices } = verifyChain(pin, entries);
  const here = devices.get(keys.deviceId);
  if (!ok || here?.signPk !== keys.signPk || here.boxPk !== keys.boxPk) return false;
  return bySignPk === null || (here.addedBy !== null && devices.get(here.addedBy)?.signPk === bySignPk);
}

/** By their hashes, which cover the signature: a log is read often, and grows seldom. */
const signed = new Set<string>();
const SIGNED_MAX = 5000;

function isSigned(entry: TrustEntry, hash: string): boolean {
  if (signed.has(hash)) return true;
  const { body, sig } = entry;
  const signer = 'issuerSignPk' in body ? body.issuerSignPk : body.signPk;
  if (!verifySignature(signer, signedBytes(entry), sig)) return false;
  if (signed.size >= SIGNED_MAX) signed.clear();
  signed.add(hash);
  return true;
}

function follows(head: TrustHead | null, { seq, prev }: TrustEntry): boolean {
  return head ? seq === head.seq + 1 && prev === head.hash : seq === 0 && prev === '';
}

function isGenesis(body: TrustBody): body is GenesisBody {
  return body.type === 'root' || body.type === 'reset';
}

function begin({ epochs, head }: WalkedChain, body: GenesisBody, hash: string): boolean {
  const isNext = body.type === 'root' ? !head : head && body.epoch === epochs.size + 1;
  if (!isNext) return false;
  const { at } = body;
  const named = body.type === 'reset' && body.fromDeviceName ? { fromDeviceName: body.fromDeviceName } : {};
  const reset = body.type === 'reset' ? { at, ...named, hash } : null;
  epochs.set(body.epoch, { ...newEpoch(body), reset, rejected: false });
  return true;
}

function apply({ epochs }: WalkedChain, body: IssuedBody): boolean {
  const epoch = epochs.get(body.epoch);
  const issuer = epoch?.devices.get(body.issuer);
  if (!epoch || epoch.rejected || epoch.pin.rootId !== body.rootId || issuer?.signPk !== body.issuerSignPk)
    return false;
  const { devices, revoked, usedSignPks } = epoch;
  const vouches = chainDeviceVouches(issuer);
  switch (body.type) {
    case 'device': {
      // A key that was removed once never comes back.
      if (!vouches || devices.has(body.deviceId) || usedSignPks.has(body.signPk)) return false;
      const { confirmedAs, issuer: addedBy, at } = body;
      devices.set(body.deviceId, { ...keysOf(body), ...(confirmedAs && { confirmedAs }), addedBy, at });
      usedSignPks.add(body.signPk);
      revoked.delete(body.deviceId);
      return true;
    }
    case 'revoke': {
      if (!devices.has(body.deviceId) || !(vouches || body.deviceId === body.issuer)) return false;
      const others = body.cascade ? descendants(devices, body.deviceId, new Set(body.keep)) : [];
      for (const id of [body.deviceId, ...others]) {
        devices.delete(id);
        revoked.add(id);
      }
      return true;
    }
    case 'reset-rejected': {
      const reset = [...epochs.values()].find((one) => one.reset?.hash === body.resetHash);
      if (!vouches || !reset || reset.rejected || reset.pin.epoch <= body.epoch) return false;
      reset.rejected = true;
      return true;
    }
    case 'rekey':
      devices.set(issuer.deviceId, { ...issuer, boxPk: body.boxPk });
      return true;
  }
}

function keysOf({ deviceId, kind, platform, signPk, boxPk, uvKey }: DeviceKeys): DeviceKeys {
  return { deviceId, kind, platform, signPk, boxPk, ...(uvKey && { uvKey }) };
}

function isSamePin(one: ChainPin, other: ChainPin): boolean {
  return one.rootId === other.rootId && one.rootSignPk === other.rootSignPk && one.epoch === other.epoch;
}
