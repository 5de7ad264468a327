// Keeps the app of the local view up to date: takes newer web builds from the deploy while the program runs.
import { join } from 'node:path';
import { ShellContract } from '#shared/shell/shell-capabilities.ts';
import type { DesktopHost } from '../../platform/host.ts';
import { BootRecord } from './boot-record.ts';
import { WebBuildHost } from './build-host.ts';
import { WebBuildCache } from './cache.ts';
import { localWebBuildOptions } from './options.ts';
import { readSeed } from './seed.ts';

/** The first look waits until the program has started. */
const FIRST_LOOK_MS = 20_000;
const LOOK_EVERY_MS = 4 * 60 * 60_000;

/** What builds may ask for beyond the shell's version: nothing so far. */
const SHELL_CAPABILITIES: readonly string[] = [];

/** Undefined when this program has no web build and nowhere to get one: the view then runs the packaged app. */
export async function installWebBuilds(
  host: DesktopHost,
  { webOrigin, env }: { webOrigin: string; env?: NodeJS.ProcessEnv },
): Promise<WebBuildHost | undefined> {
  const { userData, resources } = host.app;
  const options = localWebBuildOptions(host.app, webOrigin, env);
  if (!options.origin && !options.seedDir) return undefined;
  const root = join(userData, 'web-builds');
  const cache = new WebBuildCache({
    ...options,
    root,
    shellVersion: ShellContract.version,
    capabilities: SHELL_CAPABILITIES,
  });
  const seed = await readSeed(options.seedDir, options.seedStaticsDir);
  if (seed) cache.setFloor(seed.manifest.sequence);
  const builds = new WebBuildHost({
    cache,
    seed,
    boots: new BootRecord(join(root, 'boots.json')),
    packaged: { app: join(resources, 'app'), static: join(resources, 'static') },
  });
  host.listen('web-build:booted', ({ contents, topFrame }) => {
    if (topFrame && contents.partition === 'local') void builds.booted();
  });

  const look = () =>
    void builds
      .refresh()
      .catch((error) => console.warn('[web-build] refresh failed:', String(error).slice(0, 80)));
  if (options.origin) {
    const timers = [setTimeout(look, FIRST_LOOK_MS), setInterval(look, LOOK_EVERY_MS)];
    host.onQuit(() => {
      for (const timer of timers) clearTimeout(timer);
    });
  }
  return builds;
}
