// Small words about a post: how old it is, and what its author is in the workspace.
import type { Translate } from '../../core/words/translate.ts';

const MINUTE = 60_000;

export function relativeTime(time: string, t: Translate, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(time)) / MINUTE);
  if (Number.isNaN(minutes)) return '';
  if (minutes < 1) return t('workspacePosts.time.justNow');
  if (minutes < 60) return t('workspacePosts.time.minutesShort', { n: String(minutes) });
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return t('workspacePosts.time.hoursShort', { n: String(hours) });
  return t('workspacePosts.time.daysShort', { n: String(Math.floor(hours / 24)) });
}

const ROLES = ['owner', 'admin', 'editor', 'viewer'];

/** The key of a role's name; null for a role that nobody knows. */
export function roleLabel(role: string | null | undefined): string | null {
  const known = (role ?? '').toLowerCase();
  return ROLES.includes(known) ? `workspacePosts.role.${known}` : null;
}
