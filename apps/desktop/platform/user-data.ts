// The folder of the program's own settings, and the little file in it that the host keeps: which port it uses.
import { randomBytes } from 'node:crypto';
import { chmodSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';

/** LX_USER_DATA, or the place where this system keeps the settings of programs. */
export function userDataFolder(
  env: NodeJS.ProcessEnv = process.env,
  system: string = process.platform,
  home: string = homedir(),
): string {
  if (env.LX_USER_DATA) return resolve(env.LX_USER_DATA);
  if (system === 'darwin') return join(home, 'Library', 'Application Support', 'Lumivex');
  if (system === 'win32') return join(env.APPDATA || join(home, 'AppData', 'Roaming'), 'Lumivex');
  return join(env.XDG_CONFIG_HOME || join(home, '.config'), 'lumivex');
}

/** Makes the folder if it is missing; only its owner can look into it. */
export function openUserData(folder: string): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  if (process.platform !== 'win32') chmodSync(folder, 0o700);
}

export interface HostSettings {
  port?: number;
  /** Where each kind of window was last on the screen. */
  windows?: Record<string, WindowBounds>;
}

export interface WindowBounds {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: 'normal' | 'minimized' | 'maximized' | 'fullscreen';
}

export function readHostSettings(folder: string): HostSettings {
  const read = readJson(join(folder, 'desktop.json'));
  const port = Number(read?.port);
  return { ...read, port: isPort(port) ? port : undefined };
}

export function keepHostSettings(folder: string, settings: HostSettings): void {
  writeOwnerFile(join(folder, 'desktop.json'), JSON.stringify(settings, null, 2));
}

/** A key of the program's own, which lies in the folder in a file of this name. */
export function ownKey(folder: string, name: string): Buffer {
  const file = join(folder, name);
  const kept = Buffer.from(String(readJson(file)?.key ?? ''), 'hex');
  if (kept.length === KEY_BYTES) return kept;
  const key = randomBytes(KEY_BYTES);
  writeOwnerFile(file, JSON.stringify({ key: key.toString('hex') }));
  return key;
}

const KEY_BYTES = 32;

export function isPort(port: number): boolean {
  return Number.isInteger(port) && port > 0 && port < 65_536;
}

/** The file's record, or null when it is missing or holds none. */
export function readJson(path: string): Record<string, unknown> | null {
  try {
    const value: unknown = JSON.parse(readFileSync(path, 'utf8'));
    return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : null;
  } catch {
    return null;
  }
}

/** Puts the whole text in the file's place at once; only its owner can read it. */
export function writeOwnerFile(path: string, text: string): void {
  const beside = `${path}.${process.pid}.tmp`;
  writeFileSync(beside, text, { mode: 0o600 });
  renameSync(beside, path);
}
