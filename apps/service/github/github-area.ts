// GitHub, as far as the app sees it: connecting an account, and folders that are imported from a repository, committed to it
// and pulled from it. The repositories are samples on this computer.
import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { placeInTrash } from '#shared/files/trash-wrapper.ts';
import type { GitHubFolderLink, GitHubRepos, GitHubRoutes } from '#shared/service/github.ts';
import { escapeHtml } from '#shared/text/escape-html.ts';
import { whereItIs } from '../../desktop/main/local-api/when-followed.ts';
import { isPageOrText } from '../../desktop/main/private-share/named-files.ts';
import { noteOtherWriter } from '../../desktop/main/private-share/written-by-others.ts';
import { PathLocks } from '../../desktop/main/workspace/path-locks.ts';
import { replaceSeen } from '../../desktop/main/workspace/replace-seen.ts';
import { RevisionConflict } from '../../desktop/main/workspace/write-fence.ts';
import { addressOf, type Person } from '../accounts/people.ts';
import {
  type Area,
  everybody,
  type PersonsCall,
  type Routes,
  type RoutesFor,
  signedIn,
  type World,
} from '../serving/area.ts';
import { choicePage, servicePage } from '../serving/choice-page.ts';
import { refusal } from '../serving/refusal.ts';
import { folderIdOf, folderOfId } from '../workspaces/folder-ids.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { bringBackPage } from '../workspaces/trash-routes.ts';
import { type FolderTie, followedTies, tieFolder, tieOf } from './github-links.ts';
import { filesBelow, REPOSITORIES, type RepositoryBranch, repositoryBranch } from './repositories.ts';

const ACCOUNT = 'harbour-studio';
const CALLBACK = '/auth/oauth/github/callback';

