// What all of the demo stands on: one sample world in the page, with its clock, its people's keys and whatever has been asked
// and sent in it. Everything that happens there is told by `emit`, as a real host tells it.
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import type { ReceivedAsk, StoredDelivery, TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import type { DemoSettings } from './settings.ts';

export interface World {
  /** When it was made: its story is dated from then. */
  readonly t0: number;
  readonly settings: DemoSettings;
  /** Of the page's address, where that chooses what is played; null without it. */
  param(name: string): string | null;
  now(): number;
  nextId(prefix: 'a' | 'ra' | 'rt' | 'dl'): string;
  emit(event: TeammateHostEvent): void;
  after(ms: number, act: () => void): void;
  wait(ms: number): Promise<void>;
  st: WorldState;
  /** By target, one of each computer. `target.offers` holds a `SealedOffer` without seals beside it. */
  offers: Map<string, OfferPlaintext[]>;
  /** By delivery: what a thread shows of it. */
  files: Map<string, ReceivedFile>;
  /** By delivery: those whose bytes are made when somebody opens them. */
  unmade: Map<string, () => Promise<void>>;
  /** By delivery: the device that has sealed it. */
  senders: Map<string, string>;
  /** By delivery: one whose bytes are still on their way, and when they are all here. */
  onTheWay: Map<string, { delivery: StoredDelivery; from: number; until: number }>;
  keys: DemoKeys;
  /** Connections with firms that the person has ended. */
  revoked: Set<string>;
  /** Those of the person's own devices that they have taken out. */
  removedDevices: Set<string>;
  /** What the person has set for their devices. */
  own: { deviceName: string; ownReach: 'home' | 'off'; ownUnlock: boolean; autoNotice: boolean };
  /** A row of an offer. `at`: when the computer has found it, `days`: how long before that the file was changed. */
  candidate(fields: CandidateFields, at: number): OfferCandidate;
}

export type CandidateFields = Partial<OfferCandidate> &
  Pick<OfferCandidate, 'ref' | 'name'> & { days?: number };

export interface WorldState {
  /** The newest first, as `received`. */
  sent: TeammateAsk[];
  received: ReceivedAsk[];
  /** Of the main team. */
  people: TeammatePerson[];
  folders: FolderRule[];
  /** The sealed bytes, by delivery. */
  ciphers: Map<string, Uint8Array<ArrayBuffer>>;
  /** What has landed last. */
  arrived: { deliveryId: string; name: string; type: string; sizeBytes: number } | null;
  /** Waits to be told once. */
  problem: Omit<Extract<TeammateHostEvent, { type: 'receive-problem' }>, 'type'> | null;
  /** One step of a file that moves. */
  tick?(): void;
  control?(targetId: string, action: 'pause' | 'resume' | 'cancel'): Promise<void>;
}

/** The keys of all sample devices, each made with its first use. */
export interface DemoKeys {
  publicKeyOf(deviceId: string): string;
  secretKeyOf(deviceId: string): string;
}

/** One file of the sample library. All that any row says of it stands in the file that opens. */
export interface LibraryFile {
  ref: string;
  name: string;
  /** Below the home folder: "Documents/Lease". */
  folder: string;
  owner: LibraryOwner;
  /** So long ago it was changed: the story is always of now. */
  days: number;
  text: string;
  facts: Readonly<Record<string, string>>;
  /** The key of its picture in the asset table. */
  picture?: string;
  sensitive?: SensitiveLabel[];
}

export type LibraryOwner = 'ada' | 'ben' | 'chiara' | 'dana' | 'emil';
