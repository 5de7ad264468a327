// A workspace's posts lie in its own hidden folder: they end with it, and outlive the service's restart.
import { readFile } from 'node:fs/promises';
import type { Mention, PostMedia } from '#shared/service/posts.ts';
import { atomicWrite } from '../../desktop/main/files/atomic-write.ts';
import type { Workspace } from '../workspaces/sample-workspaces.ts';
import { samplePosts } from './sample-posts.ts';

export interface StoredPost {
  id: string;
  /** A person's id. */
  author: string;
  body: string;
  mentions: Mention[];
  /** Paths within the workspace, whose address may change. */
  media: (Omit<PostMedia, 'key'> & { path: string })[];
  createdAt: string;
  pinned: boolean;
}

const known = new WeakMap<Workspace, Promise<StoredPost[]>>();

/** The newest comes first. */
export function postsOf(workspace: Workspace): Promise<StoredPost[]> {
  const posts = known.get(workspace) ?? read(workspace);
  known.set(workspace, posts);
  return posts;
}

/** To be called after each change of the list. */
export async function keepPosts(workspace: Workspace): Promise<void> {
  await atomicWrite(await placeOf(workspace), Buffer.from(JSON.stringify(await postsOf(workspace), null, 2)));
}

async function read(workspace: Workspace): Promise<StoredPost[]> {
  try {
    return JSON.parse(await readFile(await placeOf(workspace), 'utf8'));
  } catch {
    return workspace.id === 'ws-harbour' ? samplePosts() : [];
  }
}

function placeOf({ store }: Workspace): Promise<string> {
  return store.appPath('posts.json');
}
