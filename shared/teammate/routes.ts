// What the service is asked for the teammate: who asks whom, and sealed values of fixed sizes. No name, word or byte of a
// file is ever in them. The service's tables are checked against these lists by `RoutesFor`.
import type { SealedAskableList } from '../asks/askable/askable-list.ts';
import type { DeviceSeals, SealedEnvelope } from '../crypto/envelope.ts';
import type { AskDecision, AskScope, ReceivedAsk, SendFailure, TeammateAsk } from './records/asks.ts';
import type { BlockedPerson, BlockReport, GiftBlocked } from './records/blocks.ts';
import type { Connection, ConnectionInvite, ConnectPreview } from './records/connections.ts';
import type { DriveFile } from './records/drive-files.ts';
import type {
  GrowSettings,
  InviteRule,
  JoinedFriend,
  MadeTeamInvite,
  NewInvite,
  NumberMatch,
  OpenTeamInvite,
  RedeemedInvite,
} from './records/invites.ts';
import type { SendAddress, SendingRoom } from './records/own-sends.ts';
import type { ListedPerson, TeammateDevice } from './records/people.ts';
import type { PickLinkView, PickMode, VisitedLink, VisitedRequest } from './records/photo-links.ts';
import type { Team, TeamPerson } from './records/teams.ts';
import type { ChainPin, DeviceKind, TrustEntry, TrustHead } from './records/trust.ts';

export interface TeammateRoutes
  extends AccountRoutes,
    AskRoutes,
    BlockRoutes,
    ConnectionRoutes,
    DeliveryRoutes,
    DriveRoutes,
    GiftRoutes,
    GrowRoutes,
    InviteRoutes,
    PhoneRoutes,
    PhotoLinkRoutes,
    RuleNoteRoutes,
    TeamRoutes,
    TrustRoutes {}

type Done = { success: true };

export interface AccountRoutes {
  'GET /teammate/config': { answer: TeammateConfig };
  'GET /teammate/account': { answer: TeammateAccount };
  /** What the person is told of. */
  'GET /teammate/alerts': { answer: TeammateAlerts };
  'PATCH /teammate/alerts': { body: Partial<TeammateAlerts>; answer: Done };
  'GET /teammate/devices': { answer: { devices: TeammateDevice[] } };
  /** The same id with the same key is the same device. A new id, or none, is a new one. */
  'POST /teammate/devices': { body: NewDevice; answer: { device: TeammateDevice } };
  'PATCH /teammate/devices/:device': { body: { name: string }; answer: { device: TeammateDevice } };
  'DELETE /teammate/devices/:device': { answer: Done };
  /** One list for each person who may ask here; who isn't among them has none. */
  'PUT /teammate/devices/:device/askable': {
    body: { workspaceId: string; lists: Record<string, SealedAskableList> };
    answer: Done;
  };
  /** `deviceId` is the person's computer that confirms the device. */
  'POST /teammate/devices/:device/confirm': { body: { deviceId: string }; answer: Done };
  /** What was used on one day. */
  'POST /teammate/devices/:device/use': { body: object; answer: Done };
  /** Whether members may let files go there without being asked. */
  'PATCH /teammate/workspaces/:workspace': { body: { autoSendAllowed: boolean }; answer: Done };
  'GET /teammate/workspaces/:workspace/people': {
    query: { deviceId?: string };
    answer: { people: ListedPerson[] };
  };
}

export interface TeammateAlerts {
  askedMe: boolean;
  fileArrived: boolean;
  /** By mail. */
  missedAskEmail: boolean;
}

export interface AskRoutes {
  'GET /teammate/asks': {
    query: AskBox & { workspaceId?: string; limit?: number; before?: string; with?: string };
    answer: { asks: (TeammateAsk | ReceivedAsk)[]; nextCursor?: string };
  };
  /** Asked by the person's computer, it counts as delivered. */
  'GET /teammate/asks/:ask': {
    query: AskBox & { with?: string };
    answer: { ask: TeammateAsk | ReceivedAsk };
  };
  /** The same `clientRequestId` gives the same ask. */
  'POST /teammate/asks': { body: NewAsk; answer: { ask: TeammateAsk } };
  'POST /teammate/asks/:ask/cancel': { answer: Done };
  /** Also before the ask has come: then it is never made. */
  'POST /teammate/asks/cancel': { body: { clientRequestId: string }; answer: { askId: string | null } };
  'POST /teammate/targets/:target/offer': { body: NewOffer; answer: Done };
  /** 409 when it was decided before. */
  'POST /teammate/targets/:target/decide': { body: NewDecision; answer: Done };
  /** The computer couldn't send what was chosen, or the rule that had sent it was stopped: the person decides again. */
  'POST /teammate/targets/:target/failed': {
    body: { deviceId: string; reason: SendFailure | 'stopped' };
    answer: Done;
  };
  'POST /teammate/targets/:target/look-again': {
    body: { deviceId: string; look?: DeviceSeals };
    answer: { at: string };
  };
  /** Null sends it now. `ready` is said by the computer that has what was chosen. */
  'POST /teammate/targets/:target/schedule': {
    body: { deviceId: string; at: string | null; ready?: boolean };
    answer: Done;
  };
}

