// Which web builds have come up on this computer. One that was shown again and again and never did is passed over, so
// that a broken release doesn't keep anyone from their pages.
import { mkdir, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { atomicWrite } from '../files/atomic-write.ts';

/** A person may reload a page before it is up; they seldom do so three times. */
const TRIES = 3;

export class BootRecord {
  readonly #path: string;
  /** By build id: how often it was shown without coming up. Zero once it has, for good. */
  #shown: Map<string, number> | undefined;

  constructor(path: string) {
    this.#path = path;
  }

  async hasFailed(buildId: string): Promise<boolean> {
    return ((await this.#read()).get(buildId) ?? 0) >= TRIES;
  }

  async hasBooted(buildId: string): Promise<boolean> {
    return (await this.#read()).get(buildId) === 0;
  }

  async shown(buildId: string): Promise<void> {
    const shown = await this.#read();
    const times = shown.get(buildId);
    if (times !== 0) await this.#write(shown.set(buildId, (times ?? 0) + 1));
  }

  async booted(buildId: string): Promise<void> {
    if (!(await this.hasBooted(buildId))) await this.#write((await this.#read()).set(buildId, 0));
  }

  /** Forgets all other builds. */
  async keep(buildIds: ReadonlySet<string>): Promise<void> {
    const shown = await this.#read();
    for (const id of shown.keys()) if (!buildIds.has(id)) shown.delete(id);
    await this.#write(shown);
  }

  async #read(): Promise<Map<string, number>> {
    if (this.#shown) return this.#shown;
    const text = await readFile(this.#path, 'utf8').catch(() => '{}');
    let counts: [string, unknown][] = [];
    try {
      counts = Object.entries(JSON.parse(text));
    } catch {
      // Nothing is known then, and every build gets its chance.
    }
    this.#shown ??= new Map(counts.filter((one): one is [string, number] => typeof one[1] === 'number'));
    return this.#shown;
  }

  /** What can't be kept counts for this run only. */
  async #write(shown: Map<string, number>): Promise<void> {
    try {
      await mkdir(dirname(this.#path), { recursive: true });
      await atomicWrite(this.#path, JSON.stringify(Object.fromEntries(shown)));
    } catch (error) {
      console.warn('[web-build] boot not noted:', String(error).slice(0, 80));
    }
  }
}
