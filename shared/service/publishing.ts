// What the service says of published folders and pages, and what it is asked for. The routes lie below
// "/workspaces/:workspace/folders/:folder/publish", where a folder is named by its path or by its id.

/** "unlisted": only for those who have the link. */
export type SiteVisibility = 'public' | 'unlisted';

/** How people find something that was published just now. */
export interface PublishResult {
  url: string;
  /** The part of an unlisted address that nobody can guess. */
  token: string | null;
  /** The page that the address shows first. */
  entryPageId: string | null;
}

export interface SiteSettings {
  commentingEnabled: boolean;
  analyticsEnabled: boolean;
}

/** Of a folder, or of one page in it. A page is also live while its folder is. */
export interface PublishStatus extends SiteSettings {
  status: 'PUBLISHED' | 'DRAFT';
  url: string | null;
  token: string | null;
  entryPageId: string | null;
  visibility: SiteVisibility;
  /** What is saved differs from what people see. */
  changedSinceLive: boolean;
}

/** Errors hold publishing back, warnings don't. */
export interface PublishValidation {
  errors: PublishProblem[];
  warnings: PublishProblem[];
}

export interface PublishProblem {
  /** "noPages": there is nothing to show. "noMainPage": people see a list of the pages. "missingMedia": pages name files that aren't there. */
  code: 'noPages' | 'notFound' | 'noMainPage' | 'missingMedia';
  /** The page, by its path in the folder. */
  file?: string;
  count?: number;
}

/** A file that goes out with its folder. */
export interface PublishedFile {
  /** From the folder. What its pages show from elsewhere begins with "../". */
  path: string;
  size: number;
}

/** Of a page beside the workspace's folders, which is published alone. */
export interface RootPublishAnswer {
  success: boolean;
  url?: string;
  message?: string;
}
