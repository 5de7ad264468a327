// Goes through the permissions one after another: each is asked for, and the next one follows once it is answered.
import { useCallback, useEffect, useRef, useState } from 'react';
import { pause } from '../../../../core/pause.ts';
import type { PermBridge } from '../../setup/perm-bridge.ts';
import { isOn, type PermId, type PermState } from './permissions.ts';

/** "waiting": the system's settings are open; "passed": the walk went on without it. */
export type PermPhase = 'asking' | 'waiting' | 'passed';

export interface PermissionWalk {
  /** Null until it was read. */
  state: PermState | null;
  phase: Partial<Record<PermId, PermPhase>>;
  /** It has been through all of them. */
  walked: boolean;
  /** It is on its way through them. */
  walking: boolean;
  walk(ids: readonly PermId[]): Promise<void>;
  ask(id: PermId): Promise<void>;
  /** Leaves the one that is waited for. */
  skip(): void;
  restart(): void;
}

const LOOK_MS = 1000;
/** After that, the person has been sent to the settings and looks for the switch. */
const ASKING_MS = 2500;

export function usePermissionWalk(bridge: PermBridge): PermissionWalk {
  const [state, setState] = useState<PermState | null>(null);
  const [phase, setPhase] = useState<PermissionWalk['phase']>({});
  const [walked, setWalked] = useState(false);
  const [walking, setWalking] = useState(false);
  const isShown = useRef(true);
  const isSkipped = useRef(false);

  const read = useCallback(async (): Promise<PermState | null> => {
    const now = await bridge.state();
    if (now && isShown.current) setState(now);
    return now;
  }, [bridge]);
  useEffect(() => {
    isShown.current = true;
    void read();
    window.addEventListener('focus', read);
    return () => {
      isShown.current = false;
      window.removeEventListener('focus', read);
    };
  }, [read]);

  const mark = (id: PermId, now?: PermPhase) =>
    setPhase(({ [id]: _, ...rest }) => (now ? { ...rest, [id]: now } : rest));

  async function ask(id: PermId): Promise<void> {
    isSkipped.current = false;
    mark(id, 'asking');
    const began = performance.now();
    await bridge.open(id).catch(() => {});
    while (isShown.current && !isSkipped.current) {
      const status = (await read())?.statuses[id];
      if (isOn(status) || status === 'needs-restart' || status === 'unavailable') return mark(id);
      if (performance.now() - began > ASKING_MS) mark(id, 'waiting');
      await pause(LOOK_MS);
    }
    mark(id, 'passed');
  }

  return {
    state,
    phase,
    walked,
    walking,
    ask,
    async walk(ids) {
      if (walking) return;
      setWalking(true);
      for (const id of ids) {
        if (!isShown.current) return;
        if (!isOn(state?.statuses[id])) await ask(id);
      }
      setWalking(false);
      setWalked(true);
    },
    skip: () => {
      isSkipped.current = true;
    },
    restart: () => void bridge.restart?.(),
  };
}
