// The sample repositories that stand in for GitHub: a folder for each branch, and the commits that led to it. Each service
// has copies of its own.
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { cp, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import type { GitHubRepo } from '#shared/service/github.ts';
import { readKept, writeKept } from '../workspaces/kept-record.ts';

/**
 * Keeps each branch as a plain folder in the service's own data, with a JSON list of commits
 * beside it. A branch is copied from the samples when its files are first read; a commit then
 * replaces the folder's content and puts a new entry at the head of the list. Callers get a branch
 * through `repositoryBranch`, which knows only the listed names, and compare `head` to learn
 * whether it has moved on.
 */
const SAMPLES = join(import.meta.dirname, 'repositories');
const OWNER = 'harbour-studio';

export const REPOSITORIES: readonly GitHubRepo[] = [
  { fullName: `${OWNER}/tide-table`, defaultBranch: 'main', branches: ['main', 'winter'] },
  { fullName: `${OWNER}/recipe-cards`, defaultBranch: 'main', branches: ['main'] },
];

export interface Commit {
  sha: string;
  message: string;
  at: string;
}

/** By their paths, which have "/" between their names. */
export type Files = Map<string, Uint8Array>;

/**
 * The arguments are only compared with the list, and the path is built from the list's own
 * strings. "harbour-studio/tide-table" with "winter" leads to github/tide-table/winter;
 * "recipe-cards" has no such branch, so the same name gives null there.
 */
export function repositoryBranch(folder: string, fullName: unknown, branch: unknown): RepositoryBranch | null {
  const repo = REPOSITORIES.find((one) => one.fullName === fullName);
  const name = repo?.branches.find((one) => one === branch);
  return repo && name ? new RepositoryBranch(join(folder, 'github'), repo.fullName.split('/')[1]!, name) : null;
}

export class RepositoryBranch {
  readonly #place: string;
  readonly #sample: string;

  constructor(folder: string, repo: string, branch: string) {
    this.#place = join(folder, repo, branch);
    this.#sample = join(SAMPLES, repo, branch);
  }

  /** The newest first. */
  get commits(): Commit[] {
    // Without a list there has been no commit yet, and the branch stands at FIRST. So the array
    // has at least one entry, which `head` relies on.
    return readKept<Commit[]>(this.#log) ?? [FIRST];
  }

  get head(): string {
    return this.commits[0]!.sha;
  }

  async files(): Promise<Files> {
    await this.#copied();
    return filesBelow(this.#place);
  }

  /** The branch holds these files afterwards, and no others. */
  async commit(files: Files, message: string): Promise<Commit> {
    // The hash covers the previous head and the time, so the same message gives another sha in a
    // later commit.
    const sha = createHash('sha1').update(`${this.head} ${message} ${Date.now()}`).digest('hex');
    const commit = { sha, message, at: new Date().toISOString() };
    await rm(this.#place, { recursive: true, force: true });
    // Needed even when there are no files: without the folder, `#copied` would bring the sample
    // back at the next read.
    await mkdir(this.#place, { recursive: true });
    for (const [path, bytes] of files) {
      await mkdir(dirname(join(this.#place, path)), { recursive: true });
      await writeFile(join(this.#place, path), bytes);
    }
    // Written after the files, so `head` changes only once they are in place.
    writeKept(this.#log, [commit, ...this.commits]);
    return commit;
  }

  get #log(): string {
    // Beside the folder and not in it, so the list is neither read as a file of the branch nor
    // removed by a commit.
    return `${this.#place}.json`;
  }

  async #copied(): Promise<void> {
    if (!existsSync(this.#place)) await cp(this.#sample, this.#place, { recursive: true });
  }
}

/** Without those whose names, or whose folders', begin with a dot. */
export async function filesBelow(folder: string): Promise<Files> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files: Files = new Map();
  for (const entry of entries) {
    const path = join(entry.parentPath, entry.name)
      .slice(folder.length + 1)
      .split(sep)
      .join('/');
    // The dot counts only at the start of a name: ".git/config" and "a/.b/c" are left out, "a.b"
    // stays.
    if (entry.isFile() && !/(?:^|\/)\./.test(path)) files.set(path, await readFile(join(folder, path)));
  }
  return files;
}

const FIRST: Commit = {
  sha: '4f0c9d2be7a1553f86d0e1b7c3a94d5862fe71a0',
  message: 'First version',
  at: '2026-02-10T09:00:00.000Z',
};
