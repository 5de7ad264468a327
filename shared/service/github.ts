// Folders that are tied to a repository on GitHub: what the screens ask of the service.

export interface GitHubFolderLink {
  linked: boolean;
  /** Such as "harbour-studio/tide-table". */
  repo?: string;
  branch?: string;
}

export interface GitHubRepo {
  fullName: string;
  defaultBranch: string;
  branches: string[];
}

/** Without a connected account there are none to list. */
export interface GitHubRepos {
  connected: boolean;
  repos: GitHubRepo[];
}

export interface GitHubCommit {
  /** Where it can be looked at. */
  url: string;
  commitSha: string;
}

export interface GitHubPull {
  /** How many files are new here, or other than before. */
  changed: number;
  commitSha: string;
}

export interface GitHubImport {
  repo: string;
  branch: string;
}

/** What the page says that GitHub's sign-in returns to, and the key that it leaves in the storage: a pop-up may have lost its opener. */
export const GITHUB_CONNECTED = 'lumivex-github-connected';
export const GITHUB_CALLBACK_KEY = 'lumivex_github_callback_at';

export interface GitHubRoutes {
  /** Where an account is connected. */
  'GET /github/auth-url': { answer: { url: string } };
  'GET /github/repos': { answer: GitHubRepos };
  /** Into a folder of the drive; answers the new one. */
  'POST /github/import': { body: GitHubImport & { folderPath: string }; answer: { folderPath: string } };
  'GET /github/folders/:folder': { answer: GitHubFolderLink };
  /** `force`: what others have committed meanwhile is replaced. */
  'POST /github/folders/:folder/commit': { body: { message: string; force: boolean }; answer: GitHubCommit };
  'POST /github/folders/:folder/pull': { body: Record<string, never>; answer: GitHubPull };
}
