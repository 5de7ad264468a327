// Pages that travel sealed between people's devices: who shares with whom, and packages that nobody here can open. It is
// all kept on disk, the packages as they came.
import { createHash, randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { DeviceSeals } from '#shared/crypto/envelope.ts';
import type { ShareRole } from '#shared/crypto/share/manifest.ts';
import type { ShareDevice } from '#shared/crypto/share/service-routes.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

export interface KeptDevice extends ShareDevice {
  userId: string;
  name: string;
  platform: string;
}

export interface KeptShare {
  id: string;
  ownerId: string;
  people: { email: string; role: ShareRole }[];
  stopped: boolean;
}

export interface KeptPackage {
  id: string;
  shareId: string;
  senderId: string;
  deviceId: string;
  kind: string;
  sizeBytes: number;
  cipherSha256: string;
  keys: DeviceSeals;
  /** Its bytes are here. */
  isComplete: boolean;
  /** The devices that are done with it. */
  acked: string[];
}

interface Kept {
  devices: KeptDevice[];
  shares: KeptShare[];
  packages: KeptPackage[];
}

export class SealedShares {
  readonly #folder: string;
  readonly #kept: Kept;

  constructor(folder: string) {
    this.#folder = folder;
    const path = join(folder, 'shares.json');
    this.#kept = readKept<Kept>(path) ?? { devices: [], shares: [], packages: [] };
  }

  get devices(): readonly KeptDevice[] {
    return this.#kept.devices;
  }

  get packages(): readonly KeptPackage[] {
    return this.#kept.packages;
  }

  share(id: string): KeptShare | undefined {
    return this.#kept.shares.find((share) => share.id === id);
  }

  package(id: string): KeptPackage | undefined {
    return this.#kept.packages.find((sent) => sent.id === id);
  }

  /** A device that registers again with the same keys stays the same. */
  register(device: Omit<KeptDevice, 'id'>): KeptDevice {
    const known = this.#kept.devices.find(
      ({ userId, boxKey, signKey }) =>
        userId === device.userId && boxKey === device.boxKey && signKey === device.signKey,
    );
    const registered = known ?? { id: randomUUID(), ...device };
    if (!known) this.#kept.devices.push(registered);
    this.keep();
    return registered;
  }

  addShare(ownerId: string, people: KeptShare['people']): KeptShare {
    const share = { id: randomUUID(), ownerId, people, stopped: false };
    this.#kept.shares.push(share);
    this.keep();
    return share;
  }

  addPackage(sent: Omit<KeptPackage, 'id' | 'isComplete' | 'acked'>): KeptPackage {
    const added = { id: randomUUID(), ...sent, isComplete: false, acked: [] };
    this.#kept.packages.push(added);
    this.keep();
    return added;
  }

  /** False when these aren't the bytes that were announced. */
  async putBlob(sent: KeptPackage, bytes: Uint8Array): Promise<boolean> {
    const digest = createHash('sha256').update(bytes).digest('hex');
    if (bytes.length !== sent.sizeBytes || digest !== sent.cipherSha256) return false;
    await atomicWrite(this.#blobPath(sent), bytes);
    sent.isComplete = true;
    this.keep();
    return true;
  }

  readBlob(sent: KeptPackage): Promise<Uint8Array<ArrayBuffer>> {
    return readFile(this.#blobPath(sent));
  }

  /** To be called after a change of anything that was handed out. */
  keep(): void {
    writeKept(join(this.#folder, 'shares.json'), this.#kept);
  }

  #blobPath({ id }: KeptPackage): string {
    return join(this.#folder, `${id}.sealed`);
  }
}
