// Sending files that the person picks, sending several, and keeping one of several. What was decided is noted for whoever checks.
import type { SendMode } from '#shared/teammate/records/offers.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { sendToMyself } from './own-delivery.ts';
import { mockRefusal } from './refusals.ts';
import type { World } from './world.ts';

export interface Wave2Records {
  /**
   * Name and size only; the files' contents aren't held.
   */
  wave2Chosen: { targetId: string; files: { name: string; size: number }[] }[];
  wave2Decisions: { targetId: string; refs: string[]; mode: SendMode }[];
  wave2Picks: [askId: string, deliveryId: string, index: number][];
}

/**
 * The arrays in records are filled in place, so whoever keeps a reference to them sees later
 * entries, too.
 */
export function installWave2(
  world: World,
): Required<Pick<TeammateHost, 'sendChosenFiles' | 'decideMany' | 'pickOption'>> & { records: Wave2Records } {
  const records: Wave2Records = { wave2Chosen: [], wave2Decisions: [], wave2Picks: [] };
  // Searched anew at each call, since cancelling replaces the list of received asks.
  const received = (targetId: string) => world.st.received.find(({ target }) => target.id === targetId);
  const tell = (askId: string, targetId: string, status: string): void =>
    world.emit({ type: 'update', askId, targetId, status });
  const now = (): string => new Date(world.now()).toISOString();

  return {
    records,
    async sendChosenFiles(targetId, files) {
      await world.wait(600);
      // Looked up after the wait, so an ask cancelled in those 600 ms is refused and not noted.
      const ask = received(targetId);
      if (!ask) throw mockRefusal('no such request', { status: 404 });
      records.wave2Chosen.push({ targetId, files: files.map(({ name, size }) => ({ name, size })) });
      Object.assign(ask.target, { status: 'APPROVED', decidedAt: now() });
      tell(ask.id, targetId, 'APPROVED');
      // Two steps, so that a screen shows APPROVED for 1.5 seconds before SENT.
      world.after(1500, () => {
        ask.target.status = 'SENT';
        tell(ask.id, targetId, 'SENT');
      });
    },
    async decideMany(targetId, refs, mode) {
      await world.wait(500);
      const ask = received(targetId);
      // An ask that isn't there fails this check as well and gets the same 409. Once SENT is set
      // below, a second decision is refused, too.
      if (ask?.target.status !== 'OFFERED') throw mockRefusal('not offered', { status: 409 });
      // A copy, so that the note doesn't change with the caller's array.
      records.wave2Decisions.push({ targetId, refs: [...refs], mode });
      Object.assign(ask.target, { status: 'SENT', decidedAt: now() });
      // Only the first offer is asked for a whole. Without one, the mode "whole" is still noted
      // and sent, but no set is put on the target.
      const whole = world.offers.get(targetId)?.[0]?.whole;
      if (mode === 'whole' && whole) {
        ask.target.answerSet = { batchId: `batch-${targetId}`, files: whole.count };
      }
      tell(ask.id, targetId, 'SENT');
      // Not awaited: the decision is answered at once, and the files follow by themselves.
      void sendToMyself(world, ask, refs);
    },
    async pickOption(askId, deliveryId, index) {
      await world.wait(200);
      // Noted before the ask is looked for, so a pick counts even if its ask is gone.
      records.wave2Picks.push([askId, deliveryId, index]);
      const kept = { index, removed: true };
      const ask = world.st.sent.find(({ id }) => id === askId);
      if (ask) {
        try {
          // The key is the ask's text and not its id. Storage can throw, and the pick must go
          // through all the same.
          sessionStorage.setItem(`tm-mock-kept:${ask.text}`, JSON.stringify(kept));
        } catch {
          // A reload forgets which one was kept.
        }
      }
      // Only a file opened before is found here. It is the object that receiveSample handed out,
      // so its holders see the change.
      const file = world.files.get(deliveryId);
      if (file) Object.assign(file, { kept });
      return { ...kept, feedback: 'none' };
    },
  };
}
