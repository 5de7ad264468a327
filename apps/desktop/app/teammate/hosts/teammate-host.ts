// The one object through which the teammate's screens reach people, asks, offers, files, devices and folders. There is
// one for plain browsers and one beside the computer's own program; screens never ask which. What may be missing is
// tested before it is called.
import type { DeviceSeals } from '#shared/crypto/envelope.ts';
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { ChainUi } from '#shared/teammate/chain/chain-ui.ts';
import type { ReviewLog } from '#shared/teammate/learning/review-log.ts';
import type { AskDecision, AskScope, ReceivedAsk, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { BlockedPerson, BlockReport, GiftBlocked } from '#shared/teammate/records/blocks.ts';
import type { FolderPatch, FolderRule, FolderSuggestion } from '#shared/teammate/records/folder-rule.ts';
import type { AgentStatus, TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { ListenHost } from '#shared/teammate/records/listening.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type {
  ChoiceAnswer,
  OfferCandidate,
  OfferOpenState,
  OfferPlaintext,
  SendMode,
} from '#shared/teammate/records/offers.ts';
import type {
  DeviceNotice,
  KeyWarning,
  TeammateDevice,
  TeammatePerson,
  TeammateWorkspaceView,
} from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { SentItem } from '#shared/teammate/records/sent-item.ts';
import type { TriedSearch } from '#shared/teammate/records/tried-search.ts';
import type { ConnectionPin } from '#shared/teammate/sealed/opening/connection-pin.ts';
import type { BlackoutCopy } from '../blackout/make-copy.ts';
import type { UpdatesHost } from '../settings/versions/desktop-version-row.tsx';
import type { PickupHost } from '../summon/menu/pickup.tsx';
import type { ReadyService } from '../thread/computers/use-ready-state.ts';

export interface TeammateHost {
  caps: TeammateHostCaps;
  /** Searches one's own files. */
  mine?: MineHost;
  subscribe(hear: (event: TeammateHostEvent) => void): () => void;

  me?(): Promise<{ userId: string; displayName: string; avatarUrl: string | null } | null>;
  workspaces(): Promise<TeammateWorkspaceView[]>;
  /** Fails with a code when this device can't take part. */
  ensureDevice(): Promise<HostDevice>;
  /** After "DEVICE_WIPED". */
  setUpDeviceAgain?(): void | Promise<void>;
  people(workspaceId: string): Promise<TeammatePerson[]>;

  ask(input: AskInput): Promise<TeammateAsk>;
  /** Null when the service has no such ask. */
  askById?(askId: string, box: 'sent' | 'received'): Promise<TeammateAsk | ReceivedAsk | null>;
  sent(workspaceId: string): Promise<TeammateAsk[]>;
  received(workspaceId: string): Promise<ReceivedAsk[]>;
  cancel(askId: string): Promise<void>;
  /** An ask that may not have reached the service yet; answers its id if it has. */
  cancelRequest?(clientRequestId: string): Promise<string | null>;

  openOffer(ask: ReceivedAsk): Promise<OfferOpenState>;
  lookAgain(ask: ReceivedAsk, words?: string | null): Promise<{ at: string }>;
  /** "stale" when it was answered before. */
  decide(
    ask: ReceivedAsk,
    decision: AskDecision,
    ref?: string | null,
    offer?: OfferPlaintext | null,
    answer?: ChoiceAnswer | null,
  ): Promise<'done' | 'stale'>;
  decideMany?(targetId: string, refs: string[], mode: SendMode, rev: number): Promise<void>;
  pickOption?(
    askId: string,
    deliveryId: string,
    index: number,
  ): Promise<{ index: number; removed: boolean; feedback: string }>;
  /** Null sends it now, or drops the time. */
  schedule?(ask: ReceivedAsk, at: string | null): Promise<void>;

  receive(ask: TeammateAsk, targetId: string, options?: ReceiveOptions): Promise<ReceivedFile>;
  /** Whether it lies on this computer already: then receiving it takes no time. */
  isHere?(deliveryId: string): Promise<boolean>;
  save(file: ReceivedFile): Promise<void>;
  open?(file: ReceivedFile): Promise<void>;
  receivedThumbnail?(file: ReceivedFile): Promise<string | null>;
  viewReceived?(file: ReceivedFile): Promise<void>;

  /** Files that the person has chosen on this device. Fails with "STOPPED" when the service has ended the delivery. */
  sendChosenFiles?(targetId: string, files: File[]): Promise<void>;
  ownsCandidate?(candidate: OfferCandidate): boolean;
  candidateFile?(candidate: OfferCandidate): Promise<ReceivedFile | null>;
  candidateThumbnail?(candidate: OfferCandidate, options?: { size?: 'card' }): Promise<string | null>;
  viewCandidate?(candidate: OfferCandidate): Promise<void>;

  /** What this computer has sent for which ask, also by itself. */
  sentHere?(): Promise<SentItem[]>;

  /** One of this computer's own PDFs, whose private numbers can be covered; null for any other file. */
  blackoutRead?(
    ask: ReceivedAsk,
    candidate: OfferCandidate,
  ): Promise<{ bytes: Uint8Array; name: string } | null>;
  /** The copy goes in place of the file, for this ask. Fails with "BLACKOUT_LEAK" when it can't be vouched for. */
  blackoutStage?(
    ask: ReceivedAsk,
    candidate: OfferCandidate,
    copy: BlackoutCopy,
  ): Promise<{ proof: string; pages: number; bytes: number }>;
  /** The file itself goes again. */
  blackoutDrop?(ask: ReceivedAsk, candidate: OfferCandidate): Promise<void>;

  setSettings(patch: Partial<AgentSettings>): Promise<void>;
  settings?(): Promise<AgentSettings>;
  setPaused?(on: boolean): Promise<void>;
  /** Whether the person's uses are counted here. */
  useCounts?: UseCounts;
  /** Other programs with an AI of their own that may search the person's files. */
  assistants?: AssistantsHost;
  /** Of the computer's own program. */
  updates?: UpdatesHost;
  /** Copies of a folder that are kept ready on another computer. */
  ready?: ReadyService;
  /** What was left on one device is picked up on another. */
  pickup?: PickupHost;
  setTeamAutoSend?(workspaceId: string, on: boolean): Promise<void>;
  agentStatus?(): Promise<AgentStatus>;

  myDevices(): Promise<TeammateDevice[]>;
  /** The person's own log of their devices. */
  deviceChain?(): ChainUi | null;
  keyWarnings(): KeyWarning[];
  deviceNotices(): DeviceNotice[];
  trustKey(deviceId: string, shownCode: string): Promise<void>;
  confirmDevice(deviceId: string): Promise<void>;
  rejectDevice(deviceId: string): Promise<void>;
  dismissDeviceNotice(deviceId: string): Promise<void>;
  signOutDevice(options?: { eraseLearned?: boolean }): Promise<void>;
  /** Tells this device, and the person's computers but for those in `except`, an inviter's key. Null where there is nobody to tell. */
  sealPinTo?(
    pin: Pick<ConnectionPin, 'userId' | 'deviceId' | 'publicKey'>,
    except: ReadonlySet<string>,
  ): Promise<DeviceSeals | null>;

  /** Null when the person has cancelled. Fails with a code when the folder can't be shared. */
  addFolder(options?: { workspaceIds?: string[] }): Promise<FolderRule | null>;
  updateFolder(path: string, patch: FolderPatch): Promise<FolderRule>;
  removeFolder?(path: string): Promise<void>;
  folders?(): Promise<FolderRule[]>;
  suggestFolders?(): Promise<FolderSuggestion[]>;
  shareSuggestedFolder?(path: string, options?: { workspaceIds?: string[] }): Promise<FolderRule>;
  requestFolderPermission?(path: string): Promise<string>;
  /** Shares a folder that may hold what was asked for, and looks again once it was read. */
  shareFolderForAsk?(ask: ReceivedAsk): Promise<FolderForAsk>;
  /** What a person of the team would get, or anybody of it; nothing leaves for it. */
  trySearch?(text: string, options: { asUserId?: string; workspaceId: string }): Promise<TriedSearch>;
  /** Where recordings are listened to. */
  listen?: ListenHost;

  recordReview?(review: ReviewLog): Promise<unknown>;
  copySecret?(text: string): Promise<boolean>;

  /** Those whose files don't come unasked any more. */
  giftBlocks?(): Promise<GiftBlocked[]>;
  blockGifts?(senderId: string): Promise<void>;
  unblockGifts?(userId: string): Promise<void>;
  /** All three, or none. */
  blockPerson?(userId: string, report: BlockReport | null): Promise<{ reported: boolean }>;
  blockedPeople?(): Promise<BlockedPerson[]>;
  unblockPerson?(userId: string): Promise<void>;
}

export interface FolderForAsk {
  folder: FolderRule;
  /** It was shared before. */
  already: boolean;
  /** The firm that asks may not ask for it, and nothing was changed. */
  firmMissing?: true;
  /** When a look was asked for; null as long as the folder is being read. */
  at: string | null;
}

export interface TeammateHostCaps {
  shareFolders: boolean;
  searchesHere: boolean;
  savesToDisk: boolean;
  startAtLogin: boolean;
  /** Only where this device keeps what it learns. */
  keepsLearning?: true;
  /** Where this device keeps what it learns: "phone", "browser" or another place. */
  learnPlace?: string;
}

export interface UseCounts {
  get(): Promise<{ available: boolean; on: boolean }>;
  set(on: boolean): Promise<{ available: boolean; on: boolean }>;
}

export interface AssistantsHost {
  state(): Promise<AssistantsState>;
  set(on: boolean): Promise<AssistantsState>;
  /** Adds the one that asks next. */
  connect(): Promise<AssistantsState>;
  disconnect(id: string): Promise<AssistantsState>;
}

export interface AssistantsState {
  available: boolean;
  on: boolean;
  /** One can be connected. */
  ready: boolean;
  assistants: readonly { id: string; name: string }[];
}

export interface HostDevice {
  id: string;
  name: string;
  platform: string;
  /** Of the key that lies here, whatever the service tells of it. */
  safetyCode?: string;
}

export interface AskInput {
  workspaceId: string;
  scope: AskScope;
  toUserId?: string;
  toUserIds?: string[];
  text: string;
  reason?: string;
  clientRequestId?: string;
}

export interface ReceiveOptions {
  deliveryId?: string;
  onHeader?: (header: ArrivalHeader) => void;
  /** Is shown what has come so far, a few times a second. It isn't proven yet. */
  onPaint?: (paint: ArrivalPaint) => void;
}

/** The beginning of a file that is still on its way. */
export interface ArrivalPaint {
  /** Its place in a set. */
  entry: number;
  kind: 'image' | 'text';
  /** Of a picture; the address holds as long as the file is on its way. */
  dataUrl?: string;
  text?: string;
  /** Of the whole delivery. */
  bytes: number;
  total: number;
  /** The file's media type. */
  type: string;
}

/** What a delivery holds, told before its bytes. */
export interface ArrivalHeader {
  kind: string;
  name: string;
  type: string;
  entries: { role: string; name: string; type: string }[];
}
