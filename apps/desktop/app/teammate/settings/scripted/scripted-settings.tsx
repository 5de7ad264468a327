// Rows and steps of the settings on their own, over a scripted host: for tests in the browser and for /__kit. What would ask the
// service answers from what it is given.
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { useTeammate } from '../../model/use-teammate.ts';
import { NO_CONNECTIONS } from '../../thread/connections/connections-client.ts';
import '../../thread/screen/screen.css';
import type { ScriptedHost } from '../../thread/scripted/scripted-host.ts';
import type { StepStack } from '../stack/plan-move.ts';
import type { StandaloneState, StepContext } from '../stack/step-context.ts';
import { StepSheet } from '../stack/step-sheet.tsx';

export interface ScriptedSettingsProps {
  host: ScriptedHost;
  /** What the settings know of the service. */
  sa?: Partial<StandaloneState>;
  ctx?: Partial<StepContext>;
  /** The sheets that are open at first, such as ["people", "person:ben"]. */
  steps?: StepStack;
  /** A row or a step's body on its own, in place of the sheets. */
  children?(ctx: StepContext): ReactNode;
}

/** What was said, and which steps were opened, stands in `host.calls`: ["say", "Saved"], ["go", "people"]. */
export function ScriptedSettings({ host, sa, ctx, steps = [], children }: ScriptedSettingsProps): ReactNode {
  const { t, locale } = useTranslation();
  const tm = useTeammate(host);
  const [stack, setStack] = useState(steps);
  const moves = useMemo(() => {
    const note = (...call: unknown[]): void => void host.calls.push(call);
    return {
      say: (text: string) => note('say', text),
      go(step: string) {
        note('go', step);
        setStack((now) => [...now, step]);
      },
      back() {
        note('back');
        setStack((now) => now.slice(0, -1));
      },
      replace(step: string) {
        note('replace', step);
        setStack((now) => [...now.slice(0, -1), step]);
      },
      close(then?: () => void) {
        note('close');
        setStack([]);
        then?.();
      },
    };
  }, [host]);
  const given: StepContext = {
    t,
    locale,
    tm,
    host,
    conn: NO_CONNECTIONS,
    sa: { ...standaloneState(), ...sa },
    onComputer: host.caps.searchesHere,
    isPhone: false,
    alone: false,
    ...moves,
    ...ctx,
  };
  if (tm.state.phase !== 'ready') return null;
  return (
    <div className="tm" data-alone="">
      {children ? (
        <div className="tt-rows">{children(given)}</div>
      ) : (
        stack.length > 0 && <StepSheet ctx={given} stack={stack} />
      )}
    </div>
  );
}

/** Of a service that knows nothing yet. */
function standaloneState(): StandaloneState {
  const nobody: ReadonlySet<string> = new Set();
  const done = async (): Promise<void> => {};
  return {
    teams: [],
    current: null,
    fresh: nobody,
    rings: nobody,
    account: null,
    offline: false,
    reload: done,
    setRole: done,
    makeOwner: done,
    loadDevices: done,
    signOutDevice: done,
    loadAlerts: done,
    patchAlerts: done,
  };
}
