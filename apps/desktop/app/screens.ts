// The screens of the application. Each is loaded when it is first opened; one without a line here has no door.
import type { ComponentType } from 'react';
import type { OuterScreen } from './accounts/outer-addresses.ts';
import { lazyNamed } from './core/host/lazy-named.ts';
import type { AppScreens } from './shell/app.tsx';
import { loadPageHeader } from './shell/header/shell-header.tsx';
import { SidebarRoom } from './shell/rail/sidebar-frame.tsx';
import { loadAccountMenu } from './shell/session/account-button.tsx';
import { loadSignInPage } from './shell/session/entrance.tsx';

const loadEditorScreen = () => import('./shell/open-page/editor-screen.tsx');
const loadPageAi = () => import('./shell/ai-runs/page-ai.tsx');
const loadDriveScreen = () => import('./shell/files/drive-screen.tsx');
const loadFileScreen = () => import('./shell/files/file-screen.tsx');
const loadTeammate = () => import('./shell/teammate/teammate-place.tsx');
const loadTeammateHost = async () => (await import('./teammate/hosts/host-here.ts')).loadWebHost();
const loadFeed = () => import('./feed/feed-screen.tsx');
const loadSidebar = () => import('./shell/rail/sidebar.tsx');

/** Shows while the figures' own code is on its way. */
const AnalyticsShape = lazyNamed(
  () => import('./core/kit/skeletons/analytics-skeletons.tsx'),
  'AnalyticsPageSkeleton',
);

export const SCREENS: AppScreens = {
  page: lazyNamed(loadEditorScreen, 'default'),
  file: lazyNamed(loadFileScreen, 'default'),
  drive: lazyNamed(loadDriveScreen, 'default'),
  hub: lazyNamed(() => import('./shell/workspaces/hub-screen.tsx'), 'HubScreen'),
  analytics: lazyNamed(
    () => import('./shell/workspaces/analytics-screen.tsx'),
    'AnalyticsScreen',
    AnalyticsShape,
  ),
  data: lazyNamed(() => import('./shell/responses/data-screen.tsx'), 'DataScreen'),
  posts: lazyNamed(() => import('./shell/workspaces/posts-screen.tsx'), 'PostsScreen'),
  chat: lazyNamed(() => import('./shell/chat/chat-screen.tsx'), 'ChatScreen'),
  create: lazyNamed(() => import('./shell/creating/create-screen.tsx'), 'CreateScreen'),
  teammate: lazyNamed(loadTeammate, 'TeammatePlace'),
  Sidebar: lazyNamed(loadSidebar, 'Sidebar', SidebarRoom),
};

/** Those that stand in place of the app. They find all they need in their address. */
export const OUTER_SCREENS: Partial<Record<OuterScreen, ComponentType>> = {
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

/**
 * Only for those who have the teammate. What it reads asks with takes long to run for the first time: together with its screen it
 * would hold up the window, so it comes before that, in pieces.
 */
export const WARMED_TEAMMATE = [
  () => import('#shared/asks/words/lexicons.ts'),
  () => import('#shared/asks/families/all-families.ts'),
  () => import('#shared/asks/time/read-when.ts'),
  () => import('#shared/asks/request/parse-request.ts'),
  () => import('#shared/asks/request/parse-request-v2.ts'),
  () => import('#shared/crypto/sodium.ts'),
  loadTeammate,
  loadTeammateHost,
];

/** Those that are fetched ahead while the shell is idle. People can sign out without a connection, too. */
export const WARMED_SCREENS = [
  loadEditorScreen,
  loadPageHeader,
  loadPageAi,
  () => import('./editor/find/find-bar.tsx'),
  loadDriveScreen,
  loadSidebar,
  loadAccountMenu,
  loadSignInPage,
];
