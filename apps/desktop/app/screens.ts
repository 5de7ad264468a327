// The screens of the application. Each is loaded when it is first opened; one without a line here has no door.
import { lazyNamed } from './core/host/lazy-named.ts';
import type { AppScreens } from './shell/app.tsx';
import { SidebarRoom } from './shell/rail/sidebar-frame.tsx';

/** Shows while the figures' own code is on its way. */
const AnalyticsShape = lazyNamed(
  () => import('./core/kit/skeletons/analytics-skeletons.tsx'),
  'AnalyticsPageSkeleton',
);

export const SCREENS: AppScreens = {
  page: lazyNamed(() => import('./shell/open-page/editor-screen.tsx'), 'default'),
  file: lazyNamed(() => import('./shell/files/file-screen.tsx'), 'default'),
  drive: lazyNamed(() => import('./shell/files/drive-screen.tsx'), 'default'),
  hub: lazyNamed(() => import('./shell/workspaces/hub-screen.tsx'), 'HubScreen'),
  analytics: lazyNamed(
    () => import('./shell/workspaces/analytics-screen.tsx'),
    'AnalyticsScreen',
    AnalyticsShape,
  ),
  data: lazyNamed(() => import('./shell/responses/data-screen.tsx'), 'DataScreen'),
  posts: lazyNamed(() => import('./shell/workspaces/posts-screen.tsx'), 'PostsScreen'),
  chat: lazyNamed(() => import('./shell/chat/chat-screen.tsx'), 'ChatScreen'),
  create: lazyNamed(() => import('./shell/creating/create-screen.tsx'), 'CreateScreen'),
  teammate: lazyNamed(() => import('./shell/teammate/teammate-place.tsx'), 'TeammatePlace'),
  Sidebar: lazyNamed(() => import('./shell/rail/sidebar.tsx'), 'Sidebar', SidebarRoom),
};
