// What the service keeps of the teammate: who has which devices, who asks whom, and sealed values that it can't open. Lists
// are files of their own; sealed values lie beside them, one file each.
import { createHash, randomUUID } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { existsSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeviceSeals } from '#shared/crypto/envelope.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type {
  AskScope,
  ReceivedStatus,
  ReceivedTarget,
  SealedWord,
  TeammateAsk,
} from '#shared/teammate/records/asks.ts';
import type { BlockedPerson, BlockReport } from '#shared/teammate/records/blocks.ts';
import type { SealedOffer } from '#shared/teammate/records/offers.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { TeammateAlerts } from '#shared/teammate/routes.ts';
import { codeOf } from '../../desktop/main/files/atomic-write.ts';
import type { World } from '../serving/area.ts';
import { oneForEach } from '../serving/one-for-each.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';
import { sampleBlocks, sampleConnections, sampleInvites } from './sample-people.ts';

export type KeptDevice = Omit<TeammateDevice, 'online' | 'inChain'>;

export interface KeptAsk {
  id: string;
  workspaceId: string;
  scope: AskScope;
  /** By which a firm asks its client. */
  connectionId?: string;
  /** Nobody asked: the target sends it to `from`. The request is the sender's. */
  gift?: { request: string; batch?: string };
  text: string;
  reason: string | null;
  /** Who asks, and with which device. */
  from: string;
  deviceId: string | null;
  clientRequestId: string | null;
  status: TeammateAsk['status'];
  createdAt: string;
  expiresAt: string;
  targets: KeptTarget[];
}

/** What is sealed in it lies in files of its own: `offerOf`. */
export interface KeptTarget
  extends Pick<ReceivedTarget, 'auto' | 'sendFailed' | 'scheduled' | 'lookAgain' | 'answerSet'> {
  id: string;
  ownerId: string;
  status: ReceivedStatus | 'CANCELLED' | 'EXPIRED';
  /** The ask has reached a computer of the person's. */
  delivered: boolean;
  /** Their phones have shown it, or would have. */
  phonesTold?: true;
  searchedAt: string | null;
  decidedAt: string | null;
  chosenAgentDeviceId: string | null;
  /** When the first of its computers has offered something. */
  offeredAt?: string;
  /** The computers that have answered. */
  offers: { agentDeviceId: string; rev: number }[];
  /** For the computer that it is sealed for. */
  choice?: SealedWord;
  look?: KeptWord;
  feedback?: KeptWord;
  /** In the order in which they were announced. */
  deliveries: string[];
}

/** For several devices. What is sealed lies in a file of its own: `wordOf`. */
export interface KeptWord extends Omit<SealedWord, 'sealed'> {
  /** Only in what was kept before it had one. */
  sealed?: DeviceSeals;
}

export interface KeptDelivery {
  id: string;
  targetId: string;
  /** The computer or browser that sends it. */
  deviceId: string;
  sizeBytes: number;
  parts: number;
  /** The digest of each part that is here. */
  have: Record<number, { sha256: string; bytes: number }>;
  keys: DeviceSeals;
  state: 'open' | 'paused' | 'sealed' | 'cancelled' | 'gone';
  createdAt: string;
  expiresAt: string;
  firstDownloadedAt: string | null;
  lastPartAt: string | null;
  savedBy: string[];
}

export interface KeptConnection {
  id: string;
  /** The firm. */
  workspaceId: string;
  /** Who has made the link, and the device whose key is in it. */
  by: string;
  deviceId: string;
  /** Null until somebody has accepted. */
  client: string | null;
  status: 'PENDING' | 'ACTIVE' | 'REVOKED';
  label: string;
  role: string | null;
  /** In lower case. */
  email: string | null;
  /** Null once it is spent. */
  token: string | null;
  createdAt: string;
  expiresAt: string;
}

export interface KeptInvite {
  id: string;
  /** Of its code. */
  digest: string;
  kind: 'link' | 'email';
  by: string;
  /** The team. */
  workspaceId: string;
  /** Where they were when they invited: their own space, if the team was made for it. */
  from: string;
  createdAt: string;
  expiresAt: string;
  maxUses: number;
  usedBy: { id: string; at: string }[];
  isRevoked: boolean;
}

type KeptBlock = Omit<BlockedPerson, 'avatarUrl'>;

/** Of one person: whom they hear of no more, and whose unasked files. */
export interface KeptBlocks {
  people: KeptBlock[];
  gifts: KeptBlock[];
}

export interface KeptReport extends BlockReport {
  by: string;
  about: string;
  createdAt: string;
}

export interface KeptList<T> {
  readonly value: T;
  /** To be called after each change. */
  keep(): void;
}

/** There is one for each service: two would write over each other. */
export const teammateStoreOf = oneForEach(
  (world: World) => new TeammateStore(join(world.options.folder, 'teammate')),
);

export class TeammateStore {
  readonly #folder: string;
  readonly devices: KeptList<KeptDevice[]>;
  readonly asks: KeptList<KeptAsk[]>;
  readonly deliveries: KeptList<KeptDelivery[]>;
  readonly connections: KeptList<KeptConnection[]>;
  readonly invites: KeptList<KeptInvite[]>;
  /** By the person who has blocked. */
  readonly blocks: KeptList<Partial<Record<string, KeptBlocks>>>;
  readonly reports: KeptList<KeptReport[]>;
  /** What each person wants to be told of, once they have said so. */
  readonly alerts: KeptList<Partial<Record<string, TeammateAlerts>>>;
  /** Tells by its id that something of a delivery has changed. */
  readonly news = new EventEmitter().setMaxListeners(0);
  /** Whether a person's own log of their devices has this one. Filled by whoever keeps that log. */
  inChain?: (userId: string, deviceId: string) => boolean;

