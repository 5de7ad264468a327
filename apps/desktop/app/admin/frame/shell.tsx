// The frame of the admin console: the sections that the person's role lists, and the one that the address names.
import { Menu } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { signInAddress } from '../../accounts/gates/gate-ways.ts';
import { ErrorBoundary } from '../../core/boot/crash.tsx';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { declineQuestions } from '../../core/kit/notices/notices.ts';
import { useBeginAnew } from '../../core/session/begin-anew.ts';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { isSignedOut } from '../requests/admin-fetch.ts';
import { SECTION_SCREENS } from '../section-screens.ts';
import './frame.css';
import { ChatMovedToGrowth } from './growth-addresses.tsx';
import { useNarrowWindow } from './narrow-window.ts';
import { tellOfMove } from './open-section.ts';
import { type StaffRoles, type SysAdminSection, sectionFromPath, sidebarSections } from './sections.ts';
import { Sidebar } from './sidebar.tsx';
import { nameOfSection } from './sidebar-groups.ts';

export function SysAdminShell({ path }: { path: string }): ReactNode {
  useBeginAnew();
  const { user } = useStore(session);
  const isMobile = useNarrowWindow();
  const [open, setOpen] = useState(false);
  const listed = sidebarSections(user ?? {}).filter((section) => SECTION_SCREENS[section]);
  const shown = shownSection(path, listed, user ?? {});
  const title = shown ? nameOfSection(shown) : 'Admin console';
  useEffect(() => {
    document.title = title;
  }, [title]);
  useEffect(() => {
    // "Stop this one?" is about what stands behind it. Whoever goes back to another one hasn't said yes to stopping that.
    window.addEventListener('popstate', declineQuestions);
    return () => window.removeEventListener('popstate', declineQuestions);
  }, []);
  return (
    // Its words are English, whatever language the person reads the app in.
    <div className="sa-frame" lang="en" dir="ltr">
      <Sidebar listed={listed} shown={shown} isMobile={isMobile} open={open} onClose={() => setOpen(false)} />
      <div className="sa-room">
        {isMobile && (
          <header className="sa-bar">
            <IconButton label="Sections" aria-expanded={open} onClick={() => setOpen(true)}>
              <Menu size={20} />
            </IconButton>
            <strong>{title}</strong>
          </header>
        )}
        <SignedOut />
        <main className="sa-main" key={shown}>
          <ErrorBoundary label="admin section" fallback={() => <SectionBroken />}>
            <Section section={shown} />
          </ErrorBoundary>
        </main>
      </div>
    </div>
  );
}

/** Sessions end by time, or elsewhere. Whoever signs in comes back to where they are. */
function SignedOut(): ReactNode {
  if (!useStore(isSignedOut)) return null;
  return (
    <p className="sa-signed-out" role="alert">
      You are signed out. <Button onClick={() => location.assign(signInAddress())}>Sign in</Button>
    </p>
  );
}

/** Null where there is nothing for the person. */
function shownSection(
  path: string,
  listed: readonly SysAdminSection[],
  { isAdmin }: StaffRoles,
): SysAdminSection | null {
  const named = sectionFromPath(path);
  // Where the console begins, whoever hasn't the first section of all begins with the first of their own.
  if (/^\/sys-admin\/?$/.test(path) && !listed.includes('command-center')) return listed[0] ?? null;
  // What no list has is the admins' own.
  const isOfAdmins = isAdmin && !sidebarSections({ isAdmin, isSupport: true }).includes(named!);
  return named && (isOfAdmins || listed.includes(named)) ? named : null;
}

function Section({ section }: { section: SysAdminSection | null }): ReactNode {
  // When the console begins there, its root hears of the history only a moment later.
  if (section === 'chat' && SECTION_SCREENS.growth)
    return <ChatMovedToGrowth onMoved={() => queueMicrotask(tellOfMove)} />;
  const Screen = section && SECTION_SCREENS[section];
  return Screen ? <Screen /> : <EmptyNote title="There is nothing at this address." />;
}

/** A screen whose code couldn't be loaded stays broken until the page starts anew. */
function SectionBroken(): ReactNode {
  const reload = <Button onClick={() => location.reload()}>Reload the page</Button>;
  return <EmptyNote role="alert" title="This section can’t be shown" action={reload} />;
}
