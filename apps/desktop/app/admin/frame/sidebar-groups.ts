// The sections as the sidebar shows them: in groups, by names that people say.
import type { SysAdminSection } from './sections.ts';

/**
 * The order of the keys is the order of the groups, and each array gives the order of its links.
 * The type doesn't require every section to be here: one that a role lists but no group holds
 * would get no link. The three sections opened by address alone are in no group.
 */
const GROUPS: Readonly<Record<string, readonly SysAdminSection[]>> = {
  Live: ['command-center', 'deployment', 'utilization', 'logs'],
  Growth: [
    'north-star',
    'growth',
    'insights',
    'platform-depth',
    'product-usage',
    'comments',
    'ad-attribution',
    'lifecycle-email',
    'power-users',
    'retention',
    'analytics',
  ],
  AI: [
    'gen-queue',
    'gen-runs',
    'gen-metrics',
    'data',
    'page-verify',
    'ai-calls',
    'agentic-test',
    'inference',
    'prompt-augmentation',
  ],
  People: [
    'tickets',
    'support',
    'bugs',
    'account-management',
    'workspace-management',
    'contractors',
    'ambassadors',
  ],
  Content: ['moderation', 'gallery', 'templates', 'prompt-links', 'grading'],
  System: ['platform-flags', 'jobs'],
};

/** Of those whose address says too little. */
const NAMES: Partial<Record<SysAdminSection, string>> = {
  growth: 'Growth dashboard',
  'lifecycle-email': 'Lifecycle e-mail',
  'gen-queue': 'Generation queue',
  'gen-runs': 'Generation runs',
  'gen-metrics': 'Generation metrics',
  data: 'Generation data',
  'page-verify': 'Page verification',
  'ai-calls': 'AI calls',
  'agentic-test': 'Agentic tests',
  inference: 'Inference server',
  'account-management': 'Accounts',
  'workspace-management': 'Workspaces',
  analytics: 'Visitors and sign-in',
  templates: 'Template kits',
  jobs: 'Scheduled jobs',
  logs: 'Server logs',
};

export interface SidebarGroup {
  name: string;
  sections: SysAdminSection[];
}

/** Without the groups of which nothing is listed. */
export function sidebarGroups(listed: readonly SysAdminSection[]): SidebarGroup[] {
  // The order of listed plays no part. For support alone, with tickets and support listed, only
  // People keeps entries, in the order given above.
  const groups = Object.entries(GROUPS).map(([name, sections]) => ({
    name,
    sections: sections.filter((section) => listed.includes(section)),
  }));
  // An empty group would otherwise leave a heading with nothing under it.
  return groups.filter(({ sections }) => sections.length > 0);
}

export function nameOfSection(section: SysAdminSection): string {
  // Only the first letter is raised: north-star has no entry in NAMES and becomes "North star",
  // while ai-calls needs its entry to read "AI calls".
  const words = section.replaceAll('-', ' ');
  return NAMES[section] ?? words[0]!.toUpperCase() + words.slice(1);
}
