// A workspace's posts lie in its own hidden folder: they end with it, and outlive the service's restart.
import type { Mention, PostMedia } from '#shared/service/posts.ts';
import { keptRecord } from '../workspaces/kept-record.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { samplePosts } from './sample-posts.ts';

export interface StoredPost {
  id: string;
  /** The id that its author has sent it under. */
  sentAs?: string | undefined;
  /** A person's id. */
  author: string;
  body: string;
  mentions: Mention[];
  /** Paths within the workspace, whose address may change. */
  media: (Omit<PostMedia, 'key'> & { path: string })[];
  createdAt: string;
  pinned: boolean;
}

/** The newest comes first. */
export function postsOf(workspace: Workspace): StoredPost[] {
  return posts.of(workspace);
}

/** To be called after each change of the list. */
export function keepPosts(workspace: Workspace): void {
  posts.keep(workspace);
}

const posts = keptRecord<StoredPost[]>('posts.json', ({ id }) => (id === 'ws-harbour' ? samplePosts() : []));
