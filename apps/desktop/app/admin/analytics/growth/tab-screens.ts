// The screen of each tab of the growth section, fetched when it is first opened. A tab without a line here isn't shown.
import type { ComponentType, ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { GrowthTab } from './tabs.ts';

/**
 * Plain text is a full React node, so this needs no markup. All the screens below share it as
 * their third argument.
 */
const Loading = (): ReactNode => 'Loading…';

/**
 * Partial lets a tab of the groups be missing here without a type error, while a key that is no
 * GrowthTab is refused. Each import stands inside an arrow function, so making this table fetches
 * nothing; a module is asked for when its function is called. The paths have to stay literal for a
 * bundler to split the screens into pieces of their own. The text beside each path names the
 * export that is wanted, so renaming a screen's component means changing it here as well.
 */
export const TAB_SCREENS: Partial<Record<GrowthTab, ComponentType>> = {
  'auth-flow': lazyNamed(() => import('../sign-in-flow/auth-flow.tsx'), 'SysAdminAuthFlow', Loading),
  chat: lazyNamed(() => import('../chat/chat-stats.tsx'), 'SysAdminChatStats', Loading),
  'create-flows': lazyNamed(() => import('../create-flows/create-flows.tsx'), 'SysAdminCreateFlows', Loading),
  desktop: lazyNamed(() => import('../desktop-use/desktop.tsx'), 'SysAdminDesktop', Loading),
  explainers: lazyNamed(() => import('../explainers/explainers.tsx'), 'SysAdminExplainers', Loading),
  feed: lazyNamed(() => import('../feed-funnel/feed-funnel.tsx'), 'SysAdminFeedFunnel', Loading),
  generations: lazyNamed(() => import('../generations/generations.tsx'), 'SysAdminGenerations', Loading),
  overview: lazyNamed(() => import('./overview.tsx'), 'GrowthOverviewSheet', Loading),
  'page-editing': lazyNamed(() => import('../page-editing/page-editing.tsx'), 'SysAdminPageEditing', Loading),
  responses: lazyNamed(
    () => import('../responses-ladder/responses-data.tsx'),
    'SysAdminResponsesData',
    Loading,
  ),
  teammate: lazyNamed(() => import('../teammate/funnel/teammate.tsx'), 'SysAdminTeammate', Loading),
  'teammate-ads': lazyNamed(() => import('../teammate/ads/tiravel-ads.tsx'), 'SysAdminTiravelAds', Loading),
  'teammate-pilot': lazyNamed(
    () => import('../teammate/pilot/teammate-pilot.tsx'),
    'SysAdminTeammatePilot',
    Loading,
  ),
  'teammate-usage': lazyNamed(
    () => import('../teammate/usage/tiravel-usage.tsx'),
    'SysAdminTiravelUsage',
    Loading,
  ),
  'teammate-week2': lazyNamed(
    () => import('../teammate/week-two/tiravel-week2.tsx'),
    'SysAdminTiravelWeek2',
    Loading,
  ),
};
