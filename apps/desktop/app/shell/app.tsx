// The application: the bar above, and below it the sidebar and the one screen that the person is on.
import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { useChatFeature } from '../chat/chat-feature.ts';
import { isTeammateAlone } from '../core/address/teammate-address.ts';
import { isLocalContext } from '../core/host/host.ts';
import { lazyNamed } from '../core/host/lazy-named.ts';
import { installSecondPress } from '../core/kit/movement/second-press.ts';
import { NoticeHost } from '../core/kit/notices/notice-host.tsx';
import { session } from '../core/session/session.ts';
import { useStore } from '../core/store.ts';
import { useShellFrame } from '../editor/shell-frame/shell-frame.ts';
import { installFirstMoments } from './desktop/first-moments.ts';
import { ShellHeader } from './header/shell-header.tsx';
import { openFile } from './open-page/open-file.ts';
import { openingPath } from './open-page/open-file-path.ts';
import { comingPageStands } from './open-page/page-stands.ts';
import { openProblem } from './open-page/problem/open-problem.ts';
import { ConnectionLine } from './open-page/together/connection-line.tsx';
import { OverlayHost } from './place/overlay-host.tsx';
import { place } from './place/place.ts';
import { ScreenAids } from './place/screen-aids.tsx';
import { chromeFor } from './place/shell-chrome.ts';
import type { SidebarProps } from './rail/sidebar.tsx';
import { SidebarFrame, SidebarToggle } from './rail/sidebar-frame.tsx';
import { useSidebar } from './rail/sidebar-state.ts';
import { useTeammateRoute } from './teammate/teammate-route.ts';
import './app.css';

const AroundScreens = lazyNamed(async () => {
  await comingPageStands();
  return import('./around-screens.tsx');
}, 'AroundScreens');
const GuestStrip = lazyNamed(() => import('./session/guests/guest-strip.tsx'), 'GuestStrip');
/** Nobody is asked anything before the first screen shows. */
const PeopleOverlays = lazyNamed(async () => {
  await comingPageStands();
  return import('./session/people-overlays.tsx');
}, 'PeopleOverlays');

/** The screens of the three kinds of place, and the sidebar beside them. */
export interface AppScreens {
  page: ComponentType;
  file: ComponentType;
  drive: ComponentType;
  /** The workspace's home. */
  hub: ComponentType;
  /** How its sites are visited. */
  analytics: ComponentType;
  /** What people have answered to its pages. */
  data: ComponentType;
  /** What its members tell each other. */
  posts: ComponentType;
  /** Where people say what they want made; it opens over the others. */
  create: ComponentType;
  chat: ComponentType;
  /** Whom the person can ask for files, and what they asked. */
  teammate: ComponentType;
  Sidebar: ComponentType<SidebarProps>;
}

export function App({ screens }: { screens: AppScreens }): ReactNode {
  useEffect(installSecondPress, []);
  useEffect(installFirstMoments, []);
  const isOnPage = useIsOnPage();
  const frame = useShellFrame(true);
  const isViewing = useStore(place, ({ viewedFile }) => viewedFile !== null);
  const fullscreenPreview = useStore(place, (now) => now.fullscreenPreview);
  const chrome = chromeFor(isOnPage ? 'page' : isViewing ? 'viewer' : 'files', { fullscreenPreview });
  const isGuest = useStore(session, ({ user }) => user?.isGuest === true);
  const isCreating = useStore(place, ({ createOverlayOpen }) => createOverlayOpen);
  const isOnHub = useStore(place, ({ mainPageOpen }) => mainPageOpen);
  const { on, known } = useChatFeature();
  const isOnChat = useStore(place, ({ driveDest }) => driveDest === 'chat') && (on || !known);
  const isOnFigures = useStore(place, ({ driveDest }) => driveDest === 'analytics') && !isLocalContext();
  const isOnPosts = useStore(place, ({ driveDest }) => driveDest === 'announcements') && !isLocalContext();
  const isOnData = useStore(place, ({ driveDest }) => driveDest === 'data' || driveDest === 'responses');
  const hosted = isOnFigures ? 'analytics' : isOnPosts ? 'posts' : isOnData ? 'data' : 'drive';
  const drive = isOnChat ? 'chat' : isOnHub ? 'hub' : hosted;
  const isOnDrive = !isOnPage && !isViewing;
  const personId = useStore(session, ({ user }) => (user && !user.isGuest ? user.id : null));
  const isAtTeammate = useTeammateRoute(personId).open && isOnDrive;
  // What somebody came from stays beneath the composer: another screen would only take time from it.
  const [beneath, setBeneath] = useState<typeof drive>(drive);
  if (!isCreating && beneath !== drive) setBeneath(drive);
  const besides = isAtTeammate ? 'teammate' : isCreating ? beneath : drive;
  const Screen = screens[isOnPage ? 'page' : isViewing ? 'file' : besides];
  const sidebar = useSidebar(isOnDrive);
  const hasSidebar = chrome.header && !isAtTeammate;
  const hasHeader = chrome.header && !(isAtTeammate && isTeammateAlone());
  const isCovered = hasSidebar && sidebar.at === 'drawer' && sidebar.isShown;
  return (
    <div className="app" {...frame.root}>
      {hasHeader && (
        <ShellHeader chrome={chrome} lead={hasSidebar && <SidebarToggle {...sidebar} />} inert={isCovered} />
      )}
      <div className="app-body">
        <SidebarFrame
          {...sidebar}
          Sidebar={screens.Sidebar}
          isShown={sidebar.isShown && hasSidebar}
          isOnDrive={isOnDrive}
        />
        <main className={isOnPage ? 'app-screen' : 'app-screen lx-main-sheet'} inert={isCovered}>
          <Screen />
        </main>
      </div>
      {isCreating && isOnDrive && !isAtTeammate && <screens.create />}
      {isGuest && <GuestStrip />}
      <PeopleOverlays />
      <AroundScreens />
      <ScreenAids />
      <OverlayHost />
      <ConnectionLine />
      <NoticeHost />
    </div>
  );
}

/** A page is open, on its way, or could not be opened. */
function useIsOnPage(): boolean {
  const isOpen = useStore(openFile, (file) => file !== null);
  const isOpening = useStore(openingPath, (path) => path !== null);
  const hasProblem = useStore(openProblem, (problem) => problem !== null);
  return isOpen || isOpening || hasProblem;
}
