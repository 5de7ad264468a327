// Serves the files of a web build to the local view. The view changes to the newest build when its page is loaded anew;
// a document stays on the build that it was opened under. Every file is compared with its hash before it is answered.
import { readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type LocalApiAnswer, notFound } from '../local-api/answers.ts';
import { fileAnswer } from '../local-api/file-answer.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';
import type { WebBuildFiles } from '../local-api/routes/static-files.ts';
import type { CapabilityWatcher, FrameCapability } from '../served-pages/frame-capabilities.ts';
import type { BootRecord } from './boot-record.ts';
import { isListedFile, type WebBuildCache } from './cache.ts';
import type { WebBuildManifest } from './manifest.ts';
import type { SeedBuild } from './seed.ts';

export interface WebBuildHostOptions {
  cache: WebBuildCache;
  seed: SeedBuild | null;
  boots: BootRecord;
  /** The program's own app and static files, for when no build is left that can be used. */
  packaged: { app: string; static: string };
}

interface Build {
  manifest: WebBuildManifest;
  from: 'seed' | 'cache';
}

type Kind = 'file' | 'static';

export class WebBuildHost implements WebBuildFiles, CapabilityWatcher {
  readonly #options: WebBuildHostOptions;
  #view: Promise<Build | null> | null = null;
  /** By "cap:" and the id of a document's capability. */
  readonly #pins = new Map<string, Promise<Build | null>>();
  /** Builds of which a file was found damaged in this run. */
  readonly #damaged = new Set<string>();

  constructor(options: WebBuildHostOptions) {
    this.#options = options;
  }

  async hasBuild(): Promise<boolean> {
    return (await this.#builds()).length > 0;
  }

  /** The id of the build that the view runs on. */
  async version(): Promise<string | null> {
    return (await this.#view)?.manifest.buildId ?? null;
  }

  async appFile(path: string): Promise<LocalApiAnswer> {
    if (path === 'index.html') return this.#loadView();
    const build = await this.#viewed();
    if (!build) return packagedFile(this.#options.packaged.app, path);
    return (await this.#answer(build, 'file', path)) ?? notFound();
  }

  async staticFile(path: string, pin: string): Promise<LocalApiAnswer> {
    const isDocument = pin !== 'view';
    if (isDocument && !this.#pins.has(pin)) this.#pins.set(pin, this.#viewed());
    const build = await (this.#pins.get(pin) ?? this.#viewed());
    const answer = build
      ? ((await this.#answer(build, 'static', path)) ?? notFound())
      : await packagedFile(this.#options.packaged.static, path);
    answer.headers['Access-Control-Allow-Origin'] = '*';
    // The name of a document's host is its own, so nothing of another build can be in its way.
    if (isDocument && answer.status === 200) answer.headers['Cache-Control'] = 'max-age=3600';
    return answer;
  }

  minted({ id }: FrameCapability): void {
    this.#pins.set(`cap:${id}`, this.#viewed());
  }

  dropped(id: string): void {
    this.#pins.delete(`cap:${id}`);
  }

  /** The app of the view's build is on screen. */
  async booted(): Promise<void> {
    const build = await this.#view;
    if (build) await this.#options.boots.booted(build.manifest.buildId);
  }

  /** Takes a newer build when there is one, and lets go of those that nobody needs. */
  async refresh(): Promise<void> {
    const { cache, boots } = this.#options;
    if ((await cache.refresh()) === null) return;
    this.#damaged.clear();
    const kept = new Set<string>();
    const builds = await cache.completeBuilds();
    for (const build of await Promise.all([this.#view, ...this.#pins.values()]))
      if (build) kept.add(build.manifest.buildId);
    if (builds[0]) kept.add(builds[0].buildId);
    // The newest one may turn out not to come up.
    for (const { buildId } of builds) {
      if (!(await boots.hasBooted(buildId))) continue;
      kept.add(buildId);
      break;
    }
    await cache.prune(kept);
    await boots.keep(kept);
  }

  /** The view's page, from the newest build whose page is sound. */
  async #loadView(): Promise<LocalApiAnswer> {
    for (;;) {
      this.#view = this.#newest();
      const build = await this.#view;
      if (!build) return packagedFile(this.#options.packaged.app, 'index.html');
      const answer = await this.#answer(build, 'file', 'index.html');
      if (!answer) continue;
      await this.#options.boots.shown(build.manifest.buildId);
      return answer;
    }
  }

  #viewed(): Promise<Build | null> {
    this.#view ??= this.#newest();
    return this.#view;
  }

  /** Builds that never came up are passed over, as long as there is another one. */
  async #newest(): Promise<Build | null> {
    const builds = await this.#builds();
    for (const build of builds)
      if (!(await this.#options.boots.hasFailed(build.manifest.buildId))) return build;
    return builds[0] ?? null;
  }

  /** Newest first. */
  async #builds(): Promise<Build[]> {
    const { cache, seed } = this.#options;
    const cached = (await cache.completeBuilds()).map((manifest): Build => ({ manifest, from: 'cache' }));
    return [...cached, ...(seed ? [seed] : [])]
      .filter(({ manifest }) => !this.#damaged.has(manifest.buildId))
      .sort((a, b) => b.manifest.sequence - a.manifest.sequence);
  }

  /** Null when the build has no such file, or not as it is listed. */
  async #answer(build: Build, kind: Kind, path: string): Promise<LocalApiAnswer | null> {
    const { files, statics, buildId } = build.manifest;
    const entry = (kind === 'file' ? files : statics).find((one) => one.path === path);
    if (!entry) return null;
    const place = this.#placeOf(build, kind, path);
    const bytes = await readFile(place).catch(() => null);
    if (!bytes || !isListedFile(bytes, entry)) {
      console.warn(`[web-build] a file of ${buildId} is damaged`);
      this.#damaged.add(buildId);
      // The next refresh fetches it again.
      if (build.from === 'cache') await rm(place, { force: true });
      return null;
    }
    const isNamedByContent = kind === 'file' && path.startsWith('assets/');
    const headers = {
      'Content-Type': mediaTypeOf(path),
      'Cache-Control': isNamedByContent ? 'max-age=31536000, immutable' : 'no-cache',
      'X-Content-Type-Options': 'nosniff',
    };
    return { status: 200, headers, body: bytes };
  }

  #placeOf(build: Build, kind: Kind, path: string): string {
    const { cache, seed } = this.#options;
    if (build.from === 'cache') return cache.objectPath(build.manifest, kind, path)!;
    return join(kind === 'file' ? seed!.dir : seed!.staticsDir, path);
  }
}

async function packagedFile(folder: string, path: string): Promise<LocalApiAnswer> {
  const file = join(folder, path);
  const facts = await stat(file).catch(() => null);
  if (!facts?.isFile()) return notFound();
  const answer = await fileAnswer({ path: file, name: path, facts }, () => null);
  delete answer.headers['Content-Security-Policy'];
  return answer;
}
