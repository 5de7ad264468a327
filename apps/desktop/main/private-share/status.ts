// How a shared item stands, for the bar over its page.
import type { PrivateShareStatus } from '#shared/shell/private-share.ts';
import type { ShareContext } from './context.ts';
import type { ShareRecord } from './records.ts';
import { outdated, refreshStopped } from './sending.ts';

/** A copy that was received can be shared on: then it stands in two ways, the newer one first. */
export async function statusOf(context: ShareContext, item: string): Promise<PrivateShareStatus | null> {
  // The first record counts as the newest, so the order in which they come decides which side
  // leads.
  const all = await context.records.forItem(item);
  const [newest] = all;
  if (!newest) return null;
  const status = await standing(context, newest, all);
  const earlier = all.find(({ side }) => side !== newest.side);
  const other = earlier && (await standing(context, earlier, all));
  // The other side is passed on while it still runs or has replies waiting. Once it is stopped
  // with none, it drops out.
  return { ...status, ...(other && (!other.stopped || other.pendingReplies.length) && { other }) };
}

async function standing(
  context: ShareContext,
  record: ShareRecord,
  all: readonly ShareRecord[],
): Promise<PrivateShareStatus> {
  const newest = await refreshStopped(context, record);
  // Sent shares of the item stand together as one, each with its own recipients and replies; a
  // received copy stands by itself.
  const group = newest.side === 'sent' ? all.filter(({ side }) => side === 'sent') : [newest];
  const live = group.filter(({ stopped }) => !stopped);
  let isOutdated = false;
  // Once one is outdated, `||=` asks no further.
  for (const record of live) isOutdated ||= await outdated(context, record);
  const pendingReplies = group.flatMap(({ shareId, pendingReplies: waiting = [] }) =>
    waiting.map(({ packageId, from, role, at, comments }) => {
      return { shareId, packageId, from: from.name, role, at, comments };
    }),
  );
  // By address, or by name where that is empty: somebody in two shares is listed once, with the
  // role from the later record in the group.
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
    itemKey: context.store.keyOf(newest.itemRel),
    pendingReplies,
  };
}
