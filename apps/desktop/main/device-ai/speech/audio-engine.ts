// Hears and speaks on this computer with the speech engine, a program of its own.
import { mkdirSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { ProgramPlace } from '../engine/paths.ts';
import type { Command } from '../engine/process/sandbox.ts';
import { type LineEvent, LineProgram, type LineProgramOptions, sandboxed } from '../line-program.ts';

export interface AudioEngineOptions
  extends Pick<LineProgramOptions, 'logger' | 'idleMs' | 'spawn' | 'setTimer'> {
  outDir: string;
  /** Given to the program as they are. */
  settings: object;
  binaryPath: string;
  /** Before the program's own arguments, for one that is a script. */
  launchArgs?: string[];
  sandboxProfilePath?: string;
  userCacheDir?: string;
  userTempDir?: string;
  engineCacheDir?: string;
}

/** A file with sound, or mono PCM: 16,000 samples a second, 16 bits each, as base64. */
export type HeardInput = { file: string } | { pcm: string };

export interface Transcription {
  text: string;
  /** The language that was heard. */
  lang: string | null;
  sec: number;
  ms: number;
}

export interface Spoken {
  /** A WAV file. */
  path: string;
  sec: number;
  ms: number;
}

const KEPT_FAULTS = ['no_audio', 'unsupported_language', 'missing_models'];
/**
 * Shared by all engines in this process, for file names and request ids alike. Speaking takes two
 * numbers: the first file is s1, and its request a2.
 */
let requests = 0;

/**
 * Sends each request through one `LineProgram` and checks the fields of what comes back, since an
 * event's values can be of another type than expected.
 */
export class AudioEngine {
  readonly #options: AudioEngineOptions;
  readonly #program: LineProgram;

  constructor(options: AudioEngineOptions) {
    this.#options = options;
    // Only the user may open the folder if it is made here; one that already exists keeps its
    // mode.
    mkdirSync(options.outDir, { recursive: true, mode: 0o700 });
    // The options are spread first, so the fixed values after them win over any of the same name.
    this.#program = new LineProgram({
      ...options,
      tag: '[lx-audio]',
      noun: 'request',
      environment: { HOME: homedir() },
      keptFaults: KEPT_FAULTS,
      command: () => this.command(),
    });
  }

  stop(): void {
    this.#program.stop();
  }

  /**
   * Samples are sent along in the request itself, a file only by its path. An answer without
   * usable text gives an empty string, not an error.
   */
  async transcribe(
    input: HeardInput,
    lang: string,
    model: string,
    { signal }: { signal?: AbortSignal } = {},
  ): Promise<Transcription> {
    const heard = await this.call(
      'transcribe',
      { model, ...('pcm' in input ? { pcm: input.pcm } : { in: input.file }), lang },
      signal,
    );
    return {
      text: typeof heard.text === 'string' ? heard.text : '',
      lang: typeof heard.lang === 'string' ? heard.lang : null,
      ...figures(heard),
    };
  }

  /** `check` names a hearing model: what it doesn't hear in the speech is said again. */
  async speak(
    text: string,
    lang: string,
    model: string,
    voice: string,
    { speed, check, signal }: { speed?: number; check?: string; signal?: AbortSignal } = {},
  ): Promise<Spoken> {
    // The counter keeps names apart within one run of the app, the time keeps them apart from
    // files left by an earlier run.
    const out = join(this.#options.outDir, `s${++requests}-${Date.now().toString(36)}.wav`);
    // A speed of 0 or an empty `check` isn't sent: spreading a falsy value adds no field.
    const spoken = await this.call(
      'speak',
      { model, text, lang, voice, out, ...(speed && { speed }), ...(check && { check }) },
      signal,
    );
    // The program may name another file than the one it was given. Nothing here deletes it; that
    // is left to the caller.
    return { path: typeof spoken.path === 'string' ? spoken.path : out, ...figures(spoken) };
  }

  call(op: string, body: object, signal?: AbortSignal): Promise<LineEvent> {
    return this.#program.request(`a${++requests}`, op, body, signal);
  }

  /**
   * Takes the named options out, so that `dirs` still holds the optional folders. The settings
   * travel as one JSON argument after `--config`, behind any launch arguments.
   */
  command(): Command {
    const { binaryPath, launchArgs = [], sandboxProfilePath, settings, outDir, ...dirs } = this.#options;
    const args = [...launchArgs, '--config', JSON.stringify(settings)];
    // A folder that wasn't given gets a path under `/nonexistent`, so each of these parameters has
    // a value.
    return sandboxed(
      sandboxProfilePath,
      { program: binaryPath, args },
      {
        ENGINE_BINARY: binaryPath,
        ENGINE_DIR: dirname(binaryPath),
        OUT_DIR: outDir,
        USER_CACHE_DIR: dirs.userCacheDir ?? '/nonexistent/lumivex-user-cache',
        TEMP_DIR: dirs.userTempDir ?? '/nonexistent/lumivex-user-temp',
        CACHE_DIR: dirs.engineCacheDir ?? '/nonexistent/lumivex-audio-cache',
      },
    );
  }
}

/**
 * Missing or unreadable figures become 0, so callers can calculate with them.
 */
function figures({ sec, ms }: LineEvent): { sec: number; ms: number } {
  return { sec: Number(sec) || 0, ms: Number(ms) || 0 };
}

/**
 * Three folders up from this one is `apps/desktop`; the path has to change if this module moves.
 */
const DESKTOP = fileURLToPath(new URL('../../../', import.meta.url));

export function speechEnginePaths(
  { packaged, resources }: ProgramPlace,
  env: NodeJS.ProcessEnv = process.env,
): { binary: string; sandbox?: string } {
  // A packaged app uses only what lies in its own resources and doesn't look at the environment.
  if (packaged) {
    const folder = join(resources, 'engine', 'audio');
    return { binary: join(folder, 'lx-audio'), sandbox: join(folder, 'audio-engine.sb') };
  }
  const built = '.cache/lumivex-audio-engine/derived/Build/Products/Release/lx-audio';
  // `LX_AUDIO_SANDBOX` set to 1 picks the profile in the desktop app's build folder, and any other
  // text is taken as a path. Unset or empty, the result has no `sandbox` field. An empty
  // `LX_AUDIO_ENGINE` likewise falls back to the build in the home folder.
  const { LX_AUDIO_ENGINE, LX_AUDIO_SANDBOX: sandbox } = env;
  return {
    binary: LX_AUDIO_ENGINE || join(homedir(), built),
    ...(sandbox && { sandbox: sandbox === '1' ? join(DESKTOP, 'build/audio-engine.sb') : sandbox }),
  };
}
