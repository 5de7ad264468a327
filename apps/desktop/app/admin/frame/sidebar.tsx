// The way from one section to the others, and back to the app.
import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { BrandWordmark } from '../../core/kit/marks/wordmark.tsx';
import { openByLink } from './open-section.ts';
import type { SysAdminSection } from './sections.ts';
import { nameOfSection, sidebarGroups } from './sidebar-groups.ts';
import { navItemStyle, sidebarStyleFor } from './sidebar-look.ts';

export interface SidebarProps {
  listed: readonly SysAdminSection[];
  /**
   * Null when the address has nothing for the person; no entry is marked then.
   */
  shown: SysAdminSection | null;
  /** It is a drawer. */
  isMobile: boolean;
  /**
   * Counts only together with isMobile: in a wide window the bar is neither hidden nor inert,
   * whatever this says.
   */
  open: boolean;
  onClose(): void;
}

export function Sidebar({ listed, shown, isMobile, open, onClose }: SidebarProps): ReactNode {
  const nav = useRef<HTMLElement>(null);
  // Enabled only for an open drawer, since the bar beside the section is no dialog and must not
  // act like one.
  useDialogA11y(nav, { onClose, enabled: isMobile && open });
  // There are more of them than fit: whoever comes by an address sees where they are. Only the bar itself scrolls.
  useEffect(() => {
    // A section without a link, such as chat, finds no row, and neither does null, which is looked
    // up as "/sys-admin/null". Nothing scrolls then.
    const [side, row] = [nav.current!, nav.current!.querySelector(`[href="/sys-admin/${shown}"]`)];
    if (!row) return;
    const [all, own] = [side.getBoundingClientRect(), row.getBoundingClientRect()];
    // A row in full view stays where it is. Otherwise it goes to the middle: with the bar at top 0
    // and 700 high, a row 30 high at 900 scrolls by 900 - 335 = 565 and ends up at 335.
    if (own.top < all.top || own.bottom > all.bottom)
      side.scrollTop += own.top - all.top - (all.height - own.height) / 2;
  }, [shown]);
  return (
    <>
      {isMobile && open && <div className="sa-veil" onPointerDown={onClose} />}
      <nav
        ref={nav}
        className="sa-side"
        aria-label="Sections"
        style={sidebarStyleFor(isMobile, open)}
        inert={isMobile && !open}
      >
        <a className="sa-home" href="/app/">
          <ArrowLeft size={16} aria-hidden="true" /> <BrandWordmark />
        </a>
        {sidebarGroups(listed).map(({ name, sections }) => (
          <section key={name} aria-label={name}>
            <h2>{name}</h2>
            {sections.map((section) => (
              <a
                key={section}
                href={`/sys-admin/${section}`}
                aria-current={section === shown ? 'page' : undefined}
                style={navItemStyle(section === shown)}
                onClick={(event) => {
                  openByLink(event);
                  // In a wide window this sets a state that is false already, so it needs no check
                  // of isMobile.
                  onClose();
                }}
              >
                {nameOfSection(section)}
              </a>
            ))}
          </section>
        ))}
      </nav>
    </>
  );
}
