// The place of the sidebar in the window, and the button that shows it. The sidebar's code comes when it is first shown;
// from then on it stays in the page, with its open folders.
import { PanelLeft } from 'lucide-react';
import { type ComponentType, type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { openOverlays } from '../../core/overlays/open-overlays.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { keptColumnWidth } from '../../drive/tree/column-resize.ts';
import { openingPath } from '../open-page/open-file-path.ts';
import type { SidebarProps } from './sidebar.tsx';
import { isKeptBesidePages, type SidebarPlace, showSidebar, toggleSidebar } from './sidebar-state.ts';
import './sidebar-frame.css';

interface ToggleProps {
  at: SidebarPlace;
  isShown: boolean;
}

interface FrameProps extends ToggleProps {
  isOnDrive: boolean;
  Sidebar: ComponentType<SidebarProps>;
}

/** So far a thumb pushes the drawer to close it. */
const SWIPE_PX = 64;

export function SidebarToggle({ at, isShown }: ToggleProps): ReactNode {
  const { t } = useTranslation();
  return (
    <IconButton
      className="sb-toggle"
      testId="sidebar-toggle"
      label={t(isShown ? 'nav.hideSidebar' : 'nav.showSidebar')}
      // Whoever presses it goes on writing in the page.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => toggleSidebar(at)}
    >
      <PanelLeft size={18} aria-hidden="true" />
    </IconButton>
  );
}

export function SidebarFrame({ at, isShown, isOnDrive, Sidebar }: FrameProps): ReactNode {
  const { t } = useTranslation();
  const panel = useRef<HTMLDivElement>(null);
  const [wasShown, setWasShown] = useState(isShown);
  if (isShown && !wasShown) setWasShown(true);
  const isOpenDrawer = at === 'drawer' && isShown;
  useEffect(() => (isOpenDrawer ? holdDrawer(panel.current!) : undefined), [isOpenDrawer]);
  // A page that was opened from the tree has kept it; the next one from the drive doesn't.
  useEffect(() => {
    if (isOnDrive) showSidebar('page', isKeptBesidePages());
  }, [isOnDrive]);

  const swipe = useRef(0);
  const pushed = ({ clientX }: PointerEvent): number =>
    (swipe.current - clientX) * (document.dir === 'rtl' ? -1 : 1);
  const drawer = {
    role: 'dialog',
    'aria-label': t('nav.sidebar'),
    tabIndex: -1,
    onKeyDown: ({ key, defaultPrevented }: React.KeyboardEvent) =>
      key === 'Escape' && !defaultPrevented && closeDrawer(),
    onPointerDown: ({ clientX }: PointerEvent) => {
      swipe.current = clientX;
    },
    onPointerMove: (event: PointerEvent) =>
      event.pointerType === 'touch' && pushed(event) > SWIPE_PX && closeDrawer(),
  };
  return (
    <div className="sb" data-at={at} hidden={!isShown}>
      {at === 'drawer' && (
        <button type="button" className="sb-scrim" aria-label={t('nav.hideSidebar')} onClick={closeDrawer} />
      )}
      <div className="sb-panel" ref={panel} {...(at === 'drawer' && drawer)}>
        {wasShown && <Sidebar isShown={isShown} isOnDrive={isOnDrive} />}
      </div>
    </div>
  );
}

/** Stands there until the sidebar's code has come. */
export function SidebarRoom(): ReactNode {
  return <div style={{ width: keptColumnWidth() }} />;
}

function closeDrawer(): void {
  showSidebar('drawer', false);
}

/** The drawer has the keyboard, and makes way for whatever is opened from it. Answers the function that ends that. */
function holdDrawer(panel: HTMLElement): () => void {
  panel.focus();
  const ends = [openingPath, openOverlays, activeWorkspace].map((store) => store.subscribe(closeDrawer));
  return () => {
    for (const end of ends) end();
    const isLeftBehind = panel.contains(document.activeElement) || document.activeElement === document.body;
    if (isLeftBehind) document.querySelector<HTMLElement>('.sb-toggle')?.focus();
  };
}
