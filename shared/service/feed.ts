// The public feed: pages that people have published for everybody, which a visitor looks at, likes and makes their own.

/** So many pages does the list at the top have. */
export const TOP_COUNT = 12;

/** So many are asked for below it at a time. */
export const DISCOVER_COUNT = 24;

export interface FeedItem {
  slug: string;
  publicId: string;
  title: string;
  category?: string;
  /** Where the page itself is shown. */
  url: string;
  picture: string | null;
  likedByMe: boolean;
  likeCount: number;
  publishedAt: string;
  /** It is for adults. */
  mature?: true;
  author: FeedAuthor;
}

export interface FeedAuthor {
  id: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface FeedAnswer {
  items: FeedItem[];
  /** Missing or null when there are no more. */
  nextCursor?: string | null;
  /** Nobody is shown other people's pages; what is published stays so. */
  galleryDisabled?: true;
  /** The words were only looked for as they stand. */
  fellBackToILIKE?: true;
  /** With the first page of a list. */
  categories?: FeedCategory[];
}

export interface FeedCategory {
  category: string;
  count: number;
}

export interface FeedQuery {
  /** "all", or one type of pages. */
  type?: string;
  limit?: number;
  lang?: string;
  onlyNativeLanguage?: '1';
  /** By which likes of people without an account are told apart. */
  anonId?: string;
  category?: string;
  q?: string;
  cursor?: string;
  curated?: '1';
  /** The ids of workspaces, joined by commas: only their pages. */
  ws_ids?: string;
}

/** `site` is a page's `slug` or its `publicId`. */
export interface FeedRoutes {
  'GET /feed': { query: FeedQuery; answer: FeedAnswer };
  'GET /feed/:site': { query: { anonId?: string }; answer: FeedItem };
  /** Likes it, or takes that back. */
  'POST /feed/:site/like': { body: { anonId: string }; answer: { liked: boolean; likeCount: number } };
  /** Without a target, the copy lies where the person's new things go. */
  'POST /feed/:site/clone': { body: { targetWorkspaceId?: string }; answer: ClonedPage };
  /** `pageText`: what the page said then. Its author may change it before anybody looks. */
  'POST /feed/:site/report': { body: { reason: string; text: string; pageText?: string }; answer: unknown };
}

export interface ClonedPage {
  workspaceSlug: string;
  folderSlug: string;
  editorPath: string;
}
