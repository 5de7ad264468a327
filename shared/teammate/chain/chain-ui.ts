// The person's own devices as their screens see them. A browser joins and removes itself; only a computer also adds and
// removes others. What a device can't do is absent.
import type { ConfirmedKind, DeviceKind } from '../records/trust.ts';

export interface ChainUi {
  /** The pause between two tries of whatever waits for another device. */
  pollMs: number;
  /** What runs the screen. */
  self: 'computer' | 'browser';
  /** Fails when the log can't be read. */
  view(): Promise<ChainShown>;
  activity(): Promise<ActivityNote[]>;
  /** Also removes the devices that it has added, but for those to keep. */
  remove(deviceId: string, keep?: readonly string[]): Promise<void>;
  addedBy(deviceId: string): ChainDevice[] | Promise<ChainDevice[]>;
  /** Joins this device: both show a code, which the person compares. */
  joinByCode?(): Promise<CodeJoin>;
  /** `qr` is the text that one of the person's computers has to read. */
  joinShowQr?(): Promise<{ qr: string; poll(): Promise<JoinState> }>;
  /** By a link or code that a computer shows. Null when it's no computer of this person's. */
  joinScanQr?(text: string): Promise<{ poll(): Promise<JoinState> } | null>;
  /** Whether a browser may decide for this computer. */
  setTabReach?(deviceId: string, whole: boolean): Promise<void>;
  /** With this computer as the only one. Fails with "FreshSignIn" when the person has to sign in again first. */
  startOver?(): Promise<void>;
  /** Somebody else has started over, and it wasn't the person: that start is void for all devices. */
  rejectReset?(): Promise<void>;
  vouch?: Voucher;
}

export type ChainStatus = 'none' | 'not-joined' | 'member' | 'reset-pending' | 'removed' | 'broken';

export interface ChainShown {
  status: ChainStatus;
  /** None unless this device is a member. */
  devices: ChainDeviceRow[];
  /** Somebody wants to start over. */
  reset: { at: string; fromDeviceName?: string } | null;
  /** Another device says that there is more than the service shows. */
  checkAgain?: true;
}

export interface ChainDevice {
  deviceId: string;
  kind: DeviceKind;
  platform: string;
  addedBy: string | null;
  at: string;
}

export interface ChainDeviceRow extends ChainDevice {
  name: string | null;
  isThis: boolean;
  canRemove: boolean;
  online?: boolean;
  /** Of browsers, as a computer sees them: whether they may decide for it. */
  reach?: boolean;
}

export interface ActivityNote {
  id: string;
  kind: 'opened' | 'searched';
  by: string;
  byName: string | null;
  from: string | null;
  fromName: string | null;
  name?: string;
  sensitive: boolean;
  answered?: number;
  at: string;
}

export type JoinState = 'waiting' | 'refused' | 'joined';

export interface CodeJoin {
  /** Six digits, once the other device has answered. */
  code(): Promise<string | null>;
  confirm(): Promise<JoinState>;
}

/** How a computer adds the person's other devices. What was refused fails. */
export interface Voucher {
  /** For a device that can scan it, or open it as a link. */
  showQr(): Promise<{ pairingId: string; qr: string; link: string }>;
  /** The device that has scanned it. */
  scannedBy(pairingId: string): Promise<JoiningDevice | null>;
  /** The device whose own pairing code this is. */
  read(text: string): Promise<JoiningDevice | null>;
  /** `reason` is what the person has agreed to. */
  addCode(pairingId: string, reason: string, answer: ConfirmedKind): Promise<void>;
  /** Those that want to compare a code. */
  joining(): Promise<{ pairingId: string; name: string | null }[]>;
  pick(pairingId: string): Promise<boolean>;
  codeOf(pairingId: string): Promise<'bad' | null | { code: string; kind: DeviceKind; platform: string }>;
  confirm(pairingId: string, reason: string, answer: ConfirmedKind): Promise<void>;
}

export interface JoiningDevice {
  pairingId: string;
  kind: DeviceKind;
  platform: string;
}
