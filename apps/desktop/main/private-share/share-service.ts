// Private sharing for one account: joins its parts.
import type { ReviewData, ShareAnswer } from '#shared/shell/private-share.ts';
import { type ShareContext, type ShareServiceDeps, shareContext } from './context.ts';
import { itemOf, type PackOptions } from './pack-item.ts';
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
  itemOf(rel: string): Promise<string> {
    return itemOf(this.#context.records, rel);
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

  update(item: string): Promise<ShareAnswer> {
    return update(this.#context, item);
  }

  stop(item: string): Promise<ShareAnswer> {
    return stop(this.#context, item);
  }

  reply(item: string, note?: string): Promise<ShareAnswer> {
    return reply(this.#context, item, note);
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