export function githubArea({ options, people, rooms, changed }: World): Area {
  /** Who is connecting an account, by the word that goes along. Each is good once. */
  const connecting = new Map<string, string>();
  /** Whose account whoever has just come from GitHub may connect, by the word of the answer. */
  const asked = new Map<string, string>();
  const connected = new Set<string>();
  const branchOf = ({ repo, branch }: Pick<FolderTie, 'repo' | 'branch'>) =>
    repositoryBranch(options.folder, repo, branch);

  const branches = new PathLocks();
  /** One after the other, with whatever is asked of the branch before: it has another head by the next one. */
  const inTurn = <T>({ repo, branch }: Pick<FolderTie, 'repo' | 'branch'>, work: () => Promise<T>) =>
    branches.run([`${repo}/${branch}`], work);

  /** For a folder that is tied to a repository, and those who may change it. It is looked for when its turn has come. */
  const tied = <Answer>(answer: (folder: TiedFolder, call: PersonsCall) => Promise<Answer>) =>
    signedIn((call): Promise<Answer | Response> => {
      const named = folderOf(call);
      const work = async () => {
        await named?.workspace.store.followed(named.rel);
        const found = folderOf(call);
        if (!found) return refusal(404, 'There is no such folder');
        if (found.role === 'VIEWER') return refusal(403, 'Your role here does not allow this');
        const branch = found.tie && branchOf(found.tie);
        if (!found.tie || !branch) return refusal(409, 'This folder is not linked to a GitHub repo.');
        return answer({ ...found, tie: found.tie, branch }, call);
      };
      return named?.tie ? inTurn(named.tie, work) : work();
    });

  /**
   * Answers how many files have changed. What pages said before is kept as a version; other files are in the trash as they were. A page
   * that was deleted since the last time comes back as itself.
   */
  async function bringIn(
    workspace: Workspace,
    folder: string,
    branch: RepositoryBranch,
    by: Person,
    isNew = false,
  ): Promise<number> {
    const { store } = workspace;
    const placeNow = store.following(folder);
    const time = Date.now();
    const files = await branch.files();
    const changes = new Set<string>();
    const bring = async (rel: string, path: string, bytes: Uint8Array): Promise<void> => {
      if (!isNew && isHtmlName(path)) await bringBackPage(workspace, `${rel}/${path}`);
      const revision = (await store.revision(`${rel}/${path}`)) ?? '';
      const now = await store.readBytes(`${rel}/${path}`).catch(() => null);
      if (now && Buffer.compare(now, bytes) === 0) return;
      if (now && !isHtmlName(path)) {
        const kept = await store.resolve(placeInTrash(`${rel}/${path}`, by.id, time));
        await mkdir(dirname(kept), { recursive: true });
        await writeFile(kept, now);
      }
      // The folder gets no other name while a file is being written.
      await store.locked(rel, async () => {
        if (placeNow() !== rel) return;
        // Whoever commits there has written it.
        const note = async () => {
          if (isPageOrText(path)) await noteOtherWriter(store, `${rel}/${path}`, { isNew: !now, within: rel });
        };
        if (now) await note();
        await replaceSeen(store, `${rel}/${path}`, bytes, revision, { keepsVersion: true });
        changes.add(path);
        if (!now) await note();
      });
    };
    /** What somebody saves in the middle of it is kept, too. */
    const bringAnew = async (...file: Parameters<typeof bring>): Promise<void> => {
      try {
        await bring(...file);
      } catch (error) {
        if (!(error instanceof RevisionConflict)) throw error;
        await bringAnew(...file);
      }
    };
    await rooms.savedBy(workspace, placeNow(), async () => {
      for (const [path, bytes] of files) await whereItIs(store, placeNow, (rel) => bringAnew(rel, path, bytes));
    });
    changed(workspace, { type: 'created', filePath: store.keyOf(placeNow()) });
    return changes.size;
  }

  function question(person: Person): Response {
    const word = randomUUID();
    asked.set(word, person.id);
    const email = addressOf(person);
    const name = email ? `${email} (${person.displayName})` : person.displayName;
    return choicePage('GitHub', `Connect ${ACCOUNT} with the Lumivex account of ${name}?`, [
      { href: `/api/v1${CALLBACK}?word=${word}`, label: 'Connect' },
      { href: `/api/v1${CALLBACK}`, label: 'Cancel' },
    ]);
  }

  return {
    routes: {
      'GET /github/auth-url': signedIn(({ person, request }) => {
        const state = randomUUID();
        connecting.set(state, person.id);
        return { url: `${new URL(request.url).origin}/api/v1/auth/oauth/github/connect?state=${state}` };
      }),
      'GET /auth/oauth/github/connect': everybody(({ query }) =>
        choicePage('Sign in with GitHub', 'This stands in for GitHub’s own page.', [
          {
            href: `/api/v1${CALLBACK}?${new URLSearchParams({ state: query.get('state') ?? '' })}`,
            label: `Go on as ${ACCOUNT}`,
          },
        ]),
      ),
      [`GET ${CALLBACK}`]: everybody(({ query, person: asker }) => {
        const [state, word] = [query.get('state') ?? '', query.get('word') ?? ''];
        const begun = people.find('id', connecting.get(state));
        connecting.delete(state);
        // The address that leads here may come from somebody who wants the repositories of whoever opens it.
        if (begun && begun.id !== asker?.id) return question(begun);
        const person = begun?.id ?? asked.get(word);
        asked.delete(word);
        if (person) connected.add(person);
        return returnPage(person !== undefined);
      }),

      'GET /github/repos': signedIn(({ person }): GitHubRepos => {
        const isConnected = connected.has(person.id);
        return { connected: isConnected, repos: isConnected ? [...REPOSITORIES] : [] };
      }),
      'POST /github/import': signedIn(async ({ person, workspaces, json }) => {
        const { repo, branch, folderPath } = await json();
        const [slug = '', ...above] = String(folderPath).split('/');
        const workspace = workspaces.find((one) => one.slug === slug);
        const role = workspace?.roles[person.id];
        if (!workspace || !role || role === 'VIEWER') return refusal(403, 'You can’t add folders here');
        if (!connected.has(person.id)) return refusal(403, 'Connect your GitHub account first');
        const source = repositoryBranch(options.folder, repo, branch);
        if (!source) return refusal(404, 'There is no such repository or branch');
        const { store } = workspace;
        const parent = above.length ? store.relOf(String(folderPath)) : '';
        const from = { repo: String(repo), branch: String(branch) };
        return inTurn(from, async () => {
          const rel = await store.createFolder(parent, leafOf(from.repo), {
            ensureUnique: true,
            uniqueStyle: 'paren',
          });
          const id = folderIdOf(workspace, rel);
          const placeNow = store.following(rel);
          await bringIn(workspace, rel, source, person, true);
          await tieWhole(workspace, id, { ...from, sha: source.head });
          return { folderPath: store.keyOf(placeNow()) };
        });
      }),

      'GET /github/folders/:folder': signedIn((call): GitHubFolderLink | Response => {
        const found = folderOf(call);
        if (!found) return refusal(404, 'There is no such folder');
        return found.tie ? { linked: true, repo: found.tie.repo, branch: found.tie.branch } : { linked: false };
      }),
      'POST /github/folders/:folder/commit': tied(async ({ workspace, rel, id, tie, branch }, call) => {
        const { message, force } = await call.json();
        if (typeof message !== 'string' || !message.trim()) return refusal(400, 'Say what has changed');
        if (branch.head !== tie.sha && force !== true)
          return refusal(409, 'The repository has moved upstream: pull first, or replace what is there.');
        const { store } = workspace;
        const files = await whereItIs(store, store.following(rel), async (now) => {
          await rooms.stored({ workspace, rel: now });
          return filesBelow(await store.resolve(now));
        });
        const { sha } = await branch.commit(files, message.trim().slice(0, 500));
        tieFolder(workspace, id, { ...tie, sha });
        const page = `${tie.repo}/commits/${tie.branch}`;
        const url = `${new URL(call.request.url).origin}/api/v1/github/pages/${page}`;
        return { url, commitSha: sha };
      }),
      'POST /github/folders/:folder/pull': tied(async ({ workspace, rel, id, tie, branch }, { person }) => {
        const count = await bringIn(workspace, rel, branch, person);
        const isTied = await tieWhole(workspace, id, { ...tie, sha: branch.head });
        return isTied ? { changed: count, commitSha: branch.head } : refusal(404, 'There is no such folder');
      }),
      'GET /github/pages/:owner/:name/commits/:branch': everybody(({ param }) => {
        const repo = `${param('owner')}/${param('name')}`;
        const branch = repositoryBranch(options.folder, repo, param('branch'));
        if (!branch) return refusal(404, 'Not Found');
        const rows = branch.commits.map(
          ({ sha, message }) => `<li><b>${sha.slice(0, 7)}</b> ${escapeHtml(message)}</li>`,
        );
        return servicePage(repo, `<p>${escapeHtml(param('branch'))}</p><ul>${rows.join('')}</ul>`);
      }),
    } satisfies RoutesFor<GitHubRoutes> & Routes,
    belongings: (workspace) => [followedTies(workspace)],
  };
}

