// The list of conversations: pinned ones first, then by when something was last said.

import type { ChatThread } from '#shared/chat/chat-thread.ts';
import { searchedName } from '#shared/text/searched-name.ts';

export interface ThreadGroup {
  id: 'pinned' | 'today' | 'week' | 'older';
  threads: ChatThread[];
}

const DAY_MS = 24 * 3600_000;

/** Without empty groups. `query` is looked for in the titles. */
export function groupThreads(threads: readonly ChatThread[], now = new Date(), query = ''): ThreadGroup[] {
  const wanted = searchedName(query);
  const today = new Date(now).setHours(0, 0, 0, 0);
  const groups: ThreadGroup[] = ORDER.map((id) => ({ id, threads: [] }));
  const sorted = threads
    .filter(({ title }) => searchedName(title).includes(wanted))
    .map((thread) => ({ thread, at: Date.parse(thread.lastMessageAt) }))
    .sort((a, b) => b.at - a.at);
  for (const { thread, at } of sorted) {
    const age = at >= today ? 1 : at >= today - 6 * DAY_MS ? 2 : 3;
    groups[thread.pinned ? 0 : age]!.threads.push(thread);
  }
  return groups.filter((group) => group.threads.length > 0);
}

const ORDER: readonly ThreadGroup['id'][] = ['pinned', 'today', 'week', 'older'];
