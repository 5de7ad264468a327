// Folders that are tied to a repository on GitHub: what the screens ask of the service, below "/api/v1/github".

/** Of GET `/folders/<id>`. */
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

/** Of GET `/repos`. Without a connected account there are none to list. */
export interface GitHubRepos {
  connected: boolean;
  repos: GitHubRepo[];
}

/** Of POST `/folders/<id>/commit`. */
export interface GitHubCommit {
  /** Where it can be looked at. */
  url: string;
  commitSha: string;
}

/** Of POST `/folders/<id>/pull`. */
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
