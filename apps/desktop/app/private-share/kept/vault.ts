// What the teammate has learned on this device, sealed, apart for each account. An account's data lies in a generation:
// some files and the one key that opens them. What can't be read now is never written over, and what is to be forgotten
// is gone everywhere, or the caller learns that a copy remains.
import { errCode } from '#shared/crypto/err-code.ts';
import type { Logger } from '../../core/log/logger.ts';
import {
  accountPrefix,
  bornAt,
  fileName,
  keptAccountName,
  keyName,
  NAME_RE,
  newGenerationName,
  partKind,
  USED,
} from './names.ts';
import type { KeptBlobStore, KeptKeyHandle, KeptKeyStore, KeptLegacySource } from './stores.ts';

/**
 * Keeps values in sealed files through a blob store and a key store, with one generation open at a
 * time. Public calls such as open, read, put and sweep wait in one queue, so each sees the blobs
 * and the open generation as the call before it left them. Opening picks or makes a generation,
 * moves older data in and notes the time of use; ports from store then read and write through its
 * key. The inventory is rebuilt from file names whenever it is needed, so the names are the only
 * index. A part whose read failed is held against writing until a read or a clear succeeds.
 */
export type KeptLog = Pick<Logger, 'debug' | 'info' | 'warn'>;

export interface KeptVaultOptions {
  blobs: KeptBlobStore;
  legacy: readonly KeptLegacySource[];
  log: KeptLog;
  now?: () => number;
}

/** How a learning engine keeps one part. */
export interface KeptPort {
  load(): Promise<unknown>;
  save(value: unknown): Promise<void>;
  clear(): Promise<void>;
  release(): Promise<void>;
}

/**
 * The name and the key belong together: files are named after the account and the generation, and
 * only this handle opens them.
 */
interface Generation {
  account: string;
  name: string;
  key: KeptKeyHandle;
}

/** Account to generation to its files. */
type Inventory = Map<string, Map<string, string[]>>;

/**
 * Ninety days come to 7,776,000,000 ms. The sweep compares with the time of last use, not with the
 * age of the generation.
 */
export const KEPT_UNUSED_DAYS = 90;
const DAY_MS = 86_400_000;

export class KeptVault {
  readonly #blobs: KeptBlobStore;
  readonly #keys: KeptKeyStore;
  readonly #legacy: readonly KeptLegacySource[];
  readonly #log: KeptLog;
  readonly #now: () => number;
  #open: Generation | null = null;
  /** The account whose key store failed: its learning lasts for this session. */
  #down: string | null = null;
  /**
   * Parts whose last read failed in the open generation. Saving, releasing and sealing check this
   * set first, since the file may still hold good data. Opening or closing an account empties it.
   */
  readonly #held = new Set<string>();
  /**
   * The tail of the queue. It never rejects, so one failed call doesn't stop those behind it.
   */
  #queue: Promise<unknown> = Promise.resolve();

  constructor({ blobs, legacy, log, now = Date.now }: KeptVaultOptions, keys: KeptKeyStore) {
    this.#blobs = blobs;
    this.#keys = keys;
    this.#legacy = legacy;
    this.#log = log;
    this.#now = now;
  }

