// Where people look after one workspace: what it is called, who belongs to it, how others get in, and its end.
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { useTabInk } from '../../core/kit/movement/tab-ink.ts';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { displayFaceMode, STREAM_THEME_CSS, warmStreamFonts } from '../../core/kit/type/stream-theme.ts';
import { useUnsaved } from '../../core/overlays/use-unsaved.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import { workspaceRights } from '../rights.ts';
import { WorkspaceAccessPanel } from './access/access-panel.tsx';
import { DangerTab } from './danger-tab.tsx';
import { GeneralTab } from './general-tab.tsx';
import { MembersTab } from './members/members-tab.tsx';
import type { SettingsHost } from './settings-host.ts';
import { type SettingsTab, settingsTabs, tabAsked, writeWsTabParam } from './tabs.ts';
import './workspace-settings.css';

export interface WorkspaceSettingsProps {
  workspaceId: string;
  startTab?: string;
  host: SettingsHost;
  onClose(): void;
}

/**
 * Keyed by tab name, so a new SettingsTab needs a screen here. Whichever one is chosen gets the
 * same four props.
 */
const SCREENS = { general: GeneralTab, members: MembersTab, access: WorkspaceAccessPanel, danger: DangerTab };
const WIDTH = 760;

export function WorkspaceSettings({ workspaceId, startTab, host, onClose }: WorkspaceSettingsProps): ReactNode {
  const { t, locale } = useTranslation();
  const id = useId();
  // Undefined once the workspace leaves the list, for instance after it was deleted.
  const workspace = useStore(allWorkspaces, (all) => all.find((one) => one.id === workspaceId));
  // What was wished for, not what is open. The open tab is worked out from it at each render, so
  // losing a right falls back to General by itself.
  const [asked, setAsked] = useState(startTab);
  const [isUnsaved, noteUnsaved] = useState(false);
  // Both ways out, closing and changing tabs, go through this; the question is for the case that
  // the open screen has reported something unsaved.
  const leaveFor = useUnsaved(isUnsaved, () =>
    showConfirmOverlay(t('wss.dropBody'), {
      title: t('wss.dropTitle'),
      confirmLabel: t('wss.drop'),
      danger: true,
    }),
  );
  const isKnown = workspace !== undefined;
  useEffect(warmStreamFonts, []);
  const close = useRef(onClose);
  // Refreshed at each render, so the effect below calls the newest onClose without depending on
  // it. As a dependency, a caller's new function would run the effect again.
  close.current = onClose;
  useEffect(() => {
    // Closes without asking, since there is no workspace left to save anything to.
    if (!isKnown) close.current();
  }, [isKnown]);
  const rights = workspace && workspaceRights(workspace);
  const tabs = rights ? settingsTabs(rights) : [];
  // With the tabs general and members, a wish for 'danger' gives 'general'. Without a workspace
  // the list is empty and the result is 'general' as well.
  const tab = tabAsked(asked, tabs);
  // Another address of the workspace takes the tab out of the page's address.
  // biome-ignore lint/correctness/useExhaustiveDependencies: as above.
  useEffect(() => writeWsTabParam(tab), [tab, workspace?.slug]);
  // Stands after the hooks, because React needs the same ones in the same order at each render.
  if (!workspace || !rights) return null;

  // The panel below is keyed by the tab, so a change of tabs mounts a fresh screen and drops what
  // was typed. That is why leaving has to be asked about first.
  const Screen = SCREENS[tab];
  return (
    <QuietDialog
      title={shownWorkspaceName(workspace.name, t)}
      testId="workspace-settings"
      width={WIDTH}
      onClose={() => void leaveFor(onClose)}
    >
      <div className="gss-root wss" data-display={displayFaceMode(locale)}>
        <style>{STREAM_THEME_CSS}</style>
        <TabList id={id} tabs={tabs} open={tab} onOpen={(next) => void leaveFor(() => setAsked(next))} />
        <div
          key={tab}
          id={`${id}-panel`}
          className="wss-panel"
          role="tabpanel"
          aria-labelledby={`${id}-${tab}`}
        >
          <Screen workspace={workspace} rights={rights} host={host} onUnsaved={noteUnsaved} />
        </div>
      </div>
    </QuietDialog>
  );
}

interface TabListProps {
  id: string;
  tabs: readonly SettingsTab[];
  open: SettingsTab;
  /**
   * Called for a click and for an arrow key; the caller may put a question before the change.
   */
  onOpen(tab: SettingsTab): void;
}

function TabList({ id, tabs, open, onOpen }: TabListProps): ReactNode {
  const { t } = useTranslation();
  const { listRef, inkRef } = useTabInk(open);
  const follow = (event: KeyboardEvent): void => {
    const forward = document.documentElement.dir === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    // The computed key comes last and overrides one of the two -1 entries. Left to right,
    // ArrowRight is 1 and ArrowLeft -1; right to left it is the other way round.
    const steps: Record<string, number> = { ArrowRight: -1, ArrowLeft: -1, [forward]: 1 };
    const step = steps[event.key];
    // Adding the length keeps the index from going below zero: of four tabs, a step back from the
    // first gives (0 - 1 + 4) % 4 = 3, the last. Other keys have no step and fall through.
    const next = step && tabs[(tabs.indexOf(open) + step + tabs.length) % tabs.length];
    if (!next) return;
    // Just for keys that are handled, so the rest keep what they normally do.
    event.preventDefault();
    onOpen(next);
    // The buttons of all tabs are in the document already, so the next one can take the focus
    // before it is the open one; a tabIndex of -1 doesn't prevent that.
    document.getElementById(`${id}-${next}`)?.focus();
  };
  return (
    <div ref={listRef} className="wss-tabs" role="tablist" aria-label={t('wss.tabs')} onKeyDown={follow}>
      {tabs.map((tab) => (
        <button
          key={tab}
          id={`${id}-${tab}`}
          type="button"
          role="tab"
          aria-selected={tab === open}
          aria-controls={`${id}-panel`}
          tabIndex={tab === open ? 0 : -1}
          data-autofocus={tab === open ? '' : undefined}
          onClick={() => onOpen(tab)}
        >
          {t(`wss.tab.${tab}`)}
        </button>
      ))}
      <span ref={inkRef} className="wss-ink" aria-hidden="true" />
    </div>
  );
}
