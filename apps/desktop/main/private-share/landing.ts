// What has arrived and been checked becomes a private copy in the workspace, in a folder named after its sender. A copy
// that somebody sends back changes nothing by itself: it waits beside the share until its owner looks at it.
import type { ReadPackage } from '#shared/crypto/share/archive.ts';
import type { PackageManifest, ShareRole } from '#shared/crypto/share/manifest.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import type { LandedPackage } from '#shared/shell/private-share.ts';
import { sentStates } from './comment-states.ts';
import { type ShareContext, short } from './context.ts';
import { heldVersion, keepForReview, replyId } from './kept-replies.ts';
import { sha256Of } from './pack-item.ts';
import { baseOf, landCopy, quietly } from './private-copy.ts';
import { firstPageNow, firstPageOf, holderOf, type Sender, type ShareRecord } from './records.ts';
import { landUpdate } from './updates.ts';
import { noteStrangers } from './written-by-others.ts';

/** Answers null when there was nothing to land. */
export async function land(
  context: ShareContext,
  received: ReadPackage,
  sender: { displayName: string },
): Promise<LandedPackage | null> {
  const { manifest } = received;
  const { shareId, kind, title } = manifest;
  if (kind !== 'send') return landOther(context, received, sender);
  const { records, store, time, log } = context;
  const from = manifest.sender.name || sender.displayName;
  let movesSince = store.movesFromNow();
  const landed = await records.locked(shareId, async () => {
    if (await records.get(shareId)) return null;
    const { copyRel, files, comments, written } = await landCopy(context, received, from, title);
    movesSince = store.movesFromNow();
    const record: ShareRecord = {
      v: 1,
      shareId,
      side: 'received',
      itemRel: copyRel,
      root: manifest.root,
      title,
      owner: { userId: manifest.sender.userId, name: from },
      recipients: manifest.recipients.map(({ userId, name, role }) => ({ userId, email: '', name, role })),
      myRole: roleOf(context, manifest),
      base: baseOf(manifest),
      written,
      versionAt: manifest.createdAt,
      comments: sentStates(received.entries.comments),
      createdAt: time(),
      updatedAt: time(),
    };
    await records.save(record, received.entries.files);
    log(`[private-share] received share=${short(shareId)} files=${files} comments=${comments}`);
    const page = firstPageOf(copyRel, manifest.root);
    return { shareId, kind, from, title, copyRel, page, files, comments };
  });
  // Its person may have given the copy another name before there was a record.
  if (landed) await records.follow(shareId, movesSince());
  return landed;
}

export async function landOther(
  context: ShareContext,
  received: ReadPackage,
  sender: { displayName: string },
): Promise<LandedPackage | null> {
  const { manifest } = received;
  const { shareId } = manifest;
  if (manifest.kind !== 'reply') return landUpdate(context, received, sender);
  const { records, store, person, log } = context;
  const name = manifest.sender.name || sender.displayName;
  /** There is no page here over which it could wait. */
  let standsAlone = false;
  let { title } = manifest;
  const waiting = await records.lockedAtItem(shareId, async (record) => {
    const recipient = record?.recipients.find(({ userId }) => userId === manifest.sender.userId);
    // The person has shared it on another computer, which may be lost by now.
    const isFromElsewhere = !record || (record.side === 'received' && record.owner.userId === person().id);
    const why =
      (record?.side !== 'sent' || !recipient) && !isFromElsewhere
        ? 'not-a-recipient'
        : record?.stopped
          ? 'stopped'
          : recipient?.role === 'view' && 'view-only';
    if (why) {
      log(`[private-share] reply ignored share=${short(shareId)} reason=${why}`);
      return null;
    }
    title = record?.title ?? title;
    standsAlone = !record || !recipient || !(await store.exists(record.itemRel));
    if (!record || !recipient || standsAlone) return null;
    const packageId = replyId(context, manifest);
    if (record.pendingReplies?.some((pending) => pending.packageId === packageId)) return null;
    const { userId, signKey } = manifest.sender;
    const device = sha256Of(new TextEncoder().encode(signKey)).slice(0, 8);
    const from: Sender = { userId, name, device };
    const based: ShareRecord = {
      ...record,
      bases: { ...record.bases, [holderOf(from)]: await heldVersion(context, record, from, manifest) },
    };
    const pending = await keepForReview(context, based, received, packageId, from, recipient.role);
    const files = manifest.files.length;
    log(
      `[private-share] reply kept for review share=${short(shareId)} files=${files} comments=${pending.comments}`,
    );
    const { itemRel: copyRel } = record;
    const page = firstPageNow(record);
    const { comments } = pending;
    return { shareId, kind: 'reply' as const, from: name, title, copyRel, page, files, comments };
  });
  if (!standsAlone) return waiting;
  // Not within the share's lock: where the new copy gets the place of a shared item that was thrown away, that share is told of it.
  const { copyRel, files, comments, written } = await landCopy(context, received, name, title);
  const pages = Object.keys(written).filter(isHtmlName);
  await quietly(() =>
    noteStrangers(
      store,
      pages.map((path) => `${copyRel}/${path}`),
      copyRel,
    ),
  );
  const page = firstPageOf(copyRel, manifest.root);
  return { shareId, kind: 'reply', from: name, title, copyRel, page, files, comments };
}

function roleOf({ person }: ShareContext, { recipients, invited }: PackageManifest): ShareRole {
  const { id, email } = person();
  const own = recipients.find(({ userId }) => userId === id);
  return own?.role ?? invited?.find((one) => one.email === email?.toLowerCase())?.role ?? 'view';
}
