/** Copies of grouped boxes are a group of their own, and leave that of the originals alone. */
import { freshGroupId, GROUP_ATTR } from '../arranging/groups.ts';

/** Gives each group among the copies a new id, the same to all of its members. */
export function newGroupIds(copies: readonly Element[]): void {
  const renamed = new Map<string, string>();
  for (const copy of copies) {
    for (const el of [copy, ...copy.querySelectorAll(`[${GROUP_ATTR}]`)]) {
      const ids = el.getAttribute(GROUP_ATTR)?.split(/\s+/).filter(Boolean);
      if (!ids?.length) continue;
      for (const id of ids) if (!renamed.has(id)) renamed.set(id, freshGroupId());
      el.setAttribute(GROUP_ATTR, ids.map((id) => renamed.get(id)).join(' '));
    }
  }
}
