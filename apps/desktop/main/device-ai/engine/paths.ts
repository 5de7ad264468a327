// Where the engines of this computer's AI lie, and where they keep their files.
import { homedir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

export interface EnginePaths {
  binaryPath: string;
  promptsRoot: string;
  probePromptPath: string;
  /**
   * Left out, not empty, when the engine runs without a sandbox.
   */
  sandboxProfile?: string;
}

export interface PictureEnginePaths {
  binary: string;
  sandbox?: string;
}

/** `resources` matters to a packaged program only. */
export interface ProgramPlace {
  packaged: boolean;
  resources: string;
}

/**
 * The desktop app's folder, three above this one. It depends on where this module lies, so moving
 * the module means changing the path.
 */
const DESKTOP = fileURLToPath(new URL('../../../', import.meta.url));

export function enginePaths(
  { packaged, resources }: ProgramPlace,
  env: NodeJS.ProcessEnv = process.env,
  platform: string = process.platform,
): EnginePaths {
  // A packaged program takes nothing from the environment: all its paths lie under its resources,
  // and only Windows goes without a sandbox profile.
  if (packaged) {
    const engine = join(resources, 'engine');
    return {
      binaryPath: join(engine, platform === 'win32' ? 'llama-server.exe' : 'llama-server'),
      promptsRoot: join(resources, 'prompts'),
      probePromptPath: join(engine, 'reasoning-probe.md'),
      ...(platform !== 'win32' && { sandboxProfile: join(engine, 'engine.sb') }),
    };
  }
  // An empty variable counts as not set, here and below. Setting this folder doesn't move the
  // probe prompt, which has a variable of its own.
  const promptsRoot = env.LX_DEVICE_PROMPTS || join(DESKTOP, 'prompts');
  return {
    binaryPath: env.LX_DEVICE_ENGINE || '/opt/homebrew/bin/llama-server',
    promptsRoot,
    probePromptPath: env.LX_DEVICE_PROBE || join(DESKTOP, 'prompts', 'reasoning-probe.md'),
    ...(env.LX_DEVICE_SANDBOX && { sandboxProfile: env.LX_DEVICE_SANDBOX }),
  };
}

export function pictureEnginePaths(
  { packaged, resources }: ProgramPlace,
  env: NodeJS.ProcessEnv = process.env,
): PictureEnginePaths {
  if (packaged) {
    const engine = join(resources, 'engine');
    return { binary: join(engine, 'lx-image'), sandbox: join(engine, 'image-engine.sb') };
  }
  const built = '.cache/lumivex-image-engine/derived/Build/Products/Release/lx-image';
  // Unpackaged, the sandbox is off unless its variable is set: "1" picks the profile in the
  // desktop folder, and any other text is itself taken as the path of a profile.
  const { LX_IMAGE_ENGINE, LX_IMAGE_SANDBOX: sandbox } = env;
  return {
    binary: LX_IMAGE_ENGINE || join(homedir(), built),
    ...(sandbox && { sandbox: sandbox === '1' ? join(DESKTOP, 'build/image-engine.sb') : sandbox }),
  };
}

/** The text engine's own, in the folder of the program's settings. */
export function engineFolder(userData: string): string {
  return join(userData, 'ai-device');
}

/** What the engine has read and saved. */
export function slotFolder(userData: string): string {
  // Lies inside the engine's folder, so whatever removes that folder takes the saved slots along.
  return join(engineFolder(userData), 'slots');
}
