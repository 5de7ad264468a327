// The frame of the admin console: the sections that the person's role lists, and the one that the address names.
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect } from 'react';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { session } from '../../core/session/session.ts';
import { useStore } from '../../core/store.ts';
import { SECTION_SCREENS } from '../section-screens.ts';
import './frame.css';
import { openByLink } from './open-section.ts';
import { sectionFromPath, sidebarSections } from './sections.ts';

export function SysAdminShell({ path }: { path: string }): ReactNode {
  const { user } = useStore(session);
  const listed = sidebarSections(user ?? {}).filter((section) => SECTION_SCREENS[section]);
  const named = sectionFromPath(path);
  // Where the console begins, whoever hasn't the first section of all begins with the first of their own.
  const section = named === 'command-center' && !listed.includes(named) ? (listed[0] ?? named) : named;
  // What no list has is the admins' own.
  const isOpen = section !== null && (user?.isAdmin || listed.includes(section));
  const Screen = isOpen ? SECTION_SCREENS[section] : undefined;
  const title = section ? titleOf(section) : 'Admin console';
  useEffect(() => {
    document.title = title;
  }, [title]);
  return (
    <div className="sa-frame">
      <nav className="sa-side" aria-label="Sections">
        <a className="sa-home" href="/app/">
          <ArrowLeft size={16} aria-hidden="true" /> <BrandWordmark />
        </a>
        {listed.map((one) => (
          <a
            key={one}
            href={`/sys-admin/${one}`}
            aria-current={one === section ? 'page' : undefined}
            onClick={openByLink}
          >
            {titleOf(one)}
          </a>
        ))}
      </nav>
      <main className="sa-main" key={section}>
        {Screen ? <Screen /> : <EmptyNote title="There is nothing at this address." />}
      </main>
    </div>
  );
}

/** "Ai calls" for "ai-calls". */
function titleOf(section: string): string {
  const words = section.replaceAll('-', ' ');
  return words[0]!.toUpperCase() + words.slice(1);
}
