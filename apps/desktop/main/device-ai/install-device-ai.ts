// Joins the AI on this computer to the program: its channels are there from the start, all else is loaded once there is a
// model.
import type { Contents, DesktopHost } from '../../platform/host.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import type { LocalWorkspace } from '../local-view/set-up.ts';
import { enginePaths } from './engine/paths.ts';
import { type DeviceModelSetting, deviceModelSetting } from './model-setting.ts';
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

export interface InstalledDeviceAi extends RunningDeviceAi {
  /** Lets a window use the AI on this computer. */
  trust(contents: Contents): void;
}

export function installDeviceAi(
  host: DesktopHost,
  places: DeviceAiPlaces,
  env: NodeJS.ProcessEnv = process.env,
): InstalledDeviceAi {
  const { trust, asked } = registerDeviceAiIPC(host);
  host.handle('private-mode:get', ({ contents }) => contents === places.workspace()?.localContents());
  let loading: Promise<RunningDeviceAi> | undefined;
  const running = () => (loading ??= import('./start-text-ai.ts').then(({ textAi }) => textAi(host, places)));
  const startDeviceAi = async (setting: DeviceModelSetting) => (await running()).startDeviceAi(setting);

  async function startOwnModel(): Promise<void> {
    const { modelAdvice } = await import('./model-advice.ts');
    const advice = await modelAdvice(env, enginePaths(host.app, env));
    const setting = deviceModelSetting(env);
    if (!advice && setting) {
      const starting = { installed: true, ready: false, variant: setting.variant.id };
      configureDeviceAiState({ getStatus: () => starting });
      // Loading takes the time that the first window needs.
      await asked;
      const { state } = await startDeviceAi(setting);
      if (state.error) console.warn(`Vyr is off: the engine can't work with ${setting.modelPath}.`);
      return;
    }
    console.info(advice?.line);
    const status = { installed: false, ready: false, variant: '', error: advice?.fault };
    if (advice?.fault) configureDeviceAiState({ getStatus: () => status });
  }
  void startOwnModel();

  return {
    trust,
    startDeviceAi,
    switchDeviceAi: async (setting) => (await running()).switchDeviceAi(setting),
  };
}
