// The screens that stand in place of the app, for people with and without an account. They find all they need in their
// address. Each is loaded when it is shown, and this list with what stands around them: nobody in the app waits for it.
import type { ComponentType, ReactNode } from 'react';
import { isPublicPage, type OuterScreen } from './accounts/outer-addresses.ts';
import { lazyNamed, loadScreen } from './core/host/lazy-named.ts';
import { installSite } from './shell/session/install-site.ts';
import { OuterEntrance, prepareOuterScreen } from './shell/session/outer-entrance.tsx';

/**
 * Finds the component for an outer screen by its name and draws it within `OuterEntrance`. The
 * table holds functions that import, so naming a screen there doesn't load it. `drawOuterScreen`
 * starts loading the chosen one, and meanwhile prepares what stands around it; it answers only
 * when that preparation is done. The feed and the demos come from one module and share this
 * loader.
 */
const loadFeed = () => import('./feed/feed-screen.tsx');

/**
 * The `Record` type has the compiler ask for an entry for each `OuterScreen` and refuse other
 * names, so a new address needs its screen here. The second argument is the name of an export in
 * the imported module: whoever renames one there has to change it here too. Each path is written
 * out within its own `import()`, because a bundler can split off only what it can read there. Two
 * entries may share a module, as `privacy` and `terms` do.
 */
const OUTER_SCREENS: Record<OuterScreen, ComponentType> = {
  feed: lazyNamed(loadFeed, 'FeedHome'),
  demos: lazyNamed(loadFeed, 'DemosScreen'),
  auth: lazyNamed(() => import('./shell/session/outer-auth.tsx'), 'OuterAuth'),
  oauthReturn: lazyNamed(() => import('./shell/session/outer-oauth-return.tsx'), 'OuterOAuthReturn'),
  continue: lazyNamed(() => import('./shell/session/outer-continue.tsx'), 'OuterContinue'),
  verifyEmail: lazyNamed(() => import('./accounts/confirm/verify-email-screen.tsx'), 'VerifyEmailScreen'),
  cliAuth: lazyNamed(() => import('./accounts/elsewhere/cli-auth-screen.tsx'), 'CliAuthScreen'),
  invite: lazyNamed(() => import('./shell/session/outer-invite.tsx'), 'OuterInvite'),
  join: lazyNamed(() => import('./accounts/gates/joining/join-screen.tsx'), 'JoinScreen'),
  shareInvite: lazyNamed(() => import('./accounts/gates/shared/share-invite-screen.tsx'), 'ShareInviteScreen'),
  shareLink: lazyNamed(() => import('./accounts/gates/shared/share-link-screen.tsx'), 'ShareLinkScreen'),
  accessRequest: lazyNamed(
    () => import('./accounts/gates/decisions/access-request-screen.tsx'),
    'AccessRequestScreen',
  ),
  folderDelivery: lazyNamed(
    () => import('./accounts/gates/decisions/folder-delivery-screen.tsx'),
    'FolderDeliveryScreen',
  ),
  pickName: lazyNamed(() => import('./accounts/gates/shared/pick-name-screen.tsx'), 'PickNameScreen'),
  gitHubCallback: lazyNamed(
    () => import('./publishing/github/github-callback-screen.tsx'),
    'GitHubCallbackScreen',
  ),
  joinLink: lazyNamed(() => import('./accounts/gates/joining/join-link-screen.tsx'), 'JoinLinkScreen'),
  admin: lazyNamed(() => import('./shell/session/outer-admin.tsx'), 'OuterAdmin'),
  affiliate: lazyNamed(() => import('./partners/affiliate/affiliate-dashboard.tsx'), 'AffiliateDashboard'),
  ambassador: lazyNamed(() => import('./partners/ambassador/ambassador-dashboard.tsx'), 'AmbassadorDashboard'),
  contractor: lazyNamed(() => import('./partners/contractor/contractor-dashboard.tsx'), 'ContractorDashboard'),
  kelvora: lazyNamed(() => import('./growth/kelvora/frame/kelvora-screen.tsx'), 'KelvoraScreen'),
  corvane: lazyNamed(() => import('./growth/corvane/corvane-screen.tsx'), 'CorvaneScreen'),
  support: lazyNamed(() => import('./support/tickets/support-page.tsx'), 'SupportPage'),
  supportBugs: lazyNamed(() => import('./support/bugs/support-bugs-page.tsx'), 'SupportBugsPage'),
  about: lazyNamed(() => import('./marketing/about/about-page.tsx'), 'AboutPage'),
  privacy: lazyNamed(() => import('./marketing/legal/legal-screen.tsx'), 'PrivacyScreen'),
  terms: lazyNamed(() => import('./marketing/legal/legal-screen.tsx'), 'TermsScreen'),
  tutorials: lazyNamed(() => import('./marketing/tutorials/tutorials-screen.tsx'), 'TutorialsScreen'),
  guides: lazyNamed(() => import('./marketing/guides/guides-page.tsx'), 'GuidesPage'),
  updates: lazyNamed(() => import('./marketing/updates/updates-page.tsx'), 'UpdatesPage'),
  desktop: lazyNamed(() => import('./marketing/desktop/desktop-page.tsx'), 'DesktopPage'),
};

/** The screen with what stands around it, once that is ready. */
export async function drawOuterScreen(name: OuterScreen): Promise<ReactNode> {
  // The early load and the element drawn below use this same component, so the drawing can profit
  // from what was loaded meanwhile.
  const Screen = OUTER_SCREENS[name];
  // Whoever draws it finds out when it can't be had.
  loadScreen(Screen).catch(() => {});
  // Only public pages get this, and before the wait below. It is handed the names of all screens
  // in the table, not just the public ones. `Object.keys` gives plain strings, and the cast holds
  // because the table has exactly the names of `OuterScreen` as its keys.
  if (isPublicPage(name)) installSite(Object.keys(OUTER_SCREENS) as OuterScreen[]);
  // Unlike a failed load of the screen, a failure here isn't caught: it goes to the caller, and
  // nothing is drawn.
  await prepareOuterScreen();
  return (
    <OuterEntrance isWayIn={name === 'auth'} isPublic={isPublicPage(name)}>
      <Screen />
    </OuterEntrance>
  );
}
