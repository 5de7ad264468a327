// What the members of the open workspace tell each other.
import type { ReactNode } from 'react';
import { useStore } from '../../core/store.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { WorkspacePostsFeed } from '../../workspaces/posts/workspace-posts-feed.tsx';

export function PostsScreen(): ReactNode {
  const workspace = useStore(activeWorkspace);
  return workspace && <WorkspacePostsFeed key={workspace.id} workspace={workspace} />;
}
