// The screen of each section of the admin console, fetched when it is first opened. A section without a line here has no
// entry in the sidebar.
import type { ComponentType } from 'react';
import { lazyNamed } from '../core/host/lazy-named.ts';
import type { SysAdminSection } from './frame/sections.ts';

export const SECTION_SCREENS: Partial<Record<SysAdminSection, ComponentType>> = {
  affiliates: lazyNamed(() => import('../partners/staff/affiliates/affiliates-section.tsx'), 'default'),
  ambassadors: lazyNamed(() => import('../partners/staff/ambassadors/ambassadors-section.tsx'), 'default'),
  contractors: lazyNamed(() => import('../partners/staff/contractors/contractors-section.tsx'), 'default'),
};
