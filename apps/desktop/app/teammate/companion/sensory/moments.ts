// Tells what has happened in the threads by what has changed since the last look at them. What was there before the person
// came is old news and stays silent, also after they have changed the team.
import type { TeammateMoments, ThreadSnapshot } from '../../thread/extensions/extension.ts';
import type { SensoryMoment } from './decide.ts';

type Received = ThreadSnapshot['received'][number];

/** What the last snapshot held. */
interface Known {
  workspaceId: string | null;
  received: ReadonlyMap<string, Received>;
}

/** `tell` is given the moment, and what it is about: a target or a delivery. */
export function momentsOf(tell: (moment: SensoryMoment, about: string) => void): Omit<TeammateMoments, 'init'> {
  let known: Known | null = null;
  /** Sends that were pressed here, and are heard once they go. */
  const lifting = new Set<string>();
  /** Deliveries of which nothing is to be heard any more. */
  const landed = new Set<string>();

  function hearReceived(now: Received, before: Received | undefined): void {
    const { targetId, scope, auto, offered } = now;
    if (hasGone(now) && !(before && hasGone(before))) {
      if (lifting.delete(targetId)) tell('liftOff', targetId);
      else if (auto) tell('autoSent', targetId);
      return;
    }
    if (hasGone(now) || now.status === 'DECLINED' || auto) return;
    // To one's own computers: what counts is that one of them has it.
    if (scope === 'self') {
      if (offered && !before?.offered) tell('found', targetId);
    } else if (!before) tell('askArrived', targetId);
  }

  return {
    reset() {
      known = null;
      lifting.clear();
      landed.clear();
    },

    observeThread({ workspaceId, loaded, received, sent, ready }) {
      if (!loaded) return;
      const before = known?.workspaceId === workspaceId ? known.received : null;
      known = { workspaceId, received: new Map(received.map((one) => [one.targetId, one])) };
      if (before) for (const one of received) hearReceived(one, before.get(one.targetId));
      for (const { deliveryId, waitsForSave } of sent) {
        if (!deliveryId || landed.has(deliveryId)) continue;
        const isHere = ready.has(deliveryId);
        if (isHere && before) tell('landed', deliveryId);
        // The page opens by itself what came while it was away. A large file comes once the person wants it.
        if (isHere || (!before && !waitsForSave)) landed.add(deliveryId);
      }
    },

    liftOff(targetId) {
      lifting.add(targetId);
    },
    releaseLiftOff(targetId) {
      lifting.delete(targetId);
    },
  };
}

function hasGone({ status }: Received): boolean {
  return status === 'APPROVED' || status === 'SENT';
}