/** The service refuses what a blocked person asks or sends. */
export interface BlockRoutes {
  'GET /teammate/blocks': { answer: { people: BlockedPerson[] } };
  'PUT /teammate/blocks/:user': { body: { report?: BlockReport }; answer: { reported: boolean } };
  'DELETE /teammate/blocks/:user': { answer: Done };
  /** Files that come unasked. */
  'GET /teammate/gift-blocks': { answer: { people: GiftBlocked[] } };
  'PUT /teammate/gift-blocks/:user': { body: object; answer: Done };
  'DELETE /teammate/gift-blocks/:user': { answer: Done };
}

export interface ConnectionRoutes {
  /** Those of the firms that the caller runs, and those in which they are the client. */
  'GET /teammate/connections': {
    query?: { deviceId: string };
    answer: { connections: Connection[] };
  };
  /** The link is made of the token and of the key of `deviceId`, which the caller adds. */
  'POST /teammate/connections': {
    body: ConnectionInvite & { deviceId: string };
    answer: { connection: Connection; token: string };
  };
  /** The link before it opens nothing any more. */
  'POST /teammate/connections/:connection/link': { body: { deviceId: string }; answer: { token: string } };
  'DELETE /teammate/connections/:connection': { answer: Done };
  'GET /teammate/connections/connect/:token': { answer: ConnectPreview };
  /** `pin` is the inviter's key, sealed for the caller's own devices. */
  'POST /teammate/connections/connect/:token': {
    body: { pin?: DeviceSeals };
    answer: { connection: Connection };
  };
  /** Where the teammate has a place of its own: an address there that signs the caller in once. */
  'POST /teammate/web-code': { body: { askId?: string; state?: string }; answer: { url: string } };
}

export interface DeliveryRoutes {
  /** The asker's devices are told at once, and begin to fetch. */
  'POST /teammate/targets/:target/deliveries': { body: NewDelivery; answer: { deliveryId: string } };
  'GET /teammate/deliveries/:delivery/parts': {
    query: { deviceId: string };
    answer: DeliveryState;
  };
  /** The last part comes once the delivery is sealed. Waits for a part that is still to come, at most 20 s; then there is no content. */
  'GET /teammate/deliveries/:delivery/parts/:part': {
    query: { deviceId: string };
    answer: Response | undefined;
  };
  /** The body is the part's bytes, and "X-Part-Sha256" their digest. */
  'PUT /teammate/deliveries/:delivery/parts/:part': { query: { deviceId: string }; answer: Done };
  /** Every part is there. Parts count from 0, and are as long as `relayPartSize` says. */
  'POST /teammate/deliveries/:delivery/seal': { body: { deviceId: string }; answer: Done };
  'POST /teammate/deliveries/:delivery/hold': {
    body: { deviceId: string; action: 'pause' | 'resume' | 'cancel' };
    answer: Done;
  };
  'POST /teammate/deliveries/:delivery/saved': { body: { deviceId: string }; answer: Done };
  /** The asker keeps one of several files. */
  'POST /teammate/deliveries/:delivery/pick': {
    body: { deviceId: string; index: number; feedback?: DeviceSeals };
    /** How many others are gone now. */
    answer: { removed: number };
  };
}

/** Where the person can choose files of a Drive of theirs. */
export interface DriveRoutes {
  'GET /teammate/drive/files': { answer: { files: DriveFile[] } };
  'GET /teammate/drive/files/:file': { answer: Response };
}

/** Files that nobody has asked for. */
export interface GiftRoutes {
  /** For one person, or for everybody else in the workspace. */
  'GET /teammate/gifts/room': {
    query: { workspaceId: string; toUserId?: string };
    answer: { allowance: SendingRoom };
  };
  /**
   * One file. Answers an ask of each receiver's, decided for the device: its delivery is announced there. `missed` are the names of
   * those in a team who can't get it. Asked again, the same request goes to those who didn't get it.
   */
  'POST /teammate/gifts': { body: NewGift; answer: { asks: ReceivedAsk[]; missed?: string[] } };
}