  constructor(folder: string) {
    this.#folder = folder;
    this.devices = this.list<KeptDevice[]>('devices', []);
    this.asks = this.list<KeptAsk[]>('asks', []);
    this.deliveries = this.list<KeptDelivery[]>('deliveries', []);
    this.connections = this.list('connections', sampleConnections());
    this.invites = this.list('invites', sampleInvites());
    this.blocks = this.list('blocks', sampleBlocks());
    this.reports = this.list<KeptReport[]>('reports', []);
    this.alerts = this.list('alerts', {});
  }

  /** A list of an area's own; a name has one owner. */
  list<T extends object>(name: string, first: T): KeptList<T> {
    const path = join(this.#folder, `${name}.json`);
    const value = readKept<T>(path) ?? first;
    return { value, keep: () => writeKept(path, value) };
  }

  /** One of the person's own devices that are signed in; nothing for any other. */
  deviceOf(userId: string, deviceId: unknown): KeptDevice | undefined {
    return this.devices.value.find((one) => one.id === deviceId && one.userId === userId && !one.revokedAt);
  }

  /** The person doesn't want to hear of the other. */
  hasBlocked(userId: string, otherId: string): boolean {
    return this.blocks.value[userId]?.people.some((one) => one.userId === otherId) ?? false;
  }

  devicesOf(userId: string): KeptDevice[] {
    return this.devices.value.filter((device) => device.userId === userId && !device.revokedAt);
  }

  /** An ask and the asked person's side of it. */
  target(targetId: string): { ask: KeptAsk; target: KeptTarget } | undefined {
    for (const ask of this.asks.value) {
      const target = ask.targets.find(({ id }) => id === targetId);
      if (target) return { ask, target };
    }
    return undefined;
  }

  /** Sealed values, each known by its name; nothing is there under any other. */
  putSealed(name: string, value: object): void {
    writeKept(this.#sealedPath(name), value);
  }

  sealed<T extends object>(name: string): T | null {
    try {
      return JSON.parse(readFileSync(this.#sealedPath(name), 'utf8'));
    } catch (error) {
      if (codeOf(error) === 'ENOENT') return null;
      throw error;
    }
  }

  dropSealed(name: string): void {
    rmSync(this.#sealedPath(name), { force: true });
  }

  offerOf(targetId: string, agentDeviceId: string): SealedOffer | null {
    return this.sealed<SealedOffer>(offerName(targetId, agentDeviceId));
  }

  putOffer(targetId: string, offer: SealedOffer): void {
    this.putSealed(offerName(targetId, offer.agentDeviceId), offer);
  }

  /** Answers what its target keeps of it. */
  putWord(kind: 'look' | 'feedback', targetId: string, sealed: DeviceSeals, about: KeptWord): KeptWord {
    this.putSealed(`${kind} ${targetId}`, sealed);
    return about;
  }

  /** As it is for one device. */
  wordOf(kind: 'look' | 'feedback', target: KeptTarget, deviceId: string | null): SealedWord | undefined {
    const word = target[kind];
    const all = word && deviceId && (word.sealed ?? this.sealed<DeviceSeals>(`${kind} ${target.id}`));
    return all && Object.hasOwn(all, deviceId) ? { ...word, sealed: all[deviceId]! } : undefined;
  }

  /** Its parts are removed, and whoever waits for one learns of it. */
  async endDelivery(delivery: KeptDelivery, state: 'cancelled' | 'gone'): Promise<void> {
    delivery.state = state;
    this.deliveries.keep();
    this.news.emit(delivery.id);
    // One may just be arriving.
    const patiently = { recursive: true, force: true, maxRetries: 10, retryDelay: 50 };
    await rm(await this.folderOf(delivery.id), patiently);
  }

  async endTravelling({ deliveries }: KeptTarget): Promise<void> {
    for (const delivery of this.deliveries.value) {
      const isUnderWay = delivery.state === 'open' || delivery.state === 'paused';
      if (isUnderWay && deliveries.includes(delivery.id)) await this.endDelivery(delivery, 'cancelled');
    }
  }

  /** For the parts of a delivery. */
  async folderOf(deliveryId: string): Promise<string> {
    if (!isId(deliveryId)) throw new Error('No delivery has such an id');
    const path = join(this.#folder, 'deliveries', deliveryId);
    await mkdir(path, { recursive: true });
    return path;
  }

  /** Those of a delivery that lie on the disk, with their lengths. */
  partsOf(deliveryId: string): [part: number, bytes: number][] {
    const folder = join(this.#folder, 'deliveries', deliveryId);
    const names = existsSync(folder) ? readdirSync(folder) : [];
    return names.map((name) => [Number.parseInt(name, 10), statSync(join(folder, name)).size]);
  }

  /** A name may hold anything: its file is named after its digest. */
  #sealedPath(name: string): string {
    return join(this.#folder, 'sealed', `${createHash('sha256').update(name).digest('hex')}.json`);
  }
}

export function newId(): string {
  return randomUUID();
}

const offerName = (targetId: string, agentDeviceId: string) => `offer ${targetId} ${agentDeviceId}`;
