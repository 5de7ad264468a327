// What the public pages need of the program around them. It is handed in at the start, before any of them is drawn.
import type { OuterScreen } from '../../accounts/outer-addresses.ts';
import type { SlugRename } from '../../core/account/announcements.ts';
import type { CurrentUser } from '../../core/session/session.ts';

export interface SiteHost {
  /** The pages beside the app that open in this window. Whatever leads to another one isn't shown. */
  pages: ReadonlySet<OuterScreen>;
  /** Signs the person out and leads to the feed, unless they would rather stay for what isn't saved. */
  signOut(): Promise<void>;
  /** A guest has an account now, or has logged in to one: what this device keeps of `guest` becomes the account's. */
  takeAccount(guest: string, user: CurrentUser, renames: readonly SlugRename[]): Promise<void>;
  /** Null where a request of the feed is built as all others are. */
  feedRun?(): Promise<RunOfFeed | null>;
}

/** Takes a request that was typed on the feed into the chat, which answers it. Rejects when the person stays where they are. */
export type RunOfFeed = (
  prompt: string,
  options: { kind: string | null; materialIds: readonly string[] },
) => Promise<void>;

let handedIn: SiteHost = {
  pages: new Set(),
  async signOut() {},
  async takeAccount() {},
  feedRun: async () => null,
};

export function installSiteHost(host: SiteHost): void {
  handedIn = host;
}

export function siteHost(): SiteHost {
  return handedIn;
}
