// What the service says of published folders and pages, and what it is asked for. A folder is named by its path or by its id.
import { segmentsOf } from '../files/drive-path.ts';

/**
 * What a route calls the folder at a drive path. The workspace itself goes by its own name, and a folder that is called the same has
 * a slash behind that.
 */
export function folderInRoute(drivePath: string): string {
  const [workspace = '', ...folders] = segmentsOf(drivePath);
  const folder = folders.join('/');
  return folder === workspace ? `${folder}/` : folder || workspace;
}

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
  /**
   * "noPages": there is nothing to show. "onlyByLink": nor for everybody, as each page is for those with its link. "noMainPage": people see a list of the pages. "missingMedia": pages name files that aren't
   * there. "deadLinks": they link to what isn't on the web. "takesFiles": a form asks for files, of which only the names are sent.
   * "fromElsewhere": the page takes files of other folders along.
   */
  code:
    | 'noPages'
    | 'onlyByLink'
    | 'notFound'
    | 'noMainPage'
    | 'missingMedia'
    | 'deadLinks'
    | 'takesFiles'
    | 'fromElsewhere';
  /** The page, by its path in the folder. */
  file?: string;
  count?: number;
  /** Of the files, by their paths below the workspace. */
  names?: string[];
}

/** A file that goes out with its folder. */
export interface PublishedFile {
  /** From the folder. What its pages show from elsewhere begins with "../". */
  path: string;
  size: number;
  /** A table or a document that no page leads to: perhaps it only lies there. */
  isUnlinked?: true;
}

/** Of a page beside the workspace's folders, which is published alone. */
export interface RootPublishAnswer {
  success: boolean;
  url?: string;
  message?: string;
}

interface OfPage {
  /** A page's name in the folder. */
  file: string;
}

/** Nobody writes to more people at once in the service's name. */
export const MOST_MAILED = 50;

export interface PublishedMailRoutes {
  /** Sends people the address of the folder, or of one page in it. */
  'POST /workspaces/:workspace/folders/:folder/publish/share': {
    body: Partial<OfPage> & { emails: readonly string[]; siteName: string };
    answer: { sent: number };
  };
}

/** Whether people may comment on a page: inside the workspace, and where it is published. */
export interface CommentingSwitches {
  commentsWorkspaceEnabled: boolean;
  commentsPublishedEnabled: boolean;
}

export interface PublishingRoutes {
  /** Of the folder, or of one page in it. */
  'GET /workspaces/:workspace/folders/:folder/publish/status': {
    query: Partial<OfPage>;
    answer: PublishStatus;
  };
  'POST /workspaces/:workspace/folders/:folder/publish/validate': { answer: PublishValidation };
  'POST /workspaces/:workspace/folders/:folder/publish/validate-file': {
    body: OfPage;
    answer: PublishValidation;
  };
  'GET /workspaces/:workspace/folders/:folder/publish/files': { answer: { files: PublishedFile[] } };
  'POST /workspaces/:workspace/folders/:folder/publish': {
    /** `files`: those from elsewhere that may go out with the pages. */
    body: { visibility: SiteVisibility; feedListed: boolean; files?: readonly string[] };
    answer: PublishResult;
  };
  'POST /workspaces/:workspace/folders/:folder/publish/file': {
    body: OfPage & { visibility: SiteVisibility; feedListed?: boolean };
    answer: PublishResult;
  };
  /** The old address of those who have the link leads nowhere any more. */
  'POST /workspaces/:workspace/folders/:folder/publish/reset-link': {
    body: { token: string };
    answer: { token: string };
  };
  'POST /workspaces/:workspace/folders/:folder/publish/unpublish-file': { body: OfPage; answer: unknown };
  'DELETE /workspaces/:workspace/folders/:folder/publish': { answer: unknown };
  /** The id of a folder, by its drive path, for the routes that take one. */
  'GET /workspaces/:workspace/folders/resolve-path': {
    query: { q: string };
    answer: { found: boolean; folder?: { id: string; publicId: string; name: string } };
  };

  /** Pages beside the workspace's folders. */
  'GET /workspaces/:workspace/publish-root/file': { query: OfPage; answer: PublishStatus };
  'POST /workspaces/:workspace/publish-root/file': { body: OfPage; answer: RootPublishAnswer };
  'DELETE /workspaces/:workspace/publish-root/file': { body: OfPage; answer: RootPublishAnswer };

  'PATCH /workspaces/:workspace/folders/:folder': {
    body: { settings: Pick<SiteSettings, 'commentingEnabled'> };
    answer: { settings: Pick<SiteSettings, 'commentingEnabled'> };
  };
  'PATCH /pages/by-file-path/commenting': {
    body: { filePath: string } & Partial<CommentingSwitches>;
    answer: Partial<CommentingSwitches>;
  };
  'PATCH /pages/by-file-path/analytics': {
    body: { filePath: string; analyticsEnabled: boolean };
    answer: unknown;
  };
  'PATCH /analytics/folder/:folder/enabled': {
    body: Pick<SiteSettings, 'analyticsEnabled'>;
    answer: Pick<SiteSettings, 'analyticsEnabled'>;
  };
}
