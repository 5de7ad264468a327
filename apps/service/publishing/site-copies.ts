// The copies of files that people see on the web. Each lies under the hash of its content: what several sites show is there once.
import { createHash } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite, copyNew } from '../../desktop/main/files/atomic-write.ts';

/** Of a file's content, which lies under this name. */
export type Hash = string;

export class SiteCopies {
  readonly #root: string;
  readonly #place: string;
  readonly #hashes = new Map<string, { state: string; hash: Hash }>();

  /** Of files in `root`; they lie in `place`. */
  constructor(root: string, place: string) {
    this.#root = root;
    this.#place = place;
  }

  pathOf(hash: Hash): string {
    return join(this.#place, hash);
  }

  /** A copy's text; empty when it is missing. */
  read(hash: Hash): Promise<string> {
    return readFile(this.pathOf(hash), 'utf8').catch(() => '');
  }

  /** Copies a file as it is now. Somebody may save it in the middle of that: then it is copied anew. */
  async take(rel: string): Promise<Hash> {
    mkdirSync(this.#place, { recursive: true });
    const source = join(this.#root, rel);
    for (;;) {
      const hash = await this.hashNow(rel);
      const isStill = async () => (await this.hashNow(rel)) === hash;
      const kept = this.pathOf(hash);
      const { size } = await stat(source);
      const known = await stat(kept).catch(() => null);
      if (known?.size === size) return hash;
      if (!(await isStill())) continue;
      // One that was cut short is made anew.
      if (known) await rm(kept);
      await copyNew(source, kept);
      if (await isStill()) return hash;
      await rm(kept);
    }
  }

  /** A copy with other content than any file has. */
  async write(bytes: Uint8Array): Promise<Hash> {
    const hash = createHash('sha256').update(bytes).digest('hex');
    await atomicWrite(this.pathOf(hash), bytes);
    return hash;
  }

  /** The name that a copy of the file would have now. */
  async hashNow(rel: string): Promise<Hash> {
    const path = join(this.#root, rel);
    const { mtimeMs, size, ctimeMs } = await stat(path);
    const state = `${mtimeMs} ${ctimeMs} ${size}`;
    const known = this.#hashes.get(rel);
    if (known?.state === state) return known.hash;
    const hash = createHash('sha256')
      .update(await readFile(path))
      .digest('hex');
    this.#hashes.set(rel, { state, hash });
    return hash;
  }

  /** All others go. */
  async keepOnly(used: ReadonlySet<Hash>): Promise<void> {
    for (const name of await readdir(this.#place)) {
      if (/^[\da-f]{64}$/.test(name) && !used.has(name)) await rm(this.pathOf(name), { force: true });
    }
  }
}
