// The posts of a workspace: short messages from its members to each other.

export interface Mention {
  /** A person's, or `EVERYONE`. */
  id: string;
  /** What follows the at sign in the text. */
  label: string;
}

/** The id and the label of the mention that speaks to the whole workspace. */
export const EVERYONE = 'everyone';

/** The folder of the workspace in which their pictures and films lie. The drive doesn’t list it. */
export const POSTS_MEDIA = '.posts-media';

export interface PostMedia {
  /** Where the file lies, as a drive path. */
  key: string;
  mimeType: string;
  mediaType: 'image' | 'video';
}

export interface WorkspacePost {
  id: string;
  author: { id: string; displayName: string | null; avatarUrl: string | null };
  /** In the workspace; missing when they have left it. */
  authorRole?: string;
  body: string;
  mentions: Mention[];
  media: PostMedia[];
  createdAt: string;
  pinned: boolean;
}

export interface NewPost {
  workspaceId: string;
  /** With one, a post that is sent once more stands there once. */
  id?: string;
  body: string;
  mediaRefs?: readonly PostMedia[];
  mentions?: readonly Mention[];
}

export interface PostRoutes {
  /** Pinned ones first, then the newest. */
  'GET /posts': { query: { workspaceId: string }; answer: WorkspacePost[] };
  'POST /posts': { body: NewPost; answer: WorkspacePost };
  'PATCH /posts/:post': { body: { pinned: boolean }; answer: WorkspacePost };
  'DELETE /posts/:post': { answer: unknown };
}
