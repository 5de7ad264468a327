// Starts an engine on macOS so that it reaches its own files and nothing else, no network either.
import { execFileSync } from 'node:child_process';
import { realpathSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { deviceAiLog } from '#shared/device-ai/device-log.ts';

export interface SandboxPlaces {
  slotFolder: string;
  socketPath?: string;
}

export interface Command {
  program: string;
  args: string[];
}

const NO_PATH = '/dev/null/none';

/** With "inspect" for a start that needs neither slots nor a socket. */
export function sandboxCommand(
  profile: string,
  engine: string,
  args: readonly string[],
  places: SandboxPlaces | 'inspect',
  platform: string = process.platform,
): Command {
  if (platform !== 'darwin') throw new Error('Engine sandbox is only available on macOS');
  const isInspection = places === 'inspect';
  if (!isInspection && !places.socketPath) throw new Error('Sandboxed engine requires a UNIX socket');
  const binary = realpathSync(engine);
  const socket = isInspection ? '' : places.socketPath!;
  const known = {
    ENGINE_BINARY: binary,
    SLOTS_DIR: isInspection ? NO_PATH : realpathSync(places.slotFolder),
    // The engine makes the file itself.
    SOCKET_PATH: isInspection ? NO_PATH : join(realpathSync(dirname(socket)), basename(socket)),
    METAL_CACHE_DIR: isInspection ? NO_PATH : metalCacheDir(),
  };
  return {
    program: '/usr/bin/sandbox-exec',
    args: [
      ...['-f', realpathSync(profile)],
      ...Object.entries(known).flatMap(([name, value]) => ['-D', `${name}=${value}`]),
      ...[binary, ...args],
    ],
  };
}

let knownCacheDir: string | undefined;

/** Where macOS keeps what it has prepared for the graphics card. Nothing when that can't be told. */
export function userCacheDir(): string | undefined {
  if (knownCacheDir) return knownCacheDir;
  try {
    const folder = execFileSync('/usr/bin/getconf', ['DARWIN_USER_CACHE_DIR'], { timeout: 5000 });
    knownCacheDir = realpathSync(folder.toString().trim());
    return knownCacheDir;
  } catch (error) {
    deviceAiLog.warn('metal_cache_dir_unavailable', { code: (error as NodeJS.ErrnoException).code });
    return undefined;
  }
}

function metalCacheDir(): string {
  const folder = userCacheDir();
  return folder ? join(folder, 'com.apple.metal') : NO_PATH;
}
