// Small words about a post: how old it is, and what its author is in the workspace.
import { wholeAge } from '../../core/words/dates.ts';
import type { Translate } from '../../core/words/translate.ts';

export function relativeTime(time: string, t: Translate, now = Date.now()): string {
  const { n, unit } = wholeAge(time, now);
  if (Number.isNaN(n)) return '';
  if (n === 0) return t('workspacePosts.time.justNow');
  return t(`workspacePosts.time.${unit}sShort`, { n: String(n) });
}

const ROLES = ['owner', 'admin', 'editor', 'viewer'];

/** The key of a role's name; null for a role that nobody knows. */
export function roleLabel(role: string | null | undefined): string | null {
  const known = (role ?? '').toLowerCase();
  return ROLES.includes(known) ? `workspacePosts.role.${known}` : null;
}
