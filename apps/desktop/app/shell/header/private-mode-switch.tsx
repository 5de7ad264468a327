// The switch of Private Mode in the bar above the drive: into the workspace on this computer, and back.
import { Laptop } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { isPrivateModeOn, privateModeAvailable, setPrivateModeOn } from '../../core/private-mode/switch.ts';
import { isLocalWorkspace } from '../../core/session/local-identity.ts';
import { useStore } from '../../core/store.ts';
import { PRIVATE_LANDED_EVENT } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { allWorkspaces } from '../../core/workspace/active-workspace.ts';
import './private-mode-switch.css';

/** Shows only where there are workspaces to go back to. */
export function PrivateModeSwitch(): ReactNode {
  const { t } = useTranslation();
  // One workspace other than the local one is enough; a person who has only the local one gets no
  // switch.
  const hasOthers = useStore(allWorkspaces, (all) => all.some((workspace) => !isLocalWorkspace(workspace)));
  const [isBusy, setBusy] = useState(false);
  const [hasLanded, setLanded] = useState(false);
  // The event sets the mark, and the end of an animation on the button takes it away, so that a
  // later landing can set it anew. Both calls need the same `land`, or the listener would outlive
  // the switch.
  useEffect(() => {
    const land = (): void => setLanded(true);
    window.addEventListener(PRIVATE_LANDED_EVENT, land);
    return () => window.removeEventListener(PRIVATE_LANDED_EVENT, land);
  }, []);
  // This return has to stay below the hooks, which React must meet in the same order on each
  // render.
  if (!privateModeAvailable() || !hasOthers) return null;
  const isOn = isPrivateModeOn();
  const toggle = async (): Promise<void> => {
    setBusy(true);
    // `finally` clears the busy state after a failed change too. Otherwise `onClick`, which does
    // nothing while `isBusy` holds, would ignore the button from then on.
    await setPrivateModeOn(!isOn).finally(() => setBusy(false));
  };
  return (
    <button
      type="button"
      role="switch"
      className="pv-switch"
      aria-checked={isOn}
      aria-label={t('privateMode.label')}
      aria-busy={isBusy || undefined}
      title={t(isOn ? 'privateMode.turnOff' : 'privateMode.turnOn')}
      data-landed={hasLanded || undefined}
      data-testid="topbar-private-mode"
      onAnimationEnd={() => setLanded(false)}
      onClick={() => !isBusy && void toggle()}
    >
      <span className="pv-knob">
        <Laptop size={14} aria-hidden="true" />
      </span>
    </button>
  );
}