/**
 * The folder is the same as this commit now. One that was deleted in the middle of it isn't: should it come back, its next commit would
 * take out of the branch what it lacks.
 */
async function tieWhole(workspace: Workspace, id: string, tie: FolderTie): Promise<boolean> {
  const found = folderOfId([workspace], id);
  await workspace.store.followed(found?.rel ?? '');
  const isThere = folderOfId([workspace], id) !== null;
  if (isThere) tieFolder(workspace, id, tie);
  return isThere;
}

interface FoundTie {
  workspace: Workspace;
  /** The folder's path below the workspace. */
  rel: string;
  id: string;
  role: string;
  tie?: FolderTie;
}

interface TiedFolder extends FoundTie {
  tie: FolderTie;
  branch: RepositoryBranch;
}

/** Only for those who belong to its workspace. */
function folderOf({ workspaces, person, param }: PersonsCall): FoundTie | null {
  const id = param('folder');
  const found = folderOfId(workspaces, id);
  const role = found?.workspace.roles[person.id];
  return found && role ? { ...found, id, role, tie: tieOf(found.workspace, id) } : null;
}

/** The desktop program reads the result and closes the window, which can't leave this page; a browser goes on to the app. */
function returnPage(isConnected: boolean): Response {
  const result = isConnected
    ? { token: 'connected', connected: true, githubAccount: ACCOUNT }
    : { error: 'This sign-in has run out. Begin again.' };
  const next = `/github/callback?connected=${isConnected}`;
  const script = `var __lxOAuthResult = ${JSON.stringify(result)};
addEventListener('load', () => setTimeout(() => location.replace(${JSON.stringify(next)})));`;
  return servicePage('GitHub', `<p>Going back to the app …</p><script>${script}</script>`);
}
