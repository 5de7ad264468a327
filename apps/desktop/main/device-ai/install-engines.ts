// Finds what draws and speaks on this computer. Nothing of it starts before somebody needs it.
import { accessSync, constants, existsSync, readFileSync, realpathSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { DesktopHost } from '../../platform/host.ts';
import { consoleLogger } from './console-logger.ts';
import { pictureEnginePaths } from './engine/paths.ts';
import { userCacheDir } from './engine/process/sandbox.ts';
import { packFits } from './packs/pack-fits.ts';
import { ImageEngine, type PictureSettings } from './pictures/image-engine.ts';
import { drawWith } from './pictures/picture-task.ts';
import { deviceAiService } from './registry.ts';
import { registerSpeechRoutes } from './routes/speech-routes.ts';
import { AudioEngine, speechEnginePaths } from './speech/audio-engine.ts';
import { speakWith } from './speech/current-speech.ts';
import type { SpeechHost } from './speech/device-speech.ts';
import { SystemVoices } from './speech/system-voices.ts';
import { configureDeviceEngines } from './status-holder.ts';

/**
 * What holds where a pack's "engine.json" says nothing: its values are spread over these, and
 * `packDir` is set last from the pack's folder.
 */
const PLAIN_PICTURES: PictureSettings = {
  family: '',
  packDir: '',
  transformerQuant: '',
  textQuant: '',
  vae: '',
  memoryProfile: 'standard',
  keepTextEncoder: false,
  steps: 4,
  vaeTile: 0,
  freeBetween: true,
  vaeHalf: true,
  slowStepMs: 4000,
};

/** The folders of the installed packs. A pack says in "engine.json" how its engine is set. */
export interface EnginePacks {
  pictures?: string;
  audio?: string;
}

export interface InstalledEngines {
  /** Takes in what has been installed meanwhile. */
  use(packs: EnginePacks): void;
}

export function installEngines(
  host: Pick<DesktopHost, 'app' | 'onQuit'>,
  packs: EnginePacks = {},
  env: NodeJS.ProcessEnv = process.env,
): InstalledEngines {
  const { userData } = host.app;
  const log = consoleLogger();
  // Both makers read `packs` as it is at that moment, so `use` has to set it before it calls them.
  let pictures = pictureEngine();
  let speech = speechEngine();
  /** Also those that others have taken the place of: they may still be at work. */
  const started = [pictures, speech?.engine];
  const system = process.platform === 'darwin' ? new SystemVoices(tmpdir()) : null;
  // Handed over as a function, because `pictures` is assigned anew in `use`; the engine itself
  // would stay the first one. `current` below does the same for speech.
  drawWith(() => pictures);
  const speaking = { current: () => speech, system };
  speakWith(speaking);
  registerSpeechRoutes(deviceAiService, speaking, log);
  // The states are worked out from the current variables whenever the inner function is called.
  // With espeak-ng alone, `hears` is missing: `voices` is true, yet `speech` is not "ready" but
  // "fits" or "none".
  const tell = () =>
    configureDeviceEngines(() => ({
      pictures: pictures ? 'ready' : 'none',
      speech: speech?.hears ? 'ready' : packFits('audio') ? 'fits' : 'none',
      voices: !!speech || !!system,
    }));
  tell();
  host.onQuit(() => {
    for (const engine of started) engine?.stop();
  });

  return {
    use(installed) {
      const before = packs;
      packs = installed;
      // Only a changed folder makes a new engine. The one before is not stopped here but stays in
      // `started` until the program quits.
      if (packs.pictures !== before.pictures) started.push((pictures = pictureEngine()));
      if (packs.audio !== before.audio) {
        speech = speechEngine();
        started.push(speech?.engine);
      }
      tell();
    },
  };

  function pictureEngine(): ImageEngine | null {
    const { binary, sandbox } = pictureEnginePaths(host.app, env);
    // LX_IMAGE_ENGINE allows an engine without a pack; the plain settings then hold, with an empty
    // `packDir`. The program has to be executable in both cases.
    if (!isProgram(binary) || !(packs.pictures || env.LX_IMAGE_ENGINE)) return null;
    return new ImageEngine({
      outDir: join(userData, 'drawn'),
      binaryPath: binary,
      sandboxProfilePath: sandbox,
      userCacheDir: sandbox && userCacheDir(),
      logger: log,
      settings: { ...PLAIN_PICTURES, ...settingsIn(packs.pictures), packDir: packs.pictures ?? '' },
    });
  }

  // Prefers the engine of the audio pack, which speaks and hears, and falls back to espeak-ng from
  // the PATH, which only speaks. Null when neither is there.
  function speechEngine(): ReturnType<SpeechHost['current']> {
    const { binary, sandbox } = speechEnginePaths(host.app, env);
    const options = { outDir: join(userData, 'spoken'), logger: log };
    if (isProgram(binary) && (packs.audio || env.LX_AUDIO_ENGINE)) {
      // `models` names the models to ask for and is kept out of the engine's own settings; a
      // missing name becomes "speak" or "hear".
      const { models, ...settings } = settingsIn(packs.audio) as { models?: { speak?: string; hear?: string } };
      const engine = new AudioEngine({
        ...options,
        binaryPath: binary,
        sandboxProfilePath: sandbox,
        userCacheDir: sandbox && userCacheDir(),
        // A sandbox goes by where a folder really is.
        userTempDir: realpathSync(tmpdir()),
        settings: { ...settings, models_dir: packs.audio ?? '' },
      });
      return { engine, speaks: models?.speak ?? 'speak', hears: models?.hear ?? 'hear' };
    }
    const espeak = programOnPath('espeak-ng', env);
    if (!espeak) return null;
    const script = fileURLToPath(new URL('./speech/espeak-program.ts', import.meta.url));
    // The program's own executable is launched with the script as its argument, and learns from
    // the settings where espeak-ng is.
    const engine = new AudioEngine({
      ...options,
      binaryPath: process.execPath,
      launchArgs: [script],
      settings: { espeak },
    });
    return { engine, speaks: 'espeak' };
  }
}

/**
 * No folder or no file gives an empty object, so the defaults stay. A file that is not valid JSON
 * throws, out of `installEngines` or `use`.
 */
function settingsIn(folder: string | undefined): object {
  const file = folder && join(folder, 'engine.json');
  return file && existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as object) : {};
}

function programOnPath(name: string, { PATH = '' }: NodeJS.ProcessEnv): string | undefined {
  // Empty entries are dropped, since joined with the name they would mean the working folder:
  // "/a::/b" gives just "/a/espeak-ng" and "/b/espeak-ng". The first that can be run wins.
  return PATH.split(delimiter)
    .filter(Boolean)
    .map((folder) => join(folder, name))
    .find(isProgram);
}

function isProgram(path: string): boolean {
  try {
    // Throws for a missing file as well as for one without the right to run, so both give false.
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
