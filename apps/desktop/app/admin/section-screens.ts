// The screen of each section of the admin console, fetched when it is first opened. A section without a line here has no
// entry in the sidebar.
import type { ComponentType, ReactNode } from 'react';
import { lazyNamed } from '../core/host/lazy-named.ts';
import type { SysAdminSection } from './frame/sections.ts';

/**
 * Handed to each `lazyNamed` call below, so the text for a screen that isn't there yet is changed
 * in one place. It takes no props and returns a plain string, which React renders as text. It
 * stands above the table because that is built as soon as the module runs, and a `const` can't be
 * read before its own line has run.
 */
const Loading = (): ReactNode => 'Loading…';

/**
 * Each `import()` sits inside a function, so reading this table fetches no screen; a static import
 * of the screens would load them all along with it. The paths are written out because a bundler
 * has to see them to give a screen a chunk of its own. The text after the import names the export
 * to take: the three partner sections use `default`, the others a named export, so renaming one
 * means changing it here, too. `Partial` lets a section be left out without a type error, so
 * whoever looks one up must expect undefined. The components are made once, at module level: one
 * made during a render would be a new type to React, which would drop the screen's state.
 */
export const SECTION_SCREENS: Partial<Record<SysAdminSection, ComponentType>> = {
  'account-management': lazyNamed(() => import('./accounts/account.tsx'), 'SysAdminAccountManagement', Loading),
  'ad-attribution': lazyNamed(
    () => import('./analytics/ad-attribution/ad-attribution.tsx'),
    'SysAdminAdAttribution',
    Loading,
  ),
  affiliates: lazyNamed(
    () => import('../partners/staff/affiliates/affiliates-section.tsx'),
    'default',
    Loading,
  ),
  'agentic-test': lazyNamed(() => import('./ai-sessions/agentic-test.tsx'), 'SysAdminAgenticTest', Loading),
  'ai-calls': lazyNamed(() => import('./generation/ai-calls.tsx'), 'SysAdminAICalls', Loading),
  ambassadors: lazyNamed(
    () => import('../partners/staff/ambassadors/ambassadors-section.tsx'),
    'default',
    Loading,
  ),
  analytics: lazyNamed(() => import('./analytics/visitors/analytics.tsx'), 'SysAdminAnalytics', Loading),
  bugs: lazyNamed(() => import('./reports/bugs.tsx'), 'SysAdminBugs', Loading),
  'command-center': lazyNamed(
    () => import('./command-center/command-center.tsx'),
    'SysAdminCommandCenter',
    Loading,
  ),
  comments: lazyNamed(() => import('./analytics/comments/comments.tsx'), 'SysAdminComments', Loading),
  contractors: lazyNamed(
    () => import('../partners/staff/contractors/contractors-section.tsx'),
    'default',
    Loading,
  ),
  data: lazyNamed(() => import('./analytics/data-quality/data.tsx'), 'SysAdminData', Loading),
  deployment: lazyNamed(() => import('./machines/deployment.tsx'), 'SysAdminDeployment', Loading),
  gallery: lazyNamed(() => import('./gallery/gallery.tsx'), 'SysAdminGallery', Loading),
  'gen-metrics': lazyNamed(
    () => import('./analytics/gen-metrics/gen-metrics.tsx'),
    'SysAdminGenMetrics',
    Loading,
  ),
  'gen-queue': lazyNamed(() => import('./generation/gen-queue.tsx'), 'SysAdminGenQueue', Loading),
  'gen-runs': lazyNamed(() => import('./generation/gen-runs.tsx'), 'SysAdminGenRuns', Loading),
  grading: lazyNamed(() => import('./jobs/grading.tsx'), 'SysAdminGrading', Loading),
  growth: lazyNamed(() => import('./analytics/growth/growth.tsx'), 'SysAdminGrowth', Loading),
  inference: lazyNamed(() => import('./machines/inference.tsx'), 'SysAdminInference', Loading),
  insights: lazyNamed(() => import('./analytics/insights/insights.tsx'), 'SysAdminInsights', Loading),
  jobs: lazyNamed(() => import('./jobs/scheduled.tsx'), 'SysAdminJobs', Loading),
  'lifecycle-email': lazyNamed(
    () => import('./analytics/lifecycle-email/lifecycle-email.tsx'),
    'SysAdminLifecycleEmail',
    Loading,
  ),
  logs: lazyNamed(() => import('./machines/logs.tsx'), 'SysAdminLogs', Loading),
  moderation: lazyNamed(() => import('./reports/moderation.tsx'), 'SysAdminModeration', Loading),
  'north-star': lazyNamed(() => import('./analytics/north-star/north-star.tsx'), 'SysAdminNorthStar', Loading),
  'page-verify': lazyNamed(() => import('./page-verify/page-verify.tsx'), 'SysAdminPageVerify', Loading),
  'platform-depth': lazyNamed(
    () => import('./analytics/platform-depth/platform-depth.tsx'),
    'SysAdminPlatformDepth',
    Loading,
  ),
  'platform-flags': lazyNamed(() => import('./switches/platform-flags.tsx'), 'SysAdminPlatformFlags', Loading),
  'power-users': lazyNamed(
    () => import('./analytics/power-users/power-users.tsx'),
    'SysAdminPowerUsers',
    Loading,
  ),
  'product-usage': lazyNamed(
    () => import('./analytics/product-usage/product-usage.tsx'),
    'SysAdminProductUsage',
    Loading,
  ),
  'prompt-augmentation': lazyNamed(
    () => import('./switches/prompt-augmentation.tsx'),
    'SysAdminPromptAugmentation',
    Loading,
  ),
  'prompt-links': lazyNamed(() => import('./switches/prompt-links.tsx'), 'SysAdminPromptLinks', Loading),
  'published-sites': lazyNamed(
    () => import('./analytics/published-sites/published-sites.tsx'),
    'SysAdminPublishedSites',
    Loading,
  ),
  retention: lazyNamed(() => import('./analytics/retention/retention.tsx'), 'SysAdminRetention', Loading),
  support: lazyNamed(() => import('./reports/support.tsx'), 'SysAdminSupport', Loading),
  templates: lazyNamed(() => import('./template-kits/list.tsx'), 'SysAdminTemplates', Loading),
  tickets: lazyNamed(() => import('./reports/tickets.tsx'), 'SysAdminTickets', Loading),
  utilization: lazyNamed(() => import('./machines/utilization.tsx'), 'SysAdminUtilization', Loading),
  'workspace-management': lazyNamed(
    () => import('./accounts/workspace.tsx'),
    'SysAdminWorkspaceManagement',
    Loading,
  ),
};
