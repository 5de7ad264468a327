// A feature in trial: what was left on one device is picked up on another. Its switch stands among the others of that kind.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row } from '../../../core/kit/rows/rows.tsx';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';

export interface PickupState {
  available: boolean;
  on: boolean;
}

/** The host's member `pickup`. */
export interface PickupHost {
  info(): Promise<PickupState>;
  set(on: boolean): Promise<PickupState>;
}

const log = createLogger('summon');

/** Null where the feature isn't there. `set` fails when the host does. */
export function usePickupSwitch({
  pickup,
}: {
  pickup?: PickupHost;
}): (PickupState & { set(on: boolean): Promise<void> }) | null {
  // Null until the host has answered; the switch isn't offered before that.
  const [state, setState] = useState<PickupState | null>(null);
  useEffect(() => {
    // Cleared when the component goes or the host changes, so a late answer from an earlier `info`
    // doesn't overwrite the state.
    let isHere = true;
    pickup?.info().then(
      (now) => isHere && setState(now),
      (error) => log.warn('[pickup] info not read', { code: errCode(error) }),
    );
    return () => {
      isHere = false;
    };
  }, [pickup]);
  const set = useCallback(
    async (on: boolean): Promise<void> => {
      if (!pickup || !state) return;
      // Shows the new position at once, before the host has answered. What the host returns then
      // replaces it, even if it differs from what was asked.
      setState({ ...state, on });
      try {
        setState(await pickup.set(on));
      } catch (error) {
        // Goes back to the state from before the press, which this callback has kept from its
        // render.
        setState(state);
        log.warn('[pickup] switch failed', { on, code: errCode(error) });
        // Passed on so that the caller can tell the person; `PickupLabsRow` catches it and says
        // so.
        throw error;
      }
    },
    [pickup, state],
  );
  return pickup && state?.available ? { ...state, set } : null;
}

export interface PickupLabsRowProps {
  host: { pickup?: PickupHost };
  t: Translate;
  say(text: string): void;
}

export function PickupLabsRow({ host, t, say }: PickupLabsRowProps): ReactNode {
  const pickup = usePickupSwitch(host);
  // Covers a host without the feature, a state not yet read and one marked unavailable.
  if (!pickup) return null;
  return (
    <Row
      title={t('teammate.labs.pickUp')}
      sub={`${t('teammateStandalone.you.labs')} · ${t('teammate.labs.pickUpLine')}`}
      control={
        <Switch
          isOn={pickup.on}
          label={t('teammate.labs.pickUp')}
          testId="labs-pickUp"
          onChange={(on) => pickup.set(on).catch(() => say(t('teammate.pickup.switchFailed')))}
        />
      }
    />
  );
}
