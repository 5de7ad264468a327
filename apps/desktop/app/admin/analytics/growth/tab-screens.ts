// The screen of each tab of the growth section, fetched when it is first opened. A tab without a line here isn't shown.
import type { ComponentType, ReactNode } from 'react';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import type { GrowthTab } from './tabs.ts';

const Loading = (): ReactNode => 'Loading…';

export const TAB_SCREENS: Partial<Record<GrowthTab, ComponentType>> = {
  'create-flows': lazyNamed(() => import('../create-flows/create-flows.tsx'), 'SysAdminCreateFlows', Loading),
  overview: lazyNamed(() => import('./overview.tsx'), 'GrowthOverviewSheet', Loading),
};