/** Into a team. Whoever has the link of one may come in by it. */
export interface InviteRoutes {
  'POST /teammate/invites': { body: NewInvite; answer: MadeTeamInvite & { code: string } };
  'GET /teammate/invites': {
    query: { workspaceId: string };
    answer: { invites: OpenTeamInvite[]; rule: InviteRule };
  };
  'POST /teammate/invites/:invite/revoke': { body: object; answer: Done };
  'POST /teammate/invites/redeem': { body: { code: string }; answer: RedeemedInvite };
}

/** Finding those of one's contacts who are here already. */
export interface GrowRoutes {
  'GET /teammate/grow/find': { answer: GrowSettings };
  'PUT /teammate/grow/find': { body: { findable: boolean }; answer: GrowSettings };
  /** `GROW_BATCH` hashes at most. */
  'POST /teammate/grow/match': { body: { hashes: string[] }; answer: { matches: NumberMatch[] } };
  'GET /teammate/grow/joined': { answer: { joined: JoinedFriend[] } };
}

/** Asks that are answered from a phone's notifications. */
export interface PhoneRoutes {
  /** `token` is where the phone gets its notifications. */
  'POST /teammate/w3/phone/devices': { body: { token: string }; answer: { ok: boolean } };
  /** Once for each button of a notification. */
  'POST /teammate/w3/phone/redeem': {
    body: { token: string; askId: string; action: string; device?: string };
    answer: { ok: boolean; reason?: PhoneTokenRefusal };
  };
  /** With it the phone's share sheet makes links by itself. */
  'POST /teammate/links/drawer-grant': { body: object; answer: { token: string; expiresAt: string } };
}

export type PhoneTokenRefusal = 'unknown' | 'other-ask' | 'other-device' | 'expired';

/** Photos behind an address. Files are sent and fetched as bytes, sealed, with their digest beside them. */
export interface PhotoLinkRoutes {
  /** The sender's own. */
  'GET /teammate/links': { answer: { links: PickLinkView[] } };
  /** `sizes` are those of the sealed previews. */
  'POST /teammate/links': { body: { sizes: number[] }; answer: { id: string; base: string } };
  'POST /teammate/links/:link/pick': { body: { mode: PickMode; card: string }; answer: Done };
  'PUT /teammate/links/:link/files/:file': { answer: Done };
  /** From now on the link can be opened. */
  'POST /teammate/links/:link/seal': { answer: { expiresAt: string } };
  'PUT /teammate/links/:link/originals/:file': { answer: Done };
  'POST /teammate/links/:link/pick/requests/:request/:decision': { answer: Done };
  'POST /teammate/links/:link/revoke': { answer: Done };

  /** Whoever has the address may ask these, without an account. */
  'POST /teammate/links/:link/visits': { answer: VisitedLink };
  'GET /teammate/links/:link/files/:file': { answer: Response };
  /** Only the visitor and the sender learn the request's id: it opens the originals. */
  'POST /teammate/links/:link/pick/requests': {
    body: { items: number[]; note: string | null };
    answer: { id: string };
  };
  'GET /teammate/links/:link/pick/requests/:request': { answer: VisitedRequest };
  'GET /teammate/links/:link/pick/requests/:request/originals/:file': { answer: Response };
}

/** Between the devices of one person, about rules that live on another of them. */
export interface RuleNoteRoutes {
  'POST /teammate/devices/:device/rules': {
    /** It takes the place of one with the same `slot` from the same device that still waits. */
    body: { deviceId: string; sealed: SealedEnvelope; slot?: string };
    answer: Done;
  };
  'GET /teammate/devices/:device/rules': {
    answer: { notes: { id: string; from: string; sealed: SealedEnvelope }[] };
  };
  'DELETE /teammate/devices/:device/rules/:note': { answer: Done };
}

/** The workspaces that people share, as the teammate's screens show them. */
export interface TeamRoutes {
  /** The person's own space among them. */
  'GET /teammate/teams': { answer: Team[] };
  'GET /teammate/teams/:workspace/people': { answer: TeamPerson[] };
  /** Owners and admins may do this. */
  'PATCH /teammate/teams/:workspace/people/:user': { body: { role: 'ADMIN' | 'MEMBER' }; answer: Done };
  /** The owner alone hands the team over. */
  'POST /teammate/teams/:workspace/owner': { body: { userId: string }; answer: Done };
}

