// Draws pictures on this computer with the picture engine, a program of its own.
import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { LineProgram, type LineProgramOptions, sandboxed } from '../line-program.ts';

/**
 * Goes to the engine through config() under the engine's own key names, except slowStepMs, which
 * stays in this program for judging speed.
 */
export interface PictureSettings {
  family: string;
  packDir: string;
  transformerQuant: string;
  textQuant: string;
  vae: string;
  memoryProfile: string;
  keepTextEncoder: boolean;
  /**
   * The engine's usual number; a request may bring its own.
   */
  steps: number;
  vaeTile: number;
  freeBetween: boolean;
  vaeHalf: boolean;
  compute?: string;
  /** With longer steps, this computer counts as slow. */
  slowStepMs: number;
}

export interface ImageEngineOptions
  extends Pick<LineProgramOptions, 'logger' | 'idleMs' | 'spawn' | 'setTimer'> {
  outDir: string;
  settings: PictureSettings;
  binaryPath: string;
  sandboxProfilePath?: string;
  /** Where the system keeps what it has compiled for the graphics card. */
  userCacheDir?: string;
}

export interface DrawRequest {
  prompt: string;
  width: number;
  height: number;
  seed?: number;
  steps?: number;
}

export interface DrawOptions {
  signal?: AbortSignal;
  preview?: boolean;
  onProgress?: (step: number, steps: number) => void;
  onPreview?: (path: string, step: number) => void;
}

export interface DrawResult {
  path: string;
  width: number;
  height: number;
  ms: object;
  footprint: number;
  peak: number;
}

/** A folder that can't be there, so that the engine says so rather than work elsewhere. */
const NO_CACHE = '/nonexistent/lumivex-user-cache';
/**
 * Shared by all engines in this process, so two of them never use the same id. It begins at 1
 * again after a restart, which is why file names carry the time as well.
 */
let pictures = 0;

export class ImageEngine {
  readonly #options: ImageEngineOptions;
  readonly #program: LineProgram;

  constructor(options: ImageEngineOptions) {
    this.#options = options;
    // Made before anything is drawn. The mode lets only this user in, and applies to folders
    // created here, not to one that exists already.
    mkdirSync(options.outDir, { recursive: true, mode: 0o700 });
    this.#program = new LineProgram({
      ...options,
      tag: '[lx-image]',
      noun: 'picture',
      environment: {},
      keptFaults: [],
      // Names a picture by its size alone, as in 'picture 1024x768', so the prompt doesn't appear
      // in the name.
      named: (_, body) => {
        const { width, height } = body as DrawRequest;
        return `picture ${width}x${height}`;
      },
      command: () => this.command(),
    });
  }

  get slowStepMs(): number {
    return this.#options.settings.slowStepMs;
  }

  get running(): boolean {
    return this.#program.running;
  }

  stop(): void {
    this.#program.stop();
  }

  /** Fails with a `LineProgramError`. */
  async draw(request: DrawRequest, options: DrawOptions = {}): Promise<DrawResult> {
    const { prompt, width, height, seed, steps } = request;
    const { signal, preview, onProgress, onPreview } = options;
    const id = `p${++pictures}`;
    // Chosen here and sent along, so the path is known even if the engine's answer doesn't repeat
    // it. A preview gets the same name with '.preview.jpg' for '.png'.
    const out = join(this.#options.outDir, `${id}-${Date.now().toString(36)}.png`);
    const done = await this.#program.request(
      id,
      'gen',
      {
        prompt,
        width,
        height,
        out,
        ...(seed !== undefined && { seed }),
        ...(steps && { steps }),
        ...(preview && { preview: out.replace(/\.png$/, '.preview.jpg') }),
      },
      signal,
      (event) => {
        // The engine's events are untyped, so the numbers are converted here; a missing field
        // would arrive as NaN.
        if (event.event === 'step') onProgress?.(Number(event.step), Number(event.steps));
        // A preview without a path is dropped, while one without a usable step is passed on as
        // step 0.
        if (event.event === 'preview' && typeof event.path === 'string')
          onPreview?.(event.path, Number(event.step) || 0);
      },
    );
    // Each field falls back by itself: a missing or zero size becomes the one asked for, and
    // missing measurements become 0 or an empty object.
    return {
      path: typeof done.path === 'string' ? done.path : out,
      width: Number(done.width) || width,
      height: Number(done.height) || height,
      ms: typeof done.ms === 'object' && done.ms ? done.ms : {},
      footprint: Number(done.footprint) || 0,
      peak: Number(done.peak) || 0,
    };
  }

  command(): ReturnType<typeof sandboxed> {
    // Without a cache folder the paths below lie under one that doesn't exist, so each of them
    // still has a value.
    const { binaryPath, sandboxProfilePath, outDir, userCacheDir = NO_CACHE } = this.#options;
    // The whole configuration travels as one JSON argument, so folder names with spaces need no
    // quoting.
    const args = ['--config', JSON.stringify(this.config())];
    return sandboxed(
      sandboxProfilePath,
      { program: binaryPath, args },
      {
        ENGINE_BINARY: binaryPath,
        ENGINE_DIR: dirname(binaryPath),
        OUT_DIR: outDir,
        METAL_CACHE_DIR: join(userCacheDir, 'com.apple.metal'),
        METALFE_CACHE_DIR: join(userCacheDir, 'com.apple.metalfe'),
        GPUARCHIVER_DIR: join(userCacheDir, 'com.apple.gpuarchiver'),
      },
    );
  }

  config(): object {
    // Settings keep their values and change only their key names. `compute` is left out when unset
    // or empty, so the engine gets no such key at all.
    const { settings } = this.#options;
    return {
      family: settings.family,
      models_dir: settings.packDir,
      text_encoder_dir: join(settings.packDir, 'text-encoder'),
      transformer_quant: settings.transformerQuant,
      text_quant: settings.textQuant,
      vae: settings.vae,
      memory_profile: settings.memoryProfile,
      keep_text_encoder: settings.keepTextEncoder,
      steps: settings.steps,
      vae_tile: settings.vaeTile,
      free_between: settings.freeBetween,
      vae_half: settings.vaeHalf,
      ...(settings.compute && { compute: settings.compute }),
    };
  }
}
