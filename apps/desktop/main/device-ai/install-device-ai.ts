// Joins the AI on this computer to the program: its channels are there from the start, all else is loaded once there is a
// model.
import type { Contents, DesktopHost } from '../../platform/host.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import type { LocalWorkspace } from '../local-view/set-up.ts';
import { enginePaths } from './engine/paths.ts';
import { type DeviceModelSetting, deviceModelSetting } from './model-setting.ts';
import { type InstallWindows, registerModelInstallIPC } from './packs/install-channels.ts';
import { installPrivateMode, type PrivateMode, registerSetupChannels } from './private-mode/channels.ts';
import type { ModelSetup } from './private-mode/model-setup.ts';
import { registerDeviceAiIPC } from './request-channel.ts';
import type { RunningDeviceAi } from './running-service.ts';
import { configureDeviceAiState } from './status-holder.ts';

export interface DeviceAiPlaces {
  /** The program's own, for the addresses of its API. */
  origin: string;
  workspace(): Pick<LocalWorkspace, 'localApiInstance' | 'localContents' | 'getBoundAuthor'> | null;
  /** The hosted service, where the program works with one. */
  service(): CloudReadsOptions | null;
}

export interface InstalledDeviceAi extends RunningDeviceAi, PrivateMode {
  /** Lets a window use the AI on this computer. */
  trust(contents: Contents): void;
}

/**
 * Returns at once: the channels are registered within this call, while the modules for text, setup
 * and engines come through `import()` and finish later. An error in the background work started
 * here ends in `off`.
 */
export function installDeviceAi(
  host: DesktopHost,
  places: DeviceAiPlaces,
  env: NodeJS.ProcessEnv = process.env,
): InstalledDeviceAi {
  const channel = registerDeviceAiIPC(host);
  const trusted = new Set<Contents>();
  // A new list at each call, so that windows trusted later are in it and those that are gone are
  // not.
  const windows: InstallWindows = { host, windows: () => [...trusted] };
  // `forgetPerson` is a constant from further down, so it is wrapped in a function and read only
  // when called; named directly, it would throw here.
  const privateMode = installPrivateMode(windows, host.app.userData, () => forgetPerson());
  let loading: Promise<RunningDeviceAi> | undefined;
  // The promise is kept, not its result, so that callers who come while the module still loads get
  // the same service instead of a second one.
  const running = () => (loading ??= import('./start-text-ai.ts').then(({ textAi }) => textAi(host, places)));
  const startDeviceAi = async (setting: DeviceModelSetting) => (await running()).startDeviceAi(setting);
  const switchDeviceAi = async (setting: DeviceModelSetting) => (await running()).switchDeviceAi(setting);
  // Doesn't load the service just to forget somebody; when it is still loading, the call waits for
  // it.
  const forgetPerson = () => void loading?.then((ai) => ai.forgetPerson()).catch(off);

  let makingSetup: Promise<ModelSetup> | undefined;
  const modelSetup = () =>
    (makingSetup ??= import('./private-mode/model-setup.ts').then(({ makeModelSetup }) =>
      makeModelSetup({
        host,
        env,
        onText: (setting) => void switchDeviceAi(setting).catch(off),
        // `use` compares whole sets of folders, so all of them are asked for again and not just
        // the new one.
        onEngine: () => void engines.then(async (made) => made.use(await installedPacks())).catch(off),
        service: {
          // Looked up at each call, so a service that appears or goes later counts; without one,
          // the origin is empty and the credential null.
          origin: () => places.service()?.origin ?? '',
          credential: () => places.service()?.credential() ?? null,
          client: `desktop/${host.app.version}`,
        },
      }),
    ));
  registerModelInstallIPC(windows, async () => (await modelSetup()).installers.text);
  registerModelInstallIPC(windows, async () => (await modelSetup()).installers.pictures, {
    family: 'picture-install',
  });
  registerModelInstallIPC(windows, async () => (await modelSetup()).installers.audio, {
    family: 'speech-install',
  });
  registerSetupChannels(
    windows,
    async () => (await modelSetup()).setup,
    async (isStopped) => (await modelSetup()).stopFlag.set(isStopped),
  );

  /** A model that was downloaded, or one that can be. */
  async function startOfferedModel(): Promise<boolean> {
    // A model named in LX_DEVICE_MODEL goes before the packs. False hands over to the rest of
    // `startOwnModel`; true ends it, even when no installed model was there to start.
    if (!env.LX_DEVICE_PACKS || env.LX_DEVICE_MODEL) return false;
    const [made, { installByItself }] = await Promise.all([
      modelSetup(),
      import('./private-mode/model-setup.ts'),
    ]);
    const setting = made.installedText();
    if (setting) await startDeviceAi(setting);
    else installByItself(made, async () => Boolean(await places.service()?.credential()));
    return true;
  }

  async function installedPacks(): Promise<{ pictures?: string; audio?: string }> {
    // Without LX_DEVICE_PACKS the setup isn't loaded just to learn that there are no folders.
    return env.LX_DEVICE_PACKS ? (await modelSetup()).engineFolders() : {};
  }

  async function startOwnModel(): Promise<void> {
    if (await startOfferedModel()) return;
    const { modelAdvice } = await import('./model-advice.ts');
    const advice = await modelAdvice(env, enginePaths(host.app, env));
    const setting = deviceModelSetting(env);
    // Advice outweighs a setting: the model is started only when there is none.
    if (!advice && setting) {
      // Shown while the start still waits for `channel.asked`: a model is there but can't answer
      // yet.
      const starting = { installed: true, ready: false, variant: setting.variant.id };
      configureDeviceAiState({ getStatus: () => starting });
      // Loading takes the time that the first window needs.
      await channel.asked;
      const { state } = await startDeviceAi(setting);
      if (state.error) console.warn(`Vyr is off: the engine can't work with ${setting.modelPath}.`);
      return;
    }
    console.info(advice?.line);
    const status = { installed: false, ready: false, variant: '', error: advice?.fault };
    // Advice without a fault is just logged and leaves the status as it was.
    if (advice?.fault) configureDeviceAiState({ getStatus: () => status });
  }
  void startOwnModel().catch(off);
  // What draws and speaks is looked for once the first screen stands.
  const engines = channel.asked.then(async () => {
    const { installEngines } = await import('./install-engines.ts');
    return installEngines(host, await installedPacks(), env);
  });
  // Handled beside the promise itself, which stays rejected: `onEngine` waits for the same one and
  // has its own catch.
  engines.catch(off);

  return {
    ...privateMode,
    trust(contents) {
      trusted.add(contents);
      contents.on('gone', () => trusted.delete(contents));
      channel.trust(contents);
    },
    startDeviceAi,
    switchDeviceAi,
    forgetPerson,
  };
}

/** A damaged model or engine leaves this computer without its AI. All else goes on. */
function off(error: unknown): void {
  console.warn('[ai-device] off:', String(error).slice(0, 120));
}
