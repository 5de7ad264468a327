// The devices that this person has met, with the keys they were first seen with.
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { checkPin, type PinMap, type PinVerdict } from '#shared/crypto/share/pin-rule.ts';
import type { ShareDevice } from '#shared/crypto/share/service-routes.ts';
import { atomicWrite, codeOf } from '../../files/atomic-write.ts';

export class PinStore {
  readonly #path: string;
  #pins: PinMap | null = null;
  #queue: Promise<unknown> = Promise.resolve();

  constructor(path: string) {
    this.#path = path;
  }

  check(userId: string, device: ShareDevice): Promise<PinVerdict> {
    const result = this.#queue.then(async () => {
      const before = await this.#load();
      const { verdict, pins } = checkPin(before, userId, device);
      if (pins !== before) {
        await mkdir(dirname(this.#path), { recursive: true, mode: 0o700 });
        await atomicWrite(this.#path, JSON.stringify(pins), { mode: 0o600 });
        this.#pins = pins;
      }
      return verdict;
    });
    this.#queue = result.catch(() => {});
    return result;
  }

  /** Person to the signing keys of their devices. */
  async signKeys(): Promise<Map<string, ReadonlySet<string>>> {
    const people = Object.entries(await this.#load());
    return new Map(
      people.map(([userId, devices]) => [
        userId,
        new Set(Object.values(devices).map(({ signKey }) => signKey)),
      ]),
    );
  }

  /** A file that can't be read stops everything that relies on it: an empty one would trust anybody anew. */
  async #load(): Promise<PinMap> {
    if (this.#pins) return this.#pins;
    try {
      this.#pins = JSON.parse(await readFile(this.#path, 'utf8')) as PinMap;
    } catch (error) {
      if (codeOf(error) !== 'ENOENT') throw error;
      this.#pins = {};
    }
    return this.#pins;
  }
}
