// How people are named by their handle: the address of their own workspace, which is also where their public site begins.
import type { WorkspaceSummary } from '../workspace/active-workspace.ts';

/** "@ada"; a person without a handle is shown by name, else by the first part of their address. */
export function userHandle(person: {
  handle?: string | null;
  displayName?: string | null;
  email?: string | null;
}): string {
  const handle = (person.handle ?? '').trim().replace(/^@+/, '');
  if (handle) return `@${handle}`;
  return person.displayName?.trim() || (person.email ?? '').split('@')[0]!.trim();
}

/** Of the answer that lists the person's workspaces; null when none of them is theirs alone. */
export function personalHandleOf(answer: unknown): string | null {
  const personal = workspacesIn(answer).find(
    ({ kind, slug }) => kind === 'PERSONAL' && String(slug ?? '').trim(),
  );
  return personal ? String(personal.slug).trim() : null;
}

export function workspacesIn(answer: unknown): Partial<WorkspaceSummary>[] {
  const list = Array.isArray(answer) ? answer : (answer as { workspaces?: unknown } | null)?.workspaces;
  return Array.isArray(list) ? list.filter((one) => typeof one === 'object' && one !== null) : [];
}
