// What the service is asked while pages travel between people's devices. It carries sealed bytes and sealed keys, and
// knows who shares with whom, when, and how much; never a title or a word.
import type { DeviceSeals, SealedEnvelope } from '../envelope.ts';
import type { ShareRole } from './manifest.ts';

/** The header of a request that acts as one of the person's devices; its value is that device's id. */
export const DEVICE = 'X-LX-Device';

const BASE = '/private-share';

export const SHARE_ROUTES = {
  devices: `${BASE}/devices`,
  lookup: `${BASE}/lookup`,
  shares: `${BASE}/shares`,
  share: (shareId: string) => `${BASE}/shares/${shareId}`,
  stop: (shareId: string) => `${BASE}/shares/${shareId}/stop`,
  packages: (shareId: string) => `${BASE}/shares/${shareId}/packages`,
  blob: (packageId: string) => `${BASE}/packages/${packageId}/blob`,
  keys: (packageId: string) => `${BASE}/packages/${packageId}/keys`,
  ack: (packageId: string) => `${BASE}/packages/${packageId}/ack`,
  needsKeys: `${BASE}/needs-keys`,
  inbox: `${BASE}/inbox`,
} as const;

/** An id that may stand in a path. */
export const SHARE_ID_RE = /^[\w-]{1,80}$/;

export interface ShareDevice {
  id: string;
  boxKey: string;
  signKey: string;
}

export interface RegisterDevice {
  name: string;
  platform: string;
  boxKey: string;
  signKey: string;
  /** The signing key's signature over `deviceProofBytes`, in base64. */
  proof: string;
}

/** An address that the service doesn't know has neither account nor devices. */
export interface FoundPerson {
  email: string;
  userId: string | null;
  displayName: string | null;
  devices: ShareDevice[];
}

export interface NewShare {
  people: { email: string; role: ShareRole }[];
}

export interface ShareMember {
  userId: string;
  displayName?: string;
  /** The address through which they were invited, when they joined that way. */
  invitedEmail?: string;
  role?: ShareRole;
  devices: ShareDevice[];
}

export interface ShareView {
  id: string;
  owner: ShareMember;
  members: ShareMember[];
  stopped: boolean;
}

export interface NewPackage {
  kind: string;
  sizeBytes: number;
  /** Hexadecimal. */
  cipherSha256: string;
  keys: DeviceSeals;
}

export interface KeysNeeded {
  shareId: string;
  packageId: string;
  devices: (ShareDevice & { userId: string })[];
}

export interface InboxPackage {
  packageId: string;
  shareId: string;
  sender: { userId: string; displayName: string; device: ShareDevice };
  /** Null while no device has sealed the key for this one yet. */
  envelope: SealedEnvelope | null;
}

/** What a device signs to prove that its two keys belong together and to this person. */
export function deviceProofBytes(userId: string, boxKey: string, signKey: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(['lx-device-v1', userId, boxKey, signKey].join('\n'));
}
