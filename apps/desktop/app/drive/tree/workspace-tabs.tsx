// The head of the column where there is no rail: the way home, a tab for each workspace, and the switcher.
import { House, Plus } from 'lucide-react';
import { type MouseEvent, type ReactNode, useEffect } from 'react';
import { isBrowser } from '../../core/host/host.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { useEdgeFade } from '../../core/kit/movement/edge-fade.ts';
import { showPromptOverlay } from '../../core/kit/notices/notices.ts';
import { SCROLL_TO_WORKSPACE_EVENT } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import { workspaceAvatarColor } from '../../core/workspace/workspace-colour.ts';
import { shownWorkspaceName, workspaceInitials } from '../../core/workspace/workspace-name.ts';
import { TreeIconButton } from './tree-icons.tsx';
import { clickPoint } from './tree-item.tsx';
import { clampMenuPos } from './tree-menus.tsx';
import { type WorkspaceChoice, type WorkspaceItem, WorkspaceSwitcher } from './workspace-switcher.tsx';

/** From there the app leads to where the person lands. */
const HOME = '/app/';

/**
 * A refusal comes back as a value, not as an exception, and its text is shown to the person as it
 * is.
 */
type CreateWorkspace = (name: string) => Promise<{ ok: true } | { error: string }>;

interface WorkspaceTabsProps extends WorkspaceChoice {
  /** What can be made at the top of the active workspace. */
  rootRows(): DriveMenuItem[];
  onOpenMainPage(): void;
  onCreateWorkspace?: CreateWorkspace;
}

/**
 * The props that aren't named here are kept together as choice. The tabs read from it and the
 * switcher gets it whole, so both always show the same active workspace.
 */
export function WorkspaceTabs({
  rootRows,
  onOpenMainPage,
  onCreateWorkspace,
  ...choice
}: WorkspaceTabsProps): ReactNode {
  const { workspaces, active, onSelectWorkspace } = choice;
  const { t } = useTranslation();
  const menu = useDriveMenu();
  const strip = useEdgeFade([workspaces]);
  // The strip is on the page by the time effects run, so its ref is set. What installStrip returns
  // is the effect's cleanup.
  useEffect(() => installStrip(strip.ref.current!), [strip.ref]);

  const openMenu = (event: MouseEvent, workspace: WorkspaceItem): void => {
    event.preventDefault();
    const isActive = workspace.id === active.id;
    // The active workspace is already selected, so opening it means its main page. For another
    // one, opening means switching to it.
    const open = {
      id: 'open',
      label: t('drive.open'),
      onSelect: isActive ? onOpenMainPage : () => onSelectWorkspace(workspace),
    };
    const name = shownWorkspaceName(workspace.name, t);
    // What rootRows makes lands in the active workspace, so those rows would be misleading in the
    // menu of any other tab. They are built only when the menu opens.
    menu.openAt([open, ...(isActive ? rootRows() : [])], clampMenuPos(clickPoint(event)), name);
  };
  return (
    <div className="ws-head">
      <div className="ws-line">
        <a className="ti-button" href={HOME} aria-label={t('nav.home')} title={t('nav.home')} onClick={goHome}>
          <House size={17} aria-hidden="true" />
        </a>
        <div className="ws-tabs" role="tablist" aria-label={t('account.workspaces')} {...strip}>
          {workspaces.map((workspace) => {
            const name = shownWorkspaceName(workspace.name, t);
            // A click on the active tab does nothing, as in the switcher, so onSelectWorkspace is
            // not called for the workspace that is already open.
            const isActive = workspace.id === active.id;
            return (
              <button
                key={workspace.id}
                type="button"
                role="tab"
                className="ws-tab"
                title={name}
                aria-selected={isActive}
                data-ws-id={workspace.id}
                data-ws-slug={workspace.slug}
                data-active={isActive}
                style={{ background: workspaceAvatarColor(workspace) }}
                onClick={() => isActive || onSelectWorkspace(workspace)}
                onContextMenu={(event) => openMenu(event, workspace)}
              >
                <span aria-hidden="true">{workspaceInitials(name)}</span>
                <span className="ds-hidden-text">{name}</span>
              </button>
            );
          })}
        </div>
        {onCreateWorkspace && (
          <TreeIconButton
            label={t('createWorkspace.title')}
            onClick={() => void askForWorkspace(onCreateWorkspace, t)}
          >
            <Plus size={17} aria-hidden="true" />
          </TreeIconButton>
        )}
      </div>
      <WorkspaceSwitcher {...choice} />
      {menu.node}
    </div>
  );
}

/** The wheel moves a strip that is too long sideways, and a workspace that was just made comes into view. */
function installStrip(strip: HTMLElement): () => void {
  // One signal ends both listeners. The one on window would otherwise outlive the strip.
  const stop = new AbortController();
  const onWheel = (event: WheelEvent): void => {
    // A strip that overflows by two pixels or less counts as fitting, and the page scrolls as
    // usual. So does a wheel that moves at least as much sideways as down. With deltaY 40 and
    // deltaX 5, the strip moves 40 pixels.
    if (strip.scrollWidth - strip.clientWidth <= 2 || Math.abs(event.deltaY) <= Math.abs(event.deltaX)) return;
    event.preventDefault();
    strip.scrollLeft += event.deltaY;
  };
  const show = (event: Event): void => {
    const { slug } = (event as CustomEvent<{ slug: string }>).detail;
    // The slug is escaped because it stands inside a selector, where a quote would otherwise break
    // it. A slug without a tab is ignored.
    strip.querySelector(`[data-ws-slug="${CSS.escape(slug)}"]`)?.scrollIntoView({ inline: 'nearest' });
  };
  // The wheel listener has to be declared as not passive, or preventDefault could not hold back
  // the page's own scrolling.
  strip.addEventListener('wheel', onWheel, { passive: false, signal: stop.signal });
  window.addEventListener(SCROLL_TO_WORKSPACE_EVENT, show, { signal: stop.signal });
  return () => stop.abort();
}

/** In a browser the app shows its home without loading anew. */
function goHome(event: MouseEvent): void {
  // Outside a browser nothing is prevented, and the link's own href does the work.
  if (!isBrowser()) return;
  event.preventDefault();
  // Already there: a second entry for the same page would make the Back button seem to do nothing.
  if (location.pathname === HOME) return;
  history.pushState({}, '', HOME);
  // pushState changes the address without firing popstate, so the event is sent by hand for those
  // who listen to it. It has to come after the push, so that they read the new address.
  window.dispatchEvent(new PopStateEvent('popstate'));
}

/** Asks again, with the reason, while the name is refused. */
async function askForWorkspace(create: CreateWorkspace, t: Translate): Promise<void> {
  const options = {
    title: t('createWorkspace.title'),
    confirmLabel: t('createWorkspace.submit'),
    requireValue: true,
  };
  // Both the message and the name carry over to the next round. If "Team" is refused, the prompt
  // returns with the reason as its message and "Team" still in the field.
  for (let message = t('createWorkspace.lede'), name = ''; ; ) {
    // Cancelling and a name of blanks both end up as an empty string, which skips the creation and
    // ends the loop.
    name = (await showPromptOverlay(message, { ...options, defaultValue: name }))?.trim() ?? '';
    const outcome = name ? await create(name) : null;
    // The loop ends when there is no name or when the workspace was made. Only a refusal goes on
    // to another round.
    if (!outcome || 'ok' in outcome) return;
    message = outcome.error;
  }
}
