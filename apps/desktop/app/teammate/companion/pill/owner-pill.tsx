// The quiet mark of this window: the pill above the threads, and the tab's icon.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { isDesktopAppPage } from '#shared/shell/local-hosts.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import type { LayerProps, SlotProps } from '../../thread/extensions/extension.ts';
import { sayInScreen } from '../../thread/screen/use-thread-env.ts';
import { invokeHere, useMenubarPrefs } from '../status/menubar-prefs.ts';
import { openNeeds } from '../status/open-what-waits.ts';
import { useWebLive } from '../status/use-web-live.ts';
import { isWebOwner } from '../status/web-companion.ts';
import './pill.css';
import { StatusPill } from './status-pill.tsx';
import { applyTabBadge, clearTabBadge, type TabBadge } from './tab-badge.ts';

export interface WebOwnerPillProps {
  host: TeammateHost;
  locale: string;
  t: Translate;
  connected: boolean;
  paused: boolean;
}

export function WebOwnerPill({ host, locale, t, ...state }: WebOwnerPillProps): ReactNode {
  const live = useWebLive(host);
  // The function is handed over uncalled, so the mode is found out once, at the first drawing, and
  // stays.
  const [mode] = useState(browserOwnerMode);
  // This stands below the hooks because they have to run in the same order at each drawing,
  // whoever owns the host.
  if (!isWebOwner(host)) return null;
  return (
    <div className="tc-rail" data-testid="tm-menubar-rail">
      <StatusPill
        {...state}
        live={live?.title ?? null}
        waiting={live?.badge ?? 0}
        mode={mode}
        t={t}
        locale={locale}
        onClick={async () => {
          // When nothing could be opened, the screen says so; otherwise the press would seem to do
          // nothing.
          if (!(await openNeeds(host))) sayInScreen(t('teammate.w3.menubar.pill.nobodyWaits'));
        }}
      />
    </div>
  );
}

/** Above the list of threads. */
export function CompanionPill({ env: { host, locale, t, tm } }: SlotProps): ReactNode {
  const { connected, paused, workspaceId } = tm.state;
  // Without a service there is no line that could be missing.
  const isAlone = workspaceId === 'local';
  return <WebOwnerPill host={host} locale={locale} t={t} connected={connected || isAlone} paused={paused} />;
}

/**
 * Draws nothing itself: it keeps the tab's icon in step with the number of asks that wait.
 */
export function MenubarLayer({ host }: Pick<LayerProps, 'host'>): ReactNode {
  // The rest of the app goes by what was read here.
  useMenubarPrefs(invokeHere());
  const badge = useWebLive(host)?.badge ?? 0;
  // The page's own icons with their former `rel`. Each call of `applyTabBadge` needs what the last
  // one gave, since icons already set aside are no longer found in the page.
  const kept = useRef<TabBadge>(null);
  // Clearing hangs on the host alone. If it were done with each new number, the page's icon would
  // come back for a moment at every change. When the host changes, React runs this clean-up before
  // the effect below, which then starts from null.
  useEffect(() => {
    if (!isWebOwner(host)) return;
    return () => {
      clearTabBadge(document, kept.current);
      kept.current = null;
    };
  }, [host]);
  // It runs for 0 as well, which gives the mark without its dot.
  useEffect(() => {
    if (isWebOwner(host)) kept.current = applyTabBadge(document, badge, kept.current);
  }, [host, badge]);
  return null;
}

function browserOwnerMode(): 'installed' | 'tab' {
  const isApp = isDesktopAppPage(location) || matchMedia('(display-mode: standalone)').matches;
  return isApp ? 'installed' : 'tab';
}
