// The list of what belongs to one web build: its files by their SHA-256, and what it asks of the desktop program.
import { MAX_KEY, nameProblem } from '#shared/files/local-key.ts';

export const RELEASE_CHANNELS = ['development', 'staging', 'production'] as const;
export type ReleaseChannel = (typeof RELEASE_CHANNELS)[number];

export interface WebBuildManifest {
  version: 1;
  channel: ReleaseChannel;
  /** A newer release has a higher one. */
  sequence: number;
  buildId: string;
  builtAt: string;
  requires: {
    /** The oldest shell version that the build works with. */
    shell: number;
    capabilities: string[];
  };
  files: BuildFile[];
  /** Served beside the app, below "/static/". */
  statics: BuildFile[];
}

export interface BuildFile {
  path: string;
  sha256: string;
  size: number;
}

export const MANIFEST_NAME = 'app-build.json';

export const MAX_FILES = 20_000;
export const MAX_FILE_BYTES = 64 * 1024 * 1024;
export const MAX_BUILD_BYTES = 1024 * 1024 * 1024;

/** Null for a text that is no manifest or breaks one of its rules. Fields that it doesn't know are left out. */
export function parseManifest(text: string): WebBuildManifest | null {
  let value: Record<string, unknown>;
  try {
    value = Object(JSON.parse(text));
  } catch {
    return null;
  }
  const { version, channel, sequence, buildId, builtAt } = value;
  const requires = requirementsOf(Object(value.requires));
  const files = buildFilesOf(value.files);
  const statics = buildFilesOf(value.statics);
  if (version !== 1 || !isReleaseChannel(channel) || !isCount(sequence) || sequence < 1) return null;
  if (typeof buildId !== 'string' || !BUILD_ID.test(buildId)) return null;
  if (typeof builtAt !== 'string' || Number.isNaN(Date.parse(builtAt))) return null;
  if (!requires || !files?.some(({ path }) => path === 'index.html') || !statics) return null;
  if ([...files, ...statics].reduce((sum, { size }) => sum + size, 0) > MAX_BUILD_BYTES) return null;
  return { version, channel, sequence, buildId, builtAt, requires, files, statics };
}

/** A path below the build's folder that every supported disk takes. */
export function safeBuildPath(path: unknown): path is string {
  return (
    typeof path === 'string' &&
    path.length <= MAX_KEY &&
    path.split('/').every((name) => nameProblem(name) === null)
  );
}

export function isReleaseChannel(value: unknown): value is ReleaseChannel {
  return (RELEASE_CHANNELS as readonly unknown[]).includes(value);
}

/** It names a file of the cache, where names that begin with a dot are unfinished ones. */
const BUILD_ID = /^(?!\.)[A-Za-z\d._-]{1,80}$/;
const CAPABILITY = /^[a-z\d.:-]{1,60}$/;

function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

function requirementsOf({ shell, capabilities }: Record<string, unknown>): WebBuildManifest['requires'] | null {
  if (!isCount(shell) || !Array.isArray(capabilities)) return null;
  const areNames = capabilities.every((name) => typeof name === 'string' && CAPABILITY.test(name));
  return areNames ? { shell, capabilities } : null;
}

function buildFilesOf(value: unknown): BuildFile[] | null {
  if (!Array.isArray(value) || value.length > MAX_FILES) return null;
  const paths = new Set<string>();
  const files: BuildFile[] = [];
  for (const entry of value) {
    const { path, sha256, size } = Object(entry);
    if (!safeBuildPath(path) || paths.has(path) || !isCount(size) || size > MAX_FILE_BYTES) return null;
    if (typeof sha256 !== 'string' || !/^[\da-f]{64}$/.test(sha256)) return null;
    paths.add(path);
    files.push({ path, sha256, size });
  }
  return files;
}
