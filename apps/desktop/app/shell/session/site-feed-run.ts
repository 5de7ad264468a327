// Where the service answers what is asked on the feed in a chat: takes the request there, for a guest where nobody is signed in.
import { accountFirst, guestMintAllowed, refreshAccountFirst } from '../../core/account/account-first.ts';
import { hasPriorRealSession } from '../../core/account/prior-session.ts';
import { wsDrivePath } from '../../core/address/workspace-address.ts';
import { withCampaign } from '../../core/ads/campaign.ts';
import { type CurrentUser, session } from '../../core/session/session.ts';
import { HELD_RUN } from '../../core/sign-in/held-work.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { ownWorkspace } from '../../core/workspace/own-workspace.ts';
import { PENDING_PROMPT_KEY, PROMPT_ADDRESS, parkPendingKind } from '../../create/onboarding/feed-stash.ts';
import type { RunOfFeed, SiteHost } from '../../marketing/frame/site-host.ts';
import { readWorkspaces } from '../workspaces/workspace-list.ts';
import { mintGuest, readFlags, sessionUser } from './guests/feed-run.ts';

export const feedRun: NonNullable<SiteHost['feedRun']> = async () => {
  const { user } = session.get();
  const flags = await readFlags(!user ? 'visitor' : user.isGuest ? 'guest' : 'member');
  return flags?.feedRun === true ? runInChat : null;
};

const runInChat: RunOfFeed = async (prompt, { kind, materialIds }) => {
  if (!session.get().user && !(await hasSomebody())) return location.assign(withCampaign(PROMPT_ADDRESS));
  // They lie in one workspace: the chat is opened there.
  const home = materialIds.length > 0 ? ownWorkspace((await readWorkspaces()) ?? []) : null;
  if (materialIds.length > 0 && !home) throw new Error(translateStandalone('materials.uploadFailed'));
  sessionStorage.setItem(HELD_RUN, JSON.stringify({ prompt, kind, materialIds, at: Date.now() }));
  // It is on its way: nothing offers it a second time.
  sessionStorage.removeItem(PENDING_PROMPT_KEY);
  parkPendingKind(null);
  location.assign(withCampaign(home ? wsDrivePath(home, 'chat') : '/app?view=chat'));
};

/** Nobody is made a guest who has an account on this device: they sign in. */
async function hasSomebody(): Promise<boolean> {
  await refreshAccountFirst();
  const newcomer = { hadAccount: hasPriorRealSession(), accountFirst: accountFirst() };
  if (!guestMintAllowed(newcomer)) return false;
  const take = (user: CurrentUser) => session.set({ user, authChecked: true });
  // The page may have failed to hear who is here: a second guest would leave the first one's pages behind.
  const user = await sessionUser();
  if (user) take(user);
  return user !== null || (await mintGuest(take)) !== null;
}
