// How a shared item stands, for the bar over its page.
import type { PrivateShareStatus } from '#shared/shell/private-share.ts';
import type { ShareContext } from './context.ts';
import { outdated, refreshStopped } from './sending.ts';

export async function statusOf(context: ShareContext, item: string): Promise<PrivateShareStatus | null> {
  const { records, store } = context;
  const all = await records.forItem(item);
  if (!all[0]) return null;
  const newest = await refreshStopped(context, all[0]);
  const group = newest.side === 'sent' ? all.filter(({ side }) => side === 'sent') : [newest];
  const live = group.filter(({ stopped }) => !stopped);
  let isOutdated = false;
  for (const record of live) isOutdated ||= await outdated(context, record);
  const pendingReplies = group.flatMap(({ shareId, pendingReplies: waiting = [] }) =>
    waiting.map(({ packageId, from, role, at, comments }) => {
      return { shareId, packageId, from: from.name, role, at, comments };
    }),
  );
  const recipients = new Map<string, { name: string; role: string }>();
  for (const { email, name, role } of group.flatMap((record) => record.recipients)) {
    recipients.set(email || name, { name, role });
  }
  return {
    outdated: isOutdated,
    stopped: !live.length,
    shareId: pendingReplies[0]?.shareId ?? newest.shareId,
    side: newest.side,
    title: newest.title,
    owner: newest.owner,
    myRole: newest.myRole ?? null,
    recipients: [...recipients.values()],
    itemKey: store.keyOf(newest.itemRel),
    pendingReplies,
  };
}