  open(accountId: string): Promise<'open' | 'unavailable'> {
    return this.#inTurn(async () => {
      // The old account is let go before anything can fail, so a failed opening can't leave later
      // reads and saves going to the account before.
      this.#forgetOpen();
      const account = keptAccountName(accountId);
      let generation: Generation;
      // Every failure of resolving lands here, also one in listing the blobs or writing the
      // marker. The caller gets an answer instead of an error, and the account is remembered so
      // that its parts can still be cleared.
      try {
        generation = await this.resolve(account);
      } catch (error) {
        this.#log.warn('secure store unavailable; learning for this session only', errCode(error));
        this.#down = account;
        return 'unavailable';
      }
      // Older data moves in before the generation counts as open. Reads asked for meanwhile wait
      // in the queue, so they find the moved values.
      await this.#adoptInto(generation, accountId);
      await this.#touch(generation);
      this.#open = generation;
      this.#log.debug('opened', account.slice(0, 8));
      return 'open';
    });
  }

  close(): Promise<void> {
    return this.#inTurn(async () => this.#forgetOpen());
  }

  /** Null for a part that isn't there or is damaged; fails when it can't be read now. */
  read(part: string): Promise<unknown> {
    return this.#inTurn(async () => {
      if (!this.#open) return null;
      const file = partFile(this.#open, part);
      // The hold is set before the error goes on to the caller. An engine that then starts empty
      // can't save its empty state over the file.
      const read = await this.#open.key.read(file).catch((error) => {
        this.#held.add(part);
        this.#log.warn('a saved part could not be read now; it is left as it is', part, errCode(error));
        throw error;
      });
      // Any answer lifts the hold, also "damaged" or "none": the file's state is known now, so
      // writing can't destroy something readable.
      this.#held.delete(part);
      if (read.state === 'value') return read.value;
      if (read.state === 'damaged') {
        this.#log.warn('a saved part is damaged; starting it empty', part);
        // A failed removal is only logged. The part still reads as null, and a later save may
        // write to the same name.
        await this.#try('damaged part not removed', () => this.#blobs.remove(file));
      }
      return null;
    });
  }

  store(part: string): KeptPort {
    return {
      load: () => this.read(part),
      save: (value) =>
        this.#inTurn(async () => {
          // A save while nothing is open, or over a held part, resolves without writing; only the
          // log tells. A failing write does reject.
          if (!this.#open) this.#log.debug('closed; not saved', part);
          else if (this.#held.has(part)) this.#log.warn('not saved over a part that could not be read', part);
          else await this.#open.key.write(partFile(this.#open, part), value);
        }),
      clear: () => this.clearPart(part),
      release: () =>
        this.#inTurn(async () => {
          // Removes the file in the open generation only, where clearing goes through all
          // generations and the older sources. A held part stays.
          if (this.#open && !this.#held.has(part)) await this.#blobs.remove(partFile(this.#open, part));
        }),
    };
  }

  /** Forgets a part in all that the account has kept; fails when a copy stays. Needs no key. */
  clearPart(part: string): Promise<void> {
    return this.#inTurn(async () => {
      // When the key store failed, nothing is open, but the account is still known. Names alone
      // are enough to find the files.
      const account = this.#open?.account ?? this.#down;
      if (!account) return;
      const failures: unknown[] = [];
      const removed = (line: string, work: () => Promise<void>) => this.#try(line, work, part, failures);
      // Goes through generations whose key is away, too. Otherwise a forgotten part would come
      // back together with that key.
      for (const [generation, files] of (await this.inventory()).get(account) ?? []) {
        const own = fileName(account, generation, partKind(part));
        // The dot keeps other parts out: with a name ending in "a", the file "a.x" goes as well,
        // but "ab" stays.
        for (const file of files.filter((name) => name === own || name.startsWith(`${own}.`))) {
          await removed('part not removed', () => this.#blobs.remove(file));
        }
      }
      for (const source of this.#legacy.filter((older) => older.part === part)) {
        await removed('older data not removed', () => source.remove());
      }
      // Thrown only after every removal was tried, so one stubborn file doesn't save the others.
      // The last error stands for all, and the hold stays in that case.
      if (failures.length) throw failures.at(-1);
      this.#held.delete(part);
    });
  }

  /** Seals one part for an account, whether it is open or not. */
  put(accountId: string, part: string, value: unknown): Promise<boolean> {
    return this.#inTurn(async () => {
      const account = keptAccountName(accountId);
      const isOpen = this.#open?.account === account;
      if (isOpen && this.#held.has(part)) {
        this.#log.warn('not sealed over a part that could not be read', part);
        return false;
      }
      return this.#try(
        'not sealed',
        async () => {
          // The open account already has its key at hand. For another one this may create a
          // generation, and the open account stays as it is.
          const generation = isOpen && this.#open ? this.#open : await this.resolve(account);
          await generation.key.write(partFile(generation, part), value);
        },
        part,
      );
    });
  }

  /** True when nothing of the account is left. */
  erase(accountId: string): Promise<boolean> {
    return this.#inTurn(async () => {
      const account = keptAccountName(accountId);
      if (this.#open?.account === account) this.#forgetOpen();
      if (this.#down === account) this.#down = null;
      // Dropping a generation logs its failures and doesn't throw. That is why the inventory is
      // read again below: what is still listed is what is left.
      const found = (await this.inventory()).get(account) ?? new Map<string, string[]>();
      for (const [generation, files] of found) await this.dropGeneration(account, generation, files);
      await this.#removeLegacy();
      const left = (await this.inventory()).get(account)?.size ?? 0;
      // Names that don't fit the pattern never show up in the inventory, so they need a pass and
      // an answer of their own.
      const beside = await this.#dropAlongside(account);
      this.#log.info('erased', found.size, left, beside);
      return left === 0 && beside;
    });
  }

  /** Erases what hasn't been used for a long time; answers how many generations went. */
  sweep(): Promise<number> {
    return this.#inTurn(async () => {
      // With now at 10,000,000,000 the cutoff is 2,224,000,000: a generation last used at exactly
      // that time stays, one used a millisecond earlier goes.
      const cutoff = this.#now() - KEPT_UNUSED_DAYS * DAY_MS;
      // An account can stay open for longer than the limit, so its marker is renewed with every
      // sweep.
      if (this.#open) await this.#touch(this.#open);
      for (const source of this.#legacy) {
        await this.#try('older data not expired', async () => source.expire?.(cutoff), source.part);
      }
      let dropped = 0;
      for (const [account, generations] of await this.inventory()) {
        // This account is in use now, but its marker couldn't be renewed, so its age says nothing.
        if (account === this.#down) continue;
        for (const [generation, files] of generations) {
          if (this.#open?.account === account && this.#open.name === generation) continue;
          const used = await this.#lastUse(account, generation, files);
          // Null means that the marker couldn't be read. Unknown age is no reason to erase, so the
          // generation waits for another sweep.
          if (used === null || used >= cutoff) continue;
          await this.dropGeneration(account, generation, files);
          dropped++;
        }
        // Asks anew, as the loop walks over a list made before the drops. Strays go only when no
        // generation is left.
        if (!(await this.inventory()).has(account)) await this.#dropAlongside(account);
      }
      if (dropped) this.#log.info('erased unused data', dropped);
      return dropped;
    });
  }

  /** Takes over what an earlier program kept for an account that isn't open. */
  adoptLegacy(accountId: string): Promise<void> {
    return this.#inTurn(async () => {
      await this.#try('older data not moved', async () => {
        await this.#adoptInto(await this.resolve(keptAccountName(accountId)), accountId);
      });
    });
  }

  discardLegacy(): Promise<void> {
    return this.#inTurn(() => this.#removeLegacy());
  }

  /**
   * Takes no turn itself, and neither do resolve and dropGeneration. They are called from work
   * that already has its turn; waiting for the queue there would never end.
   */
  async inventory(): Promise<Inventory> {
    const found: Inventory = new Map();
    for (const name of (await this.#blobs.list()).sort()) {
      const [, account, generation] = NAME_RE.exec(name) ?? [];
      if (!account || !generation) continue;
      const generations = found.get(account) ?? new Map<string, string[]>();
      found.set(account, generations.set(generation, [...(generations.get(generation) ?? []), name]));
    }
    return found;
  }

  /** The oldest generation whose key is there. One whose key is away waits; one made meanwhile goes. */
  async resolve(account: string): Promise<Generation> {
    // Equal birth times are settled by name, so that the choice is the same each time: "b" born at
    // 100, "a" at 100 and "c" at 50 give c, a, b.
    const generations = [...((await this.inventory()).get(account) ?? [])].sort(
      ([one], [other]) => bornAt(one) - bornAt(other) || (one < other ? -1 : 1),
    );
    let chosen: Generation | null = null;
    for (const [name, files] of generations) {
      const key = await this.#keys.get(keyName(account, name));
      // No key means only that it isn't there now. The files stay, for the key may return. An
      // error from the key store is different: it ends the resolving.
      if (!key) continue;
      if (chosen) {
        await this.dropGeneration(account, name, files);
        this.#log.info('dropped a generation made while the key was away');
      } else {
        chosen = { account, name, key };
      }
    }
    if (chosen) return chosen;
    const name = newGenerationName(this.#now());
    // The marker comes before the key. If creating the key fails, a file still carries the name,
    // so the generation can be found and swept; a key without any file would never be found.
    await this.#touch({ account, name });
    return { account, name, key: await this.#keys.create(keyName(account, name)) };
  }

  /** The key goes first. Where it can't, one file stays, so that the generation is found and dropped again. */
  async dropGeneration(account: string, generation: string, files: readonly string[]): Promise<void> {
    const isKeyGone = await this.#try('key not deleted', () => this.#keys.delete(keyName(account, generation)));
    const used = fileName(account, generation, USED);
    for (const file of files) {
      if (file === used && !isKeyGone) continue;
      await this.#try('file not removed', () => this.#blobs.remove(file));
    }
  }

  async #adoptInto(generation: Generation, accountId: string): Promise<void> {
    for (const source of this.#legacy) {
      await this.#try(
        'older data not moved',
        async () => {
          const value = (await source.read(accountId)) ?? null;
          const file = partFile(generation, source.part);
          // A damaged part isn't "none", so older data doesn't replace it unless the source takes
          // precedence.
          if (value !== null && (source.beatsSealed || (await generation.key.read(file)).state === 'none')) {
            await generation.key.write(file, value);
            this.#log.info('moved older data into the vault', source.part);
          }
          // Reached only when reading and writing went well. An error skips it, and the older copy
          // is still there for the next opening.
          await source.remove();
        },
        source.part,
      );
    }
  }

  async #removeLegacy(): Promise<void> {
    for (const source of this.#legacy) {
      await this.#try('older data not removed', () => source.remove(), source.part);
    }
  }

  async #touch({ account, name }: Pick<Generation, 'account' | 'name'>): Promise<void> {
    await this.#blobs.write(fileName(account, name, USED), new TextEncoder().encode(String(this.#now())));
  }

  /** Null when it can't be told now. */
  async #lastUse(account: string, generation: string, files: readonly string[]): Promise<number | null> {
    const marker = fileName(account, generation, USED);
    // Without a marker the birth time in the generation's name counts as its last use.
    if (!files.includes(marker)) return bornAt(generation);
    let text = '';
    const isRead = await this.#try('last-used unreadable; not swept now', async () => {
      text = new TextDecoder().decode((await this.#blobs.read(marker)) ?? undefined);
    });
    if (!isRead) return null;
    // Number('') is 0, which would look like a use in 1970 and get the generation swept. An empty
    // marker becomes NaN instead and falls back to the birth time.
    const used = text.trim() ? Number(text) : Number.NaN;
    return Number.isFinite(used) ? used : bornAt(generation);
  }

  /** What a name of the account's holds that no generation knows: an unfinished write, say. */
  async #dropAlongside(account: string): Promise<boolean> {
    const names = await this.#blobs.list();
    const strays = names.filter((name) => name.startsWith(accountPrefix(account)) && !NAME_RE.test(name));
    let isGone = true;
    for (const stray of strays) {
      // The removal stands before isGone, so each stray is tried even after one has failed.
      isGone = (await this.#try('file not removed', () => this.#blobs.remove(stray))) && isGone;
    }
    return isGone;
  }

  #forgetOpen(): void {
    this.#open = null;
    this.#down = null;
    this.#held.clear();
  }

  /** A failure is logged by its code and remembered where somebody asks for it. */
  async #try(line: string, work: () => Promise<void>, part?: string, failures?: unknown[]): Promise<boolean> {
    try {
      await work();
      return true;
    } catch (error) {
      this.#log.warn(line, ...(part === undefined ? [] : [part]), errCode(error));
      failures?.push(error);
      return false;
    }
  }

  #inTurn<T>(work: () => Promise<T>): Promise<T> {
    // The caller gets this promise with its failure. The queue keeps a copy that swallows it, so
    // the next work starts either way.
    const result = this.#queue.then(work);
    this.#queue = result.catch(() => {});
    return result;
  }
}

function partFile({ account, name }: Pick<Generation, 'account' | 'name'>, part: string): string {
  return fileName(account, name, partKind(part));
}
