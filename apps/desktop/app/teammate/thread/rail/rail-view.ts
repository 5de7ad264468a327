// How the threads stand in the rail, and which of them need a look at a device or a key.
import type { DeviceNotice, KeyWarning } from '#shared/teammate/records/people.ts';
import type { TeammateThread } from '../view-model/thread.ts';

export type Attention =
  | { k: 'safety' | 'their-device'; name: string }
  /** One that says it is the person's own. */
  | { k: 'own-device'; device: string | null };

/** What belongs to no thread. */
export type TopRow =
  { k: 'safety'; userId: string } | { k: 'own-device'; device: string | null; deviceId: string };

export interface RailView {
  /** People, the team, and the person's own computers. */
  chats: TeammateThread[];
  /** Clients and firms. */
  outside: TeammateThread[];
  /** By the thread's key. */
  attention: Readonly<Record<string, Attention>>;
  top: TopRow[];
}

export interface RailNews {
  warnings: readonly Pick<KeyWarning, 'userId'>[];
  notices: readonly Pick<DeviceNotice, 'userId' | 'deviceId' | 'own' | 'needsConfirm' | 'name'>[];
}

/** Those that wait on the person first, the newest on top; the others stay as they are. */
export function chatOrder(threads: readonly TeammateThread[]): TeammateThread[] {
  const waiting = threads.filter(({ open }) => open > 0).sort((a, b) => b.lastAt - a.lastAt);
  return [...waiting, ...threads.filter(({ open }) => !(open > 0))];
}

export function railView(threads: readonly TeammateThread[], { warnings, notices }: RailNews): RailView {
  const isChat = ({ section }: TeammateThread): boolean => section === 'people' || section === 'computers';
  const chats = chatOrder(threads.filter(isChat));
  const outside = threads.filter((thread) => !isChat(thread));
  const all = [...chats, ...outside];
  const threadOf = (userId: string) => all.find((thread) => thread.userId === userId);
  const own = chats.find(({ kind, askingDeviceId }) => kind === 'self' && !askingDeviceId);
  const attention: Record<string, Attention> = {};
  const top = new Map<string, TopRow>();
  for (const { userId } of warnings) {
    const thread = threadOf(userId);
    if (thread) attention[thread.key] = { k: 'safety', name: thread.name };
    else top.set(`s:${userId}`, { k: 'safety', userId });
  }
  for (const { userId, deviceId, own: isMine, needsConfirm, name } of notices) {
    if (!needsConfirm) continue;
    const thread = isMine ? own : threadOf(userId);
    const device = name || null;
    if (thread)
      attention[thread.key] ??= isMine ? { k: 'own-device', device } : { k: 'their-device', name: thread.name };
    else if (isMine) top.set(topKey({ deviceId }), { k: 'own-device', device, deviceId });
  }
  return { chats, outside, attention, top: [...top.values()] };
}

export function topKey(row: { userId: string } | { deviceId: string }): string {
  return 'deviceId' in row ? `d:${row.deviceId}` : `s:${row.userId}`;
}
