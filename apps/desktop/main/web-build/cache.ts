// The web builds that are kept on this computer. A build is taken from the deploy only when its manifest may run here,
// and counts as complete only when every file that the manifest lists is stored and has been compared with its hash.
//
//   objects/<sha256>     what a listed file holds, once for all builds
//   builds/<id>.json     the manifest of a complete build with its signature
//   state.json           how new a build has been here: an older one is never taken again
import { createHash } from 'node:crypto';
import { lstat, mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { atomicWrite } from '../files/atomic-write.ts';
import { type BuildFile, MANIFEST_NAME, parseManifest, type WebBuildManifest } from './manifest.ts';
import { type BuildRules, refusalOf } from './refusal.ts';

export interface WebBuildCacheOptions extends BuildRules {
  /** The cache folder. */
  root: string;
  /** Where the deploy is, without a "/" at its end; without it nothing is fetched. */
  origin: string | null;
  /** The lowest sequence that a fresh install takes. */
  floorSequence?: number;
  fetch?: typeof fetch;
  log?: (line: string) => void;
}

export interface BuildState {
  highestSequence: number;
  /** The SHA-256 of that release's manifest. */
  digest: string;
}

export interface BuildRecord {
  /** The exact text that was signed. */
  manifest: string;
  sig: string;
}

const MAX_MANIFEST_BYTES = 16 * 1024 * 1024;
const MAX_SIGNATURE_BYTES = 1024;
const MANIFEST_TAKES_MS = 60_000;
const FILE_TAKES_MS = 10 * 60_000;
const AT_ONCE = 6;

export class WebBuildCache {
  readonly #options: WebBuildCacheOptions;
  readonly #fetch: typeof fetch;
  #floor: number;
  #refreshing: Promise<string | null> | null = null;
  #pruning: Promise<void> = Promise.resolve();

  constructor(options: WebBuildCacheOptions) {
    this.#options = options;
    this.#fetch = options.fetch ?? fetch;
    this.#floor = options.floorSequence ?? 0;
  }

  /** Raises the lowest sequence that is taken. */
  setFloor(sequence: number): void {
    if (Number.isSafeInteger(sequence) && sequence > this.#floor) this.#floor = sequence;
  }

  /**
   * Takes the deploy's build, if it may run here. Answers its id once it is complete, or null when there is nothing to
   * take now. While one refresh runs, everyone gets its answer.
   */
  refresh(): Promise<string | null> {
    this.#refreshing ??= this.#pruning
      .then(() => this.#doRefresh())
      .finally(() => {
        this.#refreshing = null;
      });
    return this.#refreshing;
  }

  refusal(
    manifest: WebBuildManifest,
    bytes: Uint8Array,
    signature: string,
    lowestSequence: number,
  ): string | null {
    return refusalOf(this.#options, manifest, bytes, signature, lowestSequence);
  }

  async state(): Promise<BuildState> {
    const { highestSequence, digest } = Object(await readJson(this.#path('state.json')));
    return {
      highestSequence: typeof highestSequence === 'number' ? highestSequence : 0,
      digest: typeof digest === 'string' ? digest : '',
    };
  }

  /** It only ever rises. */
  async raiseSequence(sequence: number, digest: string): Promise<void> {
    if (sequence <= (await this.state()).highestSequence) return;
    await mkdir(this.#options.root, { recursive: true });
    await atomicWrite(this.#path('state.json'), JSON.stringify({ highestSequence: sequence, digest }));
  }

  /** True when what came is the listed file, and is stored. */
  async fetchObject(address: string, entry: BuildFile): Promise<boolean> {
    let bytes: Uint8Array | null;
    try {
      const response = await this.#get(address, FILE_TAKES_MS);
      if (!response.ok) {
        this.#log(`${response.status} for a listed file`);
        await response.body?.cancel();
        return false;
      }
      bytes = await bodyOf(response, entry.size);
    } catch (error) {
      this.#log(`a listed file did not arrive: ${shortly(error)}`);
      return false;
    }
    if (!bytes || !isListedFile(bytes, entry)) {
      this.#log('a listed file did not match its hash');
      return false;
    }
    await mkdir(this.#path('objects'), { recursive: true });
    await atomicWrite(this.#path('objects', entry.sha256), bytes);
    return true;
  }

  hasObject(digest: string): Promise<boolean> {
    return isFile(this.#path('objects', digest));
  }

  isComplete(buildId: string): Promise<boolean> {
    return isFile(this.#path('builds', `${buildId}.json`));
  }

  /** Every complete build that may run here, newest first. Each is tested again, its signature too. */
  async completeBuilds(): Promise<WebBuildManifest[]> {
    const stored = new Set(await namesIn(this.#path('objects')));
    const builds: WebBuildManifest[] = [];
    for (const name of await recordsIn(this.#path('builds'))) {
      const { manifest: text, sig } = Object(await readJson(this.#path('builds', name)));
      const manifest = typeof text === 'string' ? parseManifest(text) : null;
      if (!manifest || `${manifest.buildId}.json` !== name) continue;
      const signature = typeof sig === 'string' ? sig : '';
      if (this.refusal(manifest, Buffer.from(text), signature, 0) !== null) continue;
      if (allFiles(manifest).every(({ sha256 }) => stored.has(sha256))) builds.push(manifest);
    }
    return builds.sort((a, b) => b.sequence - a.sequence);
  }

  /** The stored file of a build's entry; null when the build lists no such path. */
  objectPath(build: WebBuildManifest, kind: 'file' | 'static', path: string): string | null {
    const entry = (kind === 'file' ? build.files : build.statics).find((one) => one.path === path);
    return entry ? this.#path('objects', entry.sha256) : null;
  }

  /** Removes all other builds, and the files that only they had. */
  prune(keptIds: Iterable<string>): Promise<void> {
    const running = this.#refreshing;
    const before = this.#pruning;
    const done = (async () => {
      await Promise.allSettled([running, before]);
      await this.#doPrune(new Set(keptIds));
    })();
    this.#pruning = done.catch(() => {});
    return done;
  }

  async #doPrune(keptIds: ReadonlySet<string>): Promise<void> {
    const kept = (await this.completeBuilds()).filter(({ buildId }) => keptIds.has(buildId));
    const records = new Set(kept.map(({ buildId }) => `${buildId}.json`));
    const live = new Set(kept.flatMap(allFiles).map(({ sha256 }) => sha256));
    // Records first: a build without a record isn't missed when its files are gone.
    for (const name of await recordsIn(this.#path('builds')))
      if (!records.has(name)) await rm(this.#path('builds', name), { force: true });
    let removed = 0;
    for (const name of await namesIn(this.#path('objects'))) {
      if (live.has(name)) continue;
      await rm(this.#path('objects', name), { force: true });
      removed++;
    }
    if (removed > 0) this.#log(`pruned ${removed} file(s)`);
  }

  async #doRefresh(): Promise<string | null> {
    const { origin } = this.#options;
    if (!origin) return null;
    const release = await this.#release(`${origin}/${MANIFEST_NAME}`);
    if (!release) return null;
    const { build, manifest, sig } = release;
    const { sequence, buildId } = build;
    const digest = sha256Of(manifest);
    const state = await this.state();
    const lowest = Math.max(state.highestSequence, this.#floor);
    const isAnother = sequence === state.highestSequence && digest !== state.digest;
    const reason =
      this.refusal(build, Buffer.from(manifest), sig, lowest) ??
      (isAnother ? `sequence ${sequence} was another build` : null);
    if (reason !== null) {
      this.#log(`refused ${buildId}: ${reason}`);
      return null;
    }
    if (!(await this.#fetchMissing(`${origin}/app-build`, build))) return null;
    const record = JSON.stringify({ manifest, sig } satisfies BuildRecord);
    const place = this.#path('builds', `${buildId}.json`);
    if ((await readFile(place, 'utf8').catch(() => '')) !== record) {
      await mkdir(this.#path('builds'), { recursive: true });
      await atomicWrite(place, record);
    }
    await this.raiseSequence(sequence, digest);
    return buildId;
  }

  /** What the deploy offers; null when that is nothing that could be taken. */
  async #release(address: string): Promise<(BuildRecord & { build: WebBuildManifest }) | null> {
    try {
      const manifest = await this.#textAt(address, MAX_MANIFEST_BYTES);
      const build = manifest && parseManifest(manifest);
      if (build)
        return { build, manifest, sig: (await this.#textAt(`${address}.sig`, MAX_SIGNATURE_BYTES)) ?? '' };
      this.#log('the deploy has no manifest of a web build');
    } catch (error) {
      this.#log(`the deploy could not be asked: ${shortly(error)}`);
    }
    return null;
  }

  /** Fetches what isn't stored yet, a few files at a time. After the first failure no more are begun. */
  async #fetchMissing(base: string, build: WebBuildManifest): Promise<boolean> {
    const stored = new Set(await namesIn(this.#path('objects')));
    const missing = new Map(
      allFiles(build).flatMap((entry) => (stored.has(entry.sha256) ? [] : [[entry.sha256, entry]])),
    ).values();
    let isWhole = true;
    const fetchSome = async () => {
      for (const entry of missing) {
        if (!isWhole) return;
        if (!(await this.fetchObject(`${base}/${entry.sha256}`, entry))) isWhole = false;
      }
    };
    await Promise.all(Array.from({ length: AT_ONCE }, fetchSome));
    return isWhole;
  }

  /** Null when nothing is there. Fails for any other answer than a text of bearable length. */
  async #textAt(address: string, limit: number): Promise<string | null> {
    const response = await this.#get(address, MANIFEST_TAKES_MS);
    const bytes = await bodyOf(response, limit);
    if (response.status === 404) return null;
    if (!response.ok || !bytes) throw new Error(bytes ? `status ${response.status}` : 'too long');
    // Exactly the bytes that were signed come out again when this text is stored and read.
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  }

  #get(address: string, takesMs: number): Promise<Response> {
    return this.#fetch(address, { redirect: 'error', signal: AbortSignal.timeout(takesMs) });
  }

  #path(...names: string[]): string {
    return join(this.#options.root, ...names);
  }

  #log(line: string): void {
    (this.#options.log ?? console.info)(`[web-build] ${line}`);
  }
}

/** Whether these bytes are what a manifest lists. */
export function isListedFile(bytes: Uint8Array, { size, sha256 }: BuildFile): boolean {
  return bytes.length === size && sha256Of(bytes) === sha256;
}

function allFiles({ files, statics }: WebBuildManifest): BuildFile[] {
  return [...files, ...statics];
}

function sha256Of(content: string | Uint8Array): string {
  return createHash('sha256').update(content).digest('hex');
}

/** Null when there is more than the limit: the rest is not waited for. */
async function bodyOf(response: Response, limit: number): Promise<Uint8Array | null> {
  const pieces: Uint8Array[] = [];
  let size = 0;
  for await (const piece of response.body ?? []) {
    size += piece.length;
    if (size > limit) return null;
    pieces.push(piece);
  }
  return Buffer.concat(pieces);
}

/** Names that begin with a dot are unfinished. */
async function namesIn(folder: string): Promise<string[]> {
  return (await readdir(folder).catch(() => [])).filter((name) => !name.startsWith('.'));
}

async function recordsIn(folder: string): Promise<string[]> {
  return (await namesIn(folder)).filter((name) => name.endsWith('.json'));
}

async function readJson(path: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(path, 'utf8'));
  } catch {
    return null;
  }
}

function isFile(path: string): Promise<boolean> {
  return lstat(path).then(
    (facts) => facts.isFile(),
    () => false,
  );
}

function shortly(error: unknown): string {
  return String((error as Error)?.message ?? error).slice(0, 80);
}