export interface TrustRoutes {
  'GET /teammate/trust': { answer: { entries: TrustEntry[]; head: TrustHead | null } };
  /** 409 "HeadMoved" when there is a newer entry than the one that this follows. */
  'POST /teammate/trust': { body: { entry: TrustEntry; deviceId: string }; answer: Done };
  'GET /teammate/trust/activity': {
    query: { deviceId: string };
    answer: { items: { id: string; senderDeviceId: string; sealed: SealedEnvelope }[] };
  };
  'POST /teammate/trust/activity': {
    body: { deviceId: string; copies: { recipientDeviceId: string; sealed: SealedEnvelope }[] };
    answer: Done;
  };
  'POST /teammate/pairings': { body: { open: PairingMessage }; answer: { pairingId: string } };
  /** Those of the caller's devices that wait to compare a code. */
  'GET /teammate/pairings': { answer: { joining: { pairingId: string; deviceId: string }[] } };
  'GET /teammate/pairings/:pairing': { answer: { slots: PairingSlots } };
  /** Each slot is written once. */
  'PUT /teammate/pairings/:pairing/:slot': { body: { message: PairingMessage }; answer: Done };
}

export interface TeammateAccount {
  userId: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface TeammateConfig {
  enabled: boolean;
  /** Where the teammate has a place of its own. */
  webOrigin?: string;
  /** Searching a phone's own photos, and from which version of its program on. */
  phoneMedia?: { enabled: boolean; minShell: string };
  models?: { extra?: Record<string, PublishedModel> };
  workspaces: {
    workspaceId: string;
    name: string;
    kind: 'PERSONAL' | 'STANDARD';
    memberCount: number;
    enabled: boolean;
    autoSendAllowed: boolean;
    canChangeSettings: boolean;
    permissions: Record<string, boolean>;
  }[];
}

/** One that devices load by themselves, or flags of what runs it. */
export interface PublishedModel {
  name?: string;
  files?: { path: string; sha256: string; bytes: number }[];
  flags?: Record<string, string>;
}

export interface NewDevice {
  deviceId?: string;
  name: string;
  kind: DeviceKind;
  platform: string;
  publicKey: string;
  caps?: string[];
}

/** Which side of an ask is read, and the device that reads it: it gets what is sealed for it. */
export interface AskBox {
  box: 'sent' | 'received';
  deviceId?: string;
}

export interface NewAsk {
  workspaceId: string;
  scope: AskScope;
  toUserId?: string;
  toUserIds?: string[];
  text: string;
  reason?: string;
  deviceId?: string;
  clientRequestId?: string;
}

export interface NewGift {
  workspaceId: string;
  to: SendAddress;
  deviceId: string;
  /** The same one gives the same asks. */
  clientRequestId: string;
  /** Of several files that go together. */
  batchId?: string;
}

export interface NewOffer {
  /** The computer that has searched. */
  deviceId: string;
  sealed: DeviceSeals;
  rev: number;
  searchedAt: string;
}

export interface NewDecision {
  deviceId: string;
  decision: AskDecision;
  /** The computer that is to send it. */
  agentDeviceId?: string;
  /** The choice for the computer that is to send it, unless that decides by itself. */
  choice?: SealedEnvelope;
  /** Sent by a standing rule. */
  auto?: boolean;
}

export interface NewDelivery {
  deviceId: string;
  /** Announced twice under one id, it is one delivery. */
  deliveryId?: string;
  /** Of the whole sealed stream. */
  sizeBytes: number;
  parts: number;
  /** The file key for each device that may open it. */
  keys: DeviceSeals;
  /** Several files for one ask, of which this is one. */
  answerSet?: { batchId: string; files: number };
}

export interface DeliveryState {
  parts: number;
  /** Those that are there. */
  have: number[];
  sealed: boolean;
  paused: boolean;
  sizeBytes: number;
  /** A device of the asker's has all of it. */
  fetched: boolean;
  askId: string;
  targetId: string;
  ownerId: string;
  /** The owner's device that sends, and the file key that it has sealed for each of the asker's. */
  fromDeviceId: string;
  /** The device on which it was asked for. */
  toDeviceId: string | null;
  keys: DeviceSeals;
}

export type PairingSlot = 'open' | 'joiner' | 'trusted' | 'reveal' | 'result';
export type PairingSlots = Partial<Record<PairingSlot, PairingMessage>>;

/** `mac` proves it where both have the secret of a QR code. */
export interface PairingMessage {
  msg: { pin?: ChainPin; [field: string]: unknown };
  mac?: string;
}
