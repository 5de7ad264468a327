// The people whom somebody may ask, the spaces they share, and the devices they use.
import type { SealedAskableList } from '../../asks/askable/askable-list.ts';
import type { DeviceKind } from './trust.ts';

/** A device of another person, as far as others need to know it. */
export interface PersonDevice {
  id: string;
  kind: DeviceKind;
  /** "darwin", "win32" and "linux" for computers, "ios" and "android" for phones, "web" for browsers. */
  platform: string;
  name: string;
  publicKey: string;
  /** What its program can do besides answering, such as "look": search again with other words. */
  caps?: string[];
}

export interface TeammatePerson {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
  isMe: boolean;
  online: boolean;
  devices: PersonDevice[];
  /** The person has come into the team by an invitation of theirs. */
  invitedMe?: boolean;
  /** The folders that they may be asked for, where their lists opened here. */
  askableFolders?: string[];
}

/** A person as the service tells of them: it can't open the lists. */
export interface ListedPerson extends Omit<TeammatePerson, 'askableFolders'> {
  askableSealed?: SealedAskableList[];
}

export interface TeammateWorkspaceView {
  id: string;
  name: string;
  kind: 'PERSONAL' | 'STANDARD';
  enabled: boolean;
  canConnectClients?: boolean;
  canInvite?: boolean;
  memberCount?: number;
  /** Its members may let files go without being asked. */
  autoSendAllowed?: boolean;
  canChangeSettings?: boolean;
}

/** One of the person's own devices. */
export interface TeammateDevice {
  id: string;
  userId: string;
  name: string;
  kind: DeviceKind;
  platform: string;
  /** What is sealed for the device is sealed to this key, in base64. */
  publicKey: string;
  lastSeenAt: string | null;
  createdAt: string;
  /** The person's computers that have confirmed it. */
  confirmedBy: string[];
  /** Of computers: whether they are connected now. */
  online?: boolean;
  /** Absent while it is signed in. */
  revokedAt?: string;
  inChain?: boolean;
  caps?: string[];
}

/** A known device has another key now. Nothing is sealed to it until the person accepts the new code. */
export interface KeyWarning {
  userId: string;
  deviceId: string;
  pinnedCode: string;
  currentCode: string;
}

export interface DeviceNotice {
  userId: string;
  deviceId: string;
  own: boolean;
  needsConfirm: boolean;
  name?: string;
  safetyCode: string;
}
