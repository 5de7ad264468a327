// Private sharing for one account: joins its parts.
import type { PrivateShareStatus, ReviewData, ShareAnswer } from '#shared/shell/private-share.ts';
import { whenFollowed } from '../local-api/when-followed.ts';
import { type ShareContext, type ShareServiceDeps, shareContext } from './context.ts';
import { itemOf, itemToShare, type PackOptions } from './pack-item.ts';
import { receive } from './receiving.ts';
import { reseal } from './reseal.ts';
import { applyReview, type ReviewChoice, reviewData, type SeenRevisions } from './review.ts';
import { learnInvitees, lookup, prepare, reply, type SendOptions, send, stop, update } from './sending.ts';
import { statusOf } from './status.ts';

export class ShareService {
  readonly #context: ShareContext;
  readonly #seen: SeenRevisions = new Map();

  constructor(deps: ShareServiceDeps) {
    this.#context = shareContext(deps);
  }

  /** The item that is meant by a page's path. */
  async itemOf(rel: string): Promise<string> {
    return itemOf(this.#context.records, await whenFollowed(this.#context.store, rel));
  }

  /** The item that goes when a page or a folder is shared. */
  async itemToShare(rel: string): Promise<string> {
    return itemToShare(this.#context, await whenFollowed(this.#context.store, rel));
  }

  prepare(item: string, options: PackOptions) {
    return prepare(this.#context, item, options);
  }

  lookup(emails: readonly string[]) {
    return lookup(this.#context, emails);
  }

  send(item: string, people: Parameters<typeof send>[2], options: SendOptions): Promise<ShareAnswer> {
    return send(this.#context, item, people, options);
  }

  status(item: string) {
    return statusOf(this.#context, item);
  }

  /** For the bar over a page, which may be shared by itself and with its folder: where something is to be done comes first. */
  async statusAt(rel: string): Promise<PrivateShareStatus | null> {
    await this.#context.store.followed(rel);
    const all: (PrivateShareStatus | null)[] = [];
    for (const item of await this.#context.records.itemsAt(rel)) all.push(await this.status(item));
    const first = all.find(hasNews) ?? all.find((one) => one?.stopped === false) ?? all[0] ?? null;
    if (!first || first.other) return first;
    // A page that is shared on out of a copy still goes back with that.
    const standing = all.flatMap((one) => [one, one?.other]);
    const other = standing.find((one) => one && one.side !== first.side && !one.stopped);
    return other ? { ...first, other } : first;
  }

  update(item: string): Promise<ShareAnswer> {
    return update(this.#context, item);
  }

  stop(item: string): Promise<ShareAnswer> {
    return stop(this.#context, item);
  }

  reply(item: string, options?: SendOptions): Promise<ShareAnswer> {
    return reply(this.#context, item, options);
  }

  reviewData(shareId: string, packageId: string): Promise<ReviewData | null> {
    return reviewData(this.#context, this.#seen, shareId, packageId);
  }

  applyReview(shareId: string, packageId: string, choice: ReviewChoice): Promise<ShareAnswer> {
    return applyReview(this.#context, this.#seen, shareId, packageId, choice);
  }

  receive() {
    return receive(this.#context);
  }

  reseal(): Promise<number> {
    return reseal(this.#context);
  }

  learnInvitees(): Promise<void> {
    return learnInvitees(this.#context);
  }
}

/** Something waits to be looked at, or the others don't have what has changed. */
function hasNews(status: PrivateShareStatus | null): boolean {
  return [status, status?.other].some((one) => one && (one.outdated || one.pendingReplies.length > 0));
}
