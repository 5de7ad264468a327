// Asks the git program about a folder, and records its changes.
import { execFile } from 'node:child_process';
import { devNull } from 'node:os';
import type { GitChange } from '#shared/shell/channels.ts';

export async function gitStatus(
  folder: string,
): Promise<{ branch: string; changes: GitChange[]; hasChanges: boolean }> {
  const unfiltered = await withoutOwnFilters(folder);
  // A repository inside this one would be asked with its own settings.
  const status = ['status', '--porcelain', '--ignore-submodules=dirty'];
  const changes = readStatus(await git(folder, status, unfiltered));
  const branch = (await git(folder, ['branch', '--show-current'])).trim();
  return { branch, changes, hasChanges: changes.length > 0 };
}

export async function gitCommit(folder: string, message: unknown): Promise<void> {
  const words = typeof message === 'string' ? message.trim() : '';
  if (!words) throw new Error('Commit message is required');
  await git(folder, ['add', '-A']);
  await git(folder, ['commit', '-m', words]);
}

/** Two letters of status, a blank, and the path; git puts paths with blanks or accents into quotes. */
export function readStatus(output: string): GitChange[] {
  return output
    .split('\n')
    .filter(Boolean)
    .map((line) => ({
      status: line.slice(0, 2).trim(),
      file: line.slice(3).replace(/"((?:[^"\\]|\\.)*)"/g, (_, quoted: string) => unquoted(quoted)),
    }));
}

const ESCAPES: Record<string, number> = { a: 7, b: 8, t: 9, n: 10, v: 11, f: 12, r: 13 };

/** Git writes each byte beyond ASCII as three octal digits: `b\303\241o`. */
function unquoted(text: string): string {
  const bytes = [...text.matchAll(/\\([0-7]{3})|\\(.)|[^\\]+/g)].map(([plain, octal, letter]) => {
    if (octal) return Buffer.of(Number.parseInt(octal, 8));
    return letter && letter in ESCAPES ? Buffer.of(ESCAPES[letter]!) : Buffer.from(letter ?? plain);
  });
  return Buffer.concat(bytes).toString();
}

/** Git's settings for one call, by their names. */
type Settings = Record<string, string>;

/** A folder that came from elsewhere must not run a program of its choosing when it is only looked at. */
const ALWAYS: Settings = { 'core.fsmonitor': 'false' };

/** Switches off the filters that the folder's own settings name. Those of the person's settings stay. */
async function withoutOwnFilters(folder: string): Promise<Settings> {
  const own = { GIT_CONFIG_NOSYSTEM: '1', GIT_CONFIG_GLOBAL: devNull };
  const asked = ['config', '--null', '--name-only', '--get-regexp', '^filter\\.'];
  // Git answers with a failure when there are none.
  const names = await git(folder, asked, {}, own).catch(() => '');
  const filters = new Set(names.split('\0').flatMap((name) => /^(filter\..*)\.[^.]*$/s.exec(name)?.[1] ?? []));
  return Object.fromEntries(
    [...filters].flatMap((filter) => [
      [`${filter}.clean`, ''],
      [`${filter}.process`, ''],
      [`${filter}.required`, 'false'],
    ]),
  );
}

function git(
  folder: string,
  args: readonly string[],
  settings: Settings = {},
  environment: NodeJS.ProcessEnv = {},
): Promise<string> {
  const set = Object.entries({ ...ALWAYS, ...settings });
  const env: NodeJS.ProcessEnv = {
    ...process.env,
    ...environment,
    GIT_OPTIONAL_LOCKS: '0',
    GIT_TERMINAL_PROMPT: '0',
    GIT_CONFIG_COUNT: String(set.length),
  };
  for (const [at, [name, value]] of set.entries()) {
    env[`GIT_CONFIG_KEY_${at}`] = name;
    env[`GIT_CONFIG_VALUE_${at}`] = value;
  }
  return new Promise((resolve, reject) => {
    const options = { cwd: folder, maxBuffer: 64 * 1024 * 1024, env };
    execFile('git', args, options, (error, output, complaint) => {
      if (error) reject(new Error(complaint.trim() || output.trim() || error.message));
      else resolve(output);
    });
  });
}
