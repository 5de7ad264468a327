// Makes what installs the models of this computer. It is loaded when a window asks for it, or when there is one to install.
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { DeviceModelEntry } from '#shared/device-ai/model-choice.ts';
import type { DesktopHost } from '../../../platform/host.ts';
import { type DeviceModelSetting, deviceModelSetting, VARIANTS } from '../model-setting.ts';
import { type PackId, packCatalog } from '../packs/catalog.ts';
import { createPackInstaller, freeBytes } from '../packs/installers.ts';
import type { PackService } from '../packs/links.ts';
import type { PackInstaller } from '../packs/model-installer.ts';
import { type AutoStartOptions, fileStopFlag, lookUntilStarted, type StopFlag } from './auto-start.ts';
import { asInstalled, PrivateSetup } from './private-setup.ts';

export interface ModelSetup {
  installers: Record<PackId, PackInstaller>;
  setup: PrivateSetup;
  stopFlag: StopFlag;
  /** Gives an installed text model, also one of an earlier start. */
  installedText(): DeviceModelSetting | null;
  /** Where the models lie that draw and speak. */
  engineFolders(): { pictures?: string; audio?: string };
}

export interface ModelSetupOptions {
  host: Pick<DesktopHost, 'app' | 'isOnline'>;
  service: PackService;
  env: NodeJS.ProcessEnv;
  /**
   * Called when the text pack reports an install and a usable model file lies in its folder. A
   * model of an earlier start is asked for with `installedText` instead.
   */
  onText(setting: DeviceModelSetting): void;
  /** A model that draws or speaks has been installed. */
  onEngine(): void;
}

export function makeModelSetup({ host, service, env, onText, onEngine }: ModelSetupOptions): ModelSetup {
  const { userData } = host.app;
  const catalog = packCatalog(env);
  const own = deviceModelSetting(env);
  // What somebody has brought suits every computer.
  if (own) {
    // The brought variant comes first and the known ones follow, so the one entry names each
    // variant there is.
    const variants = [own.variant.id, ...Object.keys(VARIANTS)] as DeviceModelEntry['variants'];
    // Replaces the list of text models. Its size is only shown: `asInstalled` answers `start`
    // itself, so this entry is not downloaded.
    catalog.models.text = [{ id: 'own', variants, bytes: 1, sha256: '0'.repeat(64) }];
    // Stands in for the real computer, with 1 TiB of memory (2 ** 40 bytes).
    catalog.facts = { platform: 'win32', arch: 'x64', totalMemBytes: 2 ** 40 };
  }
  const packFolder = (id: PackId) => join(userData, 'models', id);
  const places = { userData, catalog, service };
  const text = createPackInstaller('text', {
    ...places,
    // When `settingIn` finds no fitting file or variant, nobody is told.
    onInstalled(folder, _, variant) {
      const setting = settingIn(folder, variant);
      if (setting) onText(setting);
    },
  });
  // Only the setup sees the wrapped text installer. `installedText` asks the bare one and
  // therefore has to look at `own` itself.
  const installers: Record<PackId, PackInstaller> = {
    text: own ? asInstalled(text) : text,
    pictures: createPackInstaller('pictures', { ...places, onInstalled: onEngine }),
    audio: createPackInstaller('audio', { ...places, onInstalled: onEngine }),
  };
  const setup = new PrivateSetup({
    installers,
    // Measured at `userData`, because the packs lie below it.
    freeBytes: () => freeBytes(userData),
    online: () => host.isOnline(),
    log: (event, fields) => console.info(`[private-setup] ${event} ${JSON.stringify(fields ?? {})}`),
  });
  return {
    installers,
    setup,
    stopFlag: fileStopFlag(join(userData, 'private-setup.json')),
    engineFolders() {
      // The status is asked at each call, so a model installed later is found without a restart.
      // Until then its folder is undefined. An installed one lies in
      // `userData/models/pictures/<modelId>`, for example.
      const folderOf = (id: 'pictures' | 'audio') => {
        const { state, modelId } = installers[id].status();
        return state === 'installed' && modelId ? join(packFolder(id), modelId) : undefined;
      };
      return { pictures: folderOf('pictures'), audio: folderOf('audio') };
    },
    installedText() {
      const { state, modelId, tier } = text.status();
      // A brought model gives null too: its setting comes from `env`, not from a pack folder.
      if (own || state !== 'installed' || !modelId) return null;
      return settingIn(
        join(packFolder('text'), modelId),
        `${process.platform === 'darwin' ? 'mac' : 'pc'}-${tier}`,
      );
    },
  };
}

export function installByItself(
  { setup, stopFlag }: Pick<ModelSetup, 'setup' | 'stopFlag'>,
  signedIn: AutoStartOptions['signedIn'],
): void {
  // Returns at once, while the looking goes on by timer. The flag is read anew at each look, so a
  // stop between two looks counts.
  void lookUntilStarted({ setup, stopped: () => stopFlag.get(), signedIn });
}

/**
 * Takes the first `.gguf` file in the order the folder lists them, and null when there is none or
 * the variant is unknown. `readdirSync` throws on a missing folder, so the folder must exist.
 */
function settingIn(folder: string, variant: string): DeviceModelSetting | null {
  const file = readdirSync(folder).find((name) => name.endsWith('.gguf'));
  return file && VARIANTS[variant] ? { modelPath: join(folder, file), variant: VARIANTS[variant] } : null;
}
