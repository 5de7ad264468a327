// The sections of the admin console: who has which in the sidebar, in its order, and which one an address names.

/** `address`: listed for nobody, and opened by its address alone. */
const LISTED_FOR = {
  'command-center': 'admin',
  'north-star': 'admin',
  growth: 'admin',
  insights: 'admin',
  'platform-depth': 'admin',
  'product-usage': 'admin',
  comments: 'admin',
  'ad-attribution': 'admin',
  'lifecycle-email': 'admin',
  'power-users': 'admin',
  retention: 'admin',
  'gen-queue': 'admin',
  'page-verify': 'admin',
  grading: 'admin',
  tickets: 'support',
  'account-management': 'admin',
  'workspace-management': 'admin',
  analytics: 'admin',
  'ai-calls': 'admin',
  templates: 'admin',
  'gen-runs': 'admin',
  'gen-metrics': 'admin',
  'agentic-test': 'admin',
  inference: 'admin',
  'platform-flags': 'admin',
  data: 'admin',
  'prompt-augmentation': 'admin',
  'prompt-links': 'admin',
  moderation: 'admin',
  gallery: 'admin',
  bugs: 'admin',
  support: 'support',
  jobs: 'admin',
  deployment: 'admin',
  utilization: 'admin',
  logs: 'admin',
  contractors: 'admin',
  ambassadors: 'admin',
  chat: 'address',
  'published-sites': 'address',
  affiliates: 'address',
} as const;

export type SysAdminSection = keyof typeof LISTED_FOR;

export interface StaffRoles {
  isAdmin?: boolean;
  isSupport?: boolean;
}

/** Null for an address that names none. What follows the section in the path is the section's own. */
export function sectionFromPath(path: string): SysAdminSection | null {
  if (/^\/sys-admin\/?$/.test(path)) return 'command-center';
  const named = /^\/sys-admin\/([^/]+)/.exec(path)?.[1] ?? '';
  return Object.hasOwn(LISTED_FOR, named) ? (named as SysAdminSection) : null;
}

export function sidebarSections({ isAdmin, isSupport }: StaffRoles): SysAdminSection[] {
  const roles = { admin: isAdmin, support: isSupport, address: false };
  return (Object.keys(LISTED_FOR) as SysAdminSection[]).filter((section) => roles[LISTED_FOR[section]]);
}
