// Starts the desktop program. This file only joins the areas together: each of them says for itself what it does.
import { enableCompileCache } from 'node:module';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import packageFile from '../../../package.json' with { type: 'json' };
import type { WindowOptions } from '../platform/host.ts';
import type { RunningHost } from '../platform/start-host.ts';
import type { LocalWorkspace } from './local-view/set-up.ts';
import type { MainWindow } from './main-window.ts';
import { handedOver, isOutside, LOCAL_HOME, openedPageAddress } from './opened-page.ts';
import type { WebBuildHost } from './web-build/build-host.ts';
import { saidIn } from './words.ts';

const { LX_WORKSPACE, LX_SERVICE_ORIGIN, LX_WEB_BUILD_ORIGIN, LX_WEB_SEED } = process.env;
const resources = process.env.LX_DIST || fileURLToPath(new URL('../../../dist', import.meta.url));

// What follows is loaded from the last start's compiled form, which takes a fraction of the time.
enableCompileCache(join(resources, 'compiled'));
// Threads find it by this name.
process.env.NODE_COMPILE_CACHE ??= join(resources, 'compiled');
const { startHost } = await import('../platform/start-host.ts');
const { CLOUD_APP_HOST, LOCAL_APP_HOST } = await import('#shared/shell/local-hosts.ts');

const root = resolve(LX_WORKSPACE || join(homedir(), 'Lumivex'));
const openedPage = openedPageAddress(root, process.argv[2]);
if (isOutside(root, process.argv[2])) console.log(`${process.argv[2]} isn’t in your workspace, ${root}.`);
const { version } = packageFile;
// What fails beside the person's work is told, and doesn't end the program under their hands.
process.on('unhandledRejection', (error) => console.error('[host] failed, and nobody heard:', error));
try {
  const opened = handedOver(process.argv[2]);
  const host = await startHost({
    resources,
    version,
    workspace: root,
    opened,
    firstWindow,
    inOwnWords: (sentence, locale) => saidIn(locale, sentence),
  });
  if (host) await run(host);
} catch (error) {
  console.error(error instanceof Error ? error.message : error);
  process.exitCode = 1;
}
process.exit();

/** The browser takes longest to start: it begins before the rest of the program is loaded. */
function firstWindow(port: number): WindowOptions {
  return LX_SERVICE_ORIGIN
    ? { url: `http://${CLOUD_APP_HOST}:${port}/app/`, partition: 'cloud' }
    : { url: `http://${LOCAL_APP_HOST}:${port}${openedPage}`, partition: 'local' };
}

async function run(host: RunningHost): Promise<void> {
  const { port } = host;
  const [{ setupLocalWorkspace }, { installNetBackstop }, { installDeviceAi }, { installTeammateAgent }] =
    await Promise.all([
      import('./local-view/set-up.ts'),
      import('./network/backstop.ts'),
      import('./device-ai/install-device-ai.ts'),
      import('./teammate-agent/install-agent.ts'),
    ]);
  let main: MainWindow | null = null;
  let workspace: LocalWorkspace | null = null;
  const deviceAi = installDeviceAi(host, {
    origin: new URL(firstWindow(port).url).origin,
    workspace: () => workspace,
    service: () => main?.service ?? null,
  });
  const viewOpened = deviceAi.trust;
  const teammate = installTeammateAgent(host, {
    service: () => main?.service ?? null,
    windows: () => [main?.window(), workspace?.window()].filter((window) => window != null),
    localName: () => workspace?.getBoundAuthor() ?? '',
    workspace: {
      folder: root,
      open: (path) => openPage(path),
      placed: async (...placed) => workspace?.followPlaced(...placed),
      readdressed: async (...page) => workspace?.followReaddressed(...page),
      takingAlong: () => workspace?.takingAlong() ?? (async () => false),
    },
  });
  for (const partition of ['cloud', 'local'] as const) {
    installNetBackstop(host, partition, {
      api: new URL(firstWindow(port).url).origin,
      rendererDir: join(host.app.resources, 'app'),
      // The workspace on this computer is always private.
      isCloudPrivateAi: () => partition === 'local' || deviceAi.isCloudPrivateAi(),
    });
  }
  const builds = await webBuilds(host);
  /** A page or folder that a later start was given. */
  const openPage = (path: string) =>
    void workspace
      ?.enter(openedPageAddress(root, path))
      .catch((error) => console.warn('[host] not opened:', String(error).slice(0, 120)));
  if (LX_SERVICE_ORIGIN) {
    const { installMainWindow } = await import('./main-window.ts');
    main = installMainWindow(host, {
      port,
      serviceOrigin: new URL(LX_SERVICE_ORIGIN).origin,
      getBoundOwner: () => workspace?.getBoundOwner() ?? null,
      privateAiFor: deviceAi.privateAiFor,
      viewOpened,
      openPage,
      teammate,
    });
    workspace = await setupLocalWorkspace({
      host,
      port,
      root,
      service: main.service,
      builds,
      cloudWindow: main.window,
      openCloudWindow: main.open,
      teammate,
      viewOpened,
    });
    await main.open();
    if (openedPage !== LOCAL_HOME) await workspace.enter(openedPage);
  } else {
    host.onOpenedAddress(openPage);
    workspace = await setupLocalWorkspace({ host, port, root, builds, viewOpened, teammate });
    const { entered } = await workspace.enter(openedPage);
    if (!entered) {
      host.quit();
      await host.ended;
      throw new Error(`Lumivex can't make its folder ${root}. Name another one in LX_WORKSPACE.`);
    }
  }
  await host.ended;
}

/** Newer builds of the app, where this program has a place to get them from. */
async function webBuilds(host: RunningHost): Promise<WebBuildHost | undefined> {
  if (!host.app.packaged && !LX_WEB_BUILD_ORIGIN && !LX_WEB_SEED) return undefined;
  const { installWebBuilds } = await import('./web-build/install-web-builds.ts');
  return installWebBuilds(host, { webOrigin: LX_SERVICE_ORIGIN ?? '' });
}
